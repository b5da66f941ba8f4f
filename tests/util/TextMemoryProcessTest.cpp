/*
 * Lets memory run out at one allocation after another and checks that names, numbers and maps then
 * show either the old state or the complete new one, never something between. The loops allow one
 * block more in each round, starting with none, until the change goes through. Each round builds a
 * fresh object, so no failure carries over into the next.
 */
#include "rq_core/util/CompoundString.h"
#include "rq_core/util/HashMap.h"
#include "rq_core/util/Length.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

using qel::CompoundString;
using qel::WString;

TEST(CompoundString, StaysAsItWasWhenMemoryRunsOut)
{
    WString const segment("a segment that needs more room than the name had before");
    struct {
        char const* before;
        void (*change)(CompoundString& name, WString const& segment);
        // "%" stands for the long segment, which is put in when the expected text is built.
        char const* changed;
    } const cases[] = {
        {"a/b", [](CompoundString& name, WString const& text) { name.addSegment(text); }, "a/b/%"},
        {"a/b", [](CompoundString& name, WString const& text) { name.setSegment(0, text); }, "%/b"},
        {"a/b", [](CompoundString& name, WString const& text) { name.setSegment(3, text); }, "a/b//%"},
        {"", [](CompoundString& name, WString const& text) { name.setSegment(2, text); }, "%"}, // nothing stands before the text
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.changed);
        int blocks = 0;
        for (bool isDone = false; !isDone; ++blocks) {
            CompoundString name('/');
            if (*c.before) {
                name.addSegment("a");
                name.addSegment("b");
            }
            isDone = !runsOutOfMemory(blocks, [&] { c.change(name, segment); });
            qel::String expected;
            for (char const* at = isDone ? c.changed : c.before; *at; ++at)
                *at == '%' ? expected.append(segment.toString()) : expected.append(*at);
            EXPECT_STREQ(name.toString().value(), expected.value());
            // After a failure no empty segment may be left. Setting segment 3 of "a/b" has to
            // create an empty segment 2 on the way, and that must be gone again.
            EXPECT_TRUE(isDone || name.indexOf("") == -1);
        }
        // At least two rounds must have failed before the one that succeeded, or the steps in
        // between were not tested.
        EXPECT_GT(blocks, 2);
    }
}

TEST(CompoundString, TakesItsFirstSegmentsOrNone)
{
    bool isShort = true;
    for (int blocks = 0; isShort; ++blocks) {
        CompoundString name('/');
        // Segments 0 and 1 do not exist yet and have to be made too. The text shows just "c", as
        // leading empty segments bring no separators, so the index is what proves that they are
        // there.
        isShort = runsOutOfMemory(blocks, [&] { name.setSegment(2, "c"); });
        EXPECT_STREQ(name.toString().value(), isShort ? "" : "c");
        EXPECT_EQ(name.indexOf("c"), isShort ? -1 : 2);
    }
}

TEST(Length, KeepsNoHalfText)
{
    qel::Length const length(-12345678901234.f, UQLINEARUNITS_PT); // the unit needs more room than the number
    EXPECT_TRUE(runsOutOfMemory(1, [&] { length.toString(); }));
    // A float holds about seven decimal digits, and the one nearest to 12345678901234 is
    // 12345679020032.
    EXPECT_STREQ(length.toString().value(), "-12345679020032pt");
}

TEST(HashMap, KeepsItsTextsWhenItCannotGrow)
{
    // These have a bucket each, until the map goes over to its other hash.
    constexpr unsigned short MOST_IN_A_SMALL_MAP = 8191;
    // The first unit tells the keys apart. It starts at 1, so no key begins with a zero unit.
    auto const text = [](unsigned short i) { return WString().append(static_cast<unsigned short>(i + 1)).append('x'); };
    bool isShort = true;
    for (int blocks = 0; isShort; ++blocks) {
        qel::HashMap<WString, unsigned short> map;
        for (unsigned short i = 0; i < MOST_IN_A_SMALL_MAP; ++i)
            map.put(text(i), i);
        WString const last = text(MOST_IN_A_SMALL_MAP);
        // This is entry number 8192, the one that makes the map rebuild itself and so needs memory
        // beyond its own text.
        isShort = runsOutOfMemory(blocks, [&] { map.put(last, MOST_IN_A_SMALL_MAP); });
        // The size may grow only when the put succeeded, and in both cases each of the 8191
        // earlier keys must still lead to its value.
        EXPECT_EQ(map.size(), MOST_IN_A_SMALL_MAP + !isShort);
        for (unsigned short i = 0; i < MOST_IN_A_SMALL_MAP; ++i) {
            unsigned short const* const value = map.find(text(i));
            ASSERT_TRUE(value && *value == i) << i;
        }
    }
}
