/*
 * Lets memory run out at one block after another while stock pens are fetched, and checks that the
 * factory then still gives the same answer each time it is asked.
 */
#include "rq_core/gdi/GdiOwner.h"
#include "rq_core/gdi/Win32VFactory.h"
#include "rq_core/style/Pen.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "util/ScarceMemory.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

using namespace qel;

// A stock object that was lost on the way would show as a leak.
TEST(Win32VFactory, KeepsStockObjectsOrNoneWhenMemoryRunsOut)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    HVOUTPUT__* const output = Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, 1);
    constexpr GDISTOCKOBJECT IDS[] = {GDISTOCKOBJECT_WHITE_PEN, GDISTOCKOBJECT_BLACK_PEN, GDISTOCKOBJECT_NULL_PEN};
    for (GDISTOCKOBJECT const id : IDS)
        Win32VGetOutputVtable(output)->GDIGetStockObject(output, id); // The device has them ready.
    bool isShort = true;
    for (int blocks = 0; isShort; ++blocks) {
        // A new factory for each run, so that no pen is left from the run before.
        GdiOwner<GdiFactory> const factory(CUCreateWin32VFactory(output));
        isShort = runsOutOfMemory(blocks, [&] {
            for (GDISTOCKOBJECT const id : IDS)
                factory->getStockPen(id, false);
        });
        // With memory back, two requests must agree, whatever the failed one has left behind.
        for (GDISTOCKOBJECT const id : IDS)
            EXPECT_EQ(factory->getStockPen(id, false), factory->getStockPen(id, false));
    }
}
