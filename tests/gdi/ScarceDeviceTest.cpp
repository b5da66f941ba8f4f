/*
 * Lets the device refuse objects at every point of a drawing, and checks that nothing appears
 * outside the clip region and that the layer still works afterwards. drawAll() uses pens, brushes,
 * a bitmap and a region; the test repeats it with the refusal one call later each time, until a
 * run needs no refused call. Both output solutions go through this, with one refusal and with a
 * lasting one.
 */
#include "gdi/TestLayer.h"
#include "rq_core/util/Exception.h"

#include <climits>

using namespace qel;

namespace {

constexpr int SIDE = 12;

Brush gradientBrush(unsigned int kind, unsigned char transparency)
{
    GRADIENT_STOPtag const stops[] = {{0, 0x0000FF, transparency, {}}, {100, 0x00FF00, transparency, {}}};
    Brush brush;
    brush.setGradientBrush({kind, 50, 50}, stops, 2);
    return brush;
}

/// Draws all that needs objects of the device. Where one is missing, the call leaves out its shape or throws.
void drawAll(GdiFactory& factory, GdiLayer& layer)
{
    Brush hatched;
    hatched.setHatchedBrush(0x010203, UQBrushHatchtag{3});
    Brush const brushes[] = {Brush(0x4080FFu), Brush(0x4080FFu, 100), hatched, gradientBrush(1, 0), gradientBrush(0, 100)};
    Pen const pen(0u), halfPen(0u, 100);
    for (Brush const& brush : brushes) {
        layer.rect(0, 0, SIDE, SIDE, &pen, &brush);
        layer.ellipse(6, 6, 6, 6, &halfPen, &brush);
    }
    // The owners give bitmap and region back even when a later call throws, which the check for
    // leftover objects in TestDevice relies on.
    GdiOwner<GdiBitmap> const bitmap(factory.createBitmap(layer, SIDE, SIDE));
    layer.drawImage(*bitmap, 0, 0, 0, 0, SIDE, SIDE);
    GdiOwner<GdiRegion> const part(factory.createRectRegion(layer, 0, 0, 8, 8, nullptr));
    // Without the region the clip region of the caller stays in force, which is wider but still a
    // limit.
    if (part)
        layer.setClipRegion(*part, GDICOMBINEMODE_INTERSECT);
    // The array stands for a pointer to its first brush, the solid one.
    layer.rect(0, 0, SIDE, SIDE, nullptr, brushes);
}

}

// The device refuses a single object, or all from that one on.
TEST(ScarceDevice, IsNeverDrawnOnBeyondTheClipRegion)
{
    constexpr unsigned int WHITE = 0xFFFFFF;
    for (unsigned int const id : {1u, 2u}) {
        TestDevice const device(id);
        for (int const count : {1, INT_MAX}) {
            bool isShort = true;
            // Ends with the first run in which no call was refused, when the refusal lies behind
            // the last object that drawAll() asks for.
            for (int first = 0; isShort; ++first) {
                SCOPED_TRACE(testing::Message() << "solution " << id << ", " << count << " from " << first);
                TestLayer const layer(device, SIDE, SIDE);
                // The clip region is made and set before refusals begin, so it is in place in each
                // run.
                GdiOwner<GdiRegion> const clip(layer.factory->createRectRegion(*layer, 0, 0, 10, 10, nullptr));
                layer->setClipRegion(*clip, GDICOMBINEMODE_COPY);
                device::failCalls(first, count);
                try {
                    drawAll(*layer.factory, *layer);
                } catch (Exception const& exception) {
                    EXPECT_EQ(exception.code(), 18u);
                }
                isShort = device::hasFailed();
                // A count of 0 ends the refusals before the pixels are read and the layer is used
                // again.
                device::failCalls(0, 0);
                device::Pixels const pixels = device::pixelsOf(layer.dc);
                // Row and column 10 are the first ones outside the region, which ends before 10.
                for (int i = 0; i < SIDE; ++i)
                    EXPECT_TRUE(pixels.at(i, 10) == WHITE && pixels.at(10, i) == WHITE);

                // What is drawn next is complete.
                layer->clearClipRegion();
                Brush const white(WHITE), half(0u, 128);
                // White covers what the run has left, so the result doesn't depend on the refused
                // call. The half black above it must then give one colour on the whole surface.
                layer->rect(0, 0, SIDE, SIDE, nullptr, &white);
                layer->rect(0, 0, SIDE, SIDE, nullptr, &half);
                EXPECT_EQ(device::pixelsOf(layer.dc).colors, std::vector<unsigned int>(SIDE * SIDE, 0x7F7F7F));
            }
        }
    }
}
