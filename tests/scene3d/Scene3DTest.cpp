/*
 * Builds small scenes through the factory and checks the object tree, the lights, the lit styles
 * and the order of the virtual functions. A new object starts out in the root group, so the tests
 * make it first and then move it to the parent they need. Extents and lit pens are kept between
 * calls, so in those tests the order of the checks counts.
 */
#include "rq_core/scene3d/Scene3D.h"

#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/Lightsource3D.h"
#include "rq_core/util/Math.h"
#include "scene3d/TestScene.h"
#include "util/Slots.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <functional>

using qel::ComplexObject3D;
using qel::Element3D;
using qel::Group3D;
using qel::Object3D;

namespace {

constexpr char const* CAN_NOT_MOVE = "Can not move this object to a different parent";

/// The children's places in `objects`, checked in both directions.
std::string childrenOf(ComplexObject3D const& container, std::vector<Object3D*> const& objects)
{
    // A letter is 'a' plus the index in `objects`; a child that is not listed gets the letter
    // behind the last one. `previous` trails one step behind the walk, so each back link is
    // checked on the way, and at the end it must be the last child, or null for an empty group.
    std::string text;
    Object3D* previous = nullptr;
    for (Object3D* child = container.firstChild(); child; previous = std::exchange(child, child->next())) {
        EXPECT_EQ(child->previous(), previous);
        EXPECT_EQ(child->parent(), &container);
        text += static_cast<char>('a' + (std::find(objects.begin(), objects.end(), child) - objects.begin()));
    }
    EXPECT_EQ(container.lastChild(), previous);
    EXPECT_EQ(container.childCount(), static_cast<int>(text.size()));
    return text;
}

}

TEST(Scene3D, StartsEmptyAndWhite)
{
    TestScene scene;
    EXPECT_FALSE(scene->useOutlinePen);
    EXPECT_EQ(scene->root().childCount(), 0);
    EXPECT_STREQ(scene->toString().value(), "Scene3D\nBoundingBoxMin=(0,0,0)\nBoundingBoxMax=(0,0,0)\nAmbientLight=16777215\nGroup3D:\n\n");
    scene->boundingBoxMax.world = {1, 2, 3};
    scene->boundingBoxMax.aligned = {4, 5, 6};
    scene->factory().createElement();
    EXPECT_STREQ(scene->toString(true).value(),
        "Scene3D\nBoundingBoxMin=(0,0,0)\nBoundingBoxMax=(4,5,6)\nAmbientLight=16777215\nGroup3D:\nElement3D:\n\n");

    scene->setAmbientLight(300);
    EXPECT_EQ(scene->ambientLight(), 0xFFFFFFu);
    scene->setAmbientLight(-5);
    EXPECT_EQ(scene->ambientLight(), 0u);
    // Red is the lowest byte: 10 gives 0x0A, 300 is cut to 0xFF for green and -1 to 0 for blue.
    scene->setAmbientLight(10, 300, -1);
    EXPECT_EQ(scene->ambientLight(), 0xFF0Au);
}

TEST(ComplexObject3D, KeepsItsChildrenInOrder)
{
    // An index holds for the list without the moved child: a put at 2 finds b and c only, so it
    // lands behind c and not before it. An index below 0 counts as 0, one past the end as the end.
    struct {
        char const* what;
        std::function<void(Group3D& group, std::vector<Object3D*> const& objects)> change;
        char const* children; ///< of the group that held a, b and c; d was elsewhere
    } const cases[] = {
        {"adds at the end", [](auto& group, auto& objects) { group.addObject(*objects[3]); }, "abcd"},
        {"a child again", [](auto& group, auto& objects) { group.addObject(*objects[0]); }, "bca"},
        {"inserts before an index", [](auto& group, auto& objects) { group.insertObject(1, *objects[3]); }, "adbc"},
        {"before a negative one", [](auto& group, auto& objects) { group.insertObject(-7, *objects[3]); }, "dabc"},
        {"behind the end", [](auto& group, auto& objects) { group.insertObject(5, *objects[3]); }, "abcd"},
        {"a child at the place of the last", [](auto& group, auto& objects) { group.insertObject(2, *objects[0]); }, "bca"},
        {"after a child", [](auto& group, auto& objects) { group.insertObjectAfter(*objects[0], *objects[3]); }, "adbc"},
        {"after the last", [](auto& group, auto& objects) { group.insertObjectAfter(*objects[2], *objects[3]); }, "abcd"},
        {"after its own neighbour", [](auto& group, auto& objects) { group.insertObjectAfter(*objects[0], *objects[1]); }, "abc"},
        {"into an empty group",
            [](auto& group, auto& objects) {
                // d still lies in the root, so its parent takes a, b and c and leaves the group
                // empty.
                for (int i = 0; i < 3; ++i)
                    objects[3]->parent()->addObject(*objects[i]);
                group.insertObject(-1, *objects[1]);
                group.insertObject(0, *objects[1]); // the only child
            },
            "b"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        TestScene scene;
        Group3D& group = *scene->factory().createGroup();
        std::vector<Object3D*> objects;
        for (int i = 0; i < 4; ++i)
            objects.push_back(scene->factory().createGroup());
        for (int i = 0; i < 3; ++i)
            group.addObject(*objects[i]);
        c.change(group, objects);
        EXPECT_EQ(childrenOf(group, objects), c.children);
    }
}

TEST(ComplexObject3D, RefusesMovesThatBreakTheTree)
{
    TestScene scene;
    Group3D& outer = *scene->factory().createGroup();
    Group3D& inner = *scene->factory().createGroup();
    Element3D& element = *scene->factory().createElement();
    Object3D& part = *scene->factory().createGroup();
    outer.addObject(inner);
    element.addObject(part);
    std::vector<Object3D*> const objects = {&outer, &inner, &element, &part};
    std::string const before = scene->toString().value();

    expectException(15, CAN_NOT_MOVE, [&] { outer.addObject(part); });
    expectException(15, CAN_NOT_MOVE, [&] { element.addObject(part); });
    expectException(15, CAN_NOT_MOVE, [&] { outer.insertObject(0, part); });
    expectException(15, CAN_NOT_MOVE, [&] { outer.insertObjectAfter(inner, part); });
    // These three would close a ring: outer in itself, outer in its own child, and the root in a
    // group below it.
    expectException(15, CAN_NOT_MOVE, [&] { outer.addObject(outer); });
    expectException(15, CAN_NOT_MOVE, [&] { inner.addObject(outer); });
    expectException(15, CAN_NOT_MOVE, [&] { inner.insertObject(0, scene->root()); });
    expectException(15, "ComplexObject3D::insertObjectAfter: afterObject is not a child of this object",
        [&] { outer.insertObjectAfter(element, inner); });
    expectException(15, "ComplexObject3D::insertObjectAfter: afterObject is not a child of this object",
        [&] { outer.insertObjectAfter(inner, inner); });
    expectException(15, "Object is not a child of this node", [&] { outer.removeObject(part); });
    // A refused call must leave the tree as it was. The text shows that as a whole, the letters
    // for the root, which holds outer and element.
    EXPECT_EQ(scene->toString().value(), before);
    EXPECT_EQ(childrenOf(scene->root(), objects), "ac");

    element.removeObject(part); // the only way out
    inner.addObject(part);
    EXPECT_EQ(childrenOf(inner, objects), "d");
}

TEST(ComplexObject3D, MovesSharedVerticesOnce)
{
    TestScene scene;
    qel::Vertex3D* const v = scene.vertices({{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}});
    Group3D& group = *scene->factory().createGroup();
    // Both quadrangles hold the same four vertices, so a transform that went from figure to figure
    // would move each vertex twice.
    for (int i = 0; i < 2; ++i)
        group.addObject(*scene->factory().createQuadrangle(v[0], v[1], v[2], v[3], scene.style, 0));
    EXPECT_EQ(group.worldExtents(false).max, qel::Point3D(1, 1, 0));
    group.translate(5, 0, 0);
    group.scale(2, 1, 1);
    // (1 + 5) * 2 = 12; moved twice at each step it would be (1 + 10) * 4 = 44.
    EXPECT_EQ(v[1].world, qel::Point3D(12, 0, 0));
    EXPECT_EQ(v[1].aligned, qel::Point3D());
    EXPECT_EQ(group.worldExtents(false).max, qel::Point3D(1, 1, 0)); // only on demand
    // Asking the root afresh also renews what its groups keep: the next line passes false and
    // still gets (0 + 5) * 2 = 10.
    EXPECT_EQ(scene->root().worldExtents(true).max, qel::Point3D(12, 1, 0));
    EXPECT_EQ(group.worldExtents(false).min, qel::Point3D(10, 0, 0));
    EXPECT_FALSE(scene->factory().createGroup()->worldExtents(true).valid);
    group.rotateZ(qel::Math::PI);
    EXPECT_NEAR(v[2].world.x, -12, 1e-5);
}

TEST(ComplexObject3D, LightsShineFromGroupsOnly)
{
    TestScene scene;
    scene->factory().createGroup()->addObject(*scene->factory().createLightsource());
    scene->factory().createElement()->addObject(*scene->factory().createLightsource());
    qel::ArrayList<qel::Lightsource3D*> lights;
    scene->root().collect(lights);
    EXPECT_EQ(lights.size(), 1);
    lights[0]->color = 0x030201;
    lights[0]->setDirection(0, -7, 0);
    EXPECT_STREQ(lights[0]->toString().value(), "Lightsource3D:  Intensity=rgb(1,2,3) Normal=(0,-1,0)\n");
    EXPECT_FALSE(lights[0]->worldExtents(true).valid);
}

TEST(Style3D, LightsItsPenAndBrush)
{
    TestScene scene;
    qel::StyleRegistry3D& registry = scene->factory().styleRegistry();
    qel::Pen const line(0x0000FF), none;
    qel::Brush const fill(0x808080u);
    constexpr unsigned int HALF = 0x7F7F7F;
    constexpr auto HINT = UQShapeRenderingtag(2);

    qel::Style3D& nothing = *registry.createStyle(nullptr, nullptr, UQSHAPERENDERING_NOT_SET);
    EXPECT_EQ(nothing.pen(HALF, 0), nullptr);
    EXPECT_EQ(nothing.brush(HALF, 0), nullptr);
    qel::Style3D& hinted = *registry.createStyle(&none, nullptr, HINT);
    EXPECT_EQ(hinted.pen(HALF, 0), &hinted.pen());

    qel::Style3D& style = *registry.createStyle(&line, &fill, UQSHAPERENDERING_NOT_SET);
    // The first colour scales each channel and the second is added: red 255 * 127 / 255 = 127, or
    // 0x7F, and green 0 + 1.
    EXPECT_EQ(style.pen(HALF, 0x000100)->brush().solidColor(), 0x00017Fu);
    // 128 * 127 / 255 = 63.75 is cut to 63, or 0x3F; green gets 1 more.
    EXPECT_EQ(style.brush(HALF, 0x000100)->solidColor(), 0x3F403Fu);
    EXPECT_EQ(style.pen().brush().solidColor(), 0x0000FFu);
    // The style keeps the lit pen together with its light: the same light returns it as it is,
    // another light makes it anew from the style's own pen, so the width is 1 again.
    qel::Pen* const lit = style.pen(HALF, 0);
    lit->setWidth(5); // stays, for nothing is lit again
    EXPECT_EQ(style.pen(HALF, 0)->width(), 5);
    EXPECT_EQ(style.pen(0xFFFFFF, 0)->width(), 1);
    // Editing has to drop the lit pen too: the light is the same as in the last call for a pen,
    // and the new colour must still show.
    style.editPen().setBrush(0xFF0000);
    style.editBrush().setSolidBrush(0x00FF00);
    EXPECT_EQ(style.pen(0xFFFFFF, 0)->brush().solidColor(), 0xFF0000u);
    EXPECT_EQ(style.brush(0xFFFFFF, 0)->solidColor(), 0x00FF00u);

    qel::Style3D& copy = *registry.createStyle(style);
    copy.editPen().setNull(); // outlined in its own fill
    EXPECT_EQ(copy.pen(HALF, 0)->brush().solidColor(), 0x007F00u);
    EXPECT_EQ(copy.pen(HALF, 0)->width(), 1);
    // The light stays the same here, but the outline changes from the lit fill to the plain one,
    // so a kept pen must not outlive a change of this flag.
    copy.lighting = false;
    EXPECT_EQ(copy.brush(HALF, 0), &copy.brush());
    EXPECT_EQ(copy.pen(HALF, 0)->brush().solidColor(), 0x00FF00u);

    scene->useOutlinePen = true;
    for (qel::Style3D* each : {&nothing, &hinted, &style, &copy})
        EXPECT_EQ(each->pen(HALF, 0), &scene->outlinePen);
}

// Slot numbers run on from base to derived class: the last one checked in Object3D is 14, and
// Figure3D starts at 15. A virtual function that is added or moved in the base shifts those behind
// it, in the derived classes too.
TEST(Object3D, OperationsHaveTheirPlaces)
{
    using qel::Figure3D;
    EXPECT_EQ(slotOf(&Object3D::worldExtents), 7u);
    EXPECT_EQ(slotOf(&Object3D::transform), 9u);
    EXPECT_EQ(slotOf(static_cast<void (Object3D::*)(qel::VertexSet3D&)>(&Object3D::collect)), 10u);
    EXPECT_EQ(slotOf(static_cast<void (Object3D::*)(qel::ArrayList<qel::Lightsource3D*>&)>(&Object3D::collect)), 12u);
    EXPECT_EQ(slotOf(&Object3D::bisect), 13u);
    EXPECT_EQ(slotOf(static_cast<qel::String const& (Object3D::*)(bool) const>(&Object3D::toString)), 14u);
    EXPECT_EQ(slotOf(&Figure3D::extrude), 15u);
    EXPECT_EQ(slotOf(static_cast<qel::Vertex3D const& (Figure3D::*)(int) const>(&Figure3D::vertexAt)), 18u);
    EXPECT_EQ(slotOf(&Figure3D::render), 21u);
    EXPECT_EQ(slotOf(static_cast<qel::String const& (qel::Scene3D::*)(bool) const>(&qel::Scene3D::toString)), 7u);
    EXPECT_EQ(slotOf(&qel::FigureSet3D::render), 7u);
}
