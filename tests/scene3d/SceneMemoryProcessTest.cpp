/*
 * Sorts the same kind of scene with a rising `tries` until memory suffices, and checks after each
 * attempt that the set holds only figures the scene still has.
 */
#include "rq_core/scene3d/Polygon3D.h"
#include "scene3d/TestScene.h"
#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

#include <algorithm>

using qel::Figure3D;
using qel::FigureSet3D;

TEST(SceneWithoutMemory, SortingLeavesNoFigureThatIsGone)
{
    int tries = 0;
    for (bool isShort = true; isShort; ++tries) {
        TestScene scene;
        for (float i = 0; i < 4; ++i)
            scene->factory().createQuadrangle({i, -9, -9 + i}, {i, 9, -9}, {-i, 9, 9}, {-i, -9, 9 + i}, scene.style, 0);
        qel::Point3D const area[] = {{-9, 0, 0}, {-5, 0, 0}, {0, 5, 0}, {5, 0, 0}, {9, 0, 0}};
        scene->factory().createPolygon(area, 5, scene.style);
        FigureSet3D set(*scene);
        isShort = runsOutOfMemory(tries, [&] { set.bspSort(); });

        // A set built anew shows what the scene owns now.
        FigureSet3D left(*scene);
        Figure3D* const* const end = left.figures() + left.count();
        for (int i = 0; i < set.count(); ++i)
            EXPECT_NE(std::find(left.figures(), end, set.figures()[i]), end);
        left.bspSort();
        EXPECT_GE(left.count(), 4);
    }
    // Without these the test could pass though memory hardly ever ran short.
    EXPECT_GT(tries, 20);
    EXPECT_GT(refusals, 20);
}
