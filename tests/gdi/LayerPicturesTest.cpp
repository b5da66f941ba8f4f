/*
 * Draws a bitmap of 2 by 4 pixels onto a surface of 20 by 40 and reads back one colour for each of
 * its rows. Each case changes the header, bits or palette of a new Picture, and rows() shows what
 * was drawn of it. Rows that aren't there in full, and pictures whose header can't be used, must
 * leave the white ground as it was.
 */
#include "gdi/TestLayer.h"
#include "rq_core/iface/DocumentRecords.h"

using namespace qel;

namespace {

/// Two columns and four rows, each row in another colour.
struct Picture {
    Picture()
    {
        header.width = 2;
        header.height = 4;
        header.planes = 1;
        header.bitsPerPixel = 8;
    }

    /// The colours of its rows, drawn ten pixels high each.
    std::vector<unsigned int> rows(TestDevice const& device) const
    {
        TestLayer const layer(device, 20, 40);
        layer->drawBitmap(19, 39, 0, 0, header, bits.data(), static_cast<unsigned int>(bits.size()), palette.data(),
            static_cast<unsigned int>(palette.size()));
        device::Pixels const pixels = device::pixelsOf(layer.dc);
        std::vector<unsigned int> colors;
        for (int y : {0, 10, 20, 30}) {
            // Compares the far corner of a row with its near one, as a row has to fill 20 by 10
            // pixels.
            EXPECT_EQ(pixels.at(19, y + 9), pixels.at(0, y));
            colors.push_back(pixels.at(0, y));
        }
        return colors;
    }

    tagSOBITMAPHEADER header{};
    // A row takes 4 bytes, two pixels and two of padding, whose 9 is beyond the palette. The last
    // row goes without padding, which makes 14 bytes and not 16.
    std::vector<unsigned char> bits{0, 0, 9, 9, 1, 1, 9, 9, 2, 2, 9, 9, 3, 3};
    std::vector<unsigned int> palette{0x000001, 0x000200, 0x030000, 0x040404};
};

constexpr unsigned int WHITE = 0xFFFFFF;

}

TEST(LayerPictures, AreDrawnAsFarAsTheyCanBeTrusted)
{
    using Colors = std::vector<unsigned int>;
    // A row counts only when both its pixels are there: 13 bytes lose the fourth row, and 5 bytes
    // hold the first row but just half of the second. Colours missing from a short palette come
    // out black, while a transparent one shows the ground.
    struct {
        char const* name;
        void (*change)(Picture& picture);
        Colors rows;
    } const cases[] = {
        {"all rows", [](Picture&) {}, {0x000001, 0x000200, 0x030000, 0x040404}},
        {"from the bottom", [](Picture& p) { p.header.flags = 1; }, {0x040404, 0x030000, 0x000200, 0x000001}},
        {"three rows", [](Picture& p) { p.bits.pop_back(); }, {0x000001, 0x000200, 0x030000, WHITE}},
        {"one row", [](Picture& p) { p.bits.resize(5); }, {0x000001, WHITE, WHITE, WHITE}},
        {"one row from the bottom",
            [](Picture& p) {
                p.bits.resize(5);
                p.header.flags = 1;
            },
            {WHITE, WHITE, WHITE, 0x000001}},
        {"no row", [](Picture& p) { p.bits.resize(1); }, {WHITE, WHITE, WHITE, WHITE}},
        {"a short palette", [](Picture& p) { p.palette.resize(2); }, {0x000001, 0x000200, 0, 0}},
        {"a transparent colour",
            [](Picture& p) {
                p.header.colorFlags = 16;
                p.header.transparentIndex = 1;
            },
            {0x000001, WHITE, 0x030000, 0x040404}},
        {"a transparent colour that isn't there",
            [](Picture& p) {
                p.header.colorFlags = 16;
                p.header.transparentIndex = 0xFFFFFFFF;
            },
            {0x000001, 0x000200, 0x030000, 0x040404}},
        {"no width", [](Picture& p) { p.header.width = 0; }, {WHITE, WHITE, WHITE, WHITE}},
        {"a negative height", [](Picture& p) { p.header.height = -4; }, {WHITE, WHITE, WHITE, WHITE}},
        {"huge", [](Picture& p) { p.header.width = p.header.height = 0x7FFFFFFF; }, {WHITE, WHITE, WHITE, WHITE}},
        {"an unknown depth", [](Picture& p) { p.header.bitsPerPixel = 7; }, {WHITE, WHITE, WHITE, WHITE}},
        {"three planes", [](Picture& p) { p.header.planes = 3; }, {WHITE, WHITE, WHITE, WHITE}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        TestDevice const device;
        Picture picture;
        c.change(picture);
        EXPECT_EQ(picture.rows(device), c.rows);
    }
}
