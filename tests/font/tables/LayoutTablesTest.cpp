/*
 * Feeds small handmade GPOS and GSUB tables to the parsing classes and checks the bytes that come
 * out again. Playing a table writes what its fields hold, so bytes that were not read into fields
 * come back as 0, while writing an unchanged table gives its source. The lists of cases use this
 * to show how far a subtable is understood. Other tests compare real fonts with FontTools, call
 * single read and write methods, and check that bad counts and offsets lead to omission, a certain
 * exception or a limited amount of work.
 */
#include "font/FontTools.h"
#include "font/LoneTable.h"
#include "rq_core/font/tables/TTFTableGpos.h"
#include "rq_core/font/tables/TTFTableGsub.h"
#include "util/ScratchDirectory.h"

// GPOS and GSUB.

namespace {

std::string dejavu(std::string const& name)
{
    return "/usr/share/fonts/truetype/dejavu/" + name + ".ttf";
}

/// A table with a single lookup, which has one subtable.
std::string withLookup(int type, std::string const& subtable)
{
    // The header takes 10 bytes, the lookup list 4 and the lookup 8, so the subtable starts at 22.
    // Each offset counts from the structure that contains it: 10 from the table, 4 from the list
    // and 8 from the lookup.
    std::string const lookupList = words(1, 4);
    std::string const lookup = words(type, 0, 1, 8);
    return dwords(0x00010000) + words(0, 0, 10) + lookupList + lookup + subtable;
}

// Works on a copy, which resize() fills up with zeros. Played tables have the padded size, written
// ones their true length.
std::string padded(std::string bytes)
{
    bytes.resize(paddedTableSize(static_cast<unsigned int>(bytes.size())));
    return bytes;
}

// These are 6 bytes: format 1, a count of 1 and the glyph. The offsets in the cases step over
// them, as from 8 to 14.
std::string const GLYPH_7 = words(1, 1, 7); // a coverage table

struct SubtableCase {
    char const* what;
    int type;
    std::string held;        // what the fields hold and PlayDataToBuffer() writes
    std::string unheld = ""; // what stands behind it
};

template<typename Table>
void expectPlayed(std::vector<SubtableCase> const& cases)
{
    for (SubtableCase const& c : cases) {
        SCOPED_TRACE(c.what);
        std::string const source = withLookup(c.type, c.held + c.unheld);
        LoneTable<Table> const table(source);
        // The unheld bytes keep their room but have to be 0, so a case fails when a field is lost
        // and also when more is read than expected.
        EXPECT_EQ(playedBy(*table), padded(withLookup(c.type, c.held + std::string(c.unheld.size(), '\0'))));
        EXPECT_EQ(writtenBy(*table), source);
    }
}

/// GPOS and GSUB have the same lookups under other numbers.
std::vector<SubtableCase> contextCases(int context, int chainContext)
{
    // The count of an input sequence includes its first glyph, which the coverage already gives:
    // words(2, 1, 9, 0, 3) has two glyphs but stores just the 9, followed by one record. An offset
    // of 0 in the list of sets stands for a class without rules. Of an unknown format nothing but
    // the format itself is held.
    return {
        {"glyphs", context, words(1, 8, 1, 14) + GLYPH_7 + words(1, 4) + words(2, 1, 9, 0, 3)},
        {"a single glyph", context, words(1, 8, 1, 14) + GLYPH_7 + words(1, 4) + words(1, 1, 0, 3)},
        {"classes, none of them 0", context, words(2, 12, 18, 2, 0, 28) + GLYPH_7 + words(2, 1, 9, 9, 1) + words(1, 4) + words(1, 0)},
        {"sets of glyphs", context, words(3, 2, 1, 14, 20, 0, 3) + GLYPH_7 + GLYPH_7},
        {"an unknown format", context, words(4), words(6, 0, 0) + GLYPH_7},
        {"chained glyphs", chainContext,
            words(1, 8, 1, 14) + GLYPH_7 + words(1, 4) + words(1, 5) + words(2, 6) + words(1, 7) + words(1, 0, 3)},
        {"chained classes", chainContext,
            words(2, 14, 20, 24, 28, 1, 32) + GLYPH_7 + words(2, 0) + words(2, 0) + words(2, 0) + words(1, 4) + words(0, 1, 0, 0)},
        {"chained sets of glyphs", chainContext, words(3, 0, 2, 20, 26, 1, 32, 1, 0, 3) + GLYPH_7 + GLYPH_7 + GLYPH_7},
    };
}

}

TEST(LayoutTables, PlayPositioningSubtables)
{
    // In the ligature case two ligatures share this anchor: they start at 6 and 20 in their array,
    // and 6 + 28 and 20 + 14 are both 34.
    std::string const anchor = words(1, 5, 6);
    // Value format 4 is the advance alone, so each pair takes two words: glyph 5 with -40 and
    // glyph 6 with 30.
    std::string const pair = words(1, 12, 4, 0, 1, 18) + GLYPH_7 + words(2, 5, -40, 6, 30);
    // The bits of a value format say which words a value has; 0x0010 is a device offset. A device
    // in format 1 for the sizes 11 to 15 has five deltas of 2 bits, which fit in one word. In
    // format 3 they have 8 bits, 40 together, and need three words. Format 0x8000 marks a
    // variation index, which has no deltas. Bit 0x0100 belongs to no field, so the 65535 values of
    // that case take no bytes.
    expectPlayed<TTFTableGpos>({
        {"a placement without a device", 1, words(1, 10, 0x0011, 5, 0) + GLYPH_7},
        {"a device", 1, words(1, 8, 0x0010, 14) + GLYPH_7 + words(11, 15, 1, 0x1234)},
        {"a variation", 1, words(1, 8, 0x0010, 14) + GLYPH_7 + words(11, 15, 0x8000), words(1)},
        {"a device that ends before it starts", 1, words(1, 8, 0x0010, 14) + GLYPH_7 + words(15, 11, 1), words(1)},
        {"a value for each glyph", 1, words(2, 12, 4, 2, 7, 9) + words(1, 2, 3, 4)},
        {"values without fields", 1, words(2, 8, 0x0100, 65535) + GLYPH_7},
        {"an unknown coverage", 1, words(1, 8, 4, 5) + words(5, 1, 3, 4, 0)},
        {"an unknown format", 1, words(3), words(6) + GLYPH_7},
        {"pairs", 2, pair},
        {"a device of a pair", 2, words(1, 12, 0x0040, 0, 1, 18) + GLYPH_7 + words(1, 5, 24) + words(12, 12, 2, 0x4000)},
        {"pairs of classes", 2, words(2, 24, 4, 0, 30, 38, 2, 2, 1, 2, 3, 4) + GLYPH_7 + words(1, 7, 1, 1) + words(2, 1, 9, 9, 1)},
        {"joined letters", 3, words(1, 14, 2, 20, 0, 0, 26) + GLYPH_7 + anchor + words(2, 5, 6, 7)},
        {"marks on letters", 4,
            words(1, 12, 18, 2, 24, 36) + GLYPH_7 + GLYPH_7 + words(1, 1, 6) + anchor + words(1, 6, 0) + words(3, 5, 6, 10, 0)
                + words(11, 15, 3, 1, 2, 3)},
        {"marks on ligatures", 5,
            words(1, 12, 18, 2, 24, 36) + GLYPH_7 + GLYPH_7 + words(1, 1, 6) + anchor + words(2, 6, 20) + words(3, 28, 0, 0, 0, 0, 0)
                + words(3, 0, 0, 0, 0, 0, 14) + anchor},
        {"marks on marks", 6, words(1, 12, 18, 1, 24, 36) + GLYPH_7 + GLYPH_7 + words(1, 0, 6) + anchor + words(1, 4) + anchor},
        {"an extension", 9, words(1, 2) + dwords(8) + pair},
        {"an extension of an extension", 9, words(1, 9) + dwords(8), words(1, 2) + dwords(8) + pair},
        {"an unknown type", 10, "", pair},
    });
    // Contexts and chained contexts are the types 7 and 8 in GPOS, but 5 and 6 in GSUB.
    expectPlayed<TTFTableGpos>(contextCases(7, 8));
}

TEST(LayoutTables, PlaySubstitutionSubtables)
{
    // Glyph 99 replaces three glyphs. The first is the covered glyph 7, so just 5 and 6 are
    // stored.
    std::string const ligature = words(1, 8, 1, 14) + GLYPH_7 + words(1, 4) + words(99, 3, 5, 6);
    // An extension holds the real type and a 32-bit offset, here 8, its own length. If the type is
    // again that of an extension, the offset is not followed, and what it leads to comes back as
    // zeros.
    expectPlayed<TTFTableGsub>({
        {"a distance", 1, words(1, 6, -3) + GLYPH_7},
        {"single glyphs", 1, words(2, 8, 1, 44) + GLYPH_7},
        {"an unknown format", 1, words(3, 8, 1, 44) + GLYPH_7},
        {"several glyphs", 2, words(1, 10, 2, 16, 18) + GLYPH_7 + words(0) + words(2, 5, 6)},
        {"alternatives", 3, words(1, 8, 1, 14) + GLYPH_7 + words(2, 5, 6)},
        {"a ligature", 4, ligature},
        {"an extension", 7, words(1, 4) + dwords(8) + ligature},
        {"an extension of an extension", 7, words(1, 7) + dwords(8), words(1, 4) + dwords(8) + ligature},
        {"from the end", 8, words(1, 16, 1, 22, 1, 28, 1, 44) + GLYPH_7 + GLYPH_7 + GLYPH_7},
        {"an unknown type", 9, "", ligature},
    });
    expectPlayed<TTFTableGsub>(contextCases(5, 6));
}

TEST(LayoutTables, PlayScriptsAndFeatures)
{
    // The language record ends at 4 + 4 + 2 = 10, where its data starts. There 0xFFFF means that
    // no feature is required, and one feature follows, with index 0.
    std::string const script = words(0, 1) + "DEU " + words(10) + words(0, 0xFFFF, 1, 0);
    std::string const scripts = words(1) + "latn" + words(8) + script;
    std::string const features = words(1) + "ss01" + words(8) + words(6, 1, 0);
    // Version 1.1 has a 32-bit offset to feature variations behind these 10 bytes, so the scripts
    // start at 14. They take 26 bytes, which puts the features at 40.
    std::string const header = dwords(0x00010001) + words(14, 14 + scripts.size(), 0);
    std::string const variations = dwords(14);
    std::string const parameters = words(0, 256);
    LoneTable<TTFTableGsub> const table(header + variations + scripts + features + parameters);
    // The variations offset and the parameters of the feature are not held and come back as 0. The
    // feature's own offset to them, 6, stays.
    EXPECT_EQ(playedBy(*table), padded(header + dwords(0) + scripts + features + words(0, 0)));

    std::string lists(table->m_directory.length, '\0');
    // The list was already read when the table was made. Reading it again has to replace the
    // script, or it would be written twice.
    table->ReadScriptListTable();
    table->WriteScriptListTable(reinterpret_cast<unsigned char*>(lists.data()));
    EXPECT_EQ(lists, std::string(14, '\0') + scripts + std::string(features.size() + parameters.size(), '\0'));
}

/// Fonts keep the bytes of GPOS and GSUB, and don't read them into fields.
TEST(LayoutTables, AreMadeOnlyWhenAskedFor)
{
    LoneTable<TTFTableGpos> const table(withLookup(10, ""));
    for (unsigned int const tag : {tableTag("GDEF"), tableTag("GPOS"), tableTag("GSUB")}) {
        std::unique_ptr<TTFTable> const made(TTFTable::New(&table.font(), {tag}));
        TTFTable const& plain = *made;
        // typeid looks at the object behind the reference and compares exact types, so an instance
        // of a derived class would fail here too.
        EXPECT_EQ(typeid(plain), typeid(TTFTableGeneric));
    }
}

TEST(LayoutTables, PlayRealOnesAsTheyAre)
{
    for (char const* const name : {"DejaVuSans", "DejaVuSansMono", "DejaVuSerif"}) {
        SCOPED_TRACE(name);
        std::string const font = readFile(dejavu(name));
        // With EXPECT_EQ a failure would print both tables in full.
        EXPECT_TRUE(playedBy(*LoneTable<TTFTableGpos>(tableOf(font, "GPOS"))) == padded(tableOf(font, "GPOS")));
        EXPECT_TRUE(playedBy(*LoneTable<TTFTableGsub>(tableOf(font, "GSUB"))) == padded(tableOf(font, "GSUB")));
    }
}

TEST(LayoutTables, SayWhatFontToolsSays)
{
    std::string const font = readFile(dejavu("DejaVuSans"));
    LoneTable<TTFTableGpos> const gpos(tableOf(font, "GPOS"));
    LoneTable<TTFTableGsub> const gsub(tableOf(font, "GSUB"));
    std::string scripts, kerning, ligatures;
    for (auto const& record : gsub->scriptList.table->scriptRecords)
        scripts += bigEndian(record.tag) + std::to_string(record.place.table->langSysRecords.size());
    for (auto const& lookup : gpos->lookupList.table->lookups) {
        for (auto const& subtable : lookup.table->subtables) {
            if (auto const* const pairs = std::get_if<PairAdjustmentType>(&subtable.table->content)) {
                // The records are one flat list in which the second class changes fastest, the
                // same order as the nested loops of the FontTools expression.
                for (PairValues const& values : pairs->classRecords)
                    kerning += std::to_string(values.first.xAdvance) + ' ';
            }
        }
    }
    for (auto const& lookup : gsub->lookupList.table->lookups) {
        for (auto const& subtable : lookup.table->subtables) {
            if (auto const* const sets = std::get_if<LigatureSubstitutionType>(&subtable.table->content)) {
                for (auto const& set : sets->sets) {
                    for (auto const& ligature : set.table->ligatures)
                        ligatures += std::to_string(ligature.table->ligatureGlyph) + ' ';
                }
            }
        }
    }
    // FontTools keeps ligatures in a dictionary by their first glyph. Sorting its keys by glyph id
    // gives the order of the coverage table, which is also that of the sets.
    EXPECT_EQ(
        askFontTools(dejavu("DejaVuSans"),
            {"''.join(r.ScriptTag + str(len(r.Script.LangSysRecord)) for r in f['GSUB'].table.ScriptList.ScriptRecord)",
                "''.join('%d ' % r.Value1.XAdvance for l in f['GPOS'].table.LookupList.Lookup if l.LookupType == 2 for s in l.SubTable"
                " for c in s.Class1Record for r in c.Class2Record)",
                "''.join('%d ' % f.getGlyphID(g.LigGlyph) for l in f['GSUB'].table.LookupList.Lookup if l.LookupType == 4"
                " for s in l.SubTable for first in sorted(s.ligatures, key=f.getGlyphID) for g in s.ligatures[first])"}),
        (std::vector<std::string>{scripts, kerning, ligatures}));
}

TEST(LayoutTables, ReadAndWriteSingleStructures)
{
    // These offsets count from the start of the table. The read methods take positions in the
    // file, so START is added for them, while the write methods take positions in the buffer.
    constexpr unsigned int SUBTABLE = 22, COVERAGE = SUBTABLE + 8, DEVICE = SUBTABLE + 14;
    std::string const source = withLookup(1, words(1, 8, 0x0010, 14) + GLYPH_7 + words(11, 15, 1, 0x1234));
    LoneTable<TTFTableGpos> const table(source);
    unsigned int const file = table.START;
    SingleAdjustmentType adjustment;
    ValueRecord record;
    DeviceTable device;
    CoverageTable coverage;
    table->ReadSingleAdjustmentTable(adjustment, file + SUBTABLE);
    table->ReadValueRecord(record, file + SUBTABLE + 6, 0x0010, file + SUBTABLE);
    EXPECT_EQ(table->ReadDeviceTable(device, file + DEVICE), 2u);
    coverage.ReadCoverageTable(*table, file + COVERAGE);

    std::string bytes(source.size(), '\0');
    auto* const buffer = reinterpret_cast<unsigned char*>(bytes.data());
    // The result is the 8 bytes of the subtable itself, although its coverage and device are
    // written as well.
    EXPECT_EQ(table->WriteSingleAdjustmentTable(adjustment, buffer, SUBTABLE), 8u);
    EXPECT_EQ(bytes, std::string(SUBTABLE, '\0') + source.substr(SUBTABLE));
    bytes.assign(source.size(), '\0');
    EXPECT_EQ(coverage.WriteCoverageTable(*table, buffer, COVERAGE), 6u);
    // The record is a single device offset of 2 bytes. The device is written with it, 14 bytes
    // behind the subtable start that is passed as the fourth argument.
    EXPECT_EQ(table->WriteValueRecord(record, SUBTABLE + 6, 0x0010, SUBTABLE, buffer), 2u);
    EXPECT_EQ(bytes, std::string(SUBTABLE + 6, '\0') + source.substr(SUBTABLE + 6));
    // The table has 44 bytes, and the 8 of the device would reach from 37 to 45.
    EXPECT_EQ(table->WriteDeviceTable(device, buffer, DEVICE + 1), 0u); // it doesn't fit

    // One byte further on, the format reads as 0x0112, which is no known one. The deltas from the
    // earlier read must not stay in the reused object.
    table->ReadDeviceTable(device, file + DEVICE + 1);
    EXPECT_TRUE(device.deltaValues.empty());
    table->ReadDeviceTable(device, 0); // in front of the table
    EXPECT_EQ(device.deltaFormat, 0);
}

TEST(LayoutTables, LeaveOutWhatIsNotWhollyThere)
{
    // A structure that isn't complete is dropped as a whole: the coverage that announces 9 glyphs
    // and has one gives none. The offset to it is still played, since it belongs to the subtable.
    expectPlayed<TTFTableGsub>({
        {"a coverage behind the end", 1, words(1, 600, -3)},
        {"one that sticks out", 1, words(1, 6, -3), words(1, 9, 7)},
        {"a subtable that sticks out", 1, "", words(2, 8, 900, 44) + GLYPH_7},
        {"a rule that sticks out", 5, words(1, 8, 1, 14) + GLYPH_7 + words(1, 4), words(0xFFFF, 0, 9)},
        {"a count that sticks out", 4, words(1, 8, 1, 14) + GLYPH_7 + words(1, 4), words(99)},
    });
    // Six bytes are too few for the header of 10, so nothing is held. Padding makes them 8.
    EXPECT_EQ(playedBy(*LoneTable<TTFTableGsub>(words(1, 0, 9))), std::string(8, '\0'));
}

TEST(LayoutTables, RefuseASequenceWithoutGlyphs)
{
    // The first glyph of a sequence is not stored, so a count of 0 would leave -1 ids for the
    // array. The exception already leaves the constructor of the table.
    std::string const start = words(1, 8, 1, 14) + GLYPH_7 + words(1, 4);
    EXPECT_THROW(LoneTable<TTFTableGsub>(withLookup(4, start + words(99, 0))), std::bad_array_new_length);
    EXPECT_THROW(LoneTable<TTFTableGpos>(withLookup(7, start + words(0, 0))), std::bad_array_new_length);
    EXPECT_THROW(LoneTable<TTFTableGpos>(withLookup(8, start + words(0, 0, 0, 0))), std::bad_array_new_length);
}

/// 40 KB, in which 10,000 offsets lead to the same lookup, and 10,000 of that to the same subtable.
TEST(LayoutTables, EndWhenOffsetsMultiply)
{
    constexpr int COUNT = 10000;
    auto const offsetsTo = [](int offset) {
        std::string offsets;
        for (int i = 0; i < COUNT; ++i)
            offsets += words(offset);
        return offsets;
    };
    // A count and 20000 bytes of offsets put the lookup at 20002 from the list; the subtable is
    // 20006 from the lookup in the same way. Following each path would give 100 million subtables.
    LoneTable<TTFTableGsub> const table(dwords(0x00010000) + words(0, 0, 10) + words(COUNT) + offsetsTo(2 + 2 * COUNT) + words(1, 0, COUNT)
        + offsetsTo(6 + 2 * COUNT) + words(1, 6, -3) + GLYPH_7);
    auto const& lookups = table->lookupList.table->lookups;
    // The first offset is followed, but reading gives up before the last one, whose table stays
    // null.
    EXPECT_TRUE(lookups.front().table);
    EXPECT_FALSE(lookups.back().table);
}

TEST(LayoutTables, SurviveDamage)
{
    std::string const font = readFile(dejavu("DejaVuSansMono"));
    std::mt19937 random(1);
    for (int i = 0; i < 600; ++i) {
        // Damage can turn the count of a sequence into 0, which is refused with this exception.
        // Another one would fail the test.
        try {
            if (i % 2)
                playedBy(*LoneTable<TTFTableGpos>(damaged(tableOf(font, "GPOS"), random)));
            else
                playedBy(*LoneTable<TTFTableGsub>(damaged(tableOf(font, "GSUB"), random)));
        } catch (std::bad_array_new_length const&) {
        }
    }
}
