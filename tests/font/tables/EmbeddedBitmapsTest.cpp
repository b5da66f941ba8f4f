/*
 * Builds small EBLC and EBDT tables in memory, puts them into a font and checks which images and
 * locations remain for the glyphs in use. EBLC says where the images lie and EBDT holds their
 * bytes, so the order counts: EBLC is updated first, and EBDT then writes what EBLC has kept. The
 * bytes of an image tell its place in EBDT, so a wrong offset shows in the expected strings.
 * FontTools reads one result as a second opinion, and damaged or overlapping tables check that the
 * output stays bounded.
 */
#include "font/AddedTable.h"
#include "font/FontTools.h"
#include "font/LoneTable.h"
#include "rq_core/font/tables/TTFTableEbdt.h"
#include "rq_core/font/tables/TTFTableEblc.h"
#include "util/ScratchDirectory.h"

// The tables EBDT and EBLC.

namespace {

constexpr int BYTE_ALIGNED_IMAGE = 1;
std::string const METRICS = "metrics.";

struct IndexSubtable {
    int first;
    int last;
    int format;
    unsigned int imageDataOffset;
    std::string body;
};

// Gives 48 bytes: 16 for the four numbers, 24 of filler for the line metrics, 4 for the first and
// last glyph and 4 single bytes. eblc() relies on the 48 to work out where the arrays start.
std::string sizeRecord(std::size_t arrayOffset, std::size_t tablesSize, std::size_t count, unsigned int colorRef, int start, int end)
{
    return dwords(arrayOffset, tablesSize, count, colorRef) + "twelve bytesof each kind" + words(start, end) + "\x0A\x0A\x01\x01";
}

/// Each size has these subtables, one after the other, and is for the glyphs from 1 to 90.
std::string eblc(std::vector<std::vector<IndexSubtable>> const& sizes)
{
    std::string records, arrays;
    for (std::vector<IndexSubtable> const& subtables : sizes) {
        std::string array, bodies;
        for (IndexSubtable const& subtable : subtables) {
            // The offset counts from the start of this size's array, where 8 bytes for each
            // subtable come before the bodies. With five subtables the first body is at 40.
            array += words(subtable.first, subtable.last) + dwords(8 * subtables.size() + bodies.size());
            bodies += words(subtable.format, BYTE_ALIGNED_IMAGE) + dwords(subtable.imageDataOffset) + subtable.body;
            // Rounds up to a multiple of 4, as 30 to 32, so that the next subtable starts aligned.
            bodies.resize((bodies.size() + 3) / 4 * 4);
        }
        records += sizeRecord(8 + 48 * sizes.size() + arrays.size(), array.size() + bodies.size(), subtables.size(), 0, 1, 90);
        arrays += array + bodies;
    }
    return dwords(0x00020000, sizes.size()) + records + arrays;
}

std::string ebdt(int imageBytes)
{
    std::string bytes = dwords(0x00020000);
    // The version takes the first 4 bytes, so offset n holds '!' + (n - 4) % 90. Offset 21, for
    // example, holds '2'.
    for (int i = 0; i < imageBytes; ++i)
        bytes += static_cast<char>('!' + i % 90);
    return bytes;
}

FontTables bitmapFont(std::string const& locations, std::string const& images)
{
    return {{"EBDT", images}, {"EBLC", locations}, {"maxp", dwords(0x00005000) + words(100)},
        {"post", dwords(0x00030000) + std::string(28, '\0')}};
}

/// A font with both tables, and some used glyphs.
struct BitmapFont {
    // Members are built in the order of their declaration. The font needs the finished file, and
    // EBDT comes after EBLC because adding it to a font without EBLC gives null.
    BitmapFont(std::string const& locations, std::string const& images, std::vector<unsigned short> const& glyphs)
        : file(builtFont(bitmapFont(locations, images)))
        , font(file)
        , eblc(added<TTFTableEblc>(*font.get(), file, "EBLC"))
        , ebdt(added<TTFTableEbdt>(*font.get(), file, "EBDT"))
    {
        for (unsigned short const glyph : glyphs)
            font->useGlyph(glyph);
    }

    std::string file;
    BuiltFont font;
    TTFTableEblc* eblc;
    TTFTableEbdt* ebdt;
};

// An entry has the first and last glyph, the index format, an offset in EBDT and the body of that
// format. Format 1 puts images between neighbouring offsets: glyph 4 has the byte from 4 + 8 to 4
// + 9, a ')'. Format 2 has one size for its images: glyph 12 starts at 13 + 2 * 4 = 21. The last
// pair of format 4 just closes the image before it.
std::string const ALL_FORMATS = eblc({
    {
        {1, 4, 1, 4, dwords(0, 3, 3, 8, 9)}, // glyph 2 has no image
        {10, 19, 2, 13, dwords(4) + METRICS},
        {20, 22, 3, 53, words(0, 2, 4, 7)},
        {30, 39, 4, 60, dwords(3) + words(30, 0, 33, 5, 39, 6, 0, 9)},
        {40, 49, 5, 69, dwords(2) + METRICS + dwords(3) + words(41, 44, 49)},
    },
    {{50, 59, 2, 75, dwords(1) + METRICS}},
    {{1, 3, 1, 85, dwords(0, 1, 2, 5)}, {50, 59, 2, 75, dwords(1) + METRICS}}, // a glyph of the first size, with another image
});

}

TEST(EmbeddedBitmaps, KeepTheImagesOfUsedGlyphs)
{
    BitmapFont const bitmaps(ALL_FORMATS, ebdt(100), {1, 4, 12, 15, 21, 22, 33, 44, 49, 95});
    EXPECT_EQ(playedBy(*bitmaps.eblc), ALL_FORMATS);
    EXPECT_EQ(playedBy(*bitmaps.ebdt), ebdt(100));
    EXPECT_EQ(bitmaps.ebdt->Update(), 0u); // nothing happens before EBLC is updated
    EXPECT_EQ(writtenBy(*bitmaps.ebdt), ebdt(100));

    std::string const updated = "!\"#)" // glyphs 1 and 4
                                "2345>?@A"
                                "TUVWX" // 21 and 22
                                "^"
                                "defg"
                                "r"; // 1 in the last size
    // A second round has to give the same bytes, not a subset of the subset.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(bitmaps.eblc->Update(), 0u);
        EXPECT_EQ(bitmaps.ebdt->Update(), 0u);
        EXPECT_EQ(writtenBy(*bitmaps.ebdt), dwords(0x00020000) + updated);
    }
    std::string const locations = writtenBy(*bitmaps.eblc);
    // The second record starts at 8 + 48 = 56. Behind its array offset, at 60, come the size of
    // its subtables, their count and the colorRef. The empty record stays, so the third size keeps
    // its number.
    EXPECT_EQ(locations.substr(60, 12), dwords(0, 0, 0xFFFFFFFF)); // the second size has nothing left

    // FontTools finds the same images as before.
    ScratchDirectory const directory;
    std::string const images = "[sorted((f.getGlyphID(g), s[g].data) for g in s if f.getGlyphID(g) in "
                               "(1, 4, 12, 15, 21, 22, 33, 44, 49)) for s in f['EBDT'].strikeData]";
    std::string const count = "[len(s) for s in f['EBDT'].strikeData]";
    std::vector<std::string> const after
        = askFontTools(directory.write("small.ttf", builtFont(bitmapFont(locations, writtenBy(*bitmaps.ebdt)))), {images, count});
    ASSERT_EQ(after.size(), 2u);
    EXPECT_EQ(after[0], askFontTools(directory.write("source.ttf", bitmaps.file), {images}).at(0));
    EXPECT_EQ(after[1], "[9, 0, 1]");
}

TEST(EmbeddedBitmaps, TellWhereImagesAre)
{
    BitmapFont const bitmaps(eblc({{{10, 19, 2, 100, dwords(32) + METRICS}}}), ebdt(500), {12, 15});
    TTFTableEblc& table = *bitmaps.eblc;
    std::string image(32, '\0');
    auto const fetch
        = [&](unsigned int g) { return bitmaps.ebdt->FetchImageData(reinterpret_cast<unsigned char*>(image.data()), 0, 0, g); };
    EXPECT_EQ(table.getNumGlyphs(0, 0), 10u);
    EXPECT_EQ(table.getOriginalImageDataOffset(0, 0, 2), 0u);
    // The glyph is an index within the subtable: 5 means id 15, with its image at 100 + 5 * 32 =
    // 260.
    EXPECT_EQ(fetch(5), 32u);
    EXPECT_EQ(image, ebdt(500).substr(260, 32));
    EXPECT_EQ(table.Update(), 0u);
    EXPECT_EQ(table.getNumGlyphs(0, 0), 2u);
    // With a gap between 12 and 15 the ids are now listed one by one. The original offsets still
    // point into the source: index 0 is glyph 12, at 100 + 2 * 32 = 164.
    EXPECT_EQ(table.subtable(0, 0)->indexFormat, 5);
    EXPECT_EQ(table.subtable(0, 0)->glyphs, (std::vector<unsigned short>{12, 15}));
    EXPECT_EQ(table.getOriginalImageDataOffset(0, 0, 0), 164u);
    EXPECT_EQ(table.getOriginalImageDataOffset(0, 0, 1), 260u);
    image.assign(32, '\0');
    EXPECT_EQ(fetch(1), 32u);
    EXPECT_EQ(image, ebdt(500).substr(260, 32));
    for (auto const& [s, t, g] : {std::tuple<unsigned short, unsigned short, unsigned int>{0, 0, 2}, {0, 1, 0}, {1, 0, 0}}) {
        EXPECT_EQ(table.getImageDataLength(s, t, g), 0u);
        EXPECT_EQ(table.getOriginalImageDataOffset(s, t, g), 0u);
        EXPECT_EQ(bitmaps.ebdt->FetchImageData(nullptr, s, t, g), 0u);
    }
    EXPECT_EQ(table.New(), nullptr);
    // Bits are counted over the whole image: 10 * 3 are 30, rounded up to 4 bytes. Rows padded to
    // bytes would take 6.
    EXPECT_EQ(TTFTableEbdt::CalcImageSize(10, 3, 1, 0), 4u);
    EXPECT_EQ(TTFTableEbdt::CalcImageSize(8, 8, 1, 0), 8u);
}

TEST(EmbeddedBitmaps, ComeInPairs)
{
    BitmapFont const empty(eblc({}), ebdt(9), {1});
    EXPECT_EQ(empty.eblc->Update(), 0u);
    EXPECT_EQ(writtenBy(*empty.eblc), eblc({}));
    EXPECT_EQ(writtenBy(*empty.ebdt), ebdt(0));
    empty.font->removeTable(empty.eblc);
    EXPECT_EQ(writtenBy(*empty.ebdt), ebdt(0));
    EXPECT_FALSE(added<TTFTableEbdt>(*empty.font.get(), empty.file, "EBDT"));
}

/// Some of these would take gigabytes.
TEST(EmbeddedBitmaps, LeaveOutWhatIsNotThere)
{
    // A fall from 0xFFFFFFFF to 2 would look like a length of 3 in 32-bit arithmetic. In the case
    // behind the end, EBDT has 104 bytes: glyph 1 takes 99 to 101, while glyph 2 would need 102 to
    // 104 and is left out. A pair of format 4 needs the next one to know its end, so glyph 3 has
    // no image there.
    struct {
        char const* what;
        IndexSubtable subtable;
        std::string images;
    } const cases[] = {
        {"an image that is too long", {1, 3, 1, 4, dwords(0, 2, 0x7FFFFFFF, 0x80000001)}, "!\""},
        {"offsets that fall", {1, 3, 1, 4, dwords(2, 0, 0xFFFFFFFF, 2)}, ""},
        {"offsets that are cut off", {1, 60000, 1, 4, dwords(0, 2, 4)}, "!\"#$"},
        {"images behind the end", {1, 60000, 2, 99, dwords(3) + METRICS}, "&'("},
        {"more glyphs than ids", {1, 9, 5, 4, dwords(2) + METRICS + dwords(0xFFFFFFFF) + words(2, 3)}, "!\"#$"},
        {"more glyphs than pairs", {1, 9, 4, 4, dwords(0xFFFFFFFF) + words(2, 0, 3, 2)}, "!\""},
        {"a range that ends before it starts", {3, 1, 1, 4, dwords(0, 2)}, ""},
        {"another one", {3, 1, 2, 4, dwords(2) + METRICS}, ""},
        {"an unknown format", {1, 3, 9, 4, dwords(0, 2, 4)}, ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        BitmapFont const bitmaps(eblc({{c.subtable}}), ebdt(100), {1, 2, 3, 4});
        EXPECT_EQ(bitmaps.eblc->Update(), 0u);
        EXPECT_EQ(writtenBy(*bitmaps.ebdt), ebdt(0) + c.images);
    }
    // 100 KB, in which 1,000 sizes share 6,000 subtables.
    std::string overlapping = dwords(0x00020000, 1000);
    // The sizes share one array at 8 + 48 * 1000 = 48008, whose entries share the subtable 48000
    // bytes further on. A byte for each of the four used glyphs on every path would make 24
    // million, while 64 times the file is about 10 million.
    for (int i = 0; i < 1000; ++i)
        overlapping += sizeRecord(48008, 0, 6000, 0, 0, 0xFFFF);
    for (int i = 0; i < 6000; ++i)
        overlapping += words(0, 0xFFFF) + dwords(48000);
    overlapping += words(2, BYTE_ALIGNED_IMAGE) + dwords(4, 1) + METRICS;
    BitmapFont const bitmaps(overlapping, ebdt(65536), {1, 2, 3, 4});
    EXPECT_EQ(bitmaps.eblc->Update(), 0u);
    EXPECT_LT(writtenBy(*bitmaps.ebdt).size(), 64 * bitmaps.file.size());
}

TEST(EmbeddedBitmaps, SurviveDamage)
{
    std::mt19937 random(1);
    for (int i = 0; i < 1000; ++i) {
        BitmapFont const bitmaps(damaged(ALL_FORMATS, random), ebdt(100), {1, 4, 12, 15, 21, 22, 33, 44, 49, 95});
        playedBy(*bitmaps.eblc);
        // In odd rounds EBLC is updated in a font without EBDT, which is added again from the file
        // afterwards.
        if (i % 2) // else the images aren't known
            bitmaps.font->removeTable(bitmaps.ebdt);
        EXPECT_EQ(bitmaps.eblc->Update(), 0u);
        auto* const images = i % 2 ? added<TTFTableEbdt>(*bitmaps.font.get(), bitmaps.file, "EBDT") : bitmaps.ebdt;
        EXPECT_EQ(images->Update(), 0u);
        EXPECT_LE(writtenBy(*images).size(), 64 * bitmaps.file.size());
        writtenBy(*bitmaps.eblc);
    }
}
