/*
 * Scans a text from left to right, one token at a time. readNextToken() marks where the next token
 * lies and clears m_readNeeded, so asking again doesn't skip it. nextToken() copies the marked
 * piece and sets the flag again, which lets the scan go on.
 */
#include "rq_core/util/StringTokenizer.h"

#include "rq_core/util/Exception.h"

namespace qel {

namespace {

template<typename T>
bool holds(AbstractString<T> const& set, T unit)
{
    T const* const end = set.value() + set.length();
    return std::find(set.value(), end, unit) != end;
}

}

template<typename Text>
BasicStringTokenizer<Text>::BasicStringTokenizer(Text text, Text delimiters, Text quotes, bool returnDelimiters, bool keepQuotes)
    : m_text(std::move(text))
    , m_delimiters(std::move(delimiters))
    , m_returnDelimiters(returnDelimiters)
    , m_quotes(std::move(quotes))
    , m_keepQuotes(keepQuotes)
{
}

template<typename Text>
Text const& BasicStringTokenizer<Text>::nextToken()
{
    if (!readNextToken())
        throw Exception(ERR_INVALID_ARGUMENT, "No more tokens");
    m_currentToken.setValue(m_text.value(), m_tokenStart, m_tokenEnd - m_tokenStart);
    m_readNeeded = true;
    return m_currentToken;
}

template<typename Text>
Text const& BasicStringTokenizer<Text>::nextToken(Text delimiters)
{
    m_delimiters = std::move(delimiters);
    // Back to where the token began: after "a,b" from "a,b c", the delimiter "," gives "a".
    m_position = m_tokenStart;
    m_readNeeded = true;
    return nextToken();
}

template<typename Text>
int BasicStringTokenizer<Text>::countTokens()
{
    // Counting runs the real scan, so its state is put back afterwards. A token that is already
    // waiting counts too.
    bool const readNeeded = m_readNeeded;
    int const tokenStart = m_tokenStart;
    int const tokenEnd = m_tokenEnd;
    int const position = m_position;
    int count = 0;
    for (; hasMoreTokens(); ++count)
        nextToken();
    m_readNeeded = readNeeded;
    m_tokenStart = tokenStart;
    m_tokenEnd = tokenEnd;
    m_position = position;
    return count;
}

template<typename Text>
bool BasicStringTokenizer<Text>::readNextToken()
{
    if (!m_readNeeded)
        return true;
    auto const* const text = m_text.value();
    int const length = m_text.length();
    while (!m_returnDelimiters && m_position < length && holds(m_delimiters, text[m_position]))
        ++m_position;
    // m_readNeeded stays true here, so later calls find the end again.
    if (m_position >= length)
        return false;

    m_readNeeded = false;
    m_tokenStart = m_position;
    auto const first = text[m_position++];
    if (holds(m_quotes, first)) {
        auto const* const quote = std::find(text + m_position, text + length, first);
        m_tokenEnd = static_cast<int>(quote - text);
        // Without a closing quote m_tokenEnd is already the length, and the position must not pass
        // it. For "|ab|" the quote is at 3 and the scan goes on at 4: the token is 1 to 3, or 0 to
        // 4 with its quotes.
        m_position = std::min(m_tokenEnd + 1, length);
        if (m_keepQuotes)
            m_tokenEnd = m_position;
        else
            ++m_tokenStart;
        return true;
    }
    // The first character is a delimiter only where those are tokens themselves.
    if (!holds(m_delimiters, first)) {
        while (m_position < length && !holds(m_delimiters, text[m_position]) && !holds(m_quotes, text[m_position]))
            ++m_position;
    }
    m_tokenEnd = m_position;
    return true;
}

// The header declares these two as extern, so their code must be made here.
template class BasicStringTokenizer<String>;
template class BasicStringTokenizer<WString>;

}
