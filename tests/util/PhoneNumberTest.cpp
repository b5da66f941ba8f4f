#include "rq_core/util/PhoneNumber.h"

#include <gtest/gtest.h>

using qel::PhoneNumber;

TEST(PhoneNumber, FindsTheNumber)
{
    struct {
        char const* text;
        char const* formatted;
        char const* areaCode;
        char const* localNumber;
        char const* extension;
    } const cases[] = {
        {"1 (800) 555-1212 ext 123", "800-555-1212x123", "800", "5551212", "123"},
        {"555.1212", "555-1212", "", "5551212", ""},
        {"11234567", "123-4567", "", "1234567", ""}, // only one leading 1 goes
        {"555-1212X", "555-1212", "", "5551212", ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        PhoneNumber const number(c.text);
        EXPECT_TRUE(number.isValid());
        EXPECT_STREQ(number.text().value(), c.text);
        EXPECT_STREQ(number.formatted().value(), c.formatted);
        EXPECT_STREQ(number.digits().value(), (std::string(c.areaCode) + c.localNumber).c_str());
        EXPECT_STREQ(number.areaCode().value(), c.areaCode);
        EXPECT_STREQ(number.localNumber().value(), c.localNumber);
        EXPECT_STREQ(number.extension().value(), c.extension);
    }
    EXPECT_TRUE(PhoneNumber("(800) 555-1212").equals("800.555.1212"));
    EXPECT_FALSE(PhoneNumber("555-1212").equals("800-555-1212"));
}

TEST(PhoneNumber, LeavesOtherTextAsItIs)
{
    // Two extension marks ("ext." has one), none before them, too few or too many digits.
    for (char const* text :
        {"800-555-1212 ext. x9", "555-1212 x1 x2", "x555-1212", "1x5551212", "12345", "1", "", "800-ABC-DEFG", "80055512123"}) {
        SCOPED_TRACE(text);
        PhoneNumber number("1 (800) 555-1212 ext 123");
        number.parseNumber(text);
        EXPECT_FALSE(number.isValid());
        EXPECT_STREQ(number.text().value(), text);
        EXPECT_STREQ(number.formatted().value(), text);
        EXPECT_EQ(number.digits().length() + number.areaCode().length() + number.extension().length(), 0);
    }
}
