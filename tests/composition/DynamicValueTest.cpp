/*
 * Checks values that can follow one another, each being its leader's value times a factor. A
 * change travels both ways: setting a follower divides by the factor and sets the leader, whose
 * new value then runs down to all that follow it. Two flags of setReference() alter this: the
 * third argument lets the follower bring its value to the leader, and the fourth lets it leave as
 * soon as it is set. The tests also cover links that end by destruction, links that would form a
 * circle, and listeners that leave while they are being told.
 */
#include "rq_core/composition/DynamicValue.h"
#include "util/Throws.h"

#include <gtest/gtest.h>

namespace {

/// Keeps count of what it tells its listeners.
class TestValue : public qel::DynamicValue<float> {
public:
    using DynamicValue::DynamicValue;

    void notifyListeners() override
    {
        // The count comes on top of the base method, which must still be called or the followers
        // behind this value would hear nothing.
        ++changes;
        DynamicValue::notifyListeners();
    }

    int changes = 0;
};

}

TEST(DynamicValue, FollowsAnotherAndChangesIt)
{
    TestValue leader(2);
    TestValue follower(1);
    TestValue last(1);
    follower.setReference(leader, 0.5f, false, false);
    last.setReference(follower, 3, false, false);
    EXPECT_EQ(follower.value(), 1);
    EXPECT_EQ(last.value(), 3);

    // The leader becomes 3 / 0.5 = 6, and the last value 3 * 3 = 9. Though the change goes up and
    // comes down again, each of the three tells its listeners only once.
    follower.setValue(3);
    EXPECT_EQ(leader.value(), 6);
    EXPECT_EQ(last.value(), 9);
    EXPECT_EQ(leader.changes, 1);
    EXPECT_EQ(follower.changes, 1);
    EXPECT_EQ(last.changes, 1);

    TestValue other(10);
    // Changing the leader gives the new value at once but isn't counted as a change, so the count
    // stays at 1.
    last.setReference(other, 1, false, false);
    follower.setValue(4);
    EXPECT_EQ(last.value(), 10);
    EXPECT_EQ(last.changes, 1) << "it has left its old leader";
}

TEST(DynamicValue, CanLeaveWhenItIsSet)
{
    TestValue leader(2);
    TestValue follower(1);
    follower.setReference(leader, 1, false, true);
    leader.setValue(5);
    EXPECT_EQ(follower.value(), 5);
    // Being set ends the link: the leader keeps its 5, and its later changes no longer arrive.
    follower.setValue(3);
    EXPECT_EQ(follower.value(), 3);
    EXPECT_EQ(leader.value(), 5);
    int const changes = follower.changes;
    leader.setValue(6);
    EXPECT_EQ(follower.changes, changes);
}

TEST(DynamicValue, CanBringItsValueAlong)
{
    TestValue leader(1);
    TestValue follower(4);
    // The leader is set to 4 / 2 = 2, so the follower still shows 4.
    follower.setReference(leader, 2, true, false);
    EXPECT_EQ(leader.value(), 2);
    EXPECT_EQ(follower.value(), 4);

    TestValue next(1);
    leader.setValue(5);
    // The follower shows 5 * 2 = 10 by now, so the new leader gets 10 / 5 = 2. Its former own 4 no
    // longer counts.
    follower.setReference(next, 5, true, false);
    EXPECT_EQ(next.value(), 2) << "what it showed, not what it once had";
    follower.setReference(next, 10, true, false); // the same leader again
    EXPECT_EQ(next.value(), 1);
    EXPECT_EQ(follower.value(), 10);
}

TEST(DynamicValue, OutlivesItsLeaderAndItsFollowers)
{
    TestValue first(8);
    TestValue last(1);
    {
        // Dies between its leader and its follower. Both links must go with it, or a later change
        // of either neighbour would reach a destroyed value.
        TestValue middle(1);
        middle.setReference(first, 0.5f, false, false);
        last.setReference(middle, 0.25f, false, false);
    }
    EXPECT_EQ(last.value(), 1) << "it keeps what it showed";
    last.setValue(7);
    EXPECT_EQ(last.value(), 7);
    first.setValue(9);
    EXPECT_EQ(last.value(), 7);
}

TEST(DynamicValue, NeverFollowsItself)
{
    TestValue a(1);
    TestValue b(2);
    TestValue c(3);
    b.setReference(a, 2, false, false);
    c.setReference(b, 2, false, false);
    // Covers the value itself, a direct follower and one further down. The third argument asks to
    // change the leader, so a refusal that came too late would disturb the chain checked below.
    for (TestValue* const leader : {&a, &b, &c})
        expectException(15, "DynamicValue: Can't set a reference to itself", [&] { a.setReference(*leader, 1, true, false); });
    a.setValue(5);
    EXPECT_EQ(c.value(), 20);
}

TEST(DynamicValue, TellsThoseBehindAFollowerThatLeaves)
{
    // Static because a local class can't use automatic variables of the function around it.
    static TestValue s_other(0);
    /// Follows another leader after the first change.
    struct : TestValue {
        using TestValue::TestValue;
        // Takes this value off the leader's list while the leader is still going through it. The
        // next listener must not be skipped for that.
        void notifyListeners() override { setReference(s_other, 1, false, false); }
    } first(1);
    TestValue leader(1);
    TestValue second(1);
    first.setReference(leader, 1, false, false);
    second.setReference(leader, 1, false, false);
    leader.setValue(2);
    EXPECT_EQ(second.changes, 1);
    leader.setValue(3);
    EXPECT_EQ(second.changes, 2);
}
