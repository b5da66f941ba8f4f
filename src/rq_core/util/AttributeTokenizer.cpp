#include "rq_core/util/AttributeTokenizer.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/StaticOrder.h"

namespace qel {

namespace {

[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<String> s_delimiters(" ()%,$!:#&");
[[gnu::init_priority(RQ_INIT_TEXTS)]] LastingObject<WString> s_wideDelimiters(" ()%,$!:#&");

template<typename T>
bool isDigitOrPoint(T unit)
{
    return isDigit(unit) || unit == '.';
}

template<typename T>
bool isNumeric(T unit)
{
    return isDigitOrPoint(unit) || unit == '+' || unit == '-';
}

/// Where the number or word that begins the text ends. A numeric character ends a word only when a digit or a point follows it, or
/// nothing: "x-10" is "x" and "-10", but "margin-left" one word.
template<typename T>
int firstPiece(T const* text, int length)
{
    int i = 1;
    if (isNumeric(text[0])) {
        while (i < length && isNumeric(text[i]))
            ++i;
    } else {
        while (i < length && !(isNumeric(text[i]) && (i + 1 == length || isDigitOrPoint(text[i + 1]))))
            ++i;
    }
    return i;
}

}

template<>
constinit String const& BasicAttributeTokenizer<String>::DELIMITERS = s_delimiters.object;
template<>
constinit WString const& BasicAttributeTokenizer<WString>::DELIMITERS = s_wideDelimiters.object;

template<typename Text>
BasicAttributeTokenizer<Text>::BasicAttributeTokenizer(Text text)
    : BasicStringTokenizer<Text>(std::move(text), DELIMITERS, std::is_same_v<Text, String>)
{
    loadNextToken();
}

template<typename Text>
Text BasicAttributeTokenizer<Text>::nextToken()
{
    Text token = std::move(m_nextToken);
    loadNextToken();
    return token;
}

template<typename Text>
void BasicAttributeTokenizer<Text>::loadNextToken()
{
    using Base = BasicStringTokenizer<Text>;
    m_nextToken.setLength(0);
    while (m_remainderStart == m_remainder.length()) {
        if (!Base::hasMoreTokens())
            return;
        m_remainder = Base::nextToken();
        // Blanks only separate.
        m_remainderStart = m_remainder.length() == 1 && *m_remainder.value() == ' ' ? 1 : 0;
    }
    int const length = firstPiece(m_remainder.value() + m_remainderStart, m_remainder.length() - m_remainderStart);
    m_nextToken.setValue(m_remainder.value(), m_remainderStart, length);
    m_remainderStart += length;
}

template class BasicAttributeTokenizer<String>;
template class BasicAttributeTokenizer<WString>;

}
