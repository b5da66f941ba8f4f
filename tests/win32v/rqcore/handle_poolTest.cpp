/*
 * Creates, looks up and destroys handles in the pool that hands out their numbers, mostly through
 * the Win32V functions on the common pool. A number holds the chunk and the place in it, and each
 * chunk has 256 places for one type. The tests fix the order in which places are reused, what dead
 * handles answer, how parents are searched, and that threads can share the pool. The last two work
 * on a pool of their own, without a runtime.
 */
#include "rq_core/win32v/rqcore/memory.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "util/InThreads.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <random>
#include <set>
#include <utility>
#include <vector>

using qel::handleNumber;

namespace {

// A new runtime for each test makes the numbers start again from the first chunk, which the
// expected values depend on.
class Handles : public testing::Test {
protected:
    Runtime m_runtime{THREADMODEL_PTHREADS};
};

void* numbered(unsigned int number)
{
    return qel::toHandle<void>(number);
}

}

TEST_F(Handles, AreNumberedByTypeAndPlace)
{
    // Below the top bit come the chunk, shifted by 12, and the place, shifted by 4, with a 1 in
    // the last digit. So 0x80000011 is place 1 of chunk 0, and the set below opens chunk 1 as
    // 0x80001001.
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000001u);
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000011u);
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_SET)), 0x80001001u);

    // What was never used comes first, then the lowest place that is free again.
    Win32VDestroyHandle(numbered(0x80000011));
    // Place 1 is free, yet the new handles take 2 to 255 first.
    for (unsigned int i = 2; i < 256; ++i)
        EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000001 | i << 4);
    Win32VDestroyHandle(numbered(0x80000001 | 77 << 4));
    // Now places 1 and 77 are free and nothing is unused, so 1 comes before 77.
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000011u);
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000001u | 77 << 4);

    // Chunk 0 is full and chunk 1 belongs to sets, so the next hash opens chunk 2.
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80002001u);
    Win32VDestroyHandle(numbered(0x80000001));
    // A place freed in chunk 0 is taken before the unused ones in chunk 2.
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80000001u);
    EXPECT_EQ(handleNumber(Win32VCreateHandle(nullptr, HANDLE_HASH)), 0x80002011u);
}

TEST_F(Handles, TakeTheFirstFreePlaceWhateverCameBefore)
{
    std::mt19937 random(1);
    std::set<unsigned int> live;
    std::set<unsigned int> free;
    for (int i = 0; i < 50000; ++i) {
        // Five of eight steps create, so the pool grows over many chunks while places in it come
        // free. The fixed seed makes each run the same.
        if (live.empty() || random() % 8 < 5) {
            unsigned int const number = handleNumber(Win32VCreateHandle(nullptr, HANDLE_VECTOR));
            // Inserting fails if a number is handed out while it is still live.
            ASSERT_TRUE(live.insert(number).second);
            // Nothing free lies in an earlier chunk.
            ASSERT_TRUE(free.empty() || *free.begin() >> 12 >= number >> 12);
            // Does nothing for a number that was never used before.
            free.erase(number);
        } else {
            // Victims come from the 500 lowest numbers, so that free places appear in the early
            // chunks, where the search has to find them.
            auto const victim = std::next(live.begin(), random() % std::min<std::size_t>(live.size(), 500));
            Win32VDestroyHandle(numbered(*victim));
            free.insert(*victim);
            live.erase(victim);
        }
    }
}

TEST_F(Handles, ThatAreNotLiveHaveNothing)
{
    void* const destroyed = Win32VCreateHandle(nullptr, HANDLE_HASH);
    void* const live = Win32VCreateHandle(nullptr, HANDLE_HASH);
    Win32VDestroyHandle(destroyed);
    ASSERT_EQ(handleNumber(live), 0x80000011u);
    EXPECT_EQ(Win32VIsValidHandle(live, HANDLE_HASH), 1);
    EXPECT_EQ(Win32VIsValidHandle(live, HANDLE_VECTOR), 0);

    // Beside the destroyed handle and 0, these differ from the live 0x80000011 in the last digit,
    // the first digit, the place or the chunk. The last one names the highest chunk and place.
    for (void* const dead : {destroyed, numbered(0), numbered(0x80000010), numbered(0x80000013), numbered(0x90000011), numbered(0x80000021),
             numbered(0x80001011), numbered(0x8FFFFFF1)}) {
        SCOPED_TRACE(handleNumber(dead));
        EXPECT_EQ(HandlePoolGetHandlePointer(gWin32VCommonHandlePool, dead), nullptr);
        Win32VDestroyHandle(dead);
        EXPECT_EQ(Win32VIsValidHandle(dead, 0), 0);
        EXPECT_EQ(Win32VGetHandleType(dead), 0u);
        EXPECT_EQ(Win32VGetHandleParent(dead), nullptr);
        EXPECT_EQ(Win32VGetHandleParentByType(dead, 0), nullptr);
        EXPECT_EQ(Win32VSetHandleUserData(dead, 0, live), nullptr);
        EXPECT_EQ(Win32VGetHandleUserData(dead, 0), nullptr);
        EXPECT_EQ(Win32VIncrementHandleUseCount(dead), 0u);
        EXPECT_EQ(Win32VGetHandleUseCount(dead), 0u);
        EXPECT_EQ(Win32VDecrementHandleUseCount(dead), -1);
    }
    // Destroying the dead numbers above must not have touched their live neighbour.
    EXPECT_EQ(Win32VGetHandleType(live), HANDLE_HASH);
}

TEST_F(Handles, KeepWordsAndACount)
{
    void* const handle = Win32VCreateHandle(nullptr, HANDLE_THREAD);
    void* const other = Win32VCreateHandle(nullptr, HANDLE_THREAD);
    for (unsigned int word = 0; word < 4; ++word) {
        EXPECT_EQ(Win32VSetHandleUserData(handle, word, &word), nullptr);
        EXPECT_EQ(Win32VSetHandleUserData(handle, word, other), &word);
        EXPECT_EQ(Win32VGetHandleUserData(handle, word), other);
    }
    // There are four words, 0 to 3, and a fourth index is ignored when writing and null when
    // reading.
    EXPECT_EQ(Win32VSetHandleUserData(handle, 4, other), nullptr);
    EXPECT_EQ(Win32VGetHandleUserData(handle, 4), nullptr);

    EXPECT_EQ(Win32VGetHandleByUserData(other, 3, HANDLE_THREAD), handle);
    EXPECT_EQ(Win32VGetHandleByUserData(other, 4, HANDLE_THREAD), nullptr);
    EXPECT_EQ(Win32VGetHandleByUserData(other, 3, HANDLE_HASH), nullptr);
    // The words of other were never set, so null finds it. Once it is destroyed, null finds
    // nothing, as free places aren't searched.
    EXPECT_EQ(Win32VGetHandleByUserData(nullptr, 3, HANDLE_THREAD), other);
    Win32VDestroyHandle(other);
    EXPECT_EQ(Win32VGetHandleByUserData(nullptr, 3, HANDLE_THREAD), nullptr);

    // At zero the count stays where it is, and -1 tells that there was nothing to take away. The
    // next increment therefore gives 1.
    EXPECT_EQ(Win32VDecrementHandleUseCount(handle), -1);
    EXPECT_EQ(Win32VIncrementHandleUseCount(handle), 1u);
    EXPECT_EQ(Win32VIncrementHandleUseCount(handle), 2u);
    EXPECT_EQ(Win32VDecrementHandleUseCount(handle), 1);
    EXPECT_EQ(Win32VGetHandleUseCount(handle), 1u);

    // A number that is used again starts afresh.
    Win32VDestroyHandle(handle);
    // Uses up the 254 places that were never used, after which the lowest free one, that of
    // handle, has to come back.
    for (int i = 2; i < 256; ++i)
        Win32VCreateHandle(nullptr, HANDLE_THREAD);
    EXPECT_EQ(Win32VCreateHandle(nullptr, HANDLE_THREAD), handle);
    EXPECT_EQ(Win32VGetHandleUseCount(handle), 0u);
    EXPECT_EQ(Win32VGetHandleUserData(handle, 3), nullptr);
}

TEST_F(Handles, FindTheirAncestors)
{
    void* const window = Win32VCreateHandle(nullptr, HANDLE_WINDOW);
    void* const dc = Win32VCreateHandle(window, HANDLE_DC);
    void* const region = Win32VCreateHandle(dc, HANDLE_REGION);
    EXPECT_EQ(Win32VGetHandleParent(region), dc);
    // The search begins with the handle itself, not with its parent.
    EXPECT_EQ(Win32VGetHandleParentByType(region, HANDLE_REGION), region);
    EXPECT_EQ(Win32VGetHandleParentByType(region, HANDLE_WINDOW), window);
    EXPECT_EQ(Win32VGetHandleParentByType(region, HANDLE_PRINTER), nullptr);

    // The ancestor's number comes back as its own descendant.
    Win32VGetHandlePointerFunc(window)->parent = region;
    EXPECT_EQ(Win32VGetHandleParentByType(region, HANDLE_PRINTER), nullptr);
    // Without dc nothing leads from region to window any more.
    Win32VDestroyHandle(dc);
    EXPECT_EQ(Win32VGetHandleParentByType(region, HANDLE_WINDOW), nullptr);
}

TEST_F(Handles, OfDrawingObjectsHaveTheirFunctions)
{
    auto const solution = std::make_unique<OutputSolution>();
    void* const output = Win32VCreateHandle(nullptr, HANDLE_OUTPUT);
    void* const dc = Win32VCreateHandle(output, HANDLE_DC);
    // The functions are fetched when the handle is created, and at that time the output had no
    // solution yet.
    EXPECT_EQ(Win32VGetHandlePointerFunc(dc)->functions, nullptr);
    // The first word of the output handle holds the solution, which objects below it find through
    // their parents.
    Win32VSetHandleUserData(output, 0, solution.get());
    EXPECT_EQ(Win32VSupportGetOS(dc), solution.get());

    OutputSolutionInfo const& info = solution->info;
    struct {
        unsigned int type;
        void const* functions;
    } const cases[] = {{HANDLE_WINDOW, &info.window}, {HANDLE_DC, &info.dc}, {HANDLE_FONT_BANK, &info.fontBank},
        {HANDLE_PALETTE, &info.palette}, {HANDLE_REGION, &info.region}, {HANDLE_PRINTER, &info.printer}, {HANDLE_MEMORY, nullptr}};
    for (auto const& c : cases) {
        // Siblings take the functions from the start of the slot.
        void* const object = Win32VCreateHandle(dc, c.type);
        EXPECT_EQ(*reinterpret_cast<void**>(Win32VGetHandlePointerFunc(object)), c.functions) << "type " << c.type;
        // Without a parent there is no way to a solution, so there are no functions either.
        EXPECT_EQ(Win32VGetHandlePointerFunc(Win32VCreateHandle(nullptr, c.type))->functions, nullptr);
    }
}

TEST_F(Handles, AreSharedByThreads)
{
    constexpr int THREADS = 4;
    constexpr int ROUNDS = 5000;
    // Hosts that only call Win32VInit() make no lock.
    for (CriticalSection* const lock : {gGlobalBlock.poolLock, static_cast<CriticalSection*>(nullptr)}) {
        gGlobalBlock.poolLock = lock;
        void* const shared = Win32VCreateHandle(nullptr, HANDLE_LIBRARY);
        inThreads(THREADS, [&] {
            std::vector<void*> own;
            for (int round = 0; round < ROUNDS; ++round) {
                void* const handle = Win32VCreateHandle(shared, HANDLE_SEARCH);
                // Marks the handle with its thread's list. If two threads got the same handle, the
                // later mark would replace the earlier and the check below would fail.
                Win32VSetHandleUserData(handle, 0, &own);
                own.push_back(handle);
                Win32VIncrementHandleUseCount(shared);
                if (round % 3 == 0) {
                    // Rounds 0, 3, 6 and 9 destroy the entries 0, 1, 3 and 4. The index keeps
                    // rising and never passes the round, so the entry exists and is destroyed only
                    // once.
                    Win32VDestroyHandle(std::exchange(own[static_cast<std::size_t>(round / 2)], nullptr));
                    Win32VDecrementHandleUseCount(shared);
                }
            }
            std::erase(own, nullptr);
            auto const isOwn = [&](void* handle) { return Win32VGetHandleUserData(handle, 0) == &own; };
            EXPECT_TRUE(std::all_of(own.begin(), own.end(), isOwn));
        });
        // Each thread adds 5000 and takes away 1667, one for every third round beginning with 0.
        // That leaves 3333 for each, 13332 for four.
        EXPECT_EQ(Win32VGetHandleUseCount(shared), 1u * THREADS * (ROUNDS - (ROUNDS + 2) / 3));
    }
}

TEST(HandlePool, FreesTheMemoryThatItsHandlesName)
{
    auto const pool = std::make_unique<HandlePool>();
    HandlePoolInit(pool.get());
    void* const handle = HandlePoolCreateHandle(pool.get(), HANDLE_MEMORY);
    EXPECT_EQ(handleNumber(handle), 0x80000001u);
    HandlePoolGetHandlePointer(pool.get(), handle)->userData[0] = SYSNativeAlloc(100);
    // A use count must not hold the memory back when the whole pool ends.
    HandlePoolGetHandlePointer(pool.get(), handle)->useCount = 2;
    // The sanitiser reports what is left.
    HandlePoolDeinit(pool.get());
    EXPECT_EQ(HandlePoolGetHandlePointer(pool.get(), handle), nullptr);
    EXPECT_EQ(pool->chunkCount, 0u);
}

TEST(HandlePool, EndsWith65536Chunks)
{
    auto const pool = std::make_unique<HandlePool>();
    // Pretends that all chunks but the last are taken, without making them. HandlePoolDeinit has
    // to cope with these gaps.
    pool->chunkCount = 65535;
    // Chunk 65535 is 0xFFFF, which shifted by 12 gives 0x8FFFF001 for its first place.
    EXPECT_EQ(handleNumber(HandlePoolCreateHandle(pool.get(), HANDLE_HASH)), 0x8FFFF001u);
    // A set would need a chunk of its own, and none is left. Hashes can still use the rest of
    // theirs.
    EXPECT_EQ(HandlePoolCreateHandle(pool.get(), HANDLE_SET), nullptr);
    EXPECT_EQ(handleNumber(HandlePoolCreateHandle(pool.get(), HANDLE_HASH)), 0x8FFFF011u);
    HandlePoolDeinit(pool.get());
}
