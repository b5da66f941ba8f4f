/*
 * Feeds short JSON texts to a JSONReader and compares what it tells its handler, written out as
 * one line of events, or else the code and message of the exception it throws. The handler is
 * Record; eventsOf() runs a fresh one over a given reader, or makes input and reader from a plain
 * text first. A reader keeps its place in the input from one parse() to the next, so where a test
 * uses a reader repeatedly, the order of its calls matters.
 */
#include "rq_core/io/JSONReader.h"

#include "io/PiecewiseInput.h"
#include "rq_core/io/UQJSON.h"
#include "util/Throws.h"

#include <cstdio>

namespace {

/// Notes each call: "name=" before members, "{~" for content on a new line, a point in what came as double, and units
/// beyond ASCII as "<E9>".
class Record : public qel::UQJSON {
public:
    void beginObject(char const* name, bool lineBreak) override { add(name, lineBreak ? "{~" : "{"); }
    void stringValue(char const* name, unsigned short const* text, int length) override
    {
        std::string quoted;
        // Goes by UTF-16 units, not characters: U+1F600 shows as its two surrogates, <D83D><DE00>.
        for (int i = 0; i < length; ++i)
            quoted += text[i] >= ' ' && text[i] < 0x7F ? std::string(1, static_cast<char>(text[i])) : format("<%02X>", text[i]);
        // A zero unit must follow the text without being counted in `length`.
        EXPECT_EQ(text[length], 0);
        add(name, "'" + quoted + "'");
    }
    void intValue(char const* name, int value) override { add(name, std::to_string(value)); }
    // '#' keeps the point even when no decimals follow, so 2147483648 that came as double reads
    // "2147483648." and can't pass for an int.
    void doubleValue(char const* name, double value) override { add(name, format("%#.10g", value)); }
    void booleanValue(char const* name, bool value) override { add(name, value ? "true" : "false"); }
    void nullValue(char const* name) override { add(name, "null"); }
    void endObject() override { add(nullptr, "}"); }

    void beginArray(char const* name, bool lineBreak) override { add(name, lineBreak ? "[~" : "["); }
    // Values in arrays have no name. The null handed on makes add() leave out "name=".
    void stringValue(unsigned short const* text, int length) override { stringValue(nullptr, text, length); }
    void intValue(int value) override { intValue(nullptr, value); }
    void doubleValue(double value) override { doubleValue(nullptr, value); }
    void booleanValue(bool value) override { booleanValue(nullptr, value); }
    void nullValue() override { nullValue(nullptr); }
    void endArray() override { add(nullptr, "]"); }

    std::string events;

private:
    template<typename Value>
    static std::string format(char const* pattern, Value value)
    {
        char text[40];
        std::snprintf(text, sizeof text, pattern, value);
        return text;
    }
    void add(char const* name, std::string const& event)
    {
        if (!events.empty())
            events += ' ';
        // Only null means "no name". An empty name still gives a "=", so the member "" differs
        // from an array element.
        if (name)
            events.append(name) += '=';
        events += event;
    }
};

std::string eventsOf(qel::JSONReader& reader)
{
    Record record;
    reader.parse(record);
    return record.events;
}

std::string eventsOf(std::string const& text, int portion = 16384)
{
    PiecewiseInput input(text, portion);
    qel::JSONReader reader(input);
    return eventsOf(reader);
}

void expectRefused(std::string const& text, char const* message)
{
    // Cut short because one caller passes 100,000 brackets.
    SCOPED_TRACE(text.substr(0, 100));
    // `message` starts with line and column and closes the bracket opened here, as in "1:4]:
    // Expected value".
    expectException(9, (std::string("Error parsing JSON data at [") + message).c_str(), [&] { eventsOf(text); });
}

}

// Much that strict JSON forbids is accepted: names without quotes, raw line breaks in strings,
// "+3", "007", and even "-" or "." as zero. A number comes as int only if it has neither point nor
// exponent and fits 32 bits; 2147483648 is already a double.
TEST(JSONReader, TellsWhatItReads)
{
    struct {
        // Not a char pointer, because one text holds a zero byte. The reader drops that byte:
        // "a\0b" comes as 'ab'.
        std::string text;
        char const* events;
    } const cases[] = {
        {"{}", "{ }"},
        {" \t\r\n[ ]", "[ ]"},
        {R"([1,2.5,1e2,true,false,null,"x"])", "[ 1 2.500000000 100.0000000 true false null 'x' ]"},
        {R"({a:1, "b c" : -2 ,"":3.0,d:true,e:null,f:"g"})", "{ a=1 b c=-2 =3.000000000 d=true e=null f='g' }"},
        {R"({"a":{"b":[{},[0]],"c":1},"d":2})", "{ a={ b=[ { } [ 0 ] ] c=1 } d=2 }"},
        {"{\n\"a\": [ \r 1,\n2]}", "{~ a=[~ 1 2 ] }"},
        {R"(["\"\/\\\b\f\n\r\t","\u00e9\u20AC\uD83D"])", "[ '\"/\\<08><0C><0A><0D><09>' '<E9><20AC><D83D>' ]"},
        {"[\"\xC3\xA9\r\n\t\"]", "[ '<E9><0D><0A><09>' ]"},
        {"[\"\U00020BB7 \U0001F600\"]", "[ '<D842><DFB7> <D83D><DE00>' ]"},
        {{"[\"a\0b\"]", 7}, "[ 'ab' ]"},
        {"{\"\u00E9\u0142\u20AC\U0001F600\":1, \"\\u00E9\\u0142\\uD83D\\uDE00\":2}",
            "{ \u00E9\u0142\u20AC\U0001F600=1 \u00E9\u0142\U0001F600=2 }"},
        {"{\"\u00C3\u00BC\":1}", "{ \u00C3\u00BC=1 }"}, // these units would also be the bytes of "\u00FC"
        {"{a\\u0062\\\"c:1}", "{ ab\"c=1 }"},
        {"[2147483647,-2147483648,2147483648,-2147483649,1700000000000]",
            "[ 2147483647 -2147483648 2147483648. -2147483649. 1.700000000e+12 ]"},
        {"[-,.,1.,.5,007,+3,1e+,1E-2]", "[ 0 0.000000000 1.000000000 0.5000000000 7 3 1.000000000 0.01000000000 ]"},
        {"[1] what follows is not read", "[ 1 ]"},
    };
    for (auto const& c : cases) {
        // The events must not depend on the portion, even where an escape or a multi-byte
        // character is longer than one portion.
        for (int const portion : {1, 3, 16384})
            EXPECT_EQ(eventsOf(c.text, portion), c.events) << "by " << portion;
    }
}

// The place is that of the character where reading failed, or one column past the text if it ended
// too early. The characters of a number are gathered before they are judged, so "[1-2]" fails at
// the bracket in column 5. As an example for lines, in "[\r\r\n\"\r\n\" x]" the CR, the CR LF and
// the CR LF within the string end three lines, which puts the x at 4:3.
TEST(JSONReader, SaysWhereTextIsNoJSON)
{
    struct {
        char const* text;
        char const* message;
    } const cases[] = {
        {"", "1:1]: Expected '{' or '[' "},
        {" 1", "1:2]: Expected '{' or '[' "},
        {"[1,]", "1:4]: Expected value"},
        {"[1-2]", "1:5]: Expected value"},
        {"[1e]", "1:4]: Expected value"},
        {"[1 2]", "1:4]: Expected ',' or ']'"},
        {"[truex]", "1:6]: Expected ',' or ']'"},
        {"{a:1]", "1:5]: Expected ',' or '}'"},
        {"{a 1}", "1:4]: Expected ':'"},
        {"[trie]", "1:4]: Expected 'true'"},
        {"[fals", "1:6]: Expected 'false'"},
        {"[nul]", "1:5]: Expected 'null'"},
        {"{a\"b:1}", "1:3]: Unexpected '\"' (double quote) character"},
        {"[\"abc", "1:6]: Unexpected end of file while parsing a string"},
        {"{", "1:2]: Unexpected end of file while parsing a string"},
        {R"(["\x"])", "1:4]: Unexpected escape sequence"},
        {R"(["\u00G9"])", "1:7]: Expected hexadecimal digit"},
        {R"(["\u0000"])", "1:8]: Expected 4 hexadecimal digits"},
        // CR, LF and CR LF end a line, in strings, too.
        {"[\r\n\n  x]", "3:3]: Expected value"},
        {"[\r\r\n\"\r\n\" x]", "4:3]: Expected ',' or ']'"},
        {"[\"\ra\n\" x]", "3:3]: Expected ',' or ']'"},
        {"[\"a\nbc\" x]", "2:5]: Expected ',' or ']'"},
    };
    for (auto const& c : cases)
        expectRefused(c.text, c.message);
}

TEST(JSONReader, LimitsWhatOutsideTextCanCost)
{
    std::string const deepest = std::string(2048, '[') + std::string(2048, ']');
    // 4096 brackets give 4096 events of one character with 4095 spaces between them, 8191 in all.
    // So 2048 levels are accepted, and the next line shows that level 2049 is not.
    EXPECT_EQ(eventsOf(deepest).size(), 2 * deepest.size() - 1);
    expectRefused(std::string(100'000, '['), "1:2049]: Too many objects and arrays within each other");
    // The bracket takes column 1 and the digits columns 2 to 130; the number is refused at the
    // character behind it, column 131.
    expectRefused("[" + std::string(129, '1') + "]", "1:131]: Expected value");
    // Exponents too large for an int must not wrap around: the values go to infinity, while zero
    // stays zero.
    EXPECT_EQ(eventsOf("[1e2147483647,-1e99999999999,0e2147483647]"), "[ inf -inf 0.000000000 ]");
}

TEST(JSONReader, ReadsOneRootAfterTheOther)
{
    PiecewiseInput input("[1,{a:2}\nx[3]");
    qel::JSONReader reader(input);
    expectException(9, "Error parsing JSON data at [2:1]: Expected ',' or ']'", [&] { eventsOf(reader); });
    // The x that caused the error doesn't come up again; reading goes on behind it.
    EXPECT_EQ(eventsOf(reader), "[ 3 ]");

    PiecewiseInput other("[4];{b:5}");
    reader.setInputStream(&other);
    EXPECT_EQ(eventsOf(reader), "[ 4 ]");
    EXPECT_EQ(eventsOf(reader), "{ b=5 }");
    // The text has 9 characters, yet the column is 11. This fits a reader that takes one character
    // behind each root: the ';' after "[4]", and the end, column 10, after "{b:5}".
    expectException(9, "Error parsing JSON data at [1:11]: Expected '{' or '[' ", [&] { eventsOf(reader); });
    EXPECT_EQ(input.closed, 0);

    reader.close();
    EXPECT_EQ(other.closed, 1);
    // A closed reader reports neither events nor an error, and closing it again leaves the stream
    // alone.
    EXPECT_EQ(eventsOf(reader), "");
    reader.close();
    EXPECT_EQ(other.closed, 1);
}

// The handler closes the reader while parse() is still running. parse() must then do without its
// stream and fail as if the text had ended, with the place given as 1:0.
TEST(JSONReader, MayBeClosedByItsHandler)
{
    class Closing : public Record {
    public:
        explicit Closing(qel::JSONReader& reader)
            : m_reader(reader)
        {
        }
        void beginObject(char const*, bool) override { m_reader.close(); }
        // This override hides the inherited nullValue() that takes a name; the using-declaration
        // below brings it back.
        void nullValue() override { m_reader.close(); }
        using Record::nullValue;

    private:
        qel::JSONReader& m_reader;
    };
    struct {
        char const* text;
        char const* message;
    } const cases[] = {
        {"[null,2]", "Error parsing JSON data at [1:0]: Expected ',' or ']'"},
        {"[{\"a\":1}]", "Error parsing JSON data at [1:0]: Unexpected end of file while parsing a string"},
    };
    for (auto const& c : cases) {
        PiecewiseInput input(c.text);
        qel::JSONReader reader(input);
        Closing handler(reader);
        expectException(9, c.message, [&] { reader.parse(handler); });
        EXPECT_EQ(input.closed, 1);
    }
}
