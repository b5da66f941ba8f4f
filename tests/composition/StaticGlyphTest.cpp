/*
 * Checks glyphs whose size and child positions are stated by their owner. Layouts are counted
 * instead of carried out, which shows what changes ask for one. Drawing is checked through
 * TestBox, which records where it was drawn, and errors by their number and message.
 */
#include "rq_core/composition/StaticGlyph.h"

#include "composition/TestBorderRenderer.h"
#include "composition/TestBox.h"
#include "rq_core/composition/MonoGlyph.h"
#include "rq_core/composition/MultiGlyph.h"
#include "util/Throws.h"

using qel::MonoGlyph;
using qel::MultiGlyph;
using qel::StaticGlyph;

namespace {

/// Counts its layouts.
template<typename Base>
class Counting : public Base {
public:
    Counting()
        : Base(1, 1)
    {
    }
    // Does not call the base, so no real layout changes what the tests see.
    void layout() override { ++layouts; }

    int layouts = 0;
};

}

TEST(StaticGlyph, KeepsToTheSizesThatItsOwnerStates)
{
    Counting<StaticGlyph> box;
    box.setPreferredWidth(80);
    EXPECT_EQ(box.width(), 80);
    EXPECT_EQ(box.layouts, 0);
    box.setWidth(120);
    box.setMaximumWidth(100);
    EXPECT_EQ(box.width(), 100);
    box.setWidth(-3);
    EXPECT_EQ(box.width(), 0);
    box.setMaximumWidth(0); // none
    box.setWidth(120);
    EXPECT_EQ(box.width(), 120);

    box.layouts = 0;
    // Both dimensions change with one layout. Lifting the minimum afterwards changes no size and
    // adds none, and the new maximum height brings the count to 2.
    box.setMinimumSize(200, 300);
    EXPECT_EQ(box.width(), 200);
    EXPECT_EQ(box.height(), 300);
    box.setMinimumSize(0, 0);
    box.setMaximumSize(-1, 50);
    EXPECT_EQ(box.width(), 200);
    EXPECT_EQ(box.height(), 50);
    EXPECT_EQ(box.layouts, 2);
    expectException(15, "StaticGlyph may not have children", [&] { box.childAt(0); });
}

TEST(StaticGlyph, CountsSuspensions)
{
    Counting<StaticGlyph> box;
    box.suspendLayout();
    box.suspendLayout();
    box.setSize(10, 10);
    box.resumeLayout();
    EXPECT_EQ(box.layouts, 0);
    // The second resume matches the second suspension and lays out; the third is surplus and adds
    // no layout.
    box.resumeLayout();
    box.resumeLayout();
    EXPECT_EQ(box.layouts, 1);
}

TEST(MonoGlyph, HoldsOneChildAtAPoint)
{
    Counting<MonoGlyph> box;
    TestBox child(40, 20);
    EXPECT_EQ(box.removeChild(), nullptr);
    EXPECT_EQ(box.layouts, 0);
    expectException(15, "MonoGlyph may not have children", [&] { box.childAt(0); });
    box.setChild(child);
    box.setChildPosition(5, 6);
    box.editBorder()->editPadding().set(10, UQLINEARUNITS_PX); // moves the child, also without a renderer
    // The child is drawn at 100 + 10 + 5 = 115 and 100 + 10 + 6 = 116, while its own position
    // stays (5,6), without the padding.
    box.render(100, 100, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(child.drawn, (std::vector<TestBox::Drawn>{{115, 116, UQALIGNPOINT_TOP_LEFT}}));
    // An index below zero finds the single child too, while childAnchorPointAt() refuses 1.
    EXPECT_EQ(box.childAt(-1), &child);
    EXPECT_EQ(box.childPosAt(0), (GDIPOINTtag{5, 6}));
    expectException(15, "MonoGlyph may not have children", [&] { box.childAnchorPointAt(1); });
    EXPECT_EQ(box.removeChild(), &child);
    EXPECT_EQ(box.layouts, 2);
}

TEST(MultiGlyph, HoldsChildrenAtPoints)
{
    Counting<MultiGlyph> box;
    TestBox a(40, 20);
    TestBox b(10, 10);
    TestBorderRenderer renderer;
    box.setPreferredSize(100, 50);
    box.editBorder();
    box.setBorderRenderer(&renderer);
    qel::GlyphPos* const first = box.addChild(a, 50, 40);
    first->anchor = UQALIGNPOINT_MIDDLE_CENTER;
    // Index 1 equals the number of children here, which appends. The insertion at 0 then moves the
    // others up, and the same glyph may lie at two places.
    box.insertChild(1, b, 1, 2);
    box.insertChild(0, b, 3, 4);
    EXPECT_EQ(layoutOf(box), "3,4 10x10; 50,40 40x20; 1,2 10x10");
    EXPECT_EQ(box.layouts, 3);
    // For a glyph at several places the first one counts. A place is looked up by itself, and
    // `first` is still good after the insertions.
    EXPECT_EQ(box.childIndex(b), 0);
    EXPECT_EQ(box.childIndex(*first), 1);
    box.setChildPosition(2, 7, 8);
    box.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(a.drawn, (std::vector<TestBox::Drawn>{{50, 40, UQALIGNPOINT_MIDDLE_CENTER}}));
    EXPECT_EQ(b.drawn, (std::vector<TestBox::Drawn>{{3, 4, UQALIGNPOINT_TOP_LEFT}, {7, 8, UQALIGNPOINT_TOP_LEFT}}));
    EXPECT_EQ(renderer.frames, (std::vector<GDIRECTtag>{{0, 0, 100, 50}}));

    // Refused calls leave the three children as they were, so `a` is still found at 1 afterwards.
    expectException(137, "ArrayList.insert(): invalid parameter", [&] { box.insertChild(-1, a, 0, 0); });
    expectException(137, "ArrayList.remove(): invalid parameter", [&] { box.removeChild(3); });
    expectException(137, "ArrayList.get(): invalid parameter", [&] { box.setChildPosition(3, 0, 0); });
    EXPECT_EQ(box.removeChild(1), &a);
    EXPECT_EQ(box.childIndex(a), -1);
}
