/*
 * Builds small fonts around the tested tables, cuts the glyphs down, and compares the bytes that a
 * table then writes with bytes worked out by hand. The tables take the new glyph order from the
 * font, so a test sets the subset there first and calls the table's Update() afterwards. vmtx also
 * depends on vhea, which must be added before it and whose count of long entries it changes. Other
 * tests check a real font with fontTools and ots-sanitize, or feed damaged tables to the same
 * calls.
 */
#include "font/AddedTable.h"
#include "font/FontTools.h"
#include "font/LoneTable.h"
#include "font/SmallFont.h"
#include "rq_core/font/tables/TTFTableHdmx.h"
#include "rq_core/font/tables/TTFTableKern.h"
#include "rq_core/font/tables/TTFTableLtsh.h"
#include "rq_core/font/tables/TTFTableVhea.h"
#include "rq_core/font/tables/TTFTableVmtx.h"
#include "util/ScratchDirectory.h"

#include <cstdlib>

// The tables hdmx, kern, LTSH, vhea and vmtx.

namespace {

char const* const DEJAVU = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

std::string maxpWith(int numGlyphs)
{
    return dwords(0x00005000) + words(numGlyphs);
}
// The count is the last field of the 36 bytes. The filler before it isn't 0, so a table that
// clears those bytes no longer compares equal.
std::string vheaWith(int numOfLongVerMetrics)
{
    return std::string(34, '\7') + words(numOfLongVerMetrics);
}
// The length in the header counts the header's own six bytes too.
std::string kernSubtable(int coverage, std::string const& rest)
{
    return words(0, 6 + rest.size(), coverage) + rest;
}

/// Puts the table into a font with five glyphs, and compares what it writes after the font was cut down to some of them, in another order.
template<typename Table>
void expectUpdated(char const* tag, std::string const& source, std::string const& updated)
{
    SCOPED_TRACE(testing::Message() << tag << " of " << source.size() << " bytes");
    std::string const file = builtFont({{tag, source}, {"maxp", maxpWith(5)}});
    BuiltFont const font(file);
    Table* const table = added<Table>(*font.get(), file, tag);
    EXPECT_EQ(table->Update(), 0u); // all glyphs are still there
    EXPECT_EQ(writtenBy(*table), source);
    EXPECT_EQ(playedBy(*table), source);

    // These are old ids in their new order: old glyph 3 becomes 2, old 2 becomes 3, and 4 is
    // dropped. So abcde turns into abdc.
    font->setSubsetGlyphs({0, 1, 3, 2});
    EXPECT_EQ(table->update(), 0u); // TTFFont::update() calls this
    EXPECT_EQ(writtenBy(*table), source);
    for (int i = 0; i < 2; ++i) { // the second time it doesn't take the new ids for old ones
        EXPECT_EQ(table->Update(), 0u);
        EXPECT_EQ(writtenBy(*table), updated);
        EXPECT_EQ(table->m_directory.length, updated.size());
    }
}

}

TEST(SecondaryTables, KeepTheEntriesOfASubset)
{
    expectUpdated<TTFTableLtsh>("LTSH", words(0, 5) + "abcde", words(0, 4) + "abdc");
    // A record has two bytes, then one per glyph, and is padded to a multiple of four. Five glyphs
    // need one byte of padding and four need two, so the record size stays 8.
    expectUpdated<TTFTableHdmx>("hdmx", words(0, 2) + dwords(8) + "\x0A_abcde" + '\0' + "\x0B_ABCDE" + '\0',
        words(0, 2) + dwords(8) + "\x0A_abdc" + std::string(2, '\0') + "\x0B_ABDC" + std::string(2, '\0'));

    std::string const classes = kernSubtable(0x0201, words(4, 14, 20, 26, 1, 1, 2, 2, 1, 2, 9, 9));
    // The lowest bit of the coverage, which marks horizontal kerning, is clear here. Like the
    // class subtable of format 2, this one is kept byte for byte, even with its pair for the
    // dropped glyph 4.
    std::string const vertical = kernSubtable(0x0000, words(1, 6, 0, 0) + words(1, 4, -10));
    // Pairs with glyph 4 go. The others are renumbered and sorted again by their new ids: (2, 3,
    // 5) becomes (3, 2, 5) and moves in front of (3, 3, 4). The search fields follow the count:
    // five pairs of 6 bytes give 4 * 6 = 24, the exponent 2, and (5 - 4) * 6 = 6.
    expectUpdated<TTFTableKern>("kern",
        words(0, 3) + classes + kernSubtable(1, words(7, 24, 2, 18) + words(0, 2, 1, 1, 2, 2, 1, 4, 3, 2, 2, 4, 2, 3, 5, 3, 1, 6, 4, 1, 7))
            + vertical,
        words(0, 3) + classes + kernSubtable(1, words(5, 24, 2, 6) + words(0, 3, 1, 1, 3, 2, 2, 1, 6, 3, 2, 5, 3, 3, 4)) + vertical);
    // When the last pair goes, the empty subtable stays. Its search range is 6, as for one pair,
    // and its range shift is 0, not negative.
    expectUpdated<TTFTableKern>(
        "kern", words(0, 1) + kernSubtable(5, words(1, 6, 0, 0) + words(4, 4, 9)), words(0, 1) + kernSubtable(5, words(0, 6, 0, 0)));
}

TEST(SecondaryTables, KeepTheHeightOfEachGlyph)
{
    // A long entry holds a height and a bearing; later glyphs have a bearing and share the last
    // height. For {0, 3, 1} the heights are 900, 800, 800, so two long entries and the bearing 2
    // are enough. In the fourth case vhea claims 9 long entries, but the table has two: glyph 3
    // gets zeros, and so does glyph 7, which the font lacks. With a count of 0 the words are all
    // bearings, and the first glyph gets a long entry with height 0.
    struct {
        int longCount;
        std::string vmtx;
        std::vector<unsigned short> glyphs;
        int updatedLongCount;
        std::string updated;
    } const cases[] = {
        {2, words(900, 1, 800, 2, 3, 4), {0, 3, 1}, 2, words(900, 1, 800, 4, 2)},
        {2, words(900, 1, 800, 2, 3, 4), {0, 3, 2}, 3, words(900, 1, 800, 4, 800, 3)}, // the last height went with its glyph
        {1, words(900, 1, 2, 3, 4), {0, 2}, 1, words(900, 1, 3)},
        {9, words(900, 1, 800, 2), {0, 1, 3, 7}, 3, words(900, 1, 800, 2, 0, 0, 0)},
        {0, words(1, 2, 3, 4), {0, 2}, 1, words(0, 1, 3)},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << c.longCount << " and " << c.glyphs.size());
        std::string const file = builtFont({{"maxp", maxpWith(4)}, {"vhea", vheaWith(c.longCount)}, {"vmtx", c.vmtx}});
        BuiltFont const font(file);
        // vmtx can't be read without the count in vhea, so it is refused until vhea is there.
        EXPECT_FALSE(added<TTFTableVmtx>(*font.get(), file, "vmtx"));
        auto* const vhea = added<TTFTableVhea>(*font.get(), file, "vhea");
        auto* const vmtx = added<TTFTableVmtx>(*font.get(), file, "vmtx");
        font->setSubsetGlyphs(c.glyphs);
        for (int i = 0; i < 2; ++i) {
            EXPECT_EQ(vmtx->Update(), 0u);
            EXPECT_EQ(writtenBy(*vmtx), c.updated);
            EXPECT_EQ(writtenBy(*vhea), vheaWith(c.updatedLongCount));
        }
    }
}

TEST(SecondaryTables, TellTheHeightOfCharacters)
{
    FontTables tables = smallFont({triangle(2), triangle(10), triangle(20)}, cmap({{3, 1, format4({{0x41, 0x42, 1 - 0x41}})}}));
    tables.emplace_back("vhea", vheaWith(2));
    tables.emplace_back("vmtx", words(900, 1, 800, 2, 3));
    std::string const file = builtFont(tables);
    BuiltFont const font(file);
    EXPECT_EQ(font->getCharAdvanceHeight(0x41, 3, 1), 10);
    added<TTFTableVhea>(*font.get(), file, "vhea");
    font->addTable(added<TTFTableVmtx>(*font.get(), file, "vmtx"));
    EXPECT_EQ(font->getCharAdvanceHeight(0x41, 3, 1), 800);
    EXPECT_EQ(font->getCharAdvanceHeight(0x42, 3, 1), 20); // it has no height of its own
    font->removeTable(font->getTable(tableTag("vmtx")));
    EXPECT_EQ(font->getCharAdvanceHeight(0x41, 3, 1), 10);
}

TEST(SecondaryTables, KeepKerningInARealFont)
{
    std::string const file = readFile(DEJAVU);
    BuiltFont const font(file);
    auto* const kern = added<TTFTableKern>(*font.get(), file, "kern");
    EXPECT_TRUE(playedBy(*kern) == tableOf(file, "kern"));
    for (char const character : std::string("AVATAR To."))
        font->setUsedCharacter(3, 1, static_cast<unsigned char>(character));
    font->setUsedCharacter(3, 1, 0xC4); // with A as a component
    EXPECT_EQ(font->update(), 0u);
    EXPECT_EQ(kern->Update(), 0u);

    qel::StringOutputStream bytes;
    EXPECT_EQ(font->write(bytes, TTFFile::FORMAT_SFNT), 0u);
    ScratchDirectory const directory;
    std::string const small = directory.write("small.ttf", textOf(bytes.text()));
    EXPECT_EQ(std::system(("ots-sanitize " + small + " >/dev/null").c_str()), 0);
    // Asked of the real font, this lists the pairs whose two glyphs are also in the small font, so
    // both answers must agree.
    std::string const pairs = "sorted((l, r, v) for names in [TTFont('" + small
        + "').getGlyphOrder()] for (l, r), v in f['kern'].kernTables[0].kernTable.items() if l in names and r in names)";
    std::vector<std::string> const answers = askFontTools(small, {pairs});
    // Two empty lists would agree as well, so one known pair has to be there.
    EXPECT_NE(answers.at(0).find("('A', 'V', "), std::string::npos);
    EXPECT_EQ(answers, askFontTools(DEJAVU, {pairs}));
}

TEST(SecondaryTables, FindPowersOfTwo)
{
    struct {
        unsigned short number, power, exponent;
    } const cases[] = {{0, 1, 0}, {1, 1, 0}, {5, 4, 2}, {8, 8, 3}, {65535, 32768, 15}};
    for (auto const& c : cases) {
        EXPECT_EQ(TTFTableKern::LP2LE(c.number), c.power);
        EXPECT_EQ(TTFTableKern::Log2LP2LE(c.power), c.exponent);
    }
    EXPECT_EQ(TTFTableKern::Log2LP2LE(0), 0);
}

TEST(SecondaryTables, SurviveDamage)
{
    std::string const kern = tableOf(readFile(DEJAVU), "kern");
    std::string const hdmx = words(0, 2) + dwords(304) + std::string(608, 'w');
    std::string const widths(300, 'w');
    std::mt19937 random(1);
    for (int i = 0; i < 500; ++i) {
        std::string const file = builtFont(
            {{"LTSH", damaged(words(0, 300) + widths, random)}, {"hdmx", damaged(hdmx, random)}, {"kern", damaged(kern, random)},
                {"maxp", maxpWith(300)}, {"vhea", damaged(vheaWith(90) + widths, random)}, {"vmtx", damaged(widths + widths, random)}});
        BuiltFont const font(file);
        // Elements in braces are evaluated from left to right, so vhea is added before vmtx needs
        // it. The casts below rely on the same order.
        std::vector<TTFTableParsed*> const tables = {added<TTFTableLtsh>(*font.get(), file, "LTSH"),
            added<TTFTableHdmx>(*font.get(), file, "hdmx"), added<TTFTableKern>(*font.get(), file, "kern"),
            added<TTFTableVhea>(*font.get(), file, "vhea"), added<TTFTableVmtx>(*font.get(), file, "vmtx")};
        for (TTFTableParsed* const table : tables)
            EXPECT_LE(playedBy(*table).size(), 4 * kern.size());
        font->setSubsetGlyphs({0, 250, 36, 2000, 65535});
        static_cast<TTFTableLtsh*>(tables[0])->Update();
        static_cast<TTFTableHdmx*>(tables[1])->Update();
        static_cast<TTFTableKern*>(tables[2])->Update();
        static_cast<TTFTableVmtx*>(tables[4])->Update();
        for (TTFTableParsed* const table : tables)
            writtenBy(*table);
    }
}
