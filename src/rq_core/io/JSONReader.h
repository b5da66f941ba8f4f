#pragma once

#include "rq_core/io/CodingStreams.h"
#include "rq_core/util/WString.h"

namespace qel {

class UQJSON;

/// Reads JSON (RFC 8259) in UTF-8 and tells a handler what it meets, without building anything in memory. It also takes names without
/// quotes, line breaks in strings and numbers like "+7" or ".5". The input stays the caller's.
class JSONReader {
public:
    JSONReader() = default;
    explicit JSONReader(InputStream& input) { setInputStream(&input); }
    virtual ~JSONReader();

    /// Starts over with other input; null for none. The old input is not closed.
    void setInputStream(InputStream* input);
    /// Closes the input and forgets it.
    void close();
    /// Reads one object or array; without input it does nothing. The unit behind the closing bracket is used up, what follows is left
    /// for the next call. Text that is no JSON throws an IOException (code 9) with the place; what is open then gets no end call. So it
    /// is when the handler closes the reader.
    void parse(UQJSON& handler);

private:
    // Each begins with its first unit as the current one and ends with the one behind it.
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
    // These stay on their last unit.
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
    // Where it stands, from 1. Unsigned: a line may be longer than an int can count.
    unsigned int m_line = 1;
    unsigned int m_column = 0;
    int m_depth = 0;
    WString m_name;
    WString m_value;
    String m_nameBytes;
};

}
