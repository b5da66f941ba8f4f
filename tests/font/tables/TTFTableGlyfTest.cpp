/*
 * Checks which glyphs a cut-down font keeps, how their outlines are written, and what happens to
 * outlines and offsets that make no sense. The tests change the bytes of a small font's tables,
 * mark characters, and let update() choose and renumber the glyphs; glyf, loca, maxp and hmtx must
 * then agree on the new ids. Glyph 0 is in the subset even if no character asks for it, and
 * composites bring their components along. An outline that can't be read becomes an empty glyph,
 * and the rest of the font is still written.
 */
#include "rq_core/font/tables/TTFTableGlyf.h"

#include "font/SmallFont.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableLoca.h"
#include "rq_core/font/tables/TTFTableMaxp.h"

namespace {

std::string const ALL_GLYPHS = cmap({{3, 1, format4({{0, 100, 0}})}}); // each glyph's character is its id

BuiltFont subsetFont(FontTables const& tables, std::vector<unsigned int> const& characters)
{
    BuiltFont font(tables);
    for (unsigned int const c : characters)
        font->setUsedCharacter(3, 1, c);
    EXPECT_EQ(font->update(), 0u);
    return font;
}

}

TEST(TTFTableGlyf, NumbersComponentsBehindTheirComposite)
{
    std::vector<std::string> glyphs(10, triangle(10));
    glyphs[2] = composite({6, 4});
    glyphs[6] = composite({8, 1});
    glyphs[3] = "";
    glyphs[9] = composite({9, 700}); // itself, and a glyph that isn't there
    BuiltFont const font = subsetFont(smallFont(glyphs, ALL_GLYPHS), {2, 3, 5, 9});
    // Components are taken depth first: 2 brings 6, which brings 8 and 1 before 4 has its turn. So
    // glyph 6 has the new id 2 and glyph 4 the id 5, and composite({6, 4}) is written as
    // composite({2, 5}).
    EXPECT_EQ(font->subsetGlyphs(), (std::vector<unsigned short>{0, 2, 6, 8, 1, 4, 3, 5, 9}));
    EXPECT_EQ(font->getNewGlyphID(6), 2u);
    EXPECT_EQ(font->getNewGlyphID(7), 0u);
    // The blank glyph 3 adds no bytes. Glyph 9 now refers to itself as 8, and the missing 700
    // becomes 0.
    EXPECT_EQ(writtenBy(*font->m_glyf),
        glyphs[0] + composite({2, 5}) + composite({3, 4}) + glyphs[8] + glyphs[1] + glyphs[4] + glyphs[5] + composite({8, 0}));
    EXPECT_EQ(font->m_maxp->numGlyphs, 9);
    // The new glyph 3 is the old 8, and widths are 500 more than the old id.
    EXPECT_EQ(font->m_hmtx->GetWidthForGlyph(3), 508);
    EXPECT_EQ(writtenBy(*font->m_loca).size(), 10u * 4);
}

TEST(TTFTableGlyf, AnyDepthOfCompositesIsFine)
{
    // No character is marked: glyph 0 alone pulls in the whole chain. A function that called
    // itself for each component would be 60,000 calls deep.
    constexpr int COUNT = 60'000;
    std::vector<std::string> glyphs;
    for (int i = 0; i < COUNT; ++i)
        glyphs.push_back(i + 1 < COUNT ? composite({i + 1}) : triangle(1));
    EXPECT_EQ(subsetFont(smallFont(glyphs, ALL_GLYPHS), {})->subsetGlyphs().size(), std::size_t{COUNT});
}

TEST(TTFTableGlyf, ADamagedGlyphIsWrittenEmpty)
{
    std::string const sound = triangle(10);
    // The header has 10 bytes, then come the last point of the single contour, the instruction
    // count and the flags.
    constexpr std::size_t LAST_POINT = 10, INSTRUCTION_COUNT = 12, FIRST_FLAG = 14;
    // The flag 0x3F has its repeat bit set, and 0xFF repeats it 255 times, far more than the three
    // points. In the composite, byte 16 holds the flags of the second component; 0x20 announces
    // another one, but the data ends there. Bytes behind a sound outline keep their number but are
    // written as 0.
    struct {
        char const* what;
        std::string glyph;
        std::string written;
    } const cases[] = {
        {"sound", sound, sound},
        {"garbage behind the outline", sound + "more", sound + std::string(4, '\0')},
        {"a flag that is repeated too often", patched(sound, FIRST_FLAG, "\x3F\xFF"), ""},
        {"no last point", patched(sound, LAST_POINT, words(0xFFFF)), ""},
        {"instructions without end", patched(sound, INSTRUCTION_COUNT, words(5000)), ""},
        {"contours without end", patched(sound, 0, words(5000)), ""},
        {"end points that fall", words(2, 0, 0, 10, 10, 3, 2, 0) + std::string(40, '\0'), ""},
        {"cut off", sound.substr(0, 18), ""},
        {"components without end", patched(composite({1, 1}), 16, words(0x20)), ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        FontTables const tables = smallFont({"", sound, c.glyph}, ALL_GLYPHS);
        GlyfTableEntry entry;
        EXPECT_EQ(BuiltFont(tables)->readGlyph(entry, 2), c.written.empty() ? 0u : 1u);
        EXPECT_EQ(entry.xMax, c.written.empty() ? 0 : 10);
        std::string const glyf = writtenBy(*subsetFont(tables, {2})->m_glyf);
        EXPECT_EQ(glyf, c.written.empty() ? std::string(1, '\0') : c.written); // browsers refuse an empty table
    }
}

TEST(TTFTableGlyf, OffsetsThatMakeNoSenseGiveNoGlyph)
{
    std::string const glyph = triangle(10);
    unsigned int const size = static_cast<unsigned int>(glyph.size());
    struct {
        char const* what;
        std::string loca;
        std::string written;
    } const cases[] = {
        {"falling", dwords(0, size, 0, 2 * size), glyph},
        {"behind the table", dwords(0, size, 5 * size, 6 * size), glyph},
        {"too few", dwords(0, size), glyph},
        {"all the same glyph, longer than the table", dwords(0, 2 * size, 2 * size, 2 * size), glyph + std::string(size, '\0')},
        {"none", "", std::string(1, '\0')},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        FontTables tables = smallFont({glyph, glyph, ""}, ALL_GLYPHS);
        tableOf(tables, "loca") = c.loca;
        // The temporary font lives until the end of the whole statement, so its glyf can still be
        // written here.
        EXPECT_EQ(writtenBy(*subsetFont(tables, {1, 2})->m_glyf), c.written);
    }
}

TEST(TTFTableGlyf, ReadsUnsoundOutlinesOnlyUpToTheSizeOfTheTable)
{
    std::string const sound = triangle(10);
    std::string const unsound = patched(sound + sound, 0, words(5000)); // contours without end
    std::size_t const start = unsound.size(), end = start + sound.size();
    // The table has the length of three sound glyphs, and the unsound bytes that of two. Read
    // once, they leave the last glyph readable. Claimed by glyphs 0, 2 and 4 they add up to six,
    // more than the table, and then even the sound glyph 5 is given up.
    struct {
        std::string loca;
        std::string written;
    } const cases[] = {
        {dwords(0, start, start, start, start, start, end), sound},
        {dwords(0, start, 0, start, 0, start, end), std::string(1, '\0')}, // three glyphs claim the unsound bytes
    };
    for (auto const& c : cases) {
        FontTables tables = smallFont({unsound, "", "", "", "", sound}, ALL_GLYPHS);
        tableOf(tables, "loca") = c.loca;
        EXPECT_EQ(writtenBy(*subsetFont(tables, {1, 2, 3, 4, 5})->m_glyf), c.written);
    }
}

TEST(TTFTableGlyf, ReadsTheGlyphsThatTheFontHasNow)
{
    BuiltFont const font = subsetFont(smallFont({triangle(2), triangle(4), triangle(6), ""}, ALL_GLYPHS), {2, 3});
    GlyfTableEntry entry;
    // Ids are the new ones after the cut: 1 is the old glyph 2, and 2 the old 3. A blank glyph
    // counts as read, while 3 no longer exists.
    EXPECT_EQ(font->readGlyph(entry, 1), 1u);
    EXPECT_EQ(entry.xMax, 6);
    EXPECT_EQ(entry.flags.size(), 3u);
    EXPECT_EQ(font->readGlyph(entry, 2), 1u); // a blank
    EXPECT_EQ(entry.hasData, 0);
    EXPECT_EQ(font->readGlyph(entry, 3), 0u);
    unsigned char bytes[64];
    EXPECT_EQ(std::string(bytes, bytes + font->m_glyf->PlayGlyfToBuffer(bytes, 1)), triangle(6));
    font->removeTable(font->m_loca);
    EXPECT_EQ(font->readGlyph(entry, 1), 0u);
}

TEST(TTFTableLoca, KeepsItsFormat)
{
    // Short offsets are stored halved, so a glyph has to start at an even byte.
    std::string const glyph = triangle(10) + '\0';
    ASSERT_EQ(glyph.size() % 2, 0u);
    FontTables tables = smallFont({"", "", ""}, ALL_GLYPHS);
    tableOf(tables, "glyf") = glyph + glyph;
    tableOf(tables, "loca") = words(0, glyph.size() / 2, glyph.size() / 2, glyph.size());
    // Byte 50 of head holds the format of loca; 0 stands for the short one.
    tableOf(tables, "head").replace(50, 2, words(0));
    BuiltFont const font = subsetFont(tables, {2});
    EXPECT_EQ(writtenBy(*font->m_loca), words(0, glyph.size() / 2, glyph.size()));
}
