#include "rq_core/util/Lockable.h"

#include "util/Throws.h"

#include <gtest/gtest.h>

TEST(ConcreteLockable, CountsItsUses)
{
    qel::ConcreteLockable counter(1, false);
    counter.lock();
    EXPECT_EQ(counter.lockCount(), 2u);
    EXPECT_EQ(counter.unlock(), 1u);
    EXPECT_EQ(counter.unlock(), 0u);
    expectException(18, "Object is already unlocked", [&] { counter.unlock(); });
    EXPECT_EQ(counter.lockCount(), 0u);
}

TEST(ConcreteLockable, DeletesItselfWithItsLastUse)
{
    struct Shared : qel::ConcreteLockable {
        explicit Shared(bool& gone)
            : ConcreteLockable(2, true)
            , m_gone(gone)
        {
        }
        ~Shared() override { m_gone = true; }

        bool& m_gone;
    };
    bool gone = false;
    qel::Lockable* const shared = new Shared(gone);
    EXPECT_EQ(shared->unlock(), 1u);
    EXPECT_FALSE(gone);
    EXPECT_EQ(shared->unlock(), 0u);
    EXPECT_TRUE(gone);
}
