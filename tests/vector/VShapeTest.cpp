/*
 * Checks how shapes hang together in a tree: styles looked up through the parent, texts, refused
 * insertions, copies, bounds and sibling links. drawn() turns a shape into a list of strings, so
 * that shapes can be compared by what they draw, and childrenOf() walks the siblings and checks
 * the links both ways as it goes. Most shapes here live on the stack and are merely linked into a
 * group. Children made by copying a group or by a diagram's factory are on the heap instead, and
 * need deleteChildren() before their group goes.
 */
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/vector/Figure.h"
#include "rq_core/vector/VDiagram.h"
#include "rq_core/vector/VEllipse.h"
#include "rq_core/vector/VLine.h"
#include "svg/SvgSimpleVect.h"
#include "util/Slots.h"
#include "util/Texts.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

using namespace qel;

namespace {

// Red sits in the lowest byte: 0xFF is drawn as #F00 and 0xFF0000 as #00F.
Pen const RED(0xFF);
Pen const BLUE(0xFF0000);

std::vector<std::string> drawn(VShape const& shape)
{
    SvgSimpleVect out;
    UQTextProxy text;
    shape.render(out, text);
    return out.calls;
}

GDIRECTtag boundsOf(VShape const& shape)
{
    // The odd start values show whether getBoundingRect() wrote anything: an untouched rectangle
    // can't pass for an empty one of zeros.
    GDIRECTtag rectangle = {-1, -1, -1, -1};
    shape.getBoundingRect(rectangle);
    return rectangle;
}

std::vector<VShape const*> childrenOf(VGroup const& group)
{
    std::vector<VShape const*> children;
    for (VShape const* child = group.firstChild(); child; child = child->nextSibling()) {
        EXPECT_EQ(child->parent(), &group);
        EXPECT_EQ(child->prevSibling(), children.empty() ? nullptr : children.back());
        children.push_back(child);
    }
    EXPECT_EQ(group.lastChild(), children.empty() ? nullptr : children.back());
    return children;
}

}

TEST(VShape, KeepsThePlacesOfItsOperations)
{
    // The numbers are places in the table of virtual functions, so a new virtual function declared
    // ahead of one of these shifts it. The casts pick one overload where a name has several.
    EXPECT_EQ(slotOf(&VShape::clone), 7u);
    EXPECT_EQ(slotOf(static_cast<VPoint const& (VShape::*)(int) const>(&VShape::handleAt)), 11u);
    EXPECT_EQ(slotOf(static_cast<VPoint& (VShape::*)(int)>(&VShape::cxnPointAt)), 14u);
    EXPECT_EQ(slotOf(static_cast<VDiagram* (VShape::*)()>(&VShape::diagram)), 17u);
    EXPECT_EQ(slotOf(static_cast<VShape const* (VShape::*)() const>(&VShape::lastChild)), 20u);
    EXPECT_EQ(slotOf(&VShape::getTextRect), 24u);
    EXPECT_EQ(slotOf(&UQSimpleVect::line), 2u);
    EXPECT_EQ(slotOf(&UQSimpleVect::arc), 6u);
    EXPECT_EQ(slotOf(&UQSimpleVect::ellipse), 10u);
    EXPECT_EQ(slotOf(&UQSimpleVect::polyPolygon), 13u);
    EXPECT_EQ(slotOf(&Figure::style), 6u);
}

TEST(VShape, TakesFromItsGroupWhatItsStyleDoesNotSay)
{
    VGroup group;
    VLine line(nullptr);
    // With neither a style of its own nor a parent, a shape answers with the shared default style.
    EXPECT_EQ(line.style(), &VShape::s_defaultStyle);
    EXPECT_EQ(drawn(line), std::vector<std::string>{"line 0 0 0 0, pen #000 0"});
    group.addChild(line);
    // The pen is set after the line was added and still reaches it, because a line without its own
    // style returns the very style object of its group.
    group.editStyle().setPen(RED);
    EXPECT_EQ(line.style(), group.style());
    // From here on the line has its own style, but that holds only a brush, so the pen still comes
    // from the group.
    line.editStyle().setBrush(Brush(0xFF00));
    EXPECT_EQ(drawn(line), std::vector<std::string>{"line 0 0 0 0, pen #F00 1"});
    // Outside the group the red pen is gone, and adding the line again brings it back: it was
    // never copied into the line's own style.
    line.removeFromTree();
    EXPECT_EQ(line.style()->pen(), nullptr);
    group.addChild(line);
    EXPECT_TRUE(line.style()->pen()->equals(RED));
}

TEST(VShape, KeepsTexts)
{
    VLine line(nullptr);
    EXPECT_EQ(line.objectName(), nullptr);
    // The single byte 0xFC comes back as U+00FC, as in Latin-1. The arrow in the hover text has no
    // such byte and needs 16-bit units.
    line.setObjectName("M\xFCnchen");
    line.setHoverText(units(u"\u2192 B"));
    // The argument points into the name that is being replaced, so the setter has to copy the new
    // text before it gives up the old one.
    line.setObjectName(line.objectName() + 1);
    EXPECT_EQ(textOf(line.objectName()), u"\u00FCnchen");
    EXPECT_EQ(textOf(line.hoverText()), u"\u2192 B");
    line.setObjectName(nullptr);
    EXPECT_EQ(textOf(line.objectName()), u"");
}

TEST(VShape, RefusesWrongPlaces)
{
    VGroup outer, inner, other;
    VLine line(nullptr);
    outer.addChild(inner);
    inner.addChild(line);
    expectException(15, "parent may not be NULL", [&] { other.addToTree(nullptr, nullptr); });
    // The line is a grandchild of outer, by way of inner, and only a direct child may serve as
    // prevSibling.
    expectException(15, "prevSibling must be a child of parent", [&] { other.addToTree(&outer, &line); });
    expectException(15, "VShape is already in the tree", [&] { line.addToTree(&outer, &inner); });
    // Accepting this would close a loop, outer above inner above outer, and a walk up the parents
    // would never end. The next line tries the shortest such loop.
    expectException(15, "VShape may not be below itself", [&] { outer.addToTree(&inner, &line); });
    expectException(15, "VShape may not be below itself", [&] { inner.addChild(inner); });
    expectException(15, "Shape has no handles", [&] { line.handleAt(0); });
    expectException(15, "Shape has no connection points", [&] { std::as_const(line).cxnPointAt(0); });
    // The refused calls must leave both groups as they were.
    EXPECT_EQ(childrenOf(outer), std::vector<VShape const*>{&inner});
    EXPECT_EQ(childrenOf(inner), std::vector<VShape const*>{&line});
    // Without a prevSibling the shape becomes the first child, ahead of inner.
    other.addToTree(&outer, nullptr);
    EXPECT_EQ(childrenOf(outer), (std::vector<VShape const*>{&other, &inner}));
}

TEST(VShape, ClonesLookAlike)
{
    VLine const line(1, 2, 3, 4, &RED);
    VEllipse const ellipse(10, 10, 5, 5);
    VArc const arc({0, 0}, {10, 10}, {20, 0}, 0.0f);
    VGroup const group;
    VDiagram const diagram;
    for (VShape const* shape : std::initializer_list<VShape const*>{&line, &ellipse, &arc, &group, &diagram}) {
        SCOPED_TRACE(shape->className());
        // The shapes in the list are const, so a first clone takes the name, hover text and pen.
        // The second clone is the one under test.
        std::unique_ptr<VShape> const original(shape->clone());
        original->setObjectName("name");
        original->setHoverText("hover");
        original->editStyle().setPen(BLUE);
        std::unique_ptr<VShape> const copy(original->clone());
        EXPECT_STREQ(copy->className(), shape->className());
        EXPECT_EQ(textOf(copy->objectName()), u"name");
        EXPECT_EQ(textOf(copy->hoverText()), u"hover");
        EXPECT_TRUE(copy->style()->pen()->equals(BLUE));
        EXPECT_EQ(drawn(*copy), drawn(*original));
    }
}

TEST(VGroup, CopiesAndDeletesWholeTrees)
{
    VGroup group, inner;
    // The first line brings its own pen, the second has none and is drawn with the blue one of the
    // group.
    VLine first(0, 0, 1, 1, &RED), second(5, 5, 6, 6, nullptr);
    group.setObjectName("name");
    group.editStyle().setPen(BLUE);
    group.addChild(inner);
    inner.addChild(first);
    group.addChild(second);
    EXPECT_EQ(drawn(group), (std::vector<std::string>{"line 0 0 1 1, pen #F00 1", "line 5 5 6 6, pen #00F 1"}));

    std::unique_ptr<VGroup> const clone(group.clone());
    EXPECT_EQ(drawn(*clone), drawn(group));
    clone->deleteChildren();
    EXPECT_EQ(childrenOf(*clone).size(), 0u);

    // Unlike clone(), the copy constructor takes over the children but neither the name nor the
    // style. The second line therefore falls back to the default pen, #000 0.
    VGroup copy(group);
    EXPECT_EQ(copy.objectName(), nullptr);
    EXPECT_EQ(drawn(copy), (std::vector<std::string>{"line 0 0 1 1, pen #F00 1", "line 5 5 6 6, pen #000 0"}));
    copy.deleteChildren();
}

TEST(VGroup, MayDieBeforeItsChildren)
{
    VLine line(&RED);
    {
        VDiagram diagram;
        diagram.editStyle().setBrush(Brush(0xFF));
        diagram.addChild(line);
        EXPECT_EQ(line.diagram(), &diagram);
        EXPECT_NE(line.style()->brush(), nullptr);
    }
    // The dying diagram has to unlink its children and not delete them, as this line lives on the
    // stack. The brush it got from the diagram goes too.
    EXPECT_EQ(line.diagram(), nullptr);
    EXPECT_EQ(line.parent(), nullptr);
    EXPECT_EQ(line.style()->brush(), nullptr);
}

TEST(VGroup, SurroundsWhatCanBeSeen)
{
    VGroup group, empty;
    EXPECT_EQ(boundsOf(group), GDIRECTtag{});
    VEllipse ellipse(100, 100, 30, 20);
    VLine line(200, 90, 90, 200, nullptr);
    for (VShape* child : std::initializer_list<VShape*>{&empty, &ellipse, &line})
        group.addChild(*child);
    EXPECT_EQ(boundsOf(group), (GDIRECTtag{70, 80, 200, 200}));
}

TEST(VDiagram, RecordsLines)
{
    VDiagram diagram;
    diagram.editStyle().setPen(BLUE);
    TransformStack moved;
    diagram.factory().line(1, 2, 3, 4, &RED, &moved);
    moved.pushTranslationTransform(5, 7);
    // The shift by 5, 7 turns 1 2 3 4 into 6 9 8 11. A null pen is recorded as no pen at all, so
    // the diagram's blue doesn't show through. The rectangle below leaves nothing in the drawing.
    diagram.factory().line(1, 2, 3, 4, nullptr, &moved);
    diagram.factory().rect(0, 0, 9, 9, &RED, nullptr, nullptr);
    EXPECT_EQ(drawn(diagram), (std::vector<std::string>{"line 1 2 3 4, pen #F00 1", "line 6 9 8 11, pen none"}));
    diagram.deleteChildren();
}

TEST(VGroup, StaysInOrderWhateverHappens)
{
    constexpr int SHAPES = 12;
    // The fixed seed repeats the same steps in each run, so that a failing step can be reached
    // again.
    std::mt19937 random(17);
    auto const pick = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
    // The model beside the real shapes: indices into nodes, with -1 for no parent and the children
    // in their expected order.
    struct Node {
        std::unique_ptr<VGroup> shape = std::make_unique<VGroup>();
        int parent = -1;
        std::vector<int> children;
    } nodes[SHAPES];
    // Changes the model only; the caller does the same to the real shape.
    auto const leave = [&](int i) {
        if (nodes[i].parent >= 0)
            std::erase(nodes[nodes[i].parent].children, i);
        nodes[i].parent = -1;
    };
    // Climbs from i to the root. A shape counts as below itself, which covers adding a group to
    // itself.
    auto const isBelow = [&](int i, int above) {
        while (i >= 0 && i != above)
            i = nodes[i].parent;
        return i == above;
    };

    for (int step = 0; step < 3000; ++step) {
        int const i = pick(SHAPES);
        int const other = pick(SHAPES);
        switch (pick(8)) {
        case 0: // destroyed and replaced by a new one
            // Loops over a copy, since leave() erases from the list of children itself.
            for (int const child : std::vector(nodes[i].children))
                leave(child);
            leave(i);
            nodes[i].shape = std::make_unique<VGroup>();
            break;
        case 1:
            leave(i);
            nodes[i].shape->removeFromTree();
            break;
        case 2: {
            std::unique_ptr<VGroup> const copy(nodes[i].shape->clone());
            EXPECT_EQ(childrenOf(*copy).size(), nodes[i].children.size());
            copy->deleteChildren();
            break;
        }
        case 3:
            nodes[i].shape->editStyle();
            break;
        default:
            if (isBelow(other, i)) {
                EXPECT_THROW(nodes[other].shape->addChild(*nodes[i].shape), Exception);
                break;
            }
            // addChild() also moves a shape that is still in a group, and always to the end, even
            // within the same parent. The model follows by leaving first and then appending.
            leave(i);
            nodes[other].shape->addChild(*nodes[i].shape);
            nodes[other].children.push_back(i);
            nodes[i].parent = other;
        }
        for (Node const& node : nodes) {
            std::vector<VShape const*> expected;
            for (int const child : node.children)
                expected.push_back(nodes[child].shape.get());
            // Stops at the first difference, because later steps would only repeat it.
            ASSERT_EQ(childrenOf(*node.shape), expected) << "step " << step;
            EXPECT_NE(node.shape->style(), nullptr);
        }
    }
}
