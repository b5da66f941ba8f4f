/*
 * Checks BitSet against a std::set of numbers that goes through the same changes, with fixed seeds
 * so that a failure can be repeated. After each random step or combination the members are read
 * back and compared. The later tests pin down the borders: growth, lent bytes, indexes outside the
 * set, and equality between sets of different sizes.
 */
#include "rq_core/util/BitSet.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <algorithm>
#include <memory>
#include <random>
#include <set>
#include <vector>

using namespace qel;

// set(1, 2) doesn't compile, since it looks like a range.
template<typename Value>
concept CanSet = requires(BitSet bits, Value value) { bits.set(1, value); };
static_assert(CanSet<bool> && !CanSet<int>);

namespace {

// Walks from one set bit to the next; a negative result from nextSetBit() ends the walk.
std::vector<int> membersOf(BitSet const& bits)
{
    std::vector<int> members;
    for (int i = bits.nextSetBit(0); i >= 0; i = bits.nextSetBit(i + 1))
        members.push_back(i);
    return members;
}

std::vector<int> membersOf(std::set<int> const& numbers)
{
    return std::vector<int>(numbers.begin(), numbers.end());
}

}

TEST(BitSet, DoesWhatASetOfNumbersDoes)
{
    std::mt19937 random(17);
    // 40 bytes hold 320 bits, but the set gets 315 of them, so just three bits of the last byte
    // (39 * 8 + 3) belong to it.
    unsigned char lent[40] = {};
    // One set grows, one lives in lent bytes and ends within a byte.
    BitSet grown, fixed(lent, 315);
    for (BitSet* const bits : {&grown, &fixed}) {
        std::set<int> expected;
        for (int step = 0; step < 5000; ++step) {
            int const i = static_cast<int>(random() % 315);
            // The end is exclusive and may equal i, so empty ranges are tried too. It stops at
            // 315, since the set in lent bytes can't grow.
            int const end = std::min(i + static_cast<int>(random() % 40), 315);
            switch (random() % 6) {
            case 0:
                bits->set(i, true);
                expected.insert(i);
                break;
            case 1:
                bits->flip(i);
                // erase() returns 0 when the number wasn't a member, and then flipping has to add
                // it.
                if (!expected.erase(i))
                    expected.insert(i);
                break;
            case 2:
                bits->set(i, false);
                expected.erase(i);
                break;
            case 3:
                bits->set(i, end, true);
                for (int k = i; k < end; ++k)
                    expected.insert(k);
                break;
            // Takes both 4 and 5, so ranges are cleared twice as often as they are set and the
            // sets don't just fill up.
            default:
                bits->clear(i, end);
                expected.erase(expected.lower_bound(i), expected.lower_bound(end));
            }
            ASSERT_EQ(membersOf(*bits), membersOf(expected));
            ASSERT_EQ(bits->cardinality(), static_cast<int>(expected.size()));
            ASSERT_EQ(bits->length(), expected.empty() ? 0 : *expected.rbegin() + 1);
            ASSERT_EQ(bits->isEmpty(), expected.empty());
            // The model's answer: the first number from i on that isn't a member. If i to 314 are
            // all set, that is 315.
            int clear = i;
            while (expected.count(clear))
                ++clear;
            ASSERT_EQ(bits->nextClearBit(i), clear);
        }
    }
}

TEST(BitSet, CombinesWhatBothSetsCover)
{
    std::mt19937 random(19);
    // Pairs each combining method with the rule for a single bit: whether it is a member
    // afterwards, given its state in the changed set and in the other one.
    struct {
        void (BitSet::*combine)(BitSet const&);
        bool (*isMember)(bool, bool);
    } const operations[] = {
        {&BitSet::andSet, [](bool a, bool b) { return a && b; }},
        {&BitSet::orSet, [](bool a, bool b) { return a || b; }},
        {&BitSet::xorSet, [](bool a, bool b) { return a != b; }},
        {&BitSet::andNotSet, [](bool a, bool b) { return a && !b; }},
    };
    for (int round = 0; round < 400; ++round) {
        unsigned char bytes[40];
        // The bytes are random behind the chosen size as well, so a bit there that took part by
        // mistake would change the result.
        std::generate_n(bytes, sizeof(bytes), [&] { return static_cast<unsigned char>(random()); });
        BitSet const other(bytes, static_cast<int>(random() % 320));
        BitSet bits;
        std::set<int> expected;
        bool common = false;
        auto const& operation = operations[round % 4];
        // Goes beyond the at most 319 bits of the other set. Members that it doesn't cover stay as
        // they were, even for andSet().
        for (int i = 0; i < 600; ++i) {
            bool const before = random() % 16 == 0;
            if (before)
                bits.set(i, true);
            bool const covered = i < other.size();
            common |= covered && before && other.get(i);
            if (covered ? operation.isMember(before, other.get(i)) : before)
                expected.insert(i);
        }
        // Has to be asked before the combination changes the members.
        ASSERT_EQ(bits.intersects(other), common);
        (bits.*operation.combine)(other);
        ASSERT_EQ(membersOf(bits), membersOf(expected));
    }
}

TEST(BitSet, GrowsUnlessItsBytesAreLent)
{
    BitSet grown;
    EXPECT_EQ(grown.size(), 0);
    grown.set(0);
    // Room comes in steps of 256 bits: bit 0 needs one step, bit 300 needs two. Reading or
    // clearing a bit far behind the end adds none.
    EXPECT_EQ(grown.size(), 256);
    grown.set(300, true);
    EXPECT_EQ(grown.size(), 512);
    EXPECT_FALSE(grown.get(100000));
    grown.clear(100000);
    EXPECT_EQ(grown.size(), 512);

    char const* const message = "The specified bit index exceeds the size of the BitSet";
    unsigned char lent[2] = {};
    BitSet fixed(lent, 10);
    fixed.set(0, true);
    fixed.set(10, true); // still within the last byte
    // Bit 0 is the highest bit of the first byte. Bit 10 is the third from the top in the second
    // byte, 0x80 >> 2 = 0x20.
    EXPECT_EQ(lent[0], 0x80);
    EXPECT_EQ(lent[1], 0x20);
    expectException(137, message, [&] { fixed.set(11, true); });
    expectException(137, message, [&] { fixed.flip(-1); });
    expectException(137, message, [&] { BitSet(lent, 16).set(16, true); });
    EXPECT_FALSE(fixed.insureCapacity(11));
    EXPECT_FALSE(fixed.get(-1));
    // A negative start counts as 0, and bit 0 is set, so the first clear bit is 1.
    EXPECT_EQ(fixed.nextClearBit(-5), 1);
    fixed.clear(-9, 1);
    // The range from -9 to 1 took bit 0 away. Bit 10 lies behind the size of 10 and doesn't count
    // for the length.
    EXPECT_EQ(fixed.length(), 0);
}

TEST(BitSet, EqualsByMembers)
{
    // 0x50 is 01010000, which makes 1 and 3 the members when counted from the highest bit.
    unsigned char lent[2] = {0x50, 0x00};
    BitSet const fixed(lent, 10);
    EXPECT_EQ(textOf(fixed.toString()), "{, 1, 3}");
    EXPECT_EQ(textOf(BitSet().toString()), "{}");

    std::unique_ptr<BitSet> const copy(fixed.clone());
    EXPECT_EQ(copy->size(), 256);
    EXPECT_TRUE(copy->equals(fixed));
    EXPECT_TRUE(fixed.equals(*copy));
    // Bit 200 exists in the copy but lies beyond the ten bits of the other set, so the comparison
    // must look at the longer set's rest from both sides.
    copy->set(200, true);
    EXPECT_FALSE(copy->equals(fixed));
    EXPECT_FALSE(fixed.equals(*copy));
    EXPECT_FALSE(fixed.equals(String("{, 1, 3}")));
    BitSet larger(5000);
    larger.orSet(*copy);
    EXPECT_TRUE(larger.equals(*copy));
    // Equal sets need equal hash codes, so the unused room of the larger one must not count.
    EXPECT_EQ(larger.hashCode(), copy->hashCode());
}
