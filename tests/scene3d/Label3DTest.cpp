/*
 * Checks how text labels in a 3D scene take their edges and box from their text, where their
 * anchor is drawn, and their place in the drawing order. The scene's factory makes each label over
 * the one text of the fixture, so later changes to that text show in labels already made. For
 * drawing, a FigureSet3D collects the scene, a Projection3D calculates the aligned points, and the
 * last call recorded by the engine is compared.
 */
#include "rq_core/scene3d/Label3D.h"

#include "rq_core/composition/TextObject.h"
#include "rq_core/iface/UQVectProxy.h"
#include "rq_core/scene3d/Projection3D.h"
#include "rq_core/util/Utf16Literal.h"
#include "scene3d/TestScene.h"
#include "standins/TestText.h"

using namespace qel;

namespace {

/// A scene with a text of 40 x 16 pixels that can be held at its points.
class Label3DTest : public testing::Test {
protected:
    Label3D& makeLabel(Point3D const& anchor, UQAlignPointtag align)
    {
        text.layout(nullptr);
        return *scene->factory().createXYLabel(anchor, align, text, 0);
    }

    // The order counts: members are built downwards and destroyed upwards, so the engine exists
    // before the text that takes it, and the scene with its labels goes before the text they read.
    TestText engine;
    TextObject text{utf16<"Steel">, TextObject::NO_LENGTH, engine, 1, 1, 0, 0, 0};
    TestScene scene;
    UQVectProxy noVect;
};

}

TEST_F(Label3DTest, KnowsWhereItsTextEnds)
{
    text.layout(nullptr);
    // Here y grows upwards, so top is above bottom: in the centred case 10 + 8 = 18 and 10 - 8 =
    // 2, and 100 - 20 = 80 is the left edge.
    struct {
        UQAlignPointtag align;
        float left, right, top, bottom;
    } const cases[] = {
        {UQALIGNPOINT_TOP_LEFT, 100, 140, 10, -6},
        {UQALIGNPOINT_BOTTOM_RIGHT, 60, 100, 26, 10},
        {UQALIGNPOINT_MIDDLE_CENTER, 80, 120, 18, 2},
        // An anchor on the baseline counts as lying on the edge.
        {UQALIGNPOINT_BASELINE_LEFT, 100, 100, 10, 10},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.align);
        EXPECT_EQ(Factory3D::labelLeft(text, 100, c.align), c.left);
        EXPECT_EQ(Factory3D::labelRight(text, 100, c.align), c.right);
        EXPECT_EQ(Factory3D::labelTop(text, 10, c.align), c.top);
        EXPECT_EQ(Factory3D::labelBottom(text, 10, c.align), c.bottom);
    }
}

TEST_F(Label3DTest, HasItsSecondVertexAboveTheText)
{
    text.setFormatWidth(20);
    Label3D& upright = makeLabel({1, 2, 3}, UQALIGNPOINT_TOP_LEFT);
    EXPECT_FALSE(text.formatWidth().isSet());
    EXPECT_EQ(upright.vertexAt(0).world, (Point3D{1, 2, 3}));
    EXPECT_NEAR(upright.vertexAt(1).world.x, 1, 1e-4);
    // The vertex stands one text height over the anchor: 2 + 16 = 18.
    EXPECT_NEAR(upright.vertexAt(1).world.y, 18, 1e-4);
    EXPECT_THROW(upright.vertexAt(2), Exception);
    EXPECT_THROW(upright.vertexAt(-1), Exception);

    text.setExtraRotation(3 * Math::HALF_PI);
    Label3D& turned = makeLabel({1, 2, 3}, UQALIGNPOINT_TOP_LEFT);
    // Three quarter turns swing the offset (0, 16) round to (16, 0), so x is 1 + 16 = 17 and y
    // stays 2.
    EXPECT_NEAR(turned.vertexAt(1).world.x, 17, 1e-4);
    EXPECT_NEAR(turned.vertexAt(1).world.y, 2, 1e-4);
}

TEST_F(Label3DTest, HasTheBoxOfItsText)
{
    // The anchor is cut to (10, 5) before the text size is taken off: 10 - 40 = -30 and 5 - 16 =
    // -11. Cutting afterwards would print -29 for 10.9 - 40.
    Label3D& label = makeLabel({10.9f, 5.2f, 3}, UQALIGNPOINT_BOTTOM_RIGHT);
    EXPECT_STREQ(label.toString().value(), "Label3D:(-30,-11,3)->(10,5,3), origin=(10,5,3) 'Steel'");
    text.setText(nullptr, 0);
    text.layout(nullptr);
    EXPECT_EQ(label.worldExtents(false).min, (Point3D{-30, -11, 3})); // it is kept until it is recalculated
    EXPECT_EQ(label.worldExtents(true).min, (Point3D{10, 5, 3}));
    EXPECT_STREQ(label.toString().value(), "Label3D:(10,5,3)->(10,5,3), origin=(10,5,3)");
    EXPECT_STREQ(label.toString(true).value(), "Label3D:(0,0,0)->(0,0,0), origin=(0,0,0)");
}

// A label isn't drawn there, and must not shrink the chart either.
TEST_F(Label3DTest, NeedsNoRoomAtAMissingValue)
{
    scene.addBox({10, 20, 30}, 5, 5, 5);
    for (float missing : {NAN, INFINITY}) {
        // Were the label counted at all, its width would push the maximum of x to 12 + 40 = 52.
        makeLabel({12, missing, 30}, UQALIGNPOINT_TOP_LEFT);
        EXPECT_EQ(FigureSet3D(*scene).worldExtents(true).min, (Point3D{10, 20, 30})) << missing;
        EXPECT_EQ(FigureSet3D(*scene).worldExtents(true).max, (Point3D{15, 25, 35})) << missing;
    }
}

TEST_F(Label3DTest, IsDrawnWhereItsAnchorIsSeen)
{
    Label3D& label = makeLabel({10, 5, 3}, UQALIGNPOINT_TOP_LEFT);
    text.setExtraRotation(Math::HALF_PI);
    // Only the anchor moves, to y = 10. The second vertex keeps the 5 + 16 = 21 from its creation,
    // before the text was turned.
    label.translate(0, 5, 0);
    EXPECT_EQ(label.vertexAt(1).world.y, 21); // stays

    // Before any projection all aligned points are (0, 0).
    label.render(nullptr, noVect, engine);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 0 0 40x16 90");
    EXPECT_EQ(engine.layouts(), 2);

    FigureSet3D set(*scene);
    Projection3D projection;
    projection.flipY = true;
    // flipY mirrors within this box, so it must be set before calculate: the anchor at y = 10
    // lands on 100 - 10 = 90.
    scene->boundingBoxMax.world = {100, 100, 0};
    projection.calculate(set);
    EXPECT_EQ(set.count(), 1);
    // The height is what is left between the two vertices after the move, 21 - 10 = 11, and not
    // the 16 of the text.
    EXPECT_EQ(label.alignedHeight(), 11);
    label.render(nullptr, noVect, engine);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 10 90 40x16 90");

    // Its box is 16 wide and 40 high, with the anchor at the upper right.
    set.render({100, 200, 116, 240}, noVect, engine);
    EXPECT_EQ(engine.calls.back(), "displayTextAtPoint 116 200 40x16 90");
}

TEST_F(Label3DTest, NothingCoversIt)
{
    Label3D& label = makeLabel({5, 5, 50}, UQALIGNPOINT_TOP_LEFT);
    Figure3D& square = *scene->factory().createQuadrangle({0, 0, 0}, {100, 0, 0}, {100, 100, 0}, {0, 100, 0}, scene.style, 0);
    // One of the two turns shows the back of the square, which would otherwise be taken out of the
    // set and leave a count of 1.
    square.visibility = Figure3D::ALWAYS_VISIBLE;
    // Larger z is farther away, so the label at 50 lies behind the square at first and in front of
    // it after the half turn. It must come last both times.
    for (float const turn : {0.0f, Math::PI}) {
        FigureSet3D set(*scene);
        Projection3D projection;
        projection.flipY = true;
        projection.setFrontView(turn);
        projection.calculate(set);
        set.bspSort();
        EXPECT_EQ(set.count(), 2);
        EXPECT_EQ(set.figures()[1], &label);
    }
}
