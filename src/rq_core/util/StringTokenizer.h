#pragma once

#include "rq_core/util/WString.h"

namespace qel {

/// Reads a text token by token. A token ends at a delimiter, or holds everything between two equal quote characters.
/// For words, not for tables: several delimiters in a row are one, so no token is empty, and a doubled quote ends one and begins another.
/// `Text` is String or WString. One thread at a time.
template<typename Text>
class BasicStringTokenizer {
public:
    /// Every character of `delimiters` is one; with `returnDelimiters` each is a token of its own. A token that begins with a character
    /// of `quotes` runs to the next one of the same, or to the end of the text.
    explicit BasicStringTokenizer(
        Text text, Text delimiters = " \t\n\r\f", Text quotes = Text(), bool returnDelimiters = false, bool keepQuotes = false);
    BasicStringTokenizer(Text text, Text delimiters, std::integral auto returnDelimiters)
        : BasicStringTokenizer(std::move(text), std::move(delimiters), Text(), returnDelimiters)
    {
    }
    virtual ~BasicStringTokenizer() = default;

    bool hasMoreTokens() { return readNextToken(); }
    /// Good until the next nextToken() or countTokens(). Throws when there is none.
    Text const& nextToken();
    /// Goes on with other delimiters, from the start of the token that was found last: what nextToken() returned is read again.
    Text const& nextToken(Text delimiters);
    /// The tokens still to come.
    int countTokens();
    /// Finds the next token unless one is waiting already; false at the end of the text.
    bool readNextToken();

private:
    Text m_text;
    Text m_delimiters;
    bool m_returnDelimiters;
    Text m_quotes;
    bool m_keepQuotes;
    bool m_readNeeded = true;
    int m_tokenStart = 0;
    int m_tokenEnd = 0;
    int m_position = 0;
    Text m_currentToken;
};

extern template class BasicStringTokenizer<String>;
extern template class BasicStringTokenizer<WString>;

using StringTokenizer = BasicStringTokenizer<String>;
using WStringTokenizer = BasicStringTokenizer<WString>;

}
