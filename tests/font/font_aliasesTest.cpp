/*
 * Checks that deleting a font alias list also frees the vectors it holds, whether they were added
 * as an element or as a reference. A null list and a handle with all bits set must be put up with.
 */
#include "rq_core/font/font_aliases.h"

#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/vectors.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <cstdint>

TEST(FontAliases, GoWithTheirList)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    HVVECTOR__* const list = SPVectorCreate();
    HVVECTOR__* const names[] = {SPVectorCreate(), SPVectorCreate()};
    SPVectorAddElement(list, &names[0], sizeof names[0]);
    SPVectorAddReference(list, names[1]);
    SYSdeleteFontAliasList(list);
    for (HVVECTOR__* const vector : {list, names[0], names[1]})
        EXPECT_EQ(Win32VIsValidHandle(vector, HANDLE_VECTOR), 0);

    SYSdeleteFontAliasList(nullptr);
    SYSdeleteFontAliasList(reinterpret_cast<HVVECTOR__*>(UINTPTR_MAX));
}
