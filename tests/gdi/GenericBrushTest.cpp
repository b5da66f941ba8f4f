/*
 * Checks how shapes are painted by clipping: a shape becomes a clip region, and
 * fillClippedRectangle() is then called with the box around it. NotingBrush takes the place of a
 * real brush. It writes down the boxes and the last polygon, and inverts pixels in place of
 * painting them. The tests compare these notes and then look at the surface to see that the clip
 * region is as it was. Others cover which records yield a brush and when the lock count deletes
 * it.
 */
#include "rq_core/gdi/GenericBrush.h"

#include "gdi/TestLayer.h"
#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/style/Brush.h"
#include "rq_core/util/Math.h"
#include "rq_core/vector/VArc.h"

using namespace qel;

namespace {

/// Records what it has to paint.
class NotingBrush : public GenericBrush {
public:
    explicit NotingBrush(TestLayer const& layer, bool* isGone = nullptr)
        : GenericBrush(layer.output, UQPOLYFILLMODE_EVEN_ODD, false)
        , m_isGone(isGone)
    {
    }
    ~NotingBrush() override
    {
        // The flag belongs to the caller and outlives the brush, so it can still be read after the
        // last unlock() has freed the object. Brushes on the stack pass none.
        if (m_isGone)
            *m_isGone = true;
    }

    void fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) override
    {
        // Pies and chords arrive here as closed polygons, so their points can be looked at. The
        // call to the base class has to stay, as it does the clipping and leads on to
        // fillClippedRectangle().
        polygon.assign(points, points + count);
        GenericBrush::fillPolygon(layer, points, count);
    }
    void fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom) override
    {
        areas.push_back({left, top, right, bottom});
        // Only the clip region confines this to the shape. It stops at row 70, so that the rows
        // below are still untouched when the clip region is checked.
        layer.invertRect(0, 0, 100, 70);
    }

    std::vector<GDIPOINTtag> polygon;
    std::vector<GDIRECTtag> areas;

private:
    bool* m_isGone;
};

}

TEST(GenericBrush, IsMadeForGradientsAndTiles)
{
    TestDevice const device;
    struct {
        Brush brush;
        bool isMade;
    } cases[9];
    GRADIENT_STOPtag const stops[] = {{0, 0}, {100, 0xFFFFFF}};
    for (unsigned int kind = 0; kind < 4; ++kind) {
        cases[kind].brush.setGradientBrush({kind}, stops, 2);
        cases[kind].isMade = kind < 3;
        cases[4 + kind].brush.setGradientBrush({0x80000000 | kind}, stops, 2); // other flags don't count
        cases[4 + kind].isMade = kind < 3;
    }
    cases[8].brush.setSolidBrush(0);
    cases[8].isMade = false;
    for (auto const& c : cases) {
        GenericBrush* const brush = GenericBrush::createGenericBrush(device.output(), c.brush, true);
        EXPECT_EQ(brush != nullptr, c.isMade);
        if (brush) {
            EXPECT_TRUE(brush->alphaMode());
            brush->unlock();
        }
    }
}

TEST(GenericBrush, IsDeletedByItsLastUnlock)
{
    TestDevice const device;
    TestLayer const layer(device);
    for (int const locks : {0, 1, 3}) {
        bool isGone = false;
        auto* const brush = new NotingBrush(layer, &isGone);
        for (int i = 0; i < locks; ++i)
            brush->lock();
        // With 3 locks this returns 2 and then 1. With 0 or 1 it doesn't run: a brush that was
        // never locked goes with its first unlock(), too.
        for (int left = locks - 1; left > 0; --left) {
            EXPECT_EQ(brush->unlock(), static_cast<unsigned int>(left));
            EXPECT_FALSE(isGone);
        }
        EXPECT_EQ(brush->unlock(), 0u);
        EXPECT_TRUE(isGone);
    }
}

TEST(GenericBrush, PaintsTheBoxAroundEachShape)
{
    GDIPOINTtag const points[] = {{10, 50}, {40, 5}, {70, 50}, {20, 20}, {30, 20}, {30, 30}};
    unsigned int const counts[] = {3, 3};
    struct {
        char const* name;
        std::function<void(GdiBrush&, GdiLayer&)> fill;
        std::vector<GDIRECTtag> areas;
    } const cases[] = {
        {"rectangle", [](auto& brush, auto& layer) { brush.fillRectangle(layer, 1, 2, 30, 40); }, {{1, 2, 30, 40}}},
        {"corners the other way", [](auto& brush, auto& layer) { brush.fillRectangle(layer, 30, 40, 1, 2); }, {{1, 2, 30, 40}}},
        {"round rectangle", [](auto& brush, auto& layer) { brush.fillRoundRect(layer, 1, 2, 30, 40, 5, 5); }, {{1, 2, 31, 41}}},
        {"ellipse", [](auto& brush, auto& layer) { brush.fillEllipse(layer, 30, 40, 10, 20); }, {{20, 21, 41, 60}}},
        {"polygon", [&](auto& brush, auto& layer) { brush.fillPolygon(layer, points, 3); }, {{10, 5, 70, 50}}},
        {"polygons", [&](auto& brush, auto& layer) { brush.fillPolyPolygon(layer, points, counts, 2); }, {{10, 5, 70, 50}}},
        {"no points", [&](auto& brush, auto& layer) { brush.fillPolygon(layer, points, 0); }, {}},
        {"no polygons", [&](auto& brush, auto& layer) { brush.fillPolyPolygon(layer, points, counts, 0); }, {}},
        {"no sweep", [](auto& brush, auto& layer) { brush.fillPie(layer, VArc(0, 0, 50, 50, 1.f, 1.f, 0.f)); }, {}},
    };
    TestDevice const device;
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        TestLayer const layer(device);
        GdiOwner<GdiRegion> const clip(layer.factory->createRectRegion(*layer, 0, 0, 35, 80, nullptr));
        layer->setClipRegion(*clip, GDICOMBINEMODE_COPY);
        NotingBrush brush(layer);
        c.fill(brush, *layer);
        EXPECT_EQ(brush.areas, c.areas);

        // The clip region is the same as before.
        layer->invertRect(0, 70, 100, 80);
        // Were the shape's region still set, x = 34 would stay white. Were there no clip region
        // left, x = 35 would turn black.
        EXPECT_EQ(device::pixelsOf(layer.dc).at(34, 75), 0u);
        EXPECT_EQ(device::pixelsOf(layer.dc).at(35, 75), 0xFFFFFFu);
    }
}

TEST(GenericBrush, MakesPolygonsOfPiesAndChords)
{
    TestDevice const device;
    TestLayer const layer(device);
    NotingBrush brush(layer);
    VArc const arc(-100, -100, 100, 100, 0.f, Math::HALF_PI, 0.f);
    brush.fillPie(*layer, arc);
    // The quarter turn gives 91 points, 0 to 90. The pie adds the centre and the first point
    // again, which makes 93. The chord adds only the first point, which makes 92.
    ASSERT_EQ(brush.polygon.size(), 93u);
    EXPECT_EQ(brush.polygon[91], (GDIPOINTtag{0, 0}));
    EXPECT_EQ(brush.polygon[92], brush.polygon[0]);
    brush.fillChord(*layer, arc);
    ASSERT_EQ(brush.polygon.size(), 92u);
    EXPECT_EQ(brush.polygon[91], brush.polygon[0]);
}

TEST(GenericBrush, PaintsNothingWithoutARegion)
{
    TestDevice const device;
    TestLayer const layer(device);
    layer.makes.GDICreatePolygonRgn = [](HVOUTPUT__*, GDIPOINTtag const*, unsigned int, GDIPOLYFILLMODE) -> HVREGION__* { return nullptr; };
    NotingBrush brush(layer);
    // The ellipse becomes a polygon region, and here that fails. Painting must stop then, as there
    // is nothing to keep it inside the shape.
    brush.fillEllipse(*layer, 30, 40, 10, 20);
    EXPECT_TRUE(brush.areas.empty());
}
