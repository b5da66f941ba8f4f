#pragma once

#include "rq_core/io/CodingStreams.h"
#include "rq_core/util/WString.h"

namespace qel {

class UQJSON;

/// Reads JSON (RFC 8259) in UTF-8 and tells a handler of each value. Nothing is built in memory.
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileInputStream input("data.json");
///     JSONReader(input).parse(handler); // an object of your own class, which implements UQJSON
///
/// Names without quotes, line breaks in strings and numbers like "+7" or ".5" are accepted, too. A byte order mark at the start, \u0000 and
/// numbers of more than 128 characters are refused. The last digits of a double can be off. The input stays the caller's.
class JSONReader {
public:
    JSONReader() = default;
    explicit JSONReader(InputStream& input) { setInputStream(&input); }
    virtual ~JSONReader();

    /// Starts over with other input; null for none. The old input is not closed.
    void setInputStream(InputStream* input);
    /// Closes the input and forgets it.
    void close();
    /// Reads one object or array; without input it does nothing. The next call reads what follows, but for one character that is skipped,
    /// such as the line end between two objects. At the end of the input it throws: so read a file with an object in each line through
    /// BufferedInputStream::readLine().
    ///
    /// Text that is no JSON throws an IOException (code 9) with the place, such as "[2:5]": the line and the column, both counted from 1.
    /// The handler then gets no endObject() and endArray() for what was open. The same happens when the handler calls close().
    void parse(UQJSON& handler);

private:
    // When one of these is called the current unit is the first of the value; when it returns, the one behind the value.
    void parseValue(UQJSON& handler, char const* name);
    void parseObject(UQJSON& handler, char const* name);
    void parseArray(UQJSON& handler, char const* name);
    void parseString(UQJSON& handler, char const* name);
    void parseNumber(UQJSON& handler, char const* name);
    void parseBoolean(UQJSON& handler, char const* name);
    void parseNull(UQJSON& handler, char const* name);
    void readLiteral(char const* rest, char const* message);
    void readString(WString& text);
    bool openBracket();
    void closeBracket(char bracket, char const* message);
    bool takeComma();
    bool skipBlanks();
    // After these the current unit is the last one that they have read.
    void appendCharacter(WString& text);
    int readEscape();
    int readHexadecimal();
    template<typename Belongs>
    void readRun(WString& text, Belongs belongs);

    void next();
    [[noreturn]] void throwFormatException(char const* message) const;

    std::unique_ptr<UTF8DecoderInputStream> m_decoder;
    // The unit read last; -1 at the end.
    int m_current = -1;
    // The place of the current unit, from 1. Unsigned, as a line may be longer than an int can count.
    unsigned int m_line = 1;
    unsigned int m_column = 0;
    int m_depth = 0;
    WString m_name;
    WString m_value;
    /// The name in UTF-8.
    String m_nameBytes;
};

}
