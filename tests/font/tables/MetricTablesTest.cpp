/*
 * Checks the tables that hold the measures, the style and the glyph names of a font: their fields
 * against FontTools, their bytes after reading and playing, and what an update writes. A subset is
 * a list of old glyph ids in which the place is the new id. maxp, hmtx and hhea have to agree on
 * the number of glyphs, so one test updates the three together. Most tests build tiny tables with
 * the expected bytes next to them, also for tables that are cut short or have an old version.
 */
#include "font/BuiltFont.h"
#include "font/FontTools.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHhea.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/font/tables/TTFTablePost.h"
#include "util/ScratchDirectory.h"

namespace {

char const* const DEJAVU = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";

// The number of metrics is the last field of hhea, behind 34 other bytes.
std::string hheaWith(int numberOfHMetrics)
{
    return std::string(34, '\0') + words(numberOfHMetrics);
}
std::string maxpWith(int numGlyphs)
{
    return dwords(0x00005000) + words(numGlyphs);
}
std::string postWith(unsigned int version, std::string const& names)
{
    return dwords(version) + std::string(28, '\0') + names;
}
// The length stands in one byte in front of the text, so a text must not be longer than 255.
std::string pascal(std::string const& text)
{
    return static_cast<char>(text.size()) + text;
}

}

TEST(MetricTables, SayWhatFontToolsSays)
{
    BuiltFont const font(readFile(DEJAVU));
    // The test reads these three itself before it looks at their fields.
    font->m_head->InitialRead();
    font->m_hhea->InitialRead();
    font->m_post->InitialRead();
    struct {
        char const* expression;
        // Wide enough for negative numbers, such as a descent, and for unsigned ones of 32 bits,
        // such as the code page bits.
        long long value;
    } const cases[] = {
        {"f['head'].unitsPerEm", font->m_head->unitsPerEm},
        {"f['head'].modified", font->m_head->modified},
        {"f['head'].yMin", font->m_head->yMin},
        {"f['head'].indexToLocFormat", font->m_head->indexToLocFormat},
        {"f['hhea'].descent", font->m_hhea->descender},
        {"f['hhea'].advanceWidthMax", font->m_hhea->advanceWidthMax},
        {"f['hhea'].numberOfHMetrics", font->m_hhea->numberOfHMetrics},
        {"f['maxp'].numGlyphs", font->m_maxp->numGlyphs},
        {"f['maxp'].maxComponentDepth", font->m_maxp->maxComponentDepth},
        {"f['OS/2'].usWeightClass", font->m_os2->usWeightClass},
        {"f['OS/2'].panose.bProportion", font->m_os2->panose[3]},
        {"int.from_bytes(f['OS/2'].achVendID.encode(), 'big')", font->m_os2->achVendID},
        {"f['OS/2'].ulCodePageRange1", font->m_os2->ulCodePageRange1},
        {"f['OS/2'].usWinDescent", font->m_os2->usWinDescent},
        {"f['post'].underlinePosition", font->m_post->underlinePosition},
        {"f['post'].isFixedPitch", font->m_post->isFixedPitch},
    };
    std::vector<std::string> expressions;
    for (auto const& c : cases)
        expressions.push_back(c.expression);
    // This has to stay last: the loop below compares one answer for each case, and answers.back()
    // is then the string of widths and bearings.
    expressions.push_back("''.join('%d %d,' % f['hmtx'][g] for g in f.getGlyphOrder())");

    std::vector<std::string> const answers = askFontTools(DEJAVU, expressions);
    ASSERT_EQ(answers.size(), expressions.size());
    for (std::size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(std::to_string(cases[i].value), answers[i]) << cases[i].expression;
    std::string metrics;
    for (unsigned int glyph = 0; glyph < font->m_maxp->numGlyphs; ++glyph)
        metrics += std::to_string(font->m_hmtx->GetWidthForGlyph(glyph)) + ' ' + std::to_string(font->m_hmtx->GetLSBForGlyph(glyph)) + ',';
    EXPECT_EQ(metrics, answers.back());
}

TEST(MetricTables, WriteBackWhatTheyRead)
{
    for (char const* const name : {"DejaVuSans.ttf", "DejaVuSansMono.ttf"}) {
        BuiltFont const font(readFile("/usr/share/fonts/truetype/dejavu/" + std::string(name)));
        for (TTFTableParsed* const table :
            std::initializer_list<TTFTableParsed*>{font->m_head, font->m_hhea, font->m_hmtx, font->m_maxp, font->m_os2, font->m_post}) {
            std::vector<unsigned char> const source = table->readSource();
            // Without a buffer the call returns the size that is needed. The second call then
            // fills a buffer of that size.
            std::vector<unsigned char> played(table->PlayDataToBuffer(nullptr));
            table->PlayDataToBuffer(played.data());
            EXPECT_TRUE(played == source) << name << " " << std::hex << table->m_directory.tag;
        }
    }
}

TEST(MetricTables, ReadOnlyTheMetricsThatAreThere)
{
    // Each case divides these six words differently. The first numberOfHMetrics glyphs have a
    // width and a bearing, the others just a bearing and the last width again. With 2 of 4, glyph
    // 3 gets 600 and 4. With 0 of 2, the words 500 and 1 are bearings, and the widths are 0. What
    // lies behind the end of the table, or belongs to a glyph beyond numGlyphs, counts as 0.
    std::string const hmtx = words(500, 1, 600, 2, 3, 4);
    struct {
        int numberOfHMetrics;
        int numGlyphs;
        std::vector<std::pair<int, int>> metrics; // also of a glyph that the font doesn't have
    } const cases[] = {
        {2, 4, {{500, 1}, {600, 2}, {600, 3}, {600, 4}, {0, 0}}},
        {2, 5, {{500, 1}, {600, 2}, {600, 3}, {600, 4}, {600, 0}, {0, 0}}}, // a bearing is missing
        {9, 2, {{500, 1}, {600, 2}, {0, 0}}},                               // more metrics than glyphs
        {0, 2, {{0, 500}, {0, 1}, {0, 0}}},                                 // none to take a width from
        {4, 4, {{500, 1}, {600, 2}, {3, 4}, {0, 0}, {0, 0}}},               // the table ends early
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(::testing::Message() << c.numberOfHMetrics << " of " << c.numGlyphs);
        BuiltFont const font(FontTables{{"hmtx", hmtx}, {"hhea", hheaWith(c.numberOfHMetrics)}, {"maxp", maxpWith(c.numGlyphs)}});
        for (unsigned int glyph = 0; glyph < c.metrics.size(); ++glyph) {
            EXPECT_EQ(font->m_hmtx->GetWidthForGlyph(glyph), c.metrics[glyph].first);
            EXPECT_EQ(font->m_hmtx->GetLSBForGlyph(glyph), c.metrics[glyph].second);
        }
    }
}

TEST(MetricTables, AgreeOnTheGlyphsOfASubset)
{
    BuiltFont const font(FontTables{{"hmtx", words(500, 1, 600, 2, 3, 4)}, {"hhea", hheaWith(2)}, {"maxp", maxpWith(4)}});
    font->setSubsetGlyphs({0, 3, 1, 7}); // the last one the font doesn't have
    for (TTFTable* const table : std::initializer_list<TTFTable*>{font->m_maxp, font->m_hmtx, font->m_hhea})
        EXPECT_EQ(table->update(), 0u);
    EXPECT_EQ(writtenBy(*font->m_maxp), maxpWith(4));
    // Old glyph 3 has no width of its own and gets the 600 of glyph 1. Each new glyph is written
    // with both values, the missing one with zeros, so hhea has to count 4 metrics instead of 2.
    EXPECT_EQ(writtenBy(*font->m_hmtx), words(500, 1, 600, 4, 600, 2, 0, 0));
    EXPECT_EQ(writtenBy(*font->m_hhea), hheaWith(4));
    // Asked again, it doesn't take the new ids for old ones.
    font->m_hmtx->update();
    // If it did, place 1 would take what now stands at 3, which is 0 and 0.
    EXPECT_EQ(writtenBy(*font->m_hmtx), words(500, 1, 600, 4, 600, 2, 0, 0));
}

TEST(MetricTables, WriteHeadWithoutItsChecksum)
{
    std::string const head = dwords(0x00010000, 7, 0x12345678, 0x5F0F3CF5) + std::string(38, '\1');
    BuiltFont const font(FontTables{{"head", head}});
    font->m_head->update();
    // The checksum adjustment is at offset 8, behind two numbers of 4 bytes. It has to be 0 while
    // the checksum of the whole font is computed.
    EXPECT_EQ(writtenBy(*font->m_head), patched(head, 8, dwords(0)));
}

TEST(MetricTables, WriteOs2InAVersionThatBrowsersTake)
{
    // fsSelection is at offset 62, behind 8 bytes of numbers and 54 of filler, and the fields of
    // version 0 end at 78. The value 0x0380 sets the bits 7, 8 and 9.
    std::string common = words(0, 500, 400, 5) + std::string(54, '\2') + words(0x0380, 32, 255) + std::string(10, '\3');
    // Version 1 adds the first 8 of these bytes, versions 2 to 4 have all 18, and version 5 has
    // two more words behind them.
    std::string const later = std::string(18, '\4');
    struct {
        int version;
        std::string rest; // behind the fields of version 0
        int writtenVersion;
        std::string writtenRest;
        // Below version 4 the bits 8 and 9 are dropped, which leaves 0x0080 of 0x0380.
        int selection;
    } const cases[] = {
        {0, "", 0, "", 0x0080},
        {1, later.substr(0, 8), 1, later.substr(0, 8), 0x0080},
        {3, later, 3, later, 0x0080},
        {4, later, 4, later, 0x0380},
        {5, later + words(100, 200), 5, later + words(100, 200), 0x0380},
        {5, later, 5, later + words(0, 0xFFFF), 0x0380}, // as fonts were once written
        {6, later + words(100, 200, 300), 5, later + words(100, 200), 0x0380},
        {2, later.substr(0, 8), 2, later.substr(0, 8) + std::string(10, '\0'), 0x0080},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(::testing::Message() << "version " << c.version << " with " << c.rest.size());
        BuiltFont const font(FontTables{{"OS/2", patched(common, 0, words(c.version)) + c.rest}});
        // Reading keeps the version but already clears those bits. Writing turns 6 into 5 and
        // drops the word that version 5 doesn't have. Missing fields are filled in with 0, except
        // that the upper optical size becomes 0xFFFF, so that the range has no real limit.
        EXPECT_EQ(font->m_os2->version, c.version);
        EXPECT_EQ(font->m_os2->fsSelection, c.selection);
        EXPECT_EQ(font->m_os2->update(), 0u);
        EXPECT_EQ(writtenBy(*font->m_os2), patched(patched(common, 0, words(c.writtenVersion)), 62, words(c.selection)) + c.writtenRest);
    }
}

TEST(MetricTables, KeepTheNameOfEachGlyph)
{
    constexpr unsigned int A = 36; // the place of "A" among the standard names, 37 is that of "B"
    // Numbers from 258 on mean own names in the order in which they are stored: 258 is "one", 259
    // is "two" and 260 the empty one. Glyph 3 is therefore "one".
    std::string const ownNames = words(5, 0, A, 259, 258, 260) + pascal("one") + pascal("two") + pascal("");
    // Own names are numbered anew in the order of the subset: in the first case old glyph 3 comes
    // before 2, so "one" is 258 and "two" 259. A glyph without a usable name is called after its
    // new id, as glyph#1. Version 2.5 stores a signed distance from the glyph id to the standard
    // name: 1 + 35 is 36, the "A", while 2 - 3 is below 0 and names nothing.
    struct {
        char const* kind;
        std::string post;
        std::vector<unsigned short> glyphs;
        std::string written;
    } const cases[] = {
        {"own names", postWith(0x00020000, ownNames), {0, 3, 2, 1},
            postWith(0x00020000, words(4, 0, 258, 259, A) + pascal("one") + pascal("two"))},
        {"an empty name", postWith(0x00020000, ownNames), {0, 4}, postWith(0x00020000, words(2, 0, 258) + pascal(""))},
        {"a glyph beyond the names", postWith(0x00020000, ownNames), {0, 9}, postWith(0x00020000, words(2, 0, 258) + pascal("glyph#1"))},
        {"a name that is cut off", postWith(0x00020000, ownNames.substr(0, 15)), {0, 3},
            postWith(0x00020000, words(2, 0, 258) + pascal("glyph#1"))},
        {"standard names only", postWith(0x00020000, words(2, 0, A) + pascal("not read")), {0, 1}, postWith(0x00020000, words(2, 0, A))},
        {"all standard names in order", postWith(0x00010000, ""), {0, A + 1, 300},
            postWith(0x00020000, words(3, 0, A + 1, 258) + pascal("glyph#2"))},
        {"standard names by offset", postWith(0x00025000, words(3) + std::string{0, 35, '\xFD'}), {0, 1, 2},
            postWith(0x00020000, words(3, 0, A, 258) + pascal("glyph#2"))},
        {"no names", postWith(0x00030000, ""), {0, 1}, postWith(0x00030000, "")},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.kind);
        BuiltFont const font(FontTables{{"post", c.post}, {"maxp", maxpWith(5)}});
        font->setSubsetGlyphs(c.glyphs);
        EXPECT_EQ(font->m_post->update(), 0u);
        EXPECT_EQ(writtenBy(*font->m_post), c.written);
        // A second update has to look up the names by the old ids again, not by those it has just
        // written.
        font->m_post->update();
        EXPECT_EQ(writtenBy(*font->m_post), c.written);
    }
}

TEST(MetricTables, CanBeMadeUp)
{
    BuiltFont const font(FontTables{{"maxp", maxpWith(1)}});
    std::unique_ptr<TTFTableOs2> const os2(TTFTableOs2::New(font.get()));
    // This is version 2 with its 96 bytes. The two 1600 stand at 74 and 76, the places of
    // usWinAscent and usWinDescent.
    EXPECT_EQ(writtenBy(*os2), words(2, 1, 800, 5) + std::string(66, '\0') + words(1600, 1600) + std::string(18, '\0'));
    EXPECT_TRUE(os2->m_dirty);
    std::unique_ptr<TTFTablePost> const post(TTFTablePost::New(font.get()));
    EXPECT_EQ(writtenBy(*post), postWith(0x00030000, ""));
}
