/*
 * Checks a stream that replaces each %name% in its source by a value from an Attributes object,
 * and %% by one percent sign. `expanded` reads a whole text either byte by byte or in small
 * blocks, and both ways have to give the same result.
 */
#include "rq_core/io/TemplateInputStream.h"

#include "io/PiecewiseInput.h"

#include <gtest/gtest.h>

#include <map>

namespace {

class Values : public qel::Attributes {
public:
    qel::String getValue(qel::String const& name) override
    {
        auto const entry = m_values.find(name.value());
        return entry == m_values.end() ? qel::String() : qel::String(entry->second.c_str());
    }

private:
    std::map<std::string, std::string> m_values{{"name", "1"}, {"greeting", "100% \xFF"}};
};

std::string expanded(std::string const& text, bool byteByByte)
{
    PiecewiseInput source(text);
    Values values;
    qel::TemplateInputStream stream(source, values);
    std::string result;
    if (byteByByte) {
        // A short holds 0 to 255 as well as -1, so the byte 0xFF in "greeting" isn't taken for the
        // end.
        for (short byte; (byte = stream.read()) != -1;)
            result += static_cast<char>(byte);
        return result;
    }
    unsigned char part[5];
    // The loop relies on 0 at the end. Five bytes are fewer than the six of "greeting", so that
    // value is spread over several reads.
    while (int const count = stream.read(part, 5))
        result.append(part, part + count);
    return result;
}

}

TEST(TemplateInputStream, PutsValuesInPlaceOfNames)
{
    // Enough unknown names in a row to exhaust the stack if each led to a nested call.
    std::string manyUnknown;
    for (int i = 0; i < 100'000; ++i)
        manyUnknown += "%?%";
    struct {
        std::string text;
        std::string result;
    } const cases[] = {
        {"x%name%y", "x1y"},
        {"x%nobody%y", "xy"},
        {"%name%%name%%%", "11%"},
        {"<%greeting%>", "<100% \xFF>"}, // values are not templates
        {std::string("%na\0me%\0", 8), std::string("1\0", 2)},
        {"a%nam", "a"}, // never closed
        {manyUnknown + "end", "end"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.text.substr(0, 20));
        EXPECT_EQ(expanded(c.text, true), c.result);
        EXPECT_EQ(expanded(c.text, false), c.result);
    }
}

TEST(TemplateInputStream, KeepsTheOrderOfSingleBytesAndBlocks)
{
    PiecewiseInput source("a%greeting%bcd");
    Values values;
    qel::TemplateInputStream stream(source, values);
    unsigned char part[3];
    // The expanded text is "a100% \xFFbcd": after 'a' and '1' the block takes "00%", and skip(2)
    // passes over 0xFF and 'b'.
    EXPECT_EQ(stream.read(), 'a');
    EXPECT_EQ(stream.read(), '1');
    EXPECT_EQ(stream.read(part, 3), 3);
    EXPECT_EQ(part[2], '%');
    EXPECT_EQ(stream.read(), ' ');
    EXPECT_EQ(stream.skip(2), 2);
    EXPECT_EQ(stream.read(), 'c');
    stream.close();
    EXPECT_EQ(source.closed, 1);
}
