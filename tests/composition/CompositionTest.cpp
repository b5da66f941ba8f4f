/*
 * Checks the base of all glyphs that arrange several children: when it lays out, how it holds its
 * size and children, and where it draws them. Changes of size or children lead to a layout unless
 * layouts are suspended, and resuming makes up for them with a single one. A layout may throw, and
 * then the composition must keep its old state and still be ready to try again. Further tests run
 * the linear and flow compositions through the same base, with coordinates that grow either way
 * and sums that reach the ends of int.
 */
#include "rq_core/composition/Composition.h"

#include "composition/TestBorderRenderer.h"
#include "composition/TestBox.h"
#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/FlowComposition.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/MultiGlyph.h"
#include "util/Throws.h"

#include <climits>

using qel::BorderInsets;

namespace {

/// Prefers 80 by 40 and counts its layouts.
class TestComposition : public qel::Composition {
public:
    TestComposition()
        : Composition(1, 1)
    {
    }

    int minimumWidth() override { return 0; }
    int maximumWidth() override { return maximum; }
    int preferredWidth(int) override { return 80; }
    int minimumHeight() override { return 10; }
    // Lies below the minimum of 10, so that a height between or above the two shows which limit
    // wins. The minimum does: 30 stays 30, and 7 becomes 10.
    int maximumHeight() override { return 5; }
    int preferredHeight(int) override { return 40; }
    void layout() override { ++layouts; }

    // A negative maximum means no limit.
    int maximum = -1;
    int layouts = 0;
};

}

TEST(BorderInsets, LeaveWhatTheyWerePutRound)
{
    // Insets in quarters of a point: of whole and of broken pixels, alike or not.
    for (int quarters = 0; quarters <= 40; ++quarters) {
        // Right and bottom get a padding of their own, so opposite sides break differently.
        // clientWidth() must undo outsideWidth() exactly for each mix: if one cut each side and
        // the other cut the sum, a box would lose or gain a pixel whenever it is laid out.
        for (float other : {0.f, 0.3f, 7.7f}) {
            qel::BoxStyle style;
            style.editMargin().set(static_cast<float>(quarters) / 4, UQLINEARUNITS_PT);
            style.editPadding().right() = qel::Length(other, UQLINEARUNITS_PT);
            style.editPadding().bottom() = qel::Length(other, UQLINEARUNITS_PT);
            BorderInsets const insets(&style);
            for (int size : {0, 1, 99, 300, 4711}) {
                EXPECT_EQ(insets.clientWidth(insets.outsideWidth(size)), size) << quarters << " and " << other;
                EXPECT_EQ(insets.clientHeight(insets.outsideHeight(size)), size) << quarters << " and " << other;
            }
        }
    }
    // Without a style there are no insets, and the width comes back as it went in.
    EXPECT_EQ(BorderInsets(nullptr).clientWidth(300), 300);
}

TEST(Composition, HasItsPreferredSizeUntilOneIsSet)
{
    TestComposition box;
    box.setWidth(0); // as if it had been so
    EXPECT_EQ(box.width(), 80);
    EXPECT_EQ(box.layouts, 0);
    box.maximum = 100;
    box.setWidth(120);
    EXPECT_EQ(box.width(), 100);
    box.setHeight(30); // the maximum lies below the minimum
    EXPECT_EQ(box.height(), 30);
    box.setSize(100, 7);
    EXPECT_EQ(box.height(), 10);
    // The height became 10 in the call before, so nothing changes and no layout follows. The three
    // layouts come from the width of 120, the height of 30 and the size of 100 by 7.
    box.setSize(100, 10);
    EXPECT_EQ(box.layouts, 3);
}

TEST(Composition, LaysOutOnceAfterASuspension)
{
    TestComposition box;
    TestBox child(10, 10);
    box.suspendLayout();
    box.add(child);
    box.setWidth(50);
    EXPECT_EQ(box.layouts, 0);
    box.resumeLayout();
    // Finds the composition no longer suspended and must not lay out a second time.
    box.resumeLayout();
    EXPECT_EQ(box.layouts, 1);
    box.remove(0);
    EXPECT_EQ(box.layouts, 2);
}

TEST(Composition, KeepsItsChildrenInOrder)
{
    TestComposition box;
    TestBox a(1, 1);
    TestBox b(2, 2);
    box.add(a);
    // An index equal to the number of children appends. The next call puts the same box in again
    // at the front, which is allowed, and gives b, a, b.
    box.insert(1, b);
    box.insert(0, b);
    EXPECT_EQ(box.childAt(0), &b);
    EXPECT_EQ(box.childAt(1), &a);
    // Kept to show that refused calls leave the layout alone, as well as the children.
    int const layouts = box.layouts;
    expectException(137, "ArrayList.insert(): invalid parameter", [&] { box.insert(-1, a); });
    expectException(137, "ArrayList.insert(): invalid parameter", [&] { box.insert(4, a); });
    expectException(137, "ArrayList.remove(): invalid parameter", [&] { box.remove(3); });
    expectException(137, "ArrayList.get(): invalid parameter", [&] { box.childPosAt(3); });
    EXPECT_EQ(box.childCount(), 3);
    EXPECT_EQ(box.layouts, layouts);

    // Takes out only the first b and leaves a, b. After a has gone too, looking for it again gives
    // false and no error.
    EXPECT_TRUE(box.remove(b)); // from its first place
    EXPECT_EQ(box.childAt(0), &a);
    EXPECT_EQ(box.remove(0), &a);
    EXPECT_FALSE(box.remove(a));
}

TEST(Composition, StaysAsItWasWhenALayoutFails)
{
    /// As text does when its engine fails.
    class BrokenBox : public TestSimpleBox {
    public:
        // A layout asks for the width, so the error comes up after the child has already been put
        // in, and the insertion has to be taken back.
        int width() override { throw qel::Exception(18, "broken"); }
    };
    TestBox sound(10, 10);
    BrokenBox broken;
    qel::LinearComposition line(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    line.add(sound);
    expectException(18, "broken", [&] { line.insert(0, broken); });
    EXPECT_EQ(line.childCount(), 1);
    EXPECT_EQ(line.childAt(0), &sound);

    // The box still belongs to the line as well. Here the failing setChild() must bring back the
    // child that it replaced.
    qel::BorderGlyph border(1, 1, sound);
    expectException(18, "broken", [&] { border.setChild(broken); });
    EXPECT_EQ(border.childAt(0), &sound);
}

TEST(Composition, TriesASizeAgainWhoseLayoutFailed)
{
    /// Its next layout fails while it is broken.
    struct FragileComposition : TestComposition {
        void layout() override
        {
            // The flag is cleared before the throw, so exactly one layout fails and the same call
            // can succeed right after. A failed layout isn't counted, as the counter sits in the
            // base method.
            if (std::exchange(isBroken, false))
                throw qel::Exception(18, "broken");
            TestComposition::layout();
        }
        bool isBroken = false;
    };
    // The last entry only does something while layouts are suspended, so the loop below finds it
    // by its index. Keep it at 3 when adding changes.
    void (*const changes[])(FragileComposition&) = {
        [](FragileComposition& box) { box.setWidth(50); },
        [](FragileComposition& box) { box.setHeight(60); },
        [](FragileComposition& box) { box.setSize(70, 80); },
        [](FragileComposition& box) { box.resumeLayout(); },
    };
    FragileComposition box;
    for (auto const change : changes) {
        if (change == changes[3])
            box.suspendLayout();
        int const width = box.width();
        int const layouts = box.layouts;
        box.isBroken = true;
        expectException(18, "broken", [&] { change(box); });
        // The old width must be back. If the new one stayed, the repeated call would see no
        // difference and skip the layout that is still due.
        EXPECT_EQ(box.width(), width);
        change(box);
        EXPECT_EQ(box.layouts, layouts + 1);
    }
    EXPECT_EQ(box.width(), 70);
    EXPECT_EQ(box.height(), 80);

    int const layouts = box.layouts;
    box.isBroken = true;
    // The size falls back to 70 by 80, but the children may already lie as for 300 by 500. So the
    // first setSize() with the old size must lay out although nothing seems to change, and the
    // second must not: one layout in all.
    expectException(18, "broken", [&] { box.setSize(300, 500); });
    for (int i = 0; i < 2; ++i)
        box.setSize(70, 80); // Its glyphs may lie as in the other size, so they are arranged once more.
    EXPECT_EQ(box.layouts, layouts + 1);
}

namespace {

/// Tries a legend with one, two and four entries a row in each layout.
template<typename Base>
struct LegendPage : Base {
    using Base::Base;
    void layout() override
    {
        // Starts afresh, since a page may be laid out several times and only the answers of the
        // last layout are compared.
        heights.clear();
        for (int const perRow : {1, 2, 4}) {
            // The question below is always asked with the same width of 400. Only this setting
            // differs, so an answer remembered from the round before would show up as a repeated
            // height.
            legend->setGlyphsPerRow(perRow);
            heights.push_back(legend->preferredHeight(400));
        }
    }
    // Not owned. It must be set before the first layout, which uses it without asking whether it
    // is null.
    qel::FlowComposition* legend = nullptr;
    std::vector<int> heights;
};

template<typename Page>
void expectNewAnswersIn(Page&& page)
{
    qel::FlowComposition legend(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
    std::vector<TestBox> boxes(4, TestBox(50, 20));
    for (TestBox& box : boxes)
        legend.add(box);
    // Has to come before setWidth(), which lays the page out. Four boxes of 20 then need four, two
    // and one rows: 80, 40 and 20.
    page.legend = &legend;
    page.setWidth(400);
    EXPECT_EQ(page.heights, (std::vector<int>{80, 40, 20}));
    // Now the page is laid out from within the layout of a parent, where remembered answers could
    // live longer than the page's own layout.
    qel::LinearComposition column(1, 1, UQLINEARDIRECTION_TOP_TO_BOTTOM, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    column.add(page);
    column.setWidth(300);
    EXPECT_EQ(page.heights, (std::vector<int>{80, 40, 20}));
}

}

TEST(Composition, GetsNewAnswersWhereItsLayoutChangesGlyphs)
{
    /// Lays out when it resumes.
    struct SuspendingPage : LegendPage<qel::MultiGlyph> {
        using LegendPage::LegendPage;
        void setWidth(int width) override
        {
            // While suspended, the base only takes the width. The layout then starts from
            // resumeLayout() and so goes another way than in the other two pages.
            suspendLayout();
            LegendPage::setWidth(width);
            resumeLayout();
        }
    };
    expectNewAnswersIn(LegendPage<TestComposition>());
    expectNewAnswersIn(LegendPage<qel::MultiGlyph>(1, 1));
    expectNewAnswersIn(SuspendingPage(1, 1));
}

TEST(Composition, GoesWhereItsCoordinatesGrow)
{
    // Every way to arrange boxes, inside borders that differ on all sides.
    auto const drawn = [](int xDir, int yDir) {
        std::vector<TestBox> boxes(3, TestBox(30, 20, xDir, yDir));
        // Owned here, while the boxes are shared by all the compositions and collect the places of
        // every drawing in order.
        std::vector<std::unique_ptr<qel::Composition>> all;
        // Counts through the enumeration, which relies on its values following each other without
        // gaps.
        for (int direction = UQLINEARDIRECTION_LEFT_TO_RIGHT; direction <= UQLINEARDIRECTION_BOTTOM_TO_TOP; ++direction) {
            all.push_back(std::make_unique<qel::LinearComposition>(
                xDir, yDir, static_cast<UQLinearDirectiontag>(direction), UQHORIZALIGN_CENTER, UQVERTALIGN_BOTTOM));
        }
        for (int direction = UQFLOWDIRECTION_RIGHT_DOWN; direction <= UQFLOWDIRECTION_UP_LEFT; ++direction) {
            all.push_back(std::make_unique<qel::FlowComposition>(
                xDir, yDir, static_cast<UQFlowDirectiontag>(direction), UQHORIZALIGN_CENTER, UQVERTALIGN_BOTTOM, false));
        }
        for (auto& composition : all) {
            composition->editBorder()->editPadding() = qel::LengthRect(1, 2, 3, 4, UQLINEARUNITS_PX);
            for (TestBox& box : boxes)
                composition->add(box);
            composition->setSize(100, 90);
            qel::BorderGlyph border(xDir, yDir, *composition);
            border.editBorder().editPadding() = qel::LengthRect(5, 6, 7, 8, UQLINEARUNITS_PX);
            border.render(0, 0, UQALIGNPOINT_TOP_LEFT);
        }
        std::vector<GDIPOINTtag> points;
        for (TestBox const& box : boxes) {
            // Multiplying by the directions turns mirrored places back, so each list can be
            // compared with the one for 1, 1.
            for (auto const& place : box.drawn)
                points.push_back({place.x * xDir, place.y * yDir});
        }
        return points;
    };
    EXPECT_EQ(drawn(1, -1), drawn(1, 1));
    EXPECT_EQ(drawn(-1, 1), drawn(1, 1));
}

TEST(Composition, HasNoRoomLeftWithinAWideBorder)
{
    qel::FlowComposition box(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
    // Both sides together take 60 of a width of at most 10. The remaining -50 must reach the child
    // as 0, not as a negative width, which as a limit would mean none at all.
    box.editBorder()->editPadding().set(30, UQLINEARUNITS_PX);
    box.setMaximumWidth(10);
    TestBox child(40, 20);
    box.add(child);
    EXPECT_EQ(child.width(), 0);
}

TEST(Composition, DrawsAsFarAsCoordinatesReach)
{
    TestComposition box;
    TestBox child(10, 10);
    box.add(child)->point = {40, 20};
    box.editBorder()->editPadding().set(3, UQLINEARUNITS_PX);
    // To the right, INT_MAX - 1 + 3 + 40 would overflow, so the sum has to stop at INT_MAX.
    // Downwards, INT_MIN + 3 + 20 fits and must come out exactly.
    box.render(INT_MAX - 1, INT_MIN, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(child.drawn, (std::vector<TestBox::Drawn>{{INT_MAX, INT_MIN + 23, UQALIGNPOINT_TOP_LEFT}}));
    EXPECT_NE(std::string(box.toString(INT_MAX, 0).value()).find("Client Rect: (2147483647,3)"), std::string::npos);
}

TEST(Composition, DrawsItsChildrenInsideTheBorder)
{
    TestComposition box;
    TestBox child(10, 10);
    TestBorderRenderer renderer;
    // The composition keeps this entry and hands out a pointer to it, so changes made through it
    // count in the next drawing.
    qel::GlyphPos* const pos = box.add(child);
    pos->point = {40, 20};
    pos->anchor = UQALIGNPOINT_BOTTOM_RIGHT;
    box.setBorderRenderer(&renderer);
    // The size is the preferred 80 by 40, so the top left corner lies at 20, 60 and the child at
    // 20 + 40, 60 + 20. Its own anchor, 0x20002, is passed on unchanged. No frame is expected yet,
    // as no border has been edited.
    box.render(100, 100, UQALIGNPOINT_BOTTOM_RIGHT);
    box.editBorder()->editMargin().set(3, UQLINEARUNITS_PX);
    // The margin of 3 moves the child to 100 + 3 + 40 and 100 + 3 + 20, while the frame still
    // measures 80 by 40 from the given point.
    box.render(100, 100, UQALIGNPOINT_TOP_LEFT);
    EXPECT_EQ(child.drawn, (std::vector<TestBox::Drawn>{{60, 80, 0x20002}, {143, 123, 0x20002}}));
    EXPECT_EQ(renderer.frames, (std::vector<GDIRECTtag>{{100, 100, 180, 140}}));
}
