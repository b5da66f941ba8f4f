/*
 * Tests how a font map finds faces and keeps strikes for requests. A request is looked up among
 * the stored strikes first; otherwise a face is chosen by unique id, by name or by character set,
 * and a strike is made from it. Fonts are generated and registered through a library, and some
 * tests then call the single search steps directly, while others go through provideFontStrike().
 * The later tests check ids when faces are copied, and what a map can still do once its library
 * has gone.
 */
#include "font/InstalledFonts.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

using qel::FontFace;
using qel::FontStrike;
using qel::UQFontFace;

namespace {

// These serve both as the selection bits written into the generated fonts and as the style that
// described() reports, so that a table row can use one notation for both.
constexpr int REGULAR = 0;
constexpr int ITALIC = 1;
constexpr int BOLD = 0x20;
constexpr unsigned int ANY_STYLE = 0xFFFFFFFF;

/// The style of a face and how it was found; -1 for none.
std::pair<int, unsigned int> described(FontFace* face)
{
    // The type tells the search and its success: in the table below 2 and 3 stand for a match by
    // name, 4 and 5 for one by character set, and the odd ones for a face taken without an exact
    // match of style.
    if (!face)
        return {-1, 0};
    return {(face->isBold() ? BOLD : 0) | (face->isItalic() ? ITALIC : 0), face->getFontDiscoveryType()};
}

/// The same font in these styles. Only italic ones have the letter B.
InstalledFonts fontsInStyles(std::vector<int> const& styles)
{
    std::vector<NamedFont> fonts;
    // The position in the list decides the order of registration, which the searches use to choose
    // between faces that fit equally well.
    for (int const style : styles)
        fonts.push_back({.family = "Book", .characters = style & ITALIC ? u"AB" : u"A", .selection = style});
    return InstalledFonts(fonts);
}

/// Makes a strike that no font map has.
std::unique_ptr<FontStrike> strikeOf(GDIFONTINFOtag const& request)
{
    // The first argument, the map, is null, so the strike belongs to the caller until a tracker
    // takes it.
    return std::make_unique<FontStrike>(nullptr, &request);
}

}

TEST(FontTracker, TellsRequestsApartThatHaveTheSameHash)
{
    // Two weights chosen because their hashes collide; the assertion below guards this, as the
    // test would prove nothing if the hash function changed.
    GDIFONTINFOtag requests[2] = {{.weight = 77327}, {.weight = 82196}};
    ASSERT_EQ(FontStrike::MakeHash(&requests[0]), FontStrike::MakeHash(&requests[1]));
    qel::FontTracker tracker;
    FontFace face;
    FontStrike* strikes[2];
    for (int i = 0; i < 2; ++i) {
        // In the second round a strike with this hash is already stored. Null is still right,
        // because a hit needs an equal request and not just an equal hash.
        EXPECT_EQ(tracker.getFontStrike(&requests[i]), nullptr);
        strikes[i] = tracker.swapFontStrike(&requests[i], &face);
    }
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(tracker.getFontStrike(&requests[i]), strikes[i]);
    // The second strike moved on to the next hash value, as the first one was taken. The hash of a
    // stored strike can therefore differ from MakeHash() of its request.
    EXPECT_EQ(strikes[1]->hash(), strikes[0]->hash() + 1);
    // Without a font library it gives what it has, and nothing new.
    EXPECT_EQ(tracker.provideFontStrike(&requests[1]), strikes[1]);
    // Even this field takes part in the comparison, so the request no longer equals the stored
    // one. A new strike would need a library, hence null.
    requests[1].unused290 = 1;
    EXPECT_EQ(tracker.provideFontStrike(&requests[1]), nullptr);
}

TEST(FontTracker, KeepsTheFirstStrikeOfARequest)
{
    qel::FontTracker tracker;
    GDIFONTINFOtag const request{};
    // Released because the tracker takes over the strike it stores. The second one stays in its
    // unique_ptr, since the tracker refuses it.
    FontStrike* const first = strikeOf(request).release();
    std::unique_ptr<FontStrike> const second = strikeOf(request);
    EXPECT_EQ(tracker.addFontStrike(first), FontStrike::MakeHash(&request));
    // The returned hash doesn't tell whether the strike was stored: a refused duplicate gets the
    // same value. Only null gets 0xFFFFFFFF.
    EXPECT_EQ(tracker.addFontStrike(second.get()), FontStrike::MakeHash(&request));
    EXPECT_EQ(tracker.addFontStrike(nullptr), 0xFFFFFFFF);
    EXPECT_EQ(tracker.getFontStrike(&request), first);
    // Until it is replaced.
    FontStrike* const third = tracker.swapFontStrike(&first->fontInfo(), nullptr);
    EXPECT_EQ(tracker.getFontStrike(&request), third);
    EXPECT_EQ(tracker.sizeFontStrike(), 1u);
}

TEST(FontTracker, FindsFacesByNameAndCharacterSet)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    using Answer = std::pair<int, unsigned int>;
    constexpr Answer NONE{-1, 0};
    // A weight of 600 or more counts as bold, 599 doesn't. ANY_STYLE is treated like upright if an
    // upright face exists. The two searches needn't agree: with bold and bold italic installed and
    // regular wanted, the name gives the former and the character set the latter.
    struct {
        std::vector<int> installed;
        unsigned int weight, style;
        char16_t character;
        // Takes the first face without looking for a better one: of bold and regular, bold is
        // given for weight 400, and reported as inexact.
        bool anyStyle;
        Answer byName, byCharset;
    } const cases[] = {
        {{BOLD, REGULAR}, 599, 0, 0, false, {REGULAR, 2}, {REGULAR, 4}},
        {{REGULAR, BOLD}, 600, 0, 0, false, {BOLD, 2}, {BOLD, 4}},
        {{ITALIC, REGULAR}, 400, ANY_STYLE, 0, false, {REGULAR, 2}, {REGULAR, 4}},
        // If all have another style, the first one.
        {{BOLD, BOLD | ITALIC}, 400, 0, 0, false, {BOLD, 3}, {BOLD | ITALIC, 5}},
        {{ITALIC}, 700, 0, 0, false, {ITALIC, 3}, {ITALIC, 5}},
        // If none has the wanted style, the last face that is bold or italic as wanted.
        {{REGULAR, BOLD | ITALIC}, 700, 0, 0, false, {BOLD | ITALIC, 3}, {BOLD | ITALIC, 5}},
        {{REGULAR, BOLD, ITALIC}, 700, 1, 0, false, {ITALIC, 3}, {ITALIC, 5}},
        {{ITALIC, REGULAR}, 700, 0, 0, false, {REGULAR, 3}, {REGULAR, 5}},
        {{BOLD, REGULAR}, 400, 0, 0, true, {BOLD, 3}, {BOLD, 5}},
        // With a required character the style must be right.
        {{REGULAR, ITALIC}, 400, 1, u'\x142', false, NONE, NONE},
        {{REGULAR, ITALIC}, 400, 0, u'\x142', true, NONE, NONE},
        {{REGULAR, ITALIC}, 400, 1, u'B', false, {ITALIC, 2}, {ITALIC, 4}},
        {{ITALIC}, 400, 0, u'B', false, NONE, NONE},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        InstalledFonts fonts = fontsInStyles(c.installed);
        // Written in capitals while the font is called "Book". The match ignores case, and the
        // face remembers the name as it was requested.
        GDIFONTINFOtag request = fontRequest("BOOK", c.weight, c.style);
        request.charset = CHARSET_WESTERN;
        request.requiredCharacter = c.character;
        FontFace* const face = fonts.map.getNameMatch(&request, c.anyStyle);
        EXPECT_EQ(described(face), c.byName);
        EXPECT_TRUE(!face || textOf(face->getFontDiscoveryName()) == u"BOOK");
        EXPECT_EQ(described(fonts.map.getCharSetMatch(&request, c.anyStyle)), c.byCharset);

        // The fonts have no Cyrillic face, so the right name alone isn't enough.
        request.charset = CHARSET_CYRILLIC;
        EXPECT_EQ(fonts.map.getNameMatch(&request, c.anyStyle), nullptr);
        // Any set will do for Unicode.
        request.charset = CHARSET_UNICODE;
        EXPECT_EQ(described(fonts.map.getNameMatch(&request, c.anyStyle)), c.byName);
        EXPECT_EQ(described(fonts.map.getCharSetMatch(&request, c.anyStyle)), c.byCharset);
        qel::setFaceName(request.faceName, "Books");
        EXPECT_EQ(fonts.map.getNameMatch(&request, c.anyStyle), nullptr);
    }
}

TEST(FontTracker, FindsTheFontsOfDocumentsByTheirId)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts fonts({{.family = "Book"}});
    BuiltFont const embedded(NamedFont{.family = "Book"}.bytes());
    // Marks the font as one from a document. Its family is the same as that of the installed font,
    // so only the id can tell the two apart.
    embedded->m_uniqueID = 77;
    FontFace* faces[2];
    for (unsigned int i = 0; i < 2; ++i) {
        // The same font is taken twice with different sets. CHARSET_AS_UNICODE is added to both,
        // and the search below must find them by the plain set without that flag.
        GDIFONTINFOtag info{.charset = i == 0 ? CHARSET_WESTERN | CHARSET_AS_UNICODE : CHARSET_CYRILLIC | CHARSET_AS_UNICODE};
        faces[i] = fonts.map.takeFont(&info, embedded.get(), 0);
    }
    GDIFONTINFOtag request = fontRequest("book");
    // A request without an id must not end up at a font from a document, even though the names are
    // equal.
    FontFace* const installed = fonts.map.getNameMatch(&request, 0);
    ASSERT_TRUE(installed && installed != faces[0] && installed != faces[1]);

    request.uniqueFontId = 77;
    request.charset = CHARSET_CYRILLIC;
    EXPECT_EQ(fonts.map.getUFIDMatch(&request), faces[1]);
    // With an id in the request, the search by name follows the id too and gives the same face.
    EXPECT_EQ(fonts.map.getNameMatch(&request, 0), faces[1]);
    EXPECT_EQ(faces[1]->getFontDiscoveryType(), UQFontFace::UNIQUE_FONT_ID);
    request.uniqueFontId = 78;
    EXPECT_EQ(fonts.map.getUFIDMatch(&request), nullptr);
    EXPECT_EQ(fonts.map.getNameMatch(&request, 0), nullptr);

    // When they go, the installed font of that name stays.
    request = fontRequest("book");
    // Makes a strike that uses the first of these faces. It has to disappear along with the face,
    // or the map would keep a pointer to a deleted object.
    fonts.map.swapFontStrike(&request, faces[0]);
    for (FontFace* const face : faces) {
        fonts.map.m_faceMap.remove(face->getFontId());
        // Must come before the delete, since it still reads the face to find its entries.
        fonts.map.removeFaceFromHashes(face);
        delete face;
    }
    EXPECT_EQ(fonts.map.sizeFontStrike(), 0u);
    EXPECT_EQ(fonts.map.getNameMatch(&request, 0), installed);
}

TEST(FontTracker, CopiesTheFacesOfOtherMaps)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts source({{.family = "One"}, {.family = "Two"}, {.family = "Three"}});
    InstalledFonts target({{.family = "Four"}});
    FontFace plain;
    // Ids start at 1 and each of these fonts has one face, so 3 is the face of "Three".
    FontFace* const third = source.map.getFontFace(3);
    EXPECT_EQ(target.map.addFontFace(third), 3u);
    // A plain FontFace can't be copied into the map; 0 is the answer for that and never a valid
    // id.
    EXPECT_EQ(target.map.addFontFace(&plain), 0u);
    EXPECT_EQ(target.map.sizeFontFace(), 2u);
    FontFace* const copy = target.map.getFontFace(3);
    ASSERT_TRUE(copy && copy != third);
    EXPECT_STREQ(copy->getFamilyName(), "Three");
    // Adding the face again gives the id of the copy already there, and that copy isn't replaced.
    EXPECT_EQ(target.map.addFontFace(third), 3u);
    EXPECT_EQ(target.map.getFontFace(3), copy);

    // New faces don't take the id of a copied one.
    GDIFONTINFOtag info{};
    // The target has the ids 1 and 3. Counting goes on at 2, and the next id skips 3 and is 4.
    EXPECT_EQ(target.map.takeFont(&info, nullptr, 0)->getFontId(), 2u);
    EXPECT_EQ(target.map.takeFont(&info, nullptr, 0)->getFontId(), 4u);
}

TEST(FontTrackerTTF, MakesAStrikeForAnyFontFile)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts fonts({{.family = "Book"}});
    ScratchDirectory const directory;
    // The file has no ending. Unlike the search through directories, loading a single file doesn't
    // depend on its name.
    std::string const path = directory.write("other", NamedFont{.family = "Other"}.bytes());
    // The strike is handed to the caller and not stored in the map, as the count of 0 below
    // confirms, so the caller must delete it.
    std::unique_ptr<FontStrike> const strike(fonts.map.getStrikeFromFile(reinterpret_cast<unsigned char const*>(path.c_str()), 2000));
    ASSERT_TRUE(strike);
    unsigned short const text[] = {'A'};
    EXPECT_EQ(strike->getTextWidth(text, 1), 1002);
    EXPECT_EQ(textOf(strike->fontInfo().faceName), u"Other");
    EXPECT_EQ(fonts.map.sizeFontStrike(), 0u);
    EXPECT_EQ(fonts.map.getStrikeFromFile(nullptr, 12), nullptr);
}

TEST(FontTrackerTTF, GivesAFaceThatHasTheRequiredCharacter)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts fonts({{.family = "Greek", .characters = u"\x391"}, {.family = "Latin"}});
    for (int i = 0; i < 2; ++i) {
        GDIFONTINFOtag request = fontRequest("Latin");
        // A new size in each round prevents the stored strike of the first round from answering,
        // so the faces are searched again.
        request.size = static_cast<short>(100 + i);
        request.requiredCharacter = 0x391;
        EXPECT_STREQ(fonts.map.provideFontStrike(&request)->face()->getFamilyName(), "Greek") << i;
        // The required character is given up if no font has it. The result is then the same as for
        // the name alone, and counts as an exact match.
        request.requiredCharacter = 0x3A9; // no font has it
        FontFace* const face = fonts.map.provideFontStrike(&request)->face();
        EXPECT_STREQ(face->getFamilyName(), "Latin") << i;
        EXPECT_EQ(face->getFontDiscoveryType(), UQFontFace::EXACT_NAME) << i;
    }
}

TEST(FontTrackerTTF, OutlivesItsLibrary)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const directory;
    std::string const path = directory.write("a.ttf", NamedFont{.family = "Book"}.bytes());
    FONTOPTIONSOStag options{};
    // One byte less than the field, so the zero from the initialization always remains as
    // terminator.
    directory.path().copy(options.fontDirectories, sizeof options.fontDirectories - 1);
    qel::FontTrackerTTF map;
    std::unique_ptr<qel::FontLibrary> library(qel::FontLibrary::New(options, &map));
    GDIFONTINFOtag request = fontRequest("Book");
    FontStrike* const strike = map.provideFontStrike(&request);
    ASSERT_TRUE(strike);
    library.reset();
    // Strikes that exist belong to the map and remain usable. Whatever needs a font to be opened,
    // such as another size, a new face or a file, gives null from now on instead of using the
    // deleted library.
    EXPECT_EQ(map.provideFontStrike(&request), strike);
    request.size = 1;
    EXPECT_EQ(map.provideFontStrike(&request), nullptr);
    EXPECT_EQ(map.takeFont(&request, nullptr, 0), nullptr);
    EXPECT_EQ(map.getStrikeFromFile(reinterpret_cast<unsigned char const*>(path.c_str()), 12), nullptr);
}
