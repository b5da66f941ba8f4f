/*
 * Attaches values to a handle under numeric keys. Setting one returns the value it replaces, and
 * the table behind them appears only once something is set.
 */
#include "rq_core/win32v/rqcore/handle_data.h"

#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

TEST(HandleData, GoesWithItsHandle)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    void* const handle = Win32VCreateHandle(nullptr, HANDLE_DC);
    void* const other = Win32VCreateHandle(nullptr, HANDLE_DC);
    EXPECT_EQ(Win32VGetHandleExtraData(handle, 1), nullptr);
    EXPECT_EQ(Win32VGetHandlePointerFunc(handle)->extraData, nullptr);

    EXPECT_EQ(Win32VSetHandleExtraData(handle, 1, other), nullptr);
    EXPECT_EQ(Win32VSetHandleExtraData(handle, 0xFFFFFFFF, handle), nullptr);
    EXPECT_EQ(Win32VSetHandleExtraData(handle, 1, nullptr), other);
    EXPECT_EQ(Win32VSetHandleExtraData(handle, 1, other), nullptr);
    EXPECT_EQ(Win32VGetHandleExtraData(handle, 1), other);
    EXPECT_EQ(Win32VGetHandleExtraData(handle, 0xFFFFFFFF), handle);
    EXPECT_EQ(Win32VGetHandleExtraData(other, 1), nullptr);

    // The table is a hash handle of its own, which has to go when its owner is destroyed. After
    // that, setting and getting on the dead handle give null.
    HVHASH__* const table = Win32VGetHandlePointerFunc(handle)->extraData;
    EXPECT_EQ(Win32VIsValidHandle(table, HANDLE_HASH), 1);
    Win32VDestroyHandle(handle);
    EXPECT_EQ(Win32VIsValidHandle(table, HANDLE_HASH), 0);
    EXPECT_EQ(Win32VSetHandleExtraData(handle, 1, other), nullptr);
    EXPECT_EQ(Win32VGetHandleExtraData(handle, 1), nullptr);
}
