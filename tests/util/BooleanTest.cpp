/*
 * Checks the shared Boolean objects and the writing of a value into a buffer of limited size.
 */
#include "rq_core/util/Boolean.h"

#include "rq_core/util/Number.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cstring>

using qel::Boolean;

TEST(Boolean, SharesItsObjects)
{
    // Compares addresses, not values: valueOf() has to return one of the two shared objects.
    // Unknown text and null give False.
    EXPECT_EQ(&Boolean::valueOf("T"), &Boolean::True);
    EXPECT_EQ(&Boolean::valueOf(qel::WString("maybe")), &Boolean::False);
    EXPECT_EQ(&Boolean::valueOf(static_cast<char const*>(nullptr)), &Boolean::False);
    EXPECT_EQ(&Boolean(true).toString(), &Boolean::strTrue);
    EXPECT_EQ(textOf(Boolean::False.toString()), "false");
    EXPECT_TRUE(Boolean::True.equals(Boolean(qel::String("1"))));
    EXPECT_FALSE(Boolean::True.equals(Boolean::False));
    EXPECT_FALSE(Boolean::True.equals(qel::Byte(1)));
    EXPECT_EQ(Boolean::True.hashCode(), 1);
}

TEST(Boolean, WritesWhatFits)
{
    // The size includes the closing zero: 3 leaves room for "fa", and 0 leaves the buffer
    // untouched.
    struct {
        int size;
        char const* text;
    } const cases[] = {{0, "##########"}, {1, ""}, {3, "fa"}, {6, "false"}, {10, "false"}};
    for (auto const& c : cases) {
        char buffer[] = "##########";
        char const* const end = Boolean::toString(false, buffer, c.size);
        EXPECT_STREQ(buffer, c.text);
        // The returned pointer stands on the closing zero, or at the start if nothing was written.
        EXPECT_EQ(end, buffer + (c.size > 0 ? std::strlen(c.text) : 0));
    }
}
