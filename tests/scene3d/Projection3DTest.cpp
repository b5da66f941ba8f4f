/*
 * Checks how Projection3D turns a scene into what is seen: views, perspective, hidden back sides
 * and light. The setters only describe the view; calculate then takes a FigureSet3D, writes the
 * aligned points from the world points, removes figures that face away from the set, and colours
 * the rest. Mirroring depends on the bounding box of the scene, which has to be filled in before
 * calculate. Expected values are worked out by hand from simple shapes.
 */
#include "rq_core/scene3d/Projection3D.h"

#include "rq_core/scene3d/Lightsource3D.h"
#include "rq_core/scene3d/Line3D.h"
#include "rq_core/util/Math.h"
#include "scene3d/TestScene.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

using qel::Figure3D;
using qel::FigureSet3D;
using qel::Point3D;
using qel::Projection3D;

namespace {

void expectNear(Point3D const& a, Point3D const& b)
{
    EXPECT_NEAR(a.x, b.x, 1e-4);
    EXPECT_NEAR(a.y, b.y, 1e-4);
    EXPECT_NEAR(a.z, b.z, 1e-4);
}

}

TEST(Projection3D, LooksFromManySides)
{
    float const root2 = std::sqrt(2.0f);
    // The first isometric view turns by 45 degrees about y, which gives x = (1 + 4) / root2 and z
    // = (4 - 1) / root2, and then tilts by 30 degrees about x. The oblique views keep z and shift
    // the point by half its depth: 1 + 4 / 2 = 3. Cavalier shifts twice as far as cabinet, by
    // 3.5777 against 1.7888 in x. Integer angles are tenths of a degree, so 900 is a quarter turn
    // and 3600 a whole one.
    struct {
        char const* what;
        std::function<void(Projection3D&)> set;
        Point3D image; ///< of (1, 2, 4)
    } const cases[] = {
        {"front", [](Projection3D&) {}, {1, 2, 4}},
        {"front, tilted", [](Projection3D& view) { view.setFrontView(qel::Math::HALF_PI); }, {1, -4, 2}},
        {"right", [](Projection3D& view) { view.setRightView(); }, {-4, 2, 1}},
        {"top", [](Projection3D& view) { view.setTopView(); }, {1, 4, -2}},
        {"isometric", [](Projection3D& view) { view.setIsometric(UQProjectionOctanttag(1)); },
            {5 / root2, 2 * std::cos(0.5235988f) - 1.5f / root2, 1 + 3 / root2 * std::cos(0.5235988f)}},
        {"from below and behind", [](Projection3D& view) { view.setIsometric(UQProjectionOctanttag(8)); },
            {-5 / root2, 2 * std::cos(0.5235988f) - 1.5f / root2, -1 - 3 / root2 * std::cos(0.5235988f)}},
        {"no octant", [](Projection3D& view) { view.setIsometric(UQProjectionOctanttag(9)); }, {1, 2, 4}},
        {"oblique", [](Projection3D& view) { view.setOblique(0, 900); }, {3, 2, 4}},
        {"oblique upwards", [](Projection3D& view) { view.setOblique(900, 0); }, {1, 0, 4}},
        {"cabinet", [](Projection3D& view) { view.setCabinet(UQProjectionOctanttag(1)); }, {2.7888f, 1.1056f, 4}},
        {"cavalier", [](Projection3D& view) { view.setCavalier(UQProjectionOctanttag(1)); }, {4.57777f, 0.2111492f, 4}},
        {"turned, then tilted", [](Projection3D& view) { view.setPerspective(0, 900, 900); }, {4, 1, 2}},
        {"the same after a million turns", [](Projection3D& view) { view.setPerspective(0, 900, 900 - 3600 * 500000); }, {4, 1, 2}},
        {"replaced",
            [](Projection3D& view) {
                // Nothing of the top view may remain after the second call, or y and z would still
                // be exchanged.
                view.setTopView();
                view.setDimetric(UQProjectionOctanttag(1));
            },
            {1, 2, 4}},
        {"mirrored in a box of 10 x 20", [](Projection3D& view) { view.flipX = true; }, {9, 2, 4}},
        {"upside down before it is turned",
            [](Projection3D& view) {
                view.flipY = true;
                view.setRightView();
            },
            {-4, 18, 1}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        // Only the size of the box counts, not its place: with a width of 12 - 2 = 10, flipX takes
        // x = 1 to 10 - 1 = 9. Mirroring about the middle of the box would give 13.
        scene->boundingBoxMin.world = {2, 0, 0};
        scene->boundingBoxMax.world = {12, 20, 0};
        // No figure uses this vertex; being in the vertex list is enough to have it aligned.
        qel::Vertex3D* const vertex = scene->factory().vertexList().addVertex(1, 2, 4);
        FigureSet3D set(*scene);
        Projection3D view;
        c.set(view);
        view.calculate(set);
        expectNear(vertex->aligned, c.image);
    }
    Projection3D view;
    view.setPerspective(150, 1, 2);
    // Perspective is held between 0 and 100.
    EXPECT_EQ(view.perspective, 100);
    view.setPerspective(-3, 1, 2);
    EXPECT_EQ(view.perspective, 0);
}

TEST(Projection3D, ShowsWhatIsFarOffSmaller)
{
    TestScene scene;
    scene->factory().createQuadrangle({0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, scene.style, 0);
    Figure3D& farther = *scene->factory().createQuadrangle({0, 0, 10}, {10, 0, 10}, {10, 10, 10}, {0, 10, 10}, scene.style, 0);
    FigureSet3D set(*scene);
    // These extents must not outlive calculate, since alignedExtents(false) below reads the stored
    // values and expects those of the new view.
    set.alignedExtents(true); // before there is any view
    Projection3D view;
    view.setPerspective(90, 0, 0);
    view.calculate(set);
    // The eye is 10 in front of the first square.
    expectNear(farther.vertexAt(0).aligned, {-2.5f, -2.5f, 10});
    // Perspective moves the middle of the scene to (0, 0), so the near square reaches from -5 to
    // 5. The far one, at twice the distance from the eye, is half as large.
    expectNear(set.alignedExtents(false).max, {5, 5, 10});
    // A vertex asked for after calculate comes back in the current view already: (10 - 5) / 2 =
    // 2.5 and (0 - 5) / 2 = -2.5.
    expectNear(scene->factory().vertexList().addVertex(10, 0, 10)->aligned, {2.5f, -2.5f, 10});

    view.setPerspective(0, 0, 0);
    // The same set is used again, so the points must be worked out from the world values and not
    // from the last aligned ones.
    view.calculate(set);
    expectNear(farther.vertexAt(0).aligned, {0, 0, 10});
    expectNear(scene->factory().vertexList().addVertex(10, 0, 10)->aligned, {10, 0, 10});
}

TEST(Projection3D, StandsBeforeScenesThatAreDeeperThanWide)
{
    for (int perspective : {20, 34, 60, 100}) {
        TestScene scene;
        scene.addBox({-100, -30, -20}, 200, 60, 40);
        FigureSet3D set(*scene);
        Projection3D view;
        // The quarter turn brings the side of 200 into the depth and leaves a width of 40 and a
        // height of 60. An eye placed by the width alone could end up inside the box.
        view.setPerspective(perspective, 0, 900);
        view.calculate(set);
        Point3D const size = set.alignedExtents(false).max - set.alignedExtents(false).min;
        // The near side may grow to five times its size at most; the .001 is for rounding.
        EXPECT_LE(size.x, 5.001f * 40) << perspective;
        EXPECT_GE(size.x, 40) << perspective;
        // Width and height grow by the same factor, so 60 / 40 = 1.5 holds at any strength.
        EXPECT_FLOAT_EQ(size.y / size.x, 1.5f) << perspective;
    }

    // A scene without width and height gets no perspective.
    TestScene scene;
    Figure3D& line = *scene->factory().createLine({3, 4, 0}, {3, 4, 5}, scene.style);
    FigureSet3D set(*scene);
    Projection3D view;
    view.setPerspective(50, 0, 0);
    view.calculate(set);
    // The point isn't moved to the middle either, which would have made it (0, 0, 0).
    EXPECT_EQ(line.vertexAt(0).aligned, Point3D(3, 4, 0));
}

TEST(Projection3D, TakesOutWhatFacesAway)
{
    TestScene scene;
    Figure3D& square = *scene->factory().createQuadrangle({0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, scene.style, 0);
    // The same corners in the opposite order give the opposite normal, so this one faces away.
    Figure3D& back = *scene->factory().createQuadrangle({0, 0, 0}, {0, 10, 0}, {10, 10, 0}, {10, 0, 0}, scene.style, 0);
    scene->setAmbientLight(100);
    for (int perspective : {0, 30}) {
        // A figure that was taken out keeps its old colour, so it is reset to show whether this
        // pass lights it. The set is built anew too, as calculate removes figures from it.
        back.litColor = 0;
        FigureSet3D set(*scene);
        Projection3D view;
        view.setPerspective(perspective, 0, 0);
        view.calculate(set);
        EXPECT_EQ(set.count(), 1);
        EXPECT_EQ(set.figures()[0], &square);
        // Ambient light of 100 is 0x64 in each channel.
        EXPECT_EQ(square.litColor, 0x646464u);
        // In perspective there is light before anything is taken out.
        EXPECT_EQ(back.litColor, perspective ? 0x646464u : 0u);
    }
}

TEST(Projection3D, LightsFigures)
{
    struct Light {
        Point3D direction;
        unsigned int color = 0xFFFFFF;
        unsigned char specularIntensity = 0;
    };
    // At a slant, (0, 3, 4) has length 5 and meets the square with a cosine of 4 / 5. The channels
    // 1, 2, 3 become 0.8, 1.6, 2.4 and are cut to 0, 1, 2 for each light; two lights and the
    // ambient 1 make 1, 3, 5. Adding before cutting would give 2, 4, 5. Sums stop at 255, and a
    // light from behind adds nothing.
    struct {
        char const* what;
        int ambient;
        std::vector<Light> lights;
        unsigned int lit, specular;
    } const cases[] = {
        {"ambient light alone", 200, {}, 0xC8C8C8, 0},
        {"from the viewer", 0, {{{0, 0, 1}}}, 0xFFFFFF, 0},
        {"too much", 200, {{{0, 0, 1}}, {{0, 0, 1}}}, 0xFFFFFF, 0},
        {"at a slant, each cut by itself", 1, {{{0, 3, 4}, 0x010203}, {{0, 3, 4}, 0x010203}}, 0x010305, 0},
        {"from behind", 7, {{{0, 0, -1}, 0xFFFFFF, 255}}, 0x070707, 0},
        {"mirrored at full strength", 0, {{{0, 0, 1}, 0xFFFFFF, 255}}, 0xFFFFFF, 0xFEFEFE},
        {"hardly mirrored", 0, {{{0, 0.96f, 0.28f}, 0xFFFFFF, 255}}, 0x474747, 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        // Each case needs its own scene, because lights stay in it and would add up.
        TestScene scene;
        scene->setAmbientLight(c.ambient);
        for (Light const& light : c.lights) {
            qel::Lightsource3D& source = *scene->factory().createLightsource();
            source.setDirection(light.direction.x, light.direction.y, light.direction.z);
            source.color = light.color;
            source.specularIntensity = light.specularIntensity;
        }
        Figure3D& square = *scene->factory().createQuadrangle({0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, scene.style, 0);
        FigureSet3D set(*scene);
        Projection3D().calculate(set);
        EXPECT_EQ(square.litColor, c.lit);
        EXPECT_EQ(square.specularColor, c.specular);

        // The figure follows its style even after creation: without lighting, its colour is left
        // as it was set.
        scene.style.lighting = false;
        square.litColor = 0x123456;
        Projection3D().calculateLighting(set);
        EXPECT_EQ(square.litColor, 0x123456u);
    }
}

TEST(Projection3D, MirrorsLightsWithTheScene)
{
    TestScene scene;
    scene->setAmbientLight(0);
    scene->factory().createLightsource()->setDirection(0, 1, 0);
    scene->boundingBoxMax.world = {10, 10, 10};
    Figure3D& slope = *scene->factory().createQuadrangle({0, 0, 0}, {10, 0, 0}, {10, 10, 10}, {0, 10, 10}, scene.style, 0);
    // Mirroring turns the normal from (0, -0.7, 0.7) to (0, -0.7, -0.7), away from the viewer.
    // Without this the slope would be taken out before it is lit.
    slope.visibility = Figure3D::ALWAYS_VISIBLE;
    FigureSet3D set(*scene);
    Projection3D view;
    view.calculate(set);
    EXPECT_LT(slope.plane()->normal.aligned.y, 0);
    // The light points along +y and the normal leans to -y, so nothing reaches the slope.
    EXPECT_EQ(slope.litColor, 0u);
    view.flipY = true;
    view.calculate(set);
    EXPECT_LT(slope.plane()->normal.aligned.y, 0);
    // The light is mirrored to -y along with the scene and now meets the normal at 45 degrees: 255
    // * 0.7071 is cut to 180, or 0xB4.
    EXPECT_EQ(slope.litColor, 0xB4B4B4u);
}
