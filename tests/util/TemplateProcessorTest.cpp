/*
 * Matches a text against one template, whose variables stand between percent signs, and writes
 * what they caught into a second template. A table fixes single cases, and random templates then
 * look for input that breaks the matching.
 */
#include "rq_core/util/TemplateProcessor.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <random>

using qel::String;
using qel::TemplateProcessor;

TEST(TemplateProcessor, RewritesTexts)
{
    struct {
        // Two percent signs stand for a literal one: "%n%%% off" matches "30% off" with n as "30".
        // A variable reaches to the first place where the literal after it fits, so "%a%-%b%"
        // splits "x-y-z" into "x" and "y-z".
        char const* from;
        // A variable that the first template lacks is written as it stands, as "%x%" is in
        // "%x%|in".
        char const* to;
        char const* input;
        char const* output; // null: no match
    } const cases[] = {
        {"Key: %n%, Size: %a%", "%a%/%n%", "Key: alpha, Size: 42", "42/alpha"}, {"Key: %n%, Size: %a%", "%a%/%n%", "Size: 42", nullptr},
        {"b%x%a", "%x%", "ab", nullptr}, // the pieces have an order
        {"%n%", "%x%|%n%", "in", "%x%|in"}, {"", "%x% y", "whatever", "%x% y"}, {"%a%%b%", "<%a%><%b%>", "in", "<><in>"},
        {"%a%-%b%", "%b% %a%", "x-y-z", "y-z x"}, {"v=%rest", "a%rest", "v=1%", "a1%"}, // never closed: runs to the template's end
        {"%n%", "100%%%n%%%", "in", "100%in%"}, {"%n%%% off", "%n%", "30% off", "30"}, {"a%%b", "found", "a", nullptr},
        {"%%rest", "a%rest", "%rest", "a%rest"}, // literal text is no variable of that name
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(std::string(c.from) + " to " + c.to);
        String output("> ");
        EXPECT_EQ(TemplateProcessor(c.from, c.to).process(c.input, output), c.output != nullptr);
        // The result is appended to what the output held, and without a match the output stays
        // unchanged.
        EXPECT_EQ(textOf(output), std::string("> ") + (c.output ? c.output : ""));
    }
}

TEST(TemplateProcessor, TakesAnyTemplate)
{
    std::mt19937 random(1);
    auto const anyText = [&] {
        String text;
        for (unsigned int length = random() % 10; length > 0; --length)
            text.append("%%ab"[random() % 4]);
        return text;
    };
    int matches = 0;
    for (int run = 0; run < 20000; ++run) {
        String output;
        if (TemplateProcessor(anyText(), anyText()).process(anyText(), output))
            ++matches;
        else
            ASSERT_EQ(output.length(), 0);
    }
    // Guards the test itself: if hardly any random template matched, the writing of results would
    // go unexercised.
    EXPECT_GT(matches, 1000);
}
