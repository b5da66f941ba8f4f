#include "rq_core/util/Percentage.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::Percentage;

TEST(Percentage, IsReadFromText)
{
    struct {
        char const* text;
        bool valid;
        float value;
    } const cases[] = {
        {"50%", true, 0.5f},
        {"+7.5%", true, 0.075f},
        {"-10%;", true, -0.1f},
        {"%50", false, 0},
        {"12.5 %", false, 0},
        {"12.5", false, 0},
        {" 5%", false, 0},
        {"1e41%", false, 0}, // more than a float can hold
        {"", false, 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text);
        float value = 0;
        EXPECT_EQ(Percentage::parse(c.text, &value), c.valid);
        EXPECT_EQ(value, c.value);
        Percentage const percentage((qel::String(c.text)));
        EXPECT_TRUE(percentage.equals(Percentage(c.value)));
        EXPECT_EQ(textOf(percentage.toString()), *c.text ? c.text : "0%");
    }
}

TEST(Percentage, IsWrittenAsText)
{
    EXPECT_EQ(textOf(Percentage(0.125f).toString()), "12.5%");
    EXPECT_EQ(textOf(Percentage(1 / 3.0f).toString()), "33.333336%");
    EXPECT_EQ(textOf(Percentage().toString()), "0%");
}

TEST(Percentage, KeepsItsTextUntilTheValueChanges)
{
    Percentage percentage(qel::String("50.0%"));
    Percentage const half(0.5f);
    EXPECT_TRUE(percentage.equals(static_cast<qel::Object const&>(half)));
    EXPECT_NE(percentage.hashCode(), half.hashCode());
    Percentage copy;
    copy.setValue(percentage);
    EXPECT_EQ(textOf(copy.toString()), "50.0%");
    percentage.setValue(0.07f);
    EXPECT_EQ(textOf(percentage.toString()), "7%");
    copy.setValue(Percentage(0.25f));
    EXPECT_EQ(textOf(copy.toString()), "25%");
}
