/*
 * Makes allocations fail on purpose and checks that blocks and containers keep their former
 * contents, then checks how memory handles relate to addresses. The failures depend on a limit of
 * 1 GiB for the process or, under AddressSanitizer, for one allocation.
 */
#include "rq_core/win32v/rqcore/memory.h"

#include "rq_core/win32v/rqcore/sets.h"
#include "rq_core/win32v/rqcore/vectors.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <cstring>

namespace {

// 3.75 GiB, well above either limit, yet it fits into an unsigned int.
constexpr unsigned int TOO_MUCH = 0xF0000000;

}

#ifdef __SANITIZE_ADDRESS__
// AddressSanitizer reserves far more address space than the limit below allows and by default
// aborts on oversized requests, so it needs options instead.
extern "C" char const* __asan_default_options()
{
    return "allocator_may_return_null=1:max_allocation_size_mb=1024";
}
#else
TEST(Memory, IsLimited)
{
    // Stays in force for the rest of the process, so this test has to run before the others.
    rlimit const limit = {1u << 30, 1u << 30};
    ASSERT_EQ(setrlimit(RLIMIT_AS, &limit), 0);
}
#endif

TEST(Memory, StaysWhenItCannotGrow)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    EXPECT_EQ(SYSNativeAlloc(TOO_MUCH), nullptr);
    auto* const block = static_cast<char*>(SYSNativeReAlloc(nullptr, 5));
    std::memcpy(block, "text", 5);

    // The failure has a bail-out point of its own, unless there is no room for it.
    EXPECT_EQ(qel::protectedCall([&] { EXPECT_EQ(SYSNativeReAlloc(block, TOO_MUCH), nullptr); }), 0u);
    sigjmp_buf context{};
    // These 49 and the point of protectedCall below make 50, which leaves no room for the one that
    // the failure would set. Error 30 therefore reaches protectedCall instead of a null result.
    for (int i = 0; i < 49; ++i)
        Win32VPushBailOut(context);
    EXPECT_EQ(qel::protectedCall([&] { SYSNativeReAlloc(block, TOO_MUCH); }), 30u);

    EXPECT_STREQ(block, "text");
    EXPECT_EQ(SYSNativeReAlloc(block, 0), nullptr);
}

TEST(Memory, KeepsContainersAsTheyAreWhenItRunsOut)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    int value = 7;
    HVVECTOR__* const vector = SPVectorCreate();
    SPVectorAddElement(vector, &value, sizeof value);
    EXPECT_EQ(SPVectorAddElement(vector, &value, TOO_MUCH), nullptr);
    SPVectorSetCount(vector, 100'000'000);
    EXPECT_EQ(SPVectorSize(vector), 1u);
    EXPECT_EQ(*static_cast<int*>(SPVectorFirstElement(vector)), 7);
    SPVectorDestroy(vector);

    HVHASH__* const table = SPHashCreate(SPKEY_LONG);
    SPHashAddByLong(table, 1, &value, sizeof value, nullptr);
    // The failed replacement must leave the old entry, still 7, in place.
    EXPECT_EQ(SPHashAddByLong(table, 1, &value, TOO_MUCH, nullptr), 1u);
    int* kept = nullptr;
    EXPECT_EQ(SPHashGetByLong(table, 1, &kept), 0u);
    EXPECT_EQ(*kept, 7);
    SPHashDestroy(table);

    HVSET__* const set = SPSetCreate(SPKEY_POINTER);
    EXPECT_EQ(SPSetAddPointer(set, &value, TOO_MUCH, nullptr), 1u);
    EXPECT_EQ(SPSetSize(set), 0u);
    SPSetDestroy(set);
}

TEST(Memory, HandlesAreAddresses)
{
    EXPECT_EQ(SPAlloc(0), nullptr);
    EXPECT_EQ(SPReAlloc(nullptr, 0), nullptr);
    void* const block = SPAlloc(100);
    HVMEM__* const handle = SPHandle(block);
    EXPECT_EQ(SPLock(handle), block);
    EXPECT_EQ(SPUnlock(handle), 0);
    EXPECT_EQ(SYSNativeUnlock(handle), 1);
    // The size is reported as 0, although the block has 100 bytes.
    EXPECT_EQ(SPSize(handle), 0u);
    EXPECT_EQ(SPFree(handle), 0);
}
