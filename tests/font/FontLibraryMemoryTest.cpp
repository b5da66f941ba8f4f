/*
 * Checks how a font library takes fonts from memory and gives them up again. Each font goes in
 * under an id, given by the test or chosen by the library, and a request with that id reaches it.
 * Tests measure one character to see which face was used: 501 tells of a glyph for it, 500 of
 * none.
 */
#include "font/InstalledFonts.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

using qel::UQFontFace;

namespace {

constexpr unsigned int ERR_ID_TAKEN = 48;

/// Returns the result. `id` becomes the id that the library has chosen.
unsigned int add(InstalledFonts& fonts, std::string const& bytes, unsigned int& id, MEMFONTINFOtag* info = nullptr)
{
    HVMEM__* const block = fontBlock(bytes);
    unsigned int const result = fonts->addMemoryFont(block, static_cast<unsigned int>(bytes.size()), &id, info);
    // With a taken id the block stays the caller's. After the other results that come through
    // here, refusals such as ERR_NOT_FOUND included, the library is expected to have taken it
    // over.
    if (result == ERR_ID_TAKEN)
        delete[] reinterpret_cast<unsigned char*>(block);
    return result;
}

GDIFONTINFOtag requestFor(unsigned int id, char const* name)
{
    GDIFONTINFOtag request = fontRequest(name);
    request.uniqueFontId = id;
    return request;
}

/// The width of one character, which tells the fonts apart.
int width(InstalledFonts& fonts, GDIFONTINFOtag const& request, unsigned short character)
{
    return fonts.map.provideFontStrike(&request)->getTextWidth(&character, 1);
}

// "B" is 500 wide in the installed font, which lacks it, and 501 in the document's.
NamedFont const INSTALLED{"Arial", u"A"};
NamedFont const EMBEDDED{"Arial", u"B"};

}

TEST(FontLibraryMemory, ADocumentsFontComesAndGoes)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({INSTALLED});
    GDIFONTINFOtag const byId = requestFor(7, "Arial");
    GDIFONTINFOtag const byName = fontRequest("Arial");
    for (int round = 0; round < 2; ++round) {
        unsigned int id = 7;
        ASSERT_EQ(add(fonts, EMBEDDED.bytes(), id), 0u);
        EXPECT_EQ(add(fonts, INSTALLED.bytes(), id), ERR_ID_TAKEN);
        EXPECT_EQ(width(fonts, byId, 'B'), 501);
        EXPECT_EQ(fonts->findFontFace(&byId)->getFontDiscoveryType(), UQFontFace::UNIQUE_FONT_ID);
        EXPECT_EQ(width(fonts, byName, 'B'), 500);
        // The first round removes the font by its own id, the second by 0xFFFFFFFE, which stands
        // for any added font. The installed one has to stay.
        EXPECT_EQ(fonts->removeFont(round == 0 ? 7 : 0xFFFFFFFE), 1);
        EXPECT_EQ(fonts.map.sizeFontFace(), 1u);
        // The id has no font now, so the name decides and gets the installed Arial. This request
        // makes a strike for id 7, which is what the next removal finds.
        EXPECT_EQ(width(fonts, byId, 'B'), 500);
        EXPECT_EQ(fonts->removeFont(7), 1); // the strike that took its place
        EXPECT_EQ(fonts->removeFont(7), 0);
    }
    for (unsigned int const id : {0u, 0xFFFFFFFFu, 0xFFFFFFFEu})
        EXPECT_EQ(fonts->removeFont(id), 0);
    EXPECT_EQ(width(fonts, byName, 'A'), 501);
}

// Both 0xFFFFFFFF and 0 ask the library to choose an id. It derives the id from the face's hash,
// so equal bytes get one id and one face, and two additions need two removals.
TEST(FontLibraryMemory, DocumentsWithoutAnIdShareAFont)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({INSTALLED});
    unsigned int id = 0xFFFFFFFF, same = 0, other = 5;
    ASSERT_EQ(add(fonts, EMBEDDED.bytes(), id), 0u);
    ASSERT_EQ(add(fonts, EMBEDDED.bytes(), same), 0u);
    EXPECT_EQ(id, same);
    EXPECT_EQ(fonts.map.sizeFontFace(), 2u);
    ASSERT_EQ(add(fonts, EMBEDDED.bytes(), other), 0u); // a document with an id of its own gets a font of its own
    EXPECT_EQ(fonts.map.sizeFontFace(), 3u);
    EXPECT_EQ(id, qel::FontLibrary::JoatHash(reinterpret_cast<char const*>(fonts.map.getFontFace(2)->getHash())));

    GDIFONTINFOtag const shared = requestFor(id, "Arial");
    qel::FontStrike* const strike = fonts.map.provideFontStrike(&shared);
    // This takes back one of the two additions, so strike and width stay. The second removal drops
    // the face, and three faces become two.
    EXPECT_EQ(fonts->removeFont(id), 1);
    EXPECT_EQ(fonts.map.provideFontStrike(&shared), strike);
    EXPECT_EQ(width(fonts, shared, 'B'), 501);
    EXPECT_EQ(fonts->removeFont(id), 1);
    EXPECT_EQ(fonts.map.sizeFontFace(), 2u);
    EXPECT_EQ(width(fonts, requestFor(other, "Arial"), 'B'), 501);
    EXPECT_EQ(fonts->findFontFace(&shared), fonts.map.getFontFace(1));
}

// Two documents bring the same bytes, but each has its own map from C to a glyph, so they can't
// share a face. Glyph 0 is 500 wide and glyph 1 is 501, which shows whose map was used.
TEST(FontLibraryMemory, WhatADocumentAddsToItsFontIsItsOwn)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({INSTALLED});
    unsigned int ids[] = {0xFFFFFFFF, 0xFFFFFFFF};
    MEMFONTINFOtag infos[2] = {};
    for (unsigned short const glyph : {0, 1}) {
        MEMFONTINFOtag& info = infos[glyph];
        info.flags = 1;
        info.charMap = SPHashCreate(SPKEY_LONG);
        SPHashAddByLong(info.charMap, 'C', &glyph, sizeof glyph, nullptr);
        ASSERT_EQ(add(fonts, EMBEDDED.bytes(), ids[glyph], &info), 0u);
    }
    EXPECT_EQ(width(fonts, requestFor(ids[0], "Arial"), 'C'), 500);
    fonts->removeFont(ids[0]);
    SPHashDestroy(infos[0].charMap);
    EXPECT_EQ(width(fonts, requestFor(ids[1], "Arial"), 'C'), 501);
    unsigned int plain = 0xFFFFFFFF;
    ASSERT_EQ(add(fonts, EMBEDDED.bytes(), plain), 0u);
    EXPECT_EQ(width(fonts, requestFor(plain, "Arial"), 'C'), 500);
    fonts->removeFont(ids[1]);
    SPHashDestroy(infos[1].charMap);
}

// A refusal must leave one face and no id to remove, whether the id was given or is to be chosen.
// The last case is accepted under the same options.
TEST(FontLibraryMemory, ARefusedFontLeavesNothingBehind)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    FONTOPTIONSOStag options{};
    options.requireInstallable = 1;
    InstalledFonts fonts({INSTALLED}, options);
    std::string const sound = EMBEDDED.bytes();
    auto const without = [&](char const* tag) { return patched(sound, sound.find(tag), "none"); };
    // The collection's header takes 4 + 3 * 4 = 16 bytes, and 16 is also the offset that it gives
    // for its one font, right behind it.
    struct {
        std::string bytes;
        unsigned int result;
    } const cases[] = {
        {"no font", qel::ERR_NOT_FOUND},
        {"ttcf" + dwords(0x00010000, 1, 16) + sound, qel::ERR_NOT_FOUND}, // collections can't be in memory
        {without("OS/2"), qel::ERR_NOT_FOUND},
        {without("name"), qel::ERR_NOT_FOUND},
        {without("maxp"), qel::ERR_NOT_FOUND},
        {NamedFont{"Arial", u"B", 0, 1, 2}.bytes(), qel::ERR_FAILED},
        {sound, 0},
    };
    for (unsigned int const wanted : {7u, 0xFFFFFFFFu}) {
        for (auto const& c : cases) {
            unsigned int id = wanted;
            EXPECT_EQ(add(fonts, c.bytes, id), c.result);
            EXPECT_EQ(fonts.map.sizeFontFace(), c.result == 0 ? 2u : 1u);
            EXPECT_EQ(fonts->removeFont(id), c.result == 0);
        }
    }
    unsigned int id = 7;
    unsigned char byte = 0;
    EXPECT_EQ(fonts->addMemoryFont(nullptr, 1, &id, nullptr), qel::ERR_INVALID_ARGUMENT);
    // The block is a byte on the stack, so size and id must be checked before the library takes
    // the block over.
    EXPECT_EQ(fonts->addMemoryFont(reinterpret_cast<HVMEM__*>(&byte), 0, &id, nullptr), qel::ERR_INVALID_ARGUMENT);
    id = 0xFFFFFFFE; // removeFont() would take it for any font
    EXPECT_EQ(fonts->addMemoryFont(reinterpret_cast<HVMEM__*>(&byte), 1, &id, nullptr), qel::ERR_INVALID_ARGUMENT);
}

// A request with another id, or with 0, mustn't get a document's font, however well it fits. Only
// the font with id 7 has the Cyrillic letter, yet Arial is found.
TEST(FontLibraryMemory, ADocumentsFontIsForNoOtherDocument)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({INSTALLED});
    constexpr int CYRILLIC_BIT = 4;
    unsigned int id = 7;
    ASSERT_EQ(add(fonts, NamedFont{"Cyrus", u"\u0416", 0, CYRILLIC_BIT}.bytes(), id), 0u);
    // Nothing else is made for Cyrillic or has the letter.
    GDIFONTINFOtag request = fontRequest("Unknown");
    request.charset = CHARSET_CYRILLIC;
    request.requiredCharacter = u'\u0416';
    for (unsigned int const otherId : {0u, 8u}) {
        request.uniqueFontId = otherId;
        EXPECT_STREQ(fonts->findFontFace(&request)->getFamilyName(), "Arial");
        EXPECT_STREQ(fonts.map.provideFontStrike(&request)->face()->getFamilyName(), "Arial");
    }
    qel::FontStrike* const strike = fonts.map.provideFontStrike(&request);
    fonts->removeFont(id);
    EXPECT_EQ(fonts.map.provideFontStrike(&request), strike);

    // A tracker that enumerates nothing leaves the document's font as the library's only face. It
    // is declared before the library and so outlives it.
    struct : qel::FontTrackerTTF {
        bool needsFontEnumeration() override { return false; }
    } empty;
    std::unique_ptr<qel::FontLibrary> const library(qel::FontLibrary::New({}, &empty));
    std::string const bytes = EMBEDDED.bytes();
    ASSERT_EQ(library->addMemoryFont(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), &id, nullptr), 0u);
    // The request still has id 8 and the font has 7, so there is no face at all to offer.
    EXPECT_EQ(library->findFontFace(&request), nullptr);
}

// An id without a font is no error: the request goes on by name and font stack. "First" is
// installed ahead of the others, so a library that just took the first face would fail.
TEST(FontLibraryMemory, WithoutTheFontOfAnIdTheNameCounts)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({{"First"}, INSTALLED, {"Liberation Serif"}});
    GDIFONTINFOtag const byName = requestFor(7, "Arial");
    GDIFONTINFOtag const byStack = requestFor(7, "Times New Roman");
    EXPECT_STREQ(fonts->findFontFace(&byName)->getFamilyName(), "Arial");
    EXPECT_EQ(fonts->findFontFace(&byName)->getFontDiscoveryType(), UQFontFace::EXACT_NAME);
    EXPECT_STREQ(fonts->findFontFace(&byStack)->getFamilyName(), "Liberation Serif");

    // A strike stays when the font comes or goes, and has the right face after the next request.
    qel::FontStrike* const strike = fonts.map.provideFontStrike(&byName);
    unsigned int id = 7;
    EXPECT_EQ(add(fonts, "no font", id), qel::ERR_NOT_FOUND);
    EXPECT_EQ(fonts.map.provideFontStrike(&byName), strike);
    EXPECT_EQ(width(fonts, byName, 'B'), 500);
    ASSERT_EQ(add(fonts, EMBEDDED.bytes(), id), 0u);
    // The id has a font now and wins over the name, even for Times New Roman.
    EXPECT_EQ(fonts.map.provideFontStrike(&byName), strike);
    EXPECT_EQ(width(fonts, byName, 'B'), 501);
    EXPECT_EQ(width(fonts, byStack, 'B'), 501);
    EXPECT_EQ(width(fonts, fontRequest("Arial"), 'B'), 500);
}

// The ids that the library chooses come from this hash, so other values here would mean other ids
// for the same fonts.
TEST(FontLibraryMemory, HashesText)
{
    EXPECT_EQ(qel::FontLibrary::JoatHash("abc"), 0xED131F5Bu);
    EXPECT_EQ(qel::FontLibrary::JoatHash(""), 0u);
}
