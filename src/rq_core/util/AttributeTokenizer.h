#pragma once

#include "rq_core/util/StringTokenizer.h"

namespace qel {

/// Cuts the value of a style attribute into words, numbers and punctuation: "10pt," gives "10", "pt" and ",". It isn't for colours:
/// "#A0B1C2" gives "#", "A0B1C" and "2". WAttributeTokenizer leaves the punctuation out. One thread at a time.
template<typename Text>
class BasicAttributeTokenizer : public BasicStringTokenizer<Text> {
public:
    /// The blank and the punctuation: what stands between words and numbers.
    static Text const& DELIMITERS;

    explicit BasicAttributeTokenizer(Text text);

    bool hasMoreTokens() const { return m_nextToken.length() > 0; }
    /// The next token without moving on; empty at the end.
    Text peekNextToken() const { return m_nextToken; }
    /// Empty at the end.
    Text nextToken();
    /// Always empty: these delimiters can't be changed.
    Text nextToken(Text) { return Text(); }
    /// Always 0.
    int countTokens() const { return 0; }
    /// Fills the look-ahead token.
    void loadNextToken();

private:
    Text m_nextToken;
    // The token that is being cut. What lies before the index was returned already.
    Text m_remainder;
    int m_remainderStart = 0;
};

template<>
String const& BasicAttributeTokenizer<String>::DELIMITERS;
template<>
WString const& BasicAttributeTokenizer<WString>::DELIMITERS;
extern template class BasicAttributeTokenizer<String>;
extern template class BasicAttributeTokenizer<WString>;

using AttributeTokenizer = BasicAttributeTokenizer<String>;
using WAttributeTokenizer = BasicAttributeTokenizer<WString>;

}
