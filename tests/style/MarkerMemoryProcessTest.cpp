/*
 * Repeats an assignment with room for one more memory block each time until it succeeds, and
 * checks after each failure that the marker is still consistent.
 */
#include "rq_core/style/Marker.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using qel::Marker;

TEST(Marker, HasTheShapeOfItsTypeOrNoneWhenMemoryRunsOut)
{
    tagSOLINEEND const arrow = {0, 1, 0x10001, 0x10001, 0};
    qel::Pen pen(0);
    pen.setLineBegin(arrow);
    Marker circle(5, 10);
    circle.setPen(pen);
    int const boxRecords = Marker::countShapeDefs(Marker(2, 10).shapeDef());
    int blocks = 0;
    for (;; ++blocks) {
        Marker marker(2, 10);
        if (!runsOutOfMemory(blocks, [&] { marker = circle; }))
            break;
        // If the type is still 2, the old box must be whole; if it has already changed, there must
        // be no shape at all, not the wrong one.
        EXPECT_EQ(Marker::countShapeDefs(marker.shapeDef()), marker.type().value() == 2 ? boxRecords : 0);
    }
    EXPECT_EQ(blocks, 2); // the line end and the shape
}
