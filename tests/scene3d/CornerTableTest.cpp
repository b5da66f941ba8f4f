#include "rq_core/scene3d/CornerTable.h"

#include "scene3d/TestScene.h"

#include <gtest/gtest.h>

#include <limits>

using qel::FlatFigure;

/// An uneven gap means a deep tree, and sorting takes quadratic time.
TEST(CornerTable, FindsTheGapInTheMiddleOfTheFiguresThatHaveASpan)
{
    TestScene scene;
    qel::CornerTable table;
    table.clear(10, 0.001f);
    for (float x : {0.0f, 20.0f, 10.0f, 30.0f})
        table.add(FlatFigure(*scene->factory().createLine({x, 0, 0}, {x + 5, 0, 0}, scene.style)));
    qel::Vertex3D* const anchor = scene->factory().vertexList().addVertex(1, 0, 0);
    for (int i = 0; i < 6; ++i) {
        TextStandin text(*scene, anchor, anchor, scene.style);
        table.add(FlatFigure(text));
    }
    std::optional<qel::Gap> const gap = table.findGap({{0, 1, 0}, {1, 0, 0}});
    ASSERT_TRUE(gap);
    EXPECT_EQ(gap->axis, (qel::Point3D{1, 0, 0}));
    EXPECT_EQ(gap->position, 15);
}

/// Such a plane divides nothing, but trying them all took most of the time in surfaces with many missing values.
TEST(CornerTable, KnowsNoPlaneThroughAMissingValue)
{
    constexpr float MISSING = std::numeric_limits<float>::quiet_NaN();
    TestScene scene;
    for (float const y : {0.0f, MISSING}) {
        FlatFigure const figure(*scene->factory().createQuadrangle({0, 0, 0}, {9, y, 0}, {9, 0, 9}, {0, 0, 9}, scene.style, 0));
        EXPECT_EQ(figure.plane.has_value(), y == 0);
    }
}
