/*
 * Checks which face a font library picks for a request, and by which rule: exact name, alias, font
 * stack, character set or, at the end, just the first face. Most tests install small made-up fonts
 * that differ in one property, then compare the family, style and discovery type of the face with
 * a table. Others check what the library remembers between requests. The last ones write out a
 * font with just the characters used and read it back.
 */
#include "font/InstalledFonts.h"
#include "rq_core/font/FontFaceTTF.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/font_aliases.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/vectors.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

using qel::FontFace;
using qel::UQFontFace;

namespace {

// Both are bits of a font's selection field. ITALIC also serves as the third argument of
// fontRequest().
constexpr int ITALIC = 1;
constexpr int BOLD = 0x20;

/// The face's family and style, and how the face was found.
std::pair<std::string, unsigned int> described(FontFace* face)
{
    // No face gives an empty name and 0, so a comparison with an expected face fails instead of
    // crashing.
    if (!face)
        return {};
    std::string const style = std::string(face->isBold() ? " bold" : "") + (face->isItalic() ? " italic" : "");
    return {face->getFamilyName() + style, face->getFontDiscoveryType()};
}

GDIFONTINFOtag with(GDIFONTINFOtag request, unsigned int charset, char const* defaultFace = "")
{
    request.charset = charset;
    qel::setFaceName(request.defaultFaceName, defaultFace);
    return request;
}

GDIFONTINFOtag withCharacter(GDIFONTINFOtag request, char16_t character)
{
    request.requiredCharacter = character;
    return request;
}

/// The list for FONTOPTIONSOStag::aliases. The first row holds copies of its names, the others hold references.
class Aliases {
public:
    explicit Aliases(std::vector<std::vector<char16_t const*>> const& rows)
    {
        // The first name in a row is the alias, and the others are its replacements in order of
        // preference.
        for (auto const& row : rows) {
            HVVECTOR__* const names = SPVectorCreate();
            if (&row == &rows.front()) {
                // The size is in bytes and includes the terminator: "Helv" takes 2 * (4 + 1) = 10.
                for (char16_t const* name : row)
                    SPVectorAddElement(names, name, static_cast<unsigned int>(2 * (std::char_traits<char16_t>::length(name) + 1)));
                SPVectorAddElement(list, &names, sizeof names);
            } else {
                // These pointers lead to the caller's texts, which must outlive the list. The
                // tests pass literals, so nothing may write through them, despite the cast.
                for (char16_t const* name : row)
                    SPVectorAddReference(names, const_cast<char16_t*>(name));
                SPVectorAddReference(list, names);
            }
        }
    }

    // A copy would hold the same list, and both destructors would delete it.
    Aliases(Aliases const&) = delete;
    Aliases& operator=(Aliases const&) = delete;
    // Declare an Aliases object before the fonts that use it, so that the list is deleted after
    // them.
    ~Aliases() { SYSdeleteFontAliasList(list); }

    // The list is created here, before the body of the constructor adds the rows to it.
    HVVECTOR__* const list = SPVectorCreate();
};

}

// Goes through the ways to a face, from the exact name to the last resort. "Missing" isn't
// installed, so Helv must skip it and get Cyrus, the next in its row. Weight 600 counts as bold
// and 599 doesn't. The italic request for Liberation Sans gets the upright face, not Slanted, as
// the name matters more than the style. Univers has no row of its own and gets Cyrus through a
// name in its font stack that has one.
TEST(FontLibraryRequest, GetsAFaceInAnyCase)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    Aliases const aliases({{u"Helv", u"Missing", u"Cyrus", u"First"}, {u"Tms Rmn", u"Missing", u"First"}, {u"helvetica", u"Cyrus"}});
    FONTOPTIONSOStag options{};
    options.aliases = aliases.list;
    InstalledFonts const fonts({{"First"}, {"Liberation Sans"}, {"Liberation Sans", u"A", BOLD}, {"Cyrus", u"A", 0, 4},
                                   {"Slanted", u"A", ITALIC}, {"Carlito", u"A", BOLD}},
        options);
    GDIFONTINFOtag longName = fontRequest("");
    // The name gets 64 letters and no terminator behind them. It matches no font, but the request
    // must still end with a face.
    std::fill_n(longName.faceName, 64, u'x');
    struct {
        GDIFONTINFOtag request;
        char const* face;
        UQFontFace::FontDiscoveryType type;
    } const cases[] = {
        {fontRequest("liberation sans"), "Liberation Sans", UQFontFace::EXACT_NAME},
        {fontRequest("Liberation Sans", 600), "Liberation Sans bold", UQFontFace::EXACT_NAME},
        {fontRequest("Liberation Sans", 599, ITALIC), "Liberation Sans", UQFontFace::NAME_IN_OTHER_STYLE},
        {fontRequest("LiberationSans-Bold"), "Liberation Sans bold", UQFontFace::NAME_IN_OTHER_STYLE}, // as PDF files name it
        {with(fontRequest("First"), CHARSET_MACINTOSH_ROMAN), "First", UQFontFace::EXACT_NAME},        // these count as Unicode
        {with(fontRequest("First"), 0x17D70000), "First", UQFontFace::EXACT_NAME},
        {fontRequest("Helv"), "Cyrus", UQFontFace::ALIAS},
        {fontRequest("Tms Rmn"), "First", UQFontFace::ALIAS},
        {fontRequest("Arial"), "Liberation Sans", UQFontFace::FONT_STACK},
        {fontRequest("Arial", 700), "Liberation Sans bold", UQFontFace::FONT_STACK},
        {fontRequest("Calibri"), "Liberation Sans", UQFontFace::FONT_STACK}, // Carlito, the best substitute, is only there in bold
        {fontRequest("Calibri", 700), "Carlito bold", UQFontFace::FONT_STACK},
        {fontRequest("Univers"), "Cyrus", UQFontFace::ALIAS_IN_FONT_STACK},
        {with(fontRequest("Unknown"), CHARSET_UNICODE, "Liberation Sans"), "Liberation Sans", UQFontFace::DEFAULT_FACE},
        {with(fontRequest("helv"), CHARSET_CYRILLIC), "Cyrus", UQFontFace::CHARACTER_SET}, // aliases are for names with the same capitals
        {with(fontRequest("Unknown"), CHARSET_JAPANESE), "Cyrus", UQFontFace::LAST_RESORT},
        {longName, "First", UQFontFace::CHARACTER_SET},
    };
    for (auto const& c : cases) {
        FontFace* const face = fonts->findFontFace(&c.request);
        EXPECT_EQ(described(face), std::pair(std::string(c.face), unsigned(c.type)));
        // The same request again must give the same face, now that the library has answered it
        // once.
        EXPECT_EQ(fonts->findFontFace(&c.request), face);
    }
}

// Requests that differ only in what doesn't affect the face must become equal byte for byte, since
// fixupInfo() makes the keys for checkFontCache(). A byte left over would make the library search
// again for a face it already knows.
TEST(FontLibraryRequest, CountsOnlyWhatMattersForTheFace)
{
    GDIFONTINFOtag plain = fontRequest("Arial");
    GDIFONTINFOtag other = plain;
    // "Arial" fills the places 0 to 4 and its terminator is at 5, so this letter lies behind the
    // end of the name.
    other.faceName[6] = 'x';
    other.unused132 = other.unused148 = 1;
    other.unused152 = 1;
    other.requiredCharacter = 'A';
    other.size = 7;
    qel::FontLibrary::fixupInfo(&plain);
    qel::FontLibrary::fixupInfo(&other);
    EXPECT_EQ(std::memcmp(&plain, &other, sizeof plain), 0);
}

// The named font is kept when it has the character or when no font has it; otherwise another font
// with the character takes over. The plain request comes last, to show that the searches for
// characters haven't changed the answer for the name alone.
TEST(FontLibraryRequest, LooksForAFaceWithTheCharacter)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    std::vector<NamedFont> const installed = {{"Plain"}, {"Plain", u"A", BOLD}, {"Cyrus", u"A\u0416"}, {"Signs", u"A\uE001"}};
    InstalledFonts fonts(installed);
    GDIFONTINFOtag const plain = fontRequest("Plain");
    GDIFONTINFOtag const bold = fontRequest("Plain", 700);
    struct {
        GDIFONTINFOtag request;
        char const* face;
        UQFontFace::FontDiscoveryType type;
    } const cases[] = {
        {withCharacter(plain, u'\u4E00'), "Plain", UQFontFace::EXACT_NAME}, // no font has it
        {withCharacter(plain, u'\u0416'), "Cyrus", UQFontFace::CHARACTER_SET},
        {withCharacter(plain, u'\uE001'), "Signs", UQFontFace::CHARACTER_SET},
        {withCharacter(bold, u'\u4E00'), "Plain bold", UQFontFace::EXACT_NAME},
        {withCharacter(bold, u'\u0416'), "Cyrus", UQFontFace::CHARACTER_SET_IN_OTHER_STYLE}, // better than a box
        {plain, "Plain", UQFontFace::EXACT_NAME},
    };
    for (auto const& c : cases) {
        std::pair const expected(std::string(c.face), unsigned(c.type));
        EXPECT_EQ(described(fonts.map.provideFontStrike(&c.request)->face()), expected);
        // Here the fonts are new for each case, so the answer can't depend on earlier requests.
        // They live until the end of the statement, after described() has copied the name.
        EXPECT_EQ(described(InstalledFonts(installed)->findFontFace(&c.request)), expected); // also as the first request
    }
}

TEST(FontLibraryRequest, LooksOnceForACharacterThatNoFontHas)
{
    // It is static because a member function of a local class can't use the automatic variables of
    // the function around it.
    static int looks; // into the characters of a font
    struct Face : qel::FontFaceTTF {
        using FontFaceTTF::FontFaceTTF;
        unsigned short hasCharacter(unsigned short character) override
        {
            ++looks;
            return FontFaceTTF::hasCharacter(character);
        }
    };
    // The library gets its faces from the tracker, so this override makes it use faces that count.
    struct : qel::FontTrackerTTF {
        FontFace* newFontFace(GDIFONTINFOtag const* info, TTFFont* font, int cmapIndex, int id) override
        {
            return new Face(info, font, cmapIndex, id);
        }
    } map;
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    ScratchDirectory const directory;
    // Installs ten fonts, "a" to "j", each named by its letter.
    for (char name = 'a'; name < 'k'; ++name)
        directory.write(name + std::string(".ttf"), NamedFont{{name}}.bytes());
    FONTOPTIONSOStag options{};
    // copy() writes no terminator. The options start as zeros and the last byte is left out, so
    // the path ends properly even if it is cut.
    directory.path().copy(options.fontDirectories, sizeof options.fontDirectories - 1);
    std::unique_ptr<qel::FontLibrary> const fonts(qel::FontLibrary::New(options, &map));
    // Returns how often the library asked a face for U+4E00 during one request for the named font.
    // That font must be the answer, as no font has the character yet.
    auto const looksFor = [&](char const* name) {
        looks = 0;
        GDIFONTINFOtag const request = withCharacter(fontRequest(name), u'\u4E00');
        EXPECT_STREQ(fonts->findFontFace(&request)->getFamilyName(), name);
        return looks;
    };
    // The first search has to ask all ten faces. After that the library knows that none has the
    // character, and only the named face is asked.
    EXPECT_GE(looksFor("a"), 10);
    EXPECT_EQ(looksFor("b"), 1);
    EXPECT_EQ(looksFor("a"), 1);
    // A document's font is for that document only.
    std::string const font = NamedFont{"Own"}.bytes();
    unsigned int id = 0;
    // The id 0 lets the library choose one. The added font mustn't make the library forget its
    // finding, so the next request still takes a single look.
    EXPECT_EQ(fonts->addMemoryFont(fontBlock(font), static_cast<unsigned int>(font.size()), &id, nullptr), 0u);
    EXPECT_EQ(looksFor("c"), 1);
    // A new font may have it.
    fonts->addFileFont(directory.write("new", NamedFont{"New", u"\u4E00"}.bytes()));
    GDIFONTINFOtag const request = withCharacter(fontRequest("a"), u'\u4E00');
    EXPECT_STREQ(fonts->findFontFace(&request)->getFamilyName(), "New");
}

// The library keeps 10,000 answers and drops the oldest. The first request and weights 1 to 9,999
// fill that space, and weight 10,000 pushes the first one out.
TEST(FontLibraryRequest, KeepsTheLatestAnswersOnly)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts const fonts({{.family = "Plain"}});
    GDIFONTINFOtag const first = fontRequest("Plain", 0);
    GDIFONTINFOtag key = first;
    qel::FontLibrary::fixupInfo(&key);
    FontFace* const face = fonts->findFontFace(&first);
    for (unsigned int weight = 1; weight <= 10'000; ++weight) {
        // This look into the cache must not count as a use. If it did, the first answer would be
        // renewed in every round and never leave.
        EXPECT_EQ(fonts->checkFontCache(key).face, face);
        GDIFONTINFOtag const other = fontRequest("Plain", weight);
        fonts->findFontFace(&other);
    }
    EXPECT_FALSE(fonts->checkFontCache(key).face);
    // A dropped answer costs a new search but doesn't change the result.
    EXPECT_EQ(fonts->findFontFace(&first), face);
}

// Each font ahead of the first Book has a property that makes it a poor choice for running text,
// such as a line height of 4000, a fixed pitch or the width 3. All are installed before Book, so
// order alone would pick them. Thin, with weight 200, isn't taken even for a request of weight
// 100, nor is Black for 700, though it comes before the bold Book.
TEST(FontLibraryRequest, GivesUnknownNamesAFaceForText)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    NamedFont const formulas{.family = "Formulas", .lineHeight = 4000};
    InstalledFonts const fonts({{.family = "Symbol", .encoding = 0}, formulas, {.family = "Code", .proportion = 9},
        {.family = "Terminal", .hasFixedPitch = true}, {.family = "Kufi", .characters = u"\u0627"},
        {.family = "Turkish", .codePages = 0x10}, {.family = "Narrow", .width = 3}, {.family = "Thin", .weight = 200}, {.family = "Book"},
        {.family = "Other"}, {.family = "Black", .selection = BOLD, .weight = 900}, {.family = "Book", .selection = BOLD, .weight = 600},
        {.family = "Other", .selection = BOLD, .weight = 700}, {.family = "", .weight = 900}});
    struct {
        GDIFONTINFOtag request;
        char const* face;
        UQFontFace::FontDiscoveryType type;
    } const cases[] = {
        {fontRequest("Georgia"), "Book", UQFontFace::CHARACTER_SET},
        {fontRequest("Georgia", 0), "Book", UQFontFace::CHARACTER_SET},
        {fontRequest("Georgia", 100), "Book", UQFontFace::CHARACTER_SET},
        {fontRequest("Georgia", 700), "Book bold", UQFontFace::CHARACTER_SET},
        {fontRequest("Georgia", 400, ITALIC), "Other", UQFontFace::CHARACTER_SET_IN_OTHER_STYLE},
        // Nothing here is made for Japanese, but its text may have Latin letters.
        {with(fontRequest("Mincho"), CHARSET_JAPANESE), "Book", UQFontFace::FIRST_FACE},
        {with(fontRequest("Mincho", 700), CHARSET_JAPANESE), "Book bold", UQFontFace::FIRST_FACE},
    };
    for (auto const& c : cases)
        EXPECT_EQ(described(fonts->findFontFace(&c.request)), std::pair(std::string(c.face), unsigned(c.type)));

    // Such a property only puts a font behind others. When Formulas is the only one, it is the
    // answer.
    InstalledFonts const only({formulas});
    EXPECT_EQ(described(only->findFontFace(&cases[0].request)).first, "Formulas");
}

TEST(FontLibraryRequest, GivesUnknownNamesAFaceWithTheLettersOfTheScript)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    constexpr unsigned int CHARSET_DEVANAGARI = 0x81170100;
    // These are the bits 0, 2 and 17 of the code pages that a font declares: 1 + 4 + 0x20000 =
    // 0x20005.
    constexpr int LATIN_CYRILLIC_JAPANESE = 0x20005;
    // Nihongo comes first and has Latin and Cyrillic letters too, so it would win wherever the
    // library stopped at the first font with the right letter. Bangla and Hindi declare the same
    // range, 0x8000, which is bit 15 for Devanagari, and differ only in their letter.
    InstalledFonts const fonts({{.family = "Nihongo", .characters = u"A\u0416\u3042\u5011", .codePages = LATIN_CYRILLIC_JAPANESE},
        {.family = "Bangla", .characters = u"\u0995", .ranges = 0x8000}, {.family = "Hindi", .characters = u"\u0915", .ranges = 0x8000},
        {.family = "Code", .proportion = 9}, {.family = "Heavy", .weight = 900},
        {.family = "Cyrus", .characters = u"\u0416", .codePages = 4, .weight = 300}});
    struct {
        GDIFONTINFOtag request;
        char const* face;
    } const cases[] = {
        {with(fontRequest("Mangal"), CHARSET_DEVANAGARI), "Hindi"}, // the font for Bengali claims Devanagari, too, but lacks its letters
        {with(fontRequest("Mincho"), CHARSET_JAPANESE), "Nihongo"},
        {fontRequest("Georgia"), "Heavy"}, // even a heavy font is better than the Latin letters of a Japanese one
        {with(fontRequest("Georgia"), CHARSET_CYRILLIC), "Cyrus"},
        {withCharacter(fontRequest("Georgia"), u'\u0416'), "Cyrus"},
    };
    for (auto const& c : cases)
        EXPECT_EQ(described(fonts->findFontFace(&c.request)), std::pair(std::string(c.face), unsigned(UQFontFace::CHARACTER_SET)));

    for (unsigned int const weight : {400, 700}) { // no font says that it serves Chinese, but one has the characters
        // Weight 700 mustn't move the choice to Heavy, which lacks the Chinese characters.
        GDIFONTINFOtag const request = with(fontRequest("MingLiU", weight), CHARSET_TRADITIONAL_CHINESE);
        EXPECT_EQ(described(fonts->findFontFace(&request)), std::pair(std::string("Nihongo"), unsigned(UQFontFace::FIRST_FACE)));
    }
}

// An option that no face meets rules out even the exact name "Second", and the library falls back
// on the first face. Null is the answer only when there is no face at all.
TEST(FontLibraryRequest, TheFirstFaceIsBetterThanNone)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    FONTOPTIONSOStag options{};
    options.requireSystemInstalled = 1; // no face is
    InstalledFonts const fonts({{"First"}, {"Second"}}, options);
    GDIFONTINFOtag const request = fontRequest("Second");
    EXPECT_EQ(described(fonts->findFontFace(&request)), std::pair(std::string("First"), unsigned(UQFontFace::FIRST_FACE)));

    struct : qel::FontTrackerTTF {
        bool needsFontEnumeration() override { return false; }
    } empty;
    std::unique_ptr<qel::FontLibrary> const library(qel::FontLibrary::New(options, &empty));
    EXPECT_EQ(library->findFontFace(&request), nullptr);
    EXPECT_EQ(empty.provideFontStrike(&request), nullptr);
}

// Case and spaces don't count, and the style may follow a hyphen: "bigfont-bold" is the bold face
// of "Big Font". The beginning of a name, a longer name and an empty one don't match.
TEST(FontLibraryRequest, ComparesNamesInAnyCase)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts const fonts({{"Big Font", u"A", BOLD}});
    FontFace* const face = fonts->getFirstFontFace();
    struct {
        char16_t const* name;
        bool isEqual;
    } const cases[] = {{u"bIG fONT", true}, {u"bigfont-bold", true}, {u"Big", false}, {u"Big Fonts", false}, {u"", false}};
    for (auto const& c : cases)
        EXPECT_EQ(qel::FontLibrary::isNameMatch(units(c.name), face), c.isEqual);
    EXPECT_FALSE(qel::FontLibrary::isNameMatch(units(u"Big Font"), nullptr));

    auto const* const bytes = reinterpret_cast<unsigned char const*>("Mac");
    // The last argument tells how the three bytes are to be read. With 1 they match the three
    // letters, with 3 they don't.
    EXPECT_TRUE(qel::FontLibrary::isEqualIgnoreCase(units(u"MAC"), bytes, 3, 1));
    EXPECT_FALSE(qel::FontLibrary::isEqualIgnoreCase(units(u"MAC"), bytes, 3, 3));
}

// Measures a text with an installed font, writes a font with just the characters of that text and
// measures again with the new font alone. The widths, the family and the bold style must be the
// same, for both file formats.
TEST(FontLibraryRequest, ATextTakesItsFontAlong)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    std::u16string const text = u"Gr\u00FC\u00DFe, \u041F\u0440\u0438\u0432\u0435\u0442";
    auto const widthIn = [&](InstalledFonts& fonts) {
        GDIFONTINFOtag const request = fontRequest("Liberation Serif", 700);
        qel::FontStrike* const strike = fonts.map.provideFontStrike(&request);
        EXPECT_EQ(described(strike->face()).first, "Liberation Serif bold");
        return std::pair(strike->getTextWidth(units(text.c_str()), static_cast<unsigned short>(text.size())), strike->face());
    };
    for (auto const format : {TTFFile::FORMAT_SFNT, TTFFile::FORMAT_WOFF}) {
        InstalledFonts installed("/usr/share/fonts/truetype/liberation");
        auto const [width, face] = widthIn(installed);
        // All these characters fit into a single UTF-16 unit, so each unit can be marked as a
        // character of its own.
        for (char16_t const character : text)
            EXPECT_EQ(face->getWhiteInterface()->setUsedCharacter(character), 0u);
        qel::StringOutputStream small;
        EXPECT_EQ(face->getWhiteInterface()->write(small, format), 0u);
        ScratchDirectory const directory;
        std::string const path = directory.write(format == TTFFile::FORMAT_WOFF ? "small.woff" : "small.ttf", textOf(small.text()));
        // ots-sanitize must be on the PATH. It is a separate check that the file is well formed,
        // and exits with 0 when it accepts the font.
        EXPECT_EQ(std::system(("ots-sanitize " + path + " >/dev/null").c_str()), 0);

        // The directory holds nothing but the small font, so the width can't come from the
        // installed one.
        InstalledFonts embedded(directory.path().c_str());
        EXPECT_EQ(widthIn(embedded).first, width);
    }
}

// The characters used belong to a document's own face, not to the installed one that both
// documents start from. The first document uses U+0416 and the second U+0418, so a mark left from
// the first would put both into the second font.
TEST(FontLibraryRequest, ADocumentEmbedsItsOwnCharacters)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts installed({{"Book", u"\u0416\u0418"}});
    GDIFONTINFOtag const request = fontRequest("Book");
    for (unsigned short const own : {0x416, 0x418}) {
        qel::FontTrackerTTF document;
        FontFace* const face = document.getFontFace(document.addFontFace(installed.map.provideFontStrike(&request)->face()));
        EXPECT_EQ(face->getWhiteInterface()->setUsedCharacter(own), 0u);
        qel::StringOutputStream small;
        EXPECT_EQ(face->getWhiteInterface()->write(small, TTFFile::FORMAT_SFNT), 0u);
        BuiltFont const written(textOf(small.text()));
        // In the written font the call gives 0 just for the character that was marked, which tells
        // whether the font has it.
        for (unsigned short const character : {0x416, 0x418})
            EXPECT_EQ(written->setUsedCharacter(3, 1, character) == 0, character == own);
    }
}

// The file changes after the library has read and measured it. What the document embeds must fit
// the new file, where A has another glyph and its table another place.
TEST(FontLibraryRequest, ADocumentEmbedsAFontThatWasUpdated)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    ScratchDirectory const directory;
    directory.write("book.ttf", NamedFont{"Book"}.bytes());
    InstalledFonts installed(directory.path().c_str());
    GDIFONTINFOtag const request = fontRequest("Book");
    unsigned short const text[] = {'A'};
    EXPECT_EQ(installed.map.provideFontStrike(&request)->getTextWidth(text, 1), 501);

    // Now there is a record for another platform in front, and A is the second letter.
    FontTables tables = smallFont(
        {triangle(2), triangle(2), triangle(2)}, cmap({{1, 0, words(6, 12, 0, 'A', 1, 1)}, {3, 1, format4({{'A', 'A', 2 - 'A'}})}}));
    // The record in front has format 6 and 6 * 2 = 12 bytes, and maps A to glyph 1. The second
    // record adds 2 - 65 = -63 to the character, so A, which is 65, gives glyph 2. That is why the
    // width is 501 before the change and 502 at the end.
    directory.write("book.ttf", builtFont(tables));
    qel::FontTrackerTTF document;
    FontFace* const face = document.getFontFace(document.addFontFace(installed.map.provideFontStrike(&request)->face()));
    EXPECT_EQ(face->getWhiteInterface()->setUsedCharacter('A'), 0u);
    qel::StringOutputStream small;
    EXPECT_EQ(face->getWhiteInterface()->write(small, TTFFile::FORMAT_SFNT), 0u);
    // A must be found under platform 3 and encoding 1 in the written font, although that record
    // was no longer the first in the file.
    EXPECT_EQ(BuiltFont(textOf(small.text()))->setUsedCharacter(3, 1, 'A'), 0u);
    // The next document is measured with what it embeds.
    EXPECT_EQ(installed.map.provideFontStrike(&request)->getTextWidth(text, 1), 502);
}
