#include "rq_core/io/JSONReader.h"

#include "rq_core/io/IOException.h"
#include "rq_core/io/UQJSON.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/outgoing_text.h"

#include <climits>
#include <utility>

namespace qel {

namespace {

/// Objects and arrays within each other. Each takes room on the call stack.
constexpr int MOST_NESTED = 2048;

bool isLineBreak(int unit)
{
    return unit == '\n' || unit == '\r';
}

/// Whether the unit stands for itself within quotes. A lambda, so that the loops that take it inline the test.
constexpr auto isPlain = [](int unit) { return unit >= ' ' && unit != '"' && unit != '\\'; };

/// 0 to 15, or -1.
int hexadecimalValue(int unit)
{
    if (isDigit(unit))
        return unit - '0';
    int const letter = unit | 0x20;
    return letter >= 'a' && letter <= 'f' ? letter - 'a' + 10 : -1;
}

}

JSONReader::~JSONReader() = default;

void JSONReader::setInputStream(InputStream* input)
{
    m_decoder = input ? std::make_unique<UTF8DecoderInputStream>(*input) : nullptr;
    m_current = -1;
    m_line = 1;
    m_column = 0;
}

void JSONReader::close()
{
    auto const decoder = std::move(m_decoder);
    setInputStream(nullptr);
    if (decoder)
        decoder->close();
}

void JSONReader::parse(UQJSON& handler)
{
    if (!m_decoder)
        return;
    m_depth = 0;
    next();
    skipBlanks();
    if (m_current == '{')
        parseObject(handler, nullptr);
    else if (m_current == '[')
        parseArray(handler, nullptr);
    else
        throwFormatException("Expected '{' or '[' ");
}

inline void JSONReader::next()
{
    int const before = std::exchange(m_current, m_decoder->DecoderInputStream::read());
    if (isLineBreak(m_current)) {
        // CR LF ends one line. When the column isn't 0, readRun() has taken text between the two.
        if (m_current != '\n' || before != '\r' || m_column > 0)
            ++m_line;
        m_column = 0;
    } else {
        ++m_column;
    }
}

/// Appends the units behind the current one that belong to the text, as far as the decoder has them ready. The last one becomes the
/// current unit.
template<typename Belongs>
inline void JSONReader::readRun(WString& text, Belongs belongs)
{
    auto const run = m_decoder->readWhile(belongs);
    text.append(run.data(), static_cast<int>(run.size()));
    m_column += static_cast<unsigned int>(run.size());
}

/// Tells whether there was a line break.
inline bool JSONReader::skipBlanks()
{
    bool lineBreak = false;
    for (; isWhiteSpace(m_current); next())
        lineBreak |= isLineBreak(m_current);
    return lineBreak;
}

/// Steps behind the opening bracket and the blanks there. Tells whether there was a line break.
bool JSONReader::openBracket()
{
    if (m_depth == MOST_NESTED)
        throwFormatException("Too many objects and arrays within each other");
    ++m_depth;
    next();
    return skipBlanks();
}

/// Steps to the next member or element, if a comma announces one.
bool JSONReader::takeComma()
{
    skipBlanks();
    if (m_current != ',')
        return false;
    next();
    skipBlanks();
    return true;
}

void JSONReader::closeBracket(char bracket, char const* message)
{
    if (m_current != bracket)
        throwFormatException(message);
    --m_depth;
    next();
}

void JSONReader::parseObject(UQJSON& handler, char const* name)
{
    bool const lineBreak = openBracket();
    handler.beginObject(name, lineBreak);
    if (m_current != '}') {
        do {
            readString(m_name);
            skipBlanks();
            if (m_current != ':')
                throwFormatException("Expected ':'");
            next();
            skipBlanks();
            m_nameBytes.setLength(0);
            parseValue(handler, appendDecoded(m_nameBytes, m_name.value(), m_name.length()).value());
        } while (takeComma());
    }
    closeBracket('}', "Expected ',' or '}'");
    handler.endObject();
}

void JSONReader::parseArray(UQJSON& handler, char const* name)
{
    bool const lineBreak = openBracket();
    handler.beginArray(name, lineBreak);
    if (m_current != ']') {
        do
            parseValue(handler, nullptr);
        while (takeComma());
    }
    closeBracket(']', "Expected ',' or ']'");
    handler.endArray();
}

void JSONReader::parseValue(UQJSON& handler, char const* name)
{
    switch (m_current) {
    case '"':
        return parseString(handler, name);
    case '[':
        return parseArray(handler, name);
    case '{':
        return parseObject(handler, name);
    case 't':
    case 'f':
        return parseBoolean(handler, name);
    case 'n':
        return parseNull(handler, name);
    default:
        return parseNumber(handler, name);
    }
}

void JSONReader::parseString(UQJSON& handler, char const* name)
{
    readString(m_value);
    if (name)
        handler.stringValue(name, m_value.value(), m_value.length());
    else
        handler.stringValue(m_value.value(), m_value.length());
}

void JSONReader::parseNumber(UQJSON& handler, char const* name)
{
    m_value.setLength(0);
    bool isWhole = true;
    auto const isInNumber = [&](int unit) {
        if (unit == '.' || unit == 'e' || unit == 'E') {
            isWhole = false;
            return true;
        }
        return isDigit(unit) || unit == '-' || unit == '+';
    };
    for (; isInNumber(m_current); next()) {
        m_value.append(static_cast<unsigned short>(m_current));
        readRun(m_value, isInNumber);
    }
    int end;
    double const value = m_value.toDouble(0, &end);
    if (m_value.length() == 0 || end < m_value.length())
        throwFormatException("Expected value");

    bool const isInt = isWhole && value >= INT_MIN && value <= INT_MAX;
    if (isInt && name)
        handler.intValue(name, static_cast<int>(value));
    else if (isInt)
        handler.intValue(static_cast<int>(value));
    else if (name)
        handler.doubleValue(name, value);
    else
        handler.doubleValue(value);
}

void JSONReader::parseBoolean(UQJSON& handler, char const* name)
{
    bool const value = m_current == 't';
    if (value)
        readLiteral("rue", "Expected 'true'");
    else
        readLiteral("alse", "Expected 'false'");
    if (name)
        handler.booleanValue(name, value);
    else
        handler.booleanValue(value);
}

void JSONReader::parseNull(UQJSON& handler, char const* name)
{
    readLiteral("ull", "Expected 'null'");
    if (name)
        handler.nullValue(name);
    else
        handler.nullValue();
}

/// Reads the letters that must follow the current one.
void JSONReader::readLiteral(char const* rest, char const* message)
{
    for (; *rest; ++rest) {
        next();
        if (m_current != *rest)
            throwFormatException(message);
    }
    next();
}

/// Without a quote at its start the text is a name that ends before a blank or colon.
void JSONReader::readString(WString& text)
{
    text.setLength(0);
    if (m_current != '"') {
        for (; m_current != ':' && !isWhiteSpace(m_current); next()) {
            if (m_current == '"')
                throwFormatException("Unexpected '\"' (double quote) character");
            appendCharacter(text);
        }
        return;
    }
    readRun(text, isPlain);
    for (next(); m_current != '"'; next()) {
        appendCharacter(text);
        readRun(text, isPlain);
    }
    next();
}

/// Appends the current unit. If that is a backslash, appends the character that the escape sequence stands for.
void JSONReader::appendCharacter(WString& text)
{
    if (m_current == -1)
        throwFormatException("Unexpected end of file while parsing a string");
    text.append(static_cast<unsigned short>(m_current == '\\' ? readEscape() : m_current));
}

int JSONReader::readEscape()
{
    next();
    switch (m_current) {
    case '"':
    case '/':
    case '\\':
        return m_current;
    case 'b':
        return '\b';
    case 'f':
        return '\f';
    case 'n':
        return '\n';
    case 'r':
        return '\r';
    case 't':
        return '\t';
    case 'u':
        return readHexadecimal();
    default:
        throwFormatException("Unexpected escape sequence");
    }
}

int JSONReader::readHexadecimal()
{
    int value = 0;
    for (int i = 0; i < 4; ++i) {
        next();
        int const digit = hexadecimalValue(m_current);
        if (digit < 0)
            throwFormatException("Expected hexadecimal digit");
        value = value * 16 + digit;
    }
    // Handlers may read a text up to its terminator, so it can't hold a zero.
    if (value == 0)
        throwFormatException("Expected 4 hexadecimal digits");
    return value;
}

void JSONReader::throwFormatException(char const* message) const
{
    String text("Error parsing JSON data at [");
    text.appendInteger(m_line).append(':').appendInteger(m_column).append("]: ").append(message);
    throw IOException(ERR_READ_OR_WRITE, text);
}

}
