/*
 * Tests the base of style properties through a small subclass that counts its hash computations.
 * Both the hash and the native object are kept until objectChanged is called, and locks on the
 * native object show who holds it.
 */
#include "rq_core/style/StyleProperty.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

class Value : public StyleProperty {
public:
    using StyleProperty::StyleProperty;

    // Each computation gives a new number, so the hash itself tells how often it was computed.
    unsigned int calculateHashCode() const override { return ++hashes; }
    void set() { objectChanged(); }

    mutable unsigned int hashes = 0;
};

}

TEST(StyleProperty, KeepsItsHashUntilItChanges)
{
    Value value;
    EXPECT_EQ(value.hashCode(), 1);
    EXPECT_EQ(value.hashCode(), 1);
    value.set();
    EXPECT_EQ(value.hashCode(), 2);
    Value copy(value);
    // The counter is copied at 2 and the kept hash is not, so this computes a third one; a copied
    // hash would give 2.
    EXPECT_EQ(copy.hashCode(), 3);
}

TEST(StyleProperty, HoldsTheNativeObjectUntilItChanges)
{
    ConcreteLockable first(0, false), second(0, false);
    {
        Value value;
        // The native object can be attached through a const reference too.
        Value const& drawn = value;
        drawn.setSysData(first);
        EXPECT_EQ(first.lockCount(), 1u);
        value.setSysData(first);
        // Attaching the object already held must not lock it a second time.
        EXPECT_EQ(first.lockCount(), 1u);

        value.setSysData(second);
        EXPECT_EQ(first.lockCount(), 0u);
        EXPECT_EQ(value.sysData(), &second);

        Value copy(value);
        EXPECT_EQ(copy.sysData(), nullptr);
        copy.setSysData(first);
        // This assignment drops the target's object and does not take over the source's, so second
        // stays at one lock. Font's assignment does share it.
        copy = value;
        EXPECT_EQ(first.lockCount(), 0u);
        EXPECT_EQ(second.lockCount(), 1u);

        value.set();
        EXPECT_EQ(second.lockCount(), 0u);
        drawn.removeSysData(); // nothing left to release

        copy.setSysData(first);
        Value const made(second);
        EXPECT_EQ(second.lockCount(), 1u);
    }
    EXPECT_EQ(first.lockCount(), 0u);
    EXPECT_EQ(second.lockCount(), 0u);
}
