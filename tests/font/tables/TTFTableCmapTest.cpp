/*
 * Checks how characters lead to glyphs, before and after a font is cut down. Subtables are built
 * by hand and put into a font of 300 equal glyphs; the tests then ask for single characters, or
 * mark some as used, call the font's update() and look at the cmap it writes. From then on the
 * lookups answer with new glyph ids, which here follow the order of the old ids and not that of
 * the characters. Larger fonts test the limit that the 16-bit length of format 4 sets, and a
 * caller's own map can take the place of the font's answers.
 */
#include "rq_core/font/tables/TTFTableCmap.h"

#include "font/FontTools.h"
#include "font/SmallFont.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/ScratchDirectory.h"
#include "win32v/rqcore/Runtime.h"

namespace {

// The ids run from 0 to 299, so 300 is the first one that the font lacks.
std::vector<std::string> const GLYPHS(300, triangle(100));

/// Marks the characters, cuts the font down to them, and returns its table cmap.
std::string writtenCmap(
    BuiltFont const& font, unsigned short platform, unsigned short encoding, std::vector<unsigned int> const& characters)
{
    for (unsigned int const c : characters)
        font->setUsedCharacter(platform, encoding, c);
    EXPECT_EQ(font->update(), 0u);
    return writtenBy(*font->m_cmap);
}

}

TEST(TTFTableCmap, FindsGlyphsInItsFormats)
{
    std::string const format0 = words(0, 262, 0) + std::string(65, '\0') + "\x07" + std::string(190, '\0');
    std::string const format6 = words(6, 14, 0, 0x41, 2, 8, 9);
    // The offset 4 counts from the segment's own offset field: it skips that field and the one of
    // the closing segment, and so reaches the first listed id. The delta 1 is added to a listed
    // id, 4 + 1 = 5, but not to a listed 0, which means that there is no glyph.
    std::string const idsBehindSegments = format4({{0x41, 0x43, 1, 4}}, words(4, 0, 6));
    struct {
        char const* what;
        std::string subtable;
        unsigned int character;
        unsigned int glyph;
    } const cases[] = {
        {"format 0", format0, 0x41, 7},
        {"format 6", format6, 0x42, 9},
        {"format 6, behind its end", format6, 0x43, 0},
        {"format 4", format4({{0x41, 0x45, 5 - 0x41}}), 0x43, 7},
        {"format 4, listed ids", idsBehindSegments, 0x41, 5},
        {"a listed 0 stays 0", idsBehindSegments, 0x42, 0},
        {"listed outside the table", format4({{0x41, 0x43, 1, 400}}, words(4)), 0x41, 0},
        {"the last segment wins", format4({{0x40, 0x50, 5 - 0x40}, {0x42, 0x42, 20 - 0x42}}), 0x42, 20},
        {"beside it the first holds", format4({{0x40, 0x50, 5 - 0x40}, {0x42, 0x42, 20 - 0x42}}), 0x43, 8},
        {"more glyphs than the font has", format4({{0x41, 0x41, 300 - 0x41}}), 0x41, 0},
        {"format 12", words(12, 0) + dwords(28, 0, 1, 0x41, 0x42, 3), 0x41, 0},
        {"cut off", words(4, 32), 0x41, 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        BuiltFont const font(smallFont(GLYPHS, cmap({{3, 1, c.subtable}})));
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(c.character, 3, 1), c.glyph);
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(c.character, 1, 0), 0u);
    }
}

TEST(TTFTableCmap, ReadsManyOverlappingSegmentsAtOnce)
{
    // Going through each segment character by character would take 8000 * 65535, about 524 million
    // steps. The 8001 segments of 8 bytes, with the closing one, still fit into the 16-bit length.
    BuiltFont const font(smallFont(GLYPHS, cmap({{3, 1, format4(std::vector<CmapSegment>(8000, {0, 0xFFFE, 1}))}})));
    EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(4, 3, 1), 5u);
}

TEST(TTFTableCmap, TheFirstReadableSubtableOfAnEncodingCounts)
{
    // The third word is the language. A subtable with a language other than 0 is passed over, so
    // 0x41 gives 6 from the second subtable, not 5 from this one, and the third, a duplicate,
    // doesn't count.
    std::string const german = words(6, 12, 3, 0x41, 1, 5); // a Macintosh table of one language
    BuiltFont const font(smallFont(GLYPHS,
        cmap({{1, 0, german}, {1, 0, words(6, 12, 0, 0x41, 1, 6)}, {1, 0, words(6, 12, 0, 0x41, 1, 7)}, {3, 1, format4({{65, 66, 0}})}})));
    EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x41, 1, 0), 6u);
    EXPECT_EQ(font->m_cmap->GetCharForGlyphId(65, 3, 1), 65u);
    EXPECT_EQ(font->m_cmap->GetCharForGlyphId(7, 3, 1), 0u);
    EXPECT_EQ(font->m_cmap->GetCharForGlyphId(7, 3, 10), 7u); // no such encoding
}

TEST(TTFTableCmap, KeepsTheUsedCharacters)
{
    std::string const letters = format4({{0x20, 0x7E, 3 - 0x20}});
    std::string const scattered = format4({{0x41, 0x41, 9 - 0x41}, {0x42, 0x42, 5 - 0x42}, {0x4E00, 0x4E00, 200 - 0x4E00}});
    std::string const macintosh = words(0, 262, 0) + std::string(65, '\0') + "\x07\x09" + std::string(189, '\0');
    // Fills in the search fields behind the first four words. The closing segment counts too:
    // three segments make 4, so the fields are 8, 2 and 0; one segment makes 2, which gives 4, 1
    // and 0.
    auto const inUnicode = [](std::vector<CmapSegment> const& segments) {
        std::string subtable = format4(segments);
        int const count = static_cast<int>(segments.size()) + 1;
        int searched = 1, selector = 0;
        for (; 2 * searched <= count; searched *= 2)
            ++selector;
        return cmap({{3, 1, patched(subtable, 8, words(2 * searched, selector, 2 * (count - searched)))}});
    };
    // In the second case 0x42 had glyph 5 and 0x41 had glyph 9, so their new ids are 1 and 2. The
    // ids fall while the characters rise, and two segments are needed where the first case has
    // one. A subtable in which no character was marked is left out, but with no marks at all an
    // empty one for Unicode remains.
    struct {
        char const* what;
        std::string before;
        unsigned short platform, encoding;
        std::vector<unsigned int> used;
        std::string after;
    } const cases[] = {
        {"neighbours", cmap({{3, 1, letters}}), 3, 1, {0x42, 0x41}, inUnicode({{0x41, 0x42, 1 - 0x41}})},
        {"glyphs in another order", cmap({{3, 1, scattered}}), 3, 1, {0x41, 0x42, 0x4E00},
            inUnicode({{0x41, 0x41, 2 - 0x41}, {0x42, 0x42, 1 - 0x42}, {0x4E00, 0x4E00, 3 - 0x4E00}})},
        {"one that the font lacks", cmap({{3, 1, letters}}), 3, 1, {0x41, 0x3B1}, inUnicode({{0x41, 0x41, 1 - 0x41}})},
        {"none at all", cmap({{3, 1, letters}}), 3, 1, {}, inUnicode({})},
        {"only the encoding that is used", cmap({{1, 0, macintosh}, {3, 1, letters}}), 3, 1, {0x41}, inUnicode({{0x41, 0x41, 1 - 0x41}})},
        {"format 0 stays", cmap({{1, 0, macintosh}, {3, 1, letters}}), 1, 0, {0x41, 0x42},
            cmap({{1, 0, words(0, 262, 0) + std::string(65, '\0') + "\x01\x02" + std::string(189, '\0')}})},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        BuiltFont const font(smallFont(GLYPHS, c.before));
        EXPECT_EQ(writtenCmap(font, c.platform, c.encoding, c.used), c.after);
    }
}

TEST(TTFTableCmap, SaysWhetherACharacterIsThere)
{
    BuiltFont const font(smallFont(GLYPHS, cmap({{3, 1, format4({{0x41, 0x42, 5 - 0x41}, {0x9587, 0x9587, 9 - 0x9587}})}})));
    // The result 0 means that the font has the character, and 1 that it doesn't.
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x41), 0u);
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0xF042), 0u); // the same letter in the private area
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x6587), 1u); // 0x9587 differs from it in the same bits, but is another character
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x6587), 1u); // the answer stays the same
    EXPECT_EQ(font->setUsedCharacter(3, 0, 0x41), 1u);
    // The list is sorted and holds the codes as they were asked for, without duplicates: 0xF042
    // isn't turned into 0x42, and the missing 0x6587 is in it as well.
    EXPECT_EQ(font->m_cmap->GetUsedCharactersCodes(), (std::vector<unsigned int>{0x41, 0x6587, 0xF042}));

    ASSERT_EQ(font->update(), 0u);
    std::string const written = writtenBy(*font->m_cmap);
    // Glyph 6 came into the subset through 0xF042, so its plain code is found too, under the new
    // id 2.
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x42), 0u);
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x9587), 1u); // the subset doesn't have it any more
    EXPECT_EQ(font->update(), 0u);
    EXPECT_EQ(writtenBy(*font->m_cmap), written);
    EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x42, 3, 1), 2u);
}

TEST(TTFTableCmap, FindsSymbolsInThePrivateArea)
{
    FontTables const tables = smallFont(GLYPHS, cmap({{3, 0, format4({{0xF020, 0xF07E, 3 - 0xF020}})}}));
    for (bool const asUnicode : {false, true}) {
        BuiltFont const font(tables);
        font->m_isFromDisk = 1;
        font->m_cmap->m_requireUnicodeMap = asUnicode;
        std::string const written = writtenCmap(font, 3, 0, {'A', 'B'});
        // Behind the four bytes of the header come the platform and encoding of the first
        // subtable. When a Unicode map is required, the symbols move from encoding 0 to 1 and are
        // found by their plain codes; otherwise they keep their codes from 0xF000 up. The first
        // character in OS/2 is the private code in both cases.
        EXPECT_EQ(written.substr(4, 4), words(3, asUnicode ? 1 : 0));
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(asUnicode ? 'B' : 0xF000 | 'B', 3, asUnicode ? 1 : 0), 2u);
        EXPECT_EQ(font->m_os2->usFirstCharIndex, 0xF000 | 'A');
    }
}

// Neighbouring characters can share a segment if their ids rise with them. Here they fall, so
// there would be 12,000 segments of 8 bytes, 96,000 in all, more than the 65,535 that the length
// can express. One segment with a list needs 2 bytes for each character. All glyphs are used, so
// the ids stay the same.
TEST(TTFTableCmap, ListsGlyphsWhenThereAreTooManySegments)
{
    // In this font the glyphs go down while the characters go up.
    constexpr int COUNT = 12'000;
    std::string ids;
    for (int i = 0; i < COUNT; ++i)
        ids += words(COUNT - i);
    std::vector<std::string> const glyphs(COUNT + 1, "");
    BuiltFont const font(smallFont(glyphs, cmap({{3, 1, format4({{0x4E00, 0x4E00 + COUNT - 1, 0, 4}}, ids)}})));
    for (int i = 0; i < COUNT; ++i)
        font->setUsedCharacter(3, 1, static_cast<unsigned int>(0x4E00 + i));
    ASSERT_EQ(font->update(), 0u);
    for (int const i : {0, 1, 7000, COUNT - 1})
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(static_cast<unsigned int>(0x4E00 + i), 3, 1), static_cast<unsigned int>(COUNT - i));
}

// The 10,496 separate Han characters would take 83,968 bytes as segments of their own, too many
// for format 4. A list over the whole range, with 0 in the gaps, takes 41,984. Hangul adjoins and
// fits into one segment.
TEST(TTFTableCmap, HoldsTenThousandCharactersThatDontAdjoin)
{
    // Every second Han character, and all of Hangul.
    constexpr int HAN = 0x4E00, HANGUL = 0xAC00, HAN_COUNT = 20'992, HANGUL_COUNT = 11'172;
    std::vector<std::string> const glyphs(1 + HAN_COUNT + HANGUL_COUNT, "");
    BuiltFont const font(smallFont(glyphs,
        cmap({{3, 1, format4({{HAN, HAN + HAN_COUNT - 1, 1 - HAN}, {HANGUL, HANGUL + HANGUL_COUNT - 1, 1 + HAN_COUNT - HANGUL}})}})));
    for (int i = 0; i < HAN_COUNT; i += 2)
        font->setUsedCharacter(3, 1, static_cast<unsigned int>(HAN + i));
    for (int i = 0; i < HANGUL_COUNT; ++i)
        font->setUsedCharacter(3, 1, static_cast<unsigned int>(HANGUL + i));
    qel::StringOutputStream output;
    ASSERT_EQ(font->write(output, TTFFile::FORMAT_SFNT), 0u);
    ScratchDirectory const directory;
    std::string const path = directory.write("small.ttf", textOf(output.text()));
    // The width of a glyph is 500 more than its old id.
    EXPECT_EQ(
        askFontTools(path,
            {"len(f.getBestCmap())",
                "sum(f['hmtx'][g][0] != 501 + (c - 0x4E00 if c < 0xAC00 else 20992 + c - 0xAC00) for c, g in f.getBestCmap().items())"}),
        (std::vector<std::string>{std::to_string(HAN_COUNT / 2 + HANGUL_COUNT), "0"}));
}

TEST(TTFTableCmap, ACallersMapGoesFirst)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    HVHASH__* const map = SPHashCreate(SPKEY_LONG);
    for (auto const& [character, glyph] : {std::pair<int, unsigned short>{0x41, 7}, {0x3B1, 9}, {0x42, 5000}})
        SPHashAddByLong(map, character, &glyph, sizeof glyph, nullptr);
    {
        // The inner block destroys the font before the map that was handed to it.
        BuiltFont const font(smallFont(GLYPHS, cmap({{3, 1, format4({{0x41, 0x43, 20 - 0x41}})}})));
        EXPECT_EQ(font->m_cmap->setFontCharMap(nullptr), 1u);
        EXPECT_EQ(font->m_cmap->setFontCharMap(map), 0u);
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x41, 3, 1), 7u);
        // An entry of the map hides the font's own one even if its glyph doesn't exist: the answer
        // is 0, not 21. 0x43 isn't in the map, so the font's segment answers.
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x42, 3, 1), 0u); // the font has no such glyph
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x43, 3, 1), 22u);
        writtenCmap(font, 3, 1, {0x41, 0x3B1});
        EXPECT_EQ(font->subsetGlyphs(), (std::vector<unsigned short>{0, 7, 9}));
        // The map still says 9, an old id. After the cut it has to be translated, and glyph 9 is
        // the third of the subset.
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar(0x3B1, 3, 1), 2u);
    }
    SPHashDestroy(map);
}
