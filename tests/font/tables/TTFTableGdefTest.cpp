/*
 * Checks that GDEF, cut down to the glyphs in use, keeps their classes, attachment points and
 * ligature carets. A test marks glyphs in the font that comes with the table, calls Update(), and
 * reads the result through playedBy(). Glyphs keep their old ids here, and a part with nothing
 * left gets the offset 0. A real table is also played unchanged and compared by fontTools, and
 * damaged ones go through the same calls.
 */
#include "rq_core/font/tables/TTFTableGdef.h"
#include "font/FontTools.h"
#include "font/LoneTable.h"
#include "util/ScratchDirectory.h"

namespace {

char const* const DEJAVU = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

/// The offsets are those of the glyph classes, attachment points, carets and mark classes.
std::string gdef(int classes, int points, int carets, int marks, std::string const& rest)
{
    // The header takes 12 bytes, so an offset of 12 points to the start of rest.
    return dwords(0x00010000) + words(classes, points, carets, marks) + rest;
}

}

TEST(TTFTableGdef, KeepsWhatUsedGlyphsNeed)
{
    std::string const device = words(12, 13, 3, 0x0102);
    // In the first case the row starts at glyph 5, so glyph 6 has class 1 and glyph 8 class 3; 3
    // and 20 lie outside it. Each kept glyph becomes a range of its own. Points are written in
    // front of their coverage, which moves from 8 to 22, but carets behind theirs. Both ligatures
    // share the carets at 18, and glyph 5 keeps all three, with the device table of the last. In
    // the final case glyph 9 is the second one covered, but there is only one record, so nothing
    // is left.
    struct {
        char const* what;
        std::string source;
        std::vector<unsigned short> glyphs;
        std::string kept;
    } const cases[] = {
        {"classes of a row of glyphs", gdef(12, 0, 0, 0, words(1, 5, 4, 1, 1, 2, 3)), {3, 6, 8, 20},
            gdef(12, 0, 0, 0, words(2, 2, 6, 6, 1, 8, 8, 3))},
        {"the first range wins", gdef(12, 0, 0, 0, words(2, 2, 10, 20, 1, 15, 30, 2)), {16}, gdef(12, 0, 0, 0, words(2, 1, 16, 16, 1))},
        {"no mark is left", gdef(12, 0, 0, 22, words(2, 1, 5, 5, 1) + words(2, 1, 9, 9, 1)), {5}, gdef(12, 0, 0, 0, words(2, 1, 5, 5, 1))},
        {"points", gdef(0, 12, 0, 0, words(8, 2, 16, 22) + words(1, 2, 4, 9) + words(2, 1, 2) + words(3, 3, 4, 5)), {4, 9},
            gdef(0, 12, 0, 0, words(22, 2, 8, 14) + words(2, 1, 2) + words(3, 3, 4, 5) + words(1, 2, 4, 9))},
        {"carets of the second of two ligatures",
            gdef(0, 0, 12, 0,
                words(8, 2, 18, 18) + words(2, 1, 4, 5, 0) + words(3, 8, 12, 16) + words(1, 50) + words(2, 7) + words(3, -9, 6) + device),
            {5},
            gdef(0, 0, 12, 0,
                words(6, 1, 12) + words(1, 1, 5) + words(3, 8, 12, 16) + words(1, 50) + words(2, 7) + words(3, -9, 6) + device)},
        {"a glyph beyond the records", gdef(0, 12, 0, 0, words(6, 1, 14) + words(1, 2, 4, 9) + words(1, 3)), {9}, gdef(0, 0, 0, 0, "")},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        LoneTable<TTFTableGdef> const table(c.source);
        for (unsigned short const glyph : c.glyphs)
            table.font().useGlyph(glyph);
        EXPECT_EQ(table->Update(), 0u);
        std::string kept = c.kept;
        // The played table is filled up with zeros, so the expected bytes must be too.
        kept.resize(paddedTableSize(static_cast<unsigned int>(kept.size())));
        EXPECT_EQ(playedBy(*table), kept);
        // The font still writes the table of its file.
        EXPECT_EQ(writtenBy(*table), c.source);
    }
}

TEST(TTFTableGdef, LeavesOutWhatIsTooFarAway)
{
    // One range for each of 12,000 glyphs takes 72 KB.
    std::string classes = words(1, 1, 12000);
    for (int i = 0; i < 12000; ++i)
        classes += words(1);
    // Adjoining glyphs of the same class aren't joined into one range. The mark classes would
    // start at 12 + 4 + 72,000 = 72,016, which a 16-bit offset can't express, so they are dropped
    // and their offset is 0.
    LoneTable<TTFTableGdef> const table(gdef(12, 0, 0, 12 + classes.size(), classes + words(2, 1, 1, 9, 1)));
    for (unsigned short glyph = 1; glyph <= 12000; ++glyph)
        table.font().useGlyph(glyph);
    table->Update();
    std::string const played = playedBy(*table);
    EXPECT_EQ(played.size(), 12u + 4 + 6 * 12000);
    EXPECT_EQ(played.substr(0, 12), gdef(12, 0, 0, 0, ""));
}

/// Reads the table of a real font, writes it, and compares.
TEST(TTFTableGdef, IsUnderstoodByFontTools)
{
    std::string const font = readFile(DEJAVU);
    LoneTable<TTFTableGdef> const table(tableOf(font, "GDEF"));
    ScratchDirectory const directory;
    std::string const path = directory.path() + "/small.ttf";
    // The temporary stream is closed at the end of this statement, before fontTools opens the
    // file.
    std::ofstream(path, std::ios::binary) << builtFont(
        {{"GDEF", playedBy(*table)}, {"maxp", tableOf(font, "maxp")}, {"post", tableOf(font, "post")}});
    std::vector<std::string> const expressions = {
        "sorted(f['GDEF'].table.GlyphClassDef.classDefs.items())",
        "sorted(f['GDEF'].table.MarkAttachClassDef.classDefs.items())",
        "f['GDEF'].table.LigCaretList.Coverage.glyphs",
        "[[c.Coordinate for c in g.CaretValue] for g in f['GDEF'].table.LigCaretList.LigGlyph]",
    };
    std::vector<std::string> const answers = askFontTools(path, expressions);
    // Without this, two empty answers would pass as equal.
    EXPECT_EQ(answers.size(), expressions.size());
    EXPECT_EQ(answers, askFontTools(DEJAVU, expressions));
}

TEST(TTFTableGdef, SurvivesDamage)
{
    std::string const sound = tableOf(readFile(DEJAVU), "GDEF");
    std::mt19937 random(1);
    for (int i = 0; i < 300; ++i) {
        LoneTable<TTFTableGdef> const table(damaged(sound, random));
        for (unsigned short glyph = 1; glyph < 6000; glyph = static_cast<unsigned short>(glyph + 7))
            table.font().useGlyph(glyph);
        // Playing before and after Update() takes the damaged bytes through both the full table
        // and the reduced one.
        playedBy(*table);
        table->Update();
        playedBy(*table);
    }
}
