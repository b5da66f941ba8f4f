/*
 * Checks the named locks of the runtime: SPCreateCriticalSection looks a section up by name, and
 * the enter, leave and count calls work on what it returns. Whether there are locks at all, and of
 * which class, hangs on gGlobalBlock, which some tests read or change directly. That state is
 * shared, so a test sets up its Runtime before it touches a section.
 */
#include "util/InThreads.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <string>

TEST(CriticalSections, AreSharedByName)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    for (char const* name : {"Core.FNT", "Data.Pool", "Core.FSFONTNAMECACHE", "Emulate.FontLib", "Overflow"}) {
        CriticalSection* const section = SPCreateCriticalSection(name);
        ASSERT_NE(section, nullptr);
        EXPECT_STREQ(section->Name(), name);
        // The copy has another address, so the lookup must compare characters, not pointers.
        EXPECT_EQ(SPCreateCriticalSection(std::string(name).c_str()), section);
    }
    // A name that differs in case, is unknown or is empty leads to the section "Overflow", not to
    // null.
    for (char const* name : {"data.pool", "Nothing", ""})
        EXPECT_STREQ(SPCreateCriticalSection(name)->Name(), "Overflow");
}

TEST(CriticalSections, LockOnlyWhileThreadsAreOn)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    CriticalSection* const section = SPCreateCriticalSection("Data.Pool");
    {
        qel::SectionGuard const outer(section);
        qel::SectionGuard const inner(section);
        EXPECT_EQ(SNCriticalSectionLockCount(section), 2);
        // The owner may lock again, as the count of 2 shows, so the refusal needs a second thread.
        std::thread([section] { EXPECT_EQ(section->Trylock(), EBUSY); }).join();
    }
    EXPECT_EQ(section->LockCount(), 0);

    // With this value the lookup gives null, and entering a section leaves its count at 0.
    gGlobalBlock.threading.threads = 2;
    EXPECT_EQ(SPCreateCriticalSection("Data.Pool"), nullptr);
    SPEnterCriticalSection(section);
    EXPECT_EQ(section->LockCount(), 0);
    SPLeaveCriticalSection(section);
    SPEnterCriticalSection(nullptr);
    EXPECT_EQ(SNCriticalSectionLockCount(nullptr), 0);
}

TEST(CriticalSections, ComeInTheClassThatTheHostChose)
{
    Runtime const runtime(THREADMODEL_NONE);
    EXPECT_EQ(SPCreateCriticalSection("Data.Pool"), nullptr);
    EXPECT_EQ(SPSetCriticalSectionFactoryType(136), 0xA001u);
    EXPECT_EQ(gGlobalBlock.threadModel, THREADMODEL_NONE);

    // Only the low 16 bits count. The locks are made now: there were none before.
    EXPECT_EQ(SPSetCriticalSectionFactoryType(0x10000 + THREADMODEL_NULL), 0u);
    SPInitCSArray();
    CriticalSection* const section = SPCreateCriticalSection("Data.Pool");
    ASSERT_NE(dynamic_cast<NULLCriticalSection*>(section), nullptr);
    section->Lock();
    EXPECT_EQ(section->LockCount(), 0);

    // 3 is ignored, so the model stays THREADMODEL_NULL, while 2 is accepted.
    SNSetCriticalSectionFactoryType(3);
    EXPECT_EQ(gGlobalBlock.threadModel, THREADMODEL_NULL);
    SNSetCriticalSectionFactoryType(2);
    EXPECT_EQ(gGlobalBlock.threadModel, 2);
}

TEST(CriticalSections, AreBuiltOnceForAllThreads)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    SPDeInitCSArray();
    EXPECT_EQ(SPCreateCriticalSection("Data.Pool"), nullptr);
    // A plain int, so 4 * 10000 comes out right only if the threads hold the same lock. A second
    // set of sections would let them count at the same time.
    int count = 0;
    inThreads(4, [&count] {
        SPInitCSArray();
        for (int i = 0; i < 10000; ++i) {
            qel::SectionGuard const guard(SPCreateCriticalSection("Data.Pool"));
            ++count;
        }
    });
    EXPECT_EQ(count, 40000);
}

TEST(CriticalSections, GoAwayEvenWhileTheyAreLocked)
{
    Runtime const runtime(THREADMODEL_PTHREADS);
    CriticalSection* const section = SNCreateCriticalSection(nullptr);
    // Trylock() doesn't count, so the count is -1 with one lock left.
    EXPECT_EQ(section->Trylock(), 0);
    EXPECT_EQ(section->Trylock(), 0);
    section->Unlock();
    SNDestroyCriticalSection(section);
    SNDestroyCriticalSection(nullptr);
}
