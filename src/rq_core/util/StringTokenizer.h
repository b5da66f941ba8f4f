#pragma once

#include "rq_core/util/WString.h"

namespace qel {

/// Cuts a text into words. Use it as StringTokenizer or WStringTokenizer.
///
///     StringTokenizer words("say |hello world| now", " ", "|");
///     while (words.hasMoreTokens())
///         std::puts(words.nextToken().value()); // say, hello world, now
///
/// It is not for tables: several delimiters in a row count as one, so there are no empty fields. A doubled quote ends one token and begins
/// another. One thread at a time.
template<typename Text>
class BasicStringTokenizer {
public:
    /// A token ends at any character of `delimiters` or `quotes`: with "'" as a quote "don't stop" is "don" and "t stop". With
    /// `returnDelimiters` delimiters are tokens, too. A token that begins with a character of `quotes` runs to the next such character, or
    /// to the end of the text; with `keepQuotes` it includes both.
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
    /// Reads the last token again, with these delimiters, and goes on with them.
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
