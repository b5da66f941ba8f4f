/*
 * Checks how a symbol cuts its points into polygons wherever the pen or brush changes, and what a
 * styled polygon stores for that. Shapes are built by setter and point calls in turn, as a setter
 * takes effect from the next point on. callsFor then draws into a recording page, and the strings
 * collected there are compared with the expected ones.
 */
#include "rq_core/vector/Symbol.h"

#include "rq_core/geometry/TransformStack.h"
#include "svg/SvgSimpleVect.h"

#include <gtest/gtest.h>

using Calls = std::vector<std::string>;
using qel::Symbol;

namespace {

qel::Pen const BLACK(0);
qel::Pen const RED(0xFFu);
// The lowest byte is red and the third is blue, so 0xFF0000 comes out as #00F.
qel::Brush const BLUE(0xFF0000u);

void addPoints(Symbol& symbol, int count)
{
    // The count before each point becomes its x, so the numbers in a drawn polygon tell which
    // points it holds and show when one was dropped.
    for (int i = 0; i < count; ++i)
        symbol.addPoint(symbol.pointCount(), 0, false);
}

Calls callsFor(Symbol const& symbol, qel::TransformStack const* transforms = nullptr)
{
    SvgSimpleVect page;
    symbol.render(0, 5, transforms, page);
    return page.calls;
}

}

TEST(Symbol, DrawsEachRunInItsOwnLook)
{
    struct {
        void (*build)(Symbol&);
        Calls calls;
    } const cases[] = {
        {[](Symbol&) {}, {}},
        {[](Symbol& symbol) {
             symbol.setStartPen(&RED); // alone it draws nothing
             addPoints(symbol, 3);
         },
            {}},
        {[](Symbol& symbol) {
             symbol.setPen(&BLACK);
             addPoints(symbol, 3);
         },
            {"polygon 0 5 1 5 2 5, pen #000 1"}},
        {[](Symbol& symbol) {
             symbol.setStartPen(&RED);
             addPoints(symbol, 1); // left out
             // The first change carries the start pen along with the new brush, so the run from
             // point 1 on has both.
             symbol.setBrush(&BLUE);
             addPoints(symbol, 2);
         },
            {"polygon 1 5 2 5, pen #F00 1, brush #00F"}},
        {[](Symbol& symbol) {
             symbol.setPen(&BLACK);
             addPoints(symbol, 2);
             symbol.setPen(&RED);
             symbol.setBrush(&BLUE);
             addPoints(symbol, 1);
         },
            {"polygon 0 5 1 5, pen #000 1", "polygon 2 5, pen #F00 1, brush #00F"}},
        {[](Symbol& symbol) {
             symbol.setPen(&BLACK);
             addPoints(symbol, 2);
             // Closing and then changing the pen yields a polygon without points, in the old pen,
             // between the two runs.
             symbol.closeSubpath();
             symbol.setPen(nullptr);
             addPoints(symbol, 2);
         },
            {"polygon 0 5 1 5, pen #000 1", "polygon, pen #000 1", "polygon 2 5 3 5"}},
        {[](Symbol& symbol) { // the first look comes after a whole subpath
             addPoints(symbol, 2);
             symbol.closeSubpath();
             addPoints(symbol, 1);
             symbol.setPen(&BLACK);
             addPoints(symbol, 2);
         },
            {"polygon 3 5 4 5, pen #000 1"}},
        {[](Symbol& symbol) { // a single point is dropped, and the look behind it moves up
             symbol.setPen(&BLACK);
             addPoints(symbol, 1);
             symbol.setPen(&RED);
             // Only one point is open here, so closing removes it; the next one gets x 0 again and
             // red replaces black.
             symbol.closeSubpath();
             addPoints(symbol, 2);
         },
            {"polygon 0 5 1 5, pen #F00 1"}},
        {[](Symbol& symbol) {
             symbol.setPen(&BLACK);
             addPoints(symbol, 1);
             symbol.setPen(&RED);
             symbol.addEllipse(10, 0, 1, 0, false, false, 4);
         },
            {"polygon 11 5 10 5 9 5 9 5 10 5 11 5, pen #F00 1"}},
    };
    for (auto const& c : cases) {
        Symbol symbol;
        c.build(symbol);
        EXPECT_EQ(callsFor(symbol), c.calls) << &c - cases;
        // A copy has to draw the same as its source.
        EXPECT_EQ(callsFor(Symbol(symbol)), c.calls) << &c - cases;
        symbol.reset();
        EXPECT_EQ(callsFor(symbol), Calls());
    }
}

TEST(Symbol, MovesBehindTheTransforms)
{
    Symbol symbol;
    symbol.setPen(&BLACK);
    addPoints(symbol, 2);
    qel::TransformStack transforms;
    EXPECT_EQ(callsFor(symbol, &transforms), Calls{"polygon 0 5 1 5, pen #000 1"});
    // Points are scaled before the offset of 5 is added: x 1 becomes 10, but y stays 5 rather than
    // 50.
    transforms.pushScaleTransform({0, 0}, 10, 10);
    EXPECT_EQ(callsFor(symbol, &transforms), Calls{"polygon 0 5 10 5, pen #000 1"});
}

TEST(StyledPoly, KeepsOneChangeAPoint)
{
    qel::StyledPoly poly;
    poly.setStartBrush(&BLUE);
    for (int i = 0; i < 20; ++i) { // more than fit at first
        poly.setPen(&BLACK);
        // The second pen overwrites the first because no point came between them, which leaves 20
        // changes for 40 calls.
        poly.setPen(&RED);
        poly.addPoint(i, 0, false);
    }
    ASSERT_EQ(poly.changeCount(), 20);
    EXPECT_EQ(poly.changes()[19].point, 19);
    EXPECT_TRUE(poly.getStyleChangePen(19)->equals(RED));
    EXPECT_TRUE(poly.getStyleChangeBrush(19)->equals(BLUE));
    EXPECT_EQ(poly.getStartPen(), nullptr);

    qel::StyledPoly copy(poly);
    poly.reset();
    EXPECT_EQ(poly.getStartBrush(), nullptr);
    EXPECT_TRUE(copy.getStyleChangePen(0)->equals(RED));
    copy.addPoint(20, 0, false);
    copy.setPen(copy.getStyleChangePen(0)); // one of its own
    EXPECT_EQ(copy.changeCount(), 21);
    qel::Pen const invisible;
    // Again no point came since, so this overwrites the change at 20; an invisible pen is read
    // back as null.
    copy.setPen(&invisible);
    EXPECT_EQ(copy.getStyleChangePen(20), nullptr);

    std::unique_ptr<qel::VShape> const clone(copy.clone());
    EXPECT_EQ(dynamic_cast<qel::StyledPoly*>(clone.get()), nullptr);
}
