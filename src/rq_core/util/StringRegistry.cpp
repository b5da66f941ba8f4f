/*
 * Finds the one object for a text, or adds it, in a binary tree that takes the hash's bits from
 * the lowest up.
 */
#include "rq_core/util/StringRegistry.h"

#include "rq_core/util/HashMap.h"

namespace qel {

RegisteredString const& StringRegistry::registerString(unsigned short const* text)
{
    using Text = AbstractString<unsigned short>;
    Text const wanted(text);
    if (wanted.length() == 0)
        return m_empty;
    std::uint64_t way = TextHashKey<Text>::wideHash(wanted);
    int root = m_strings.size() > 0 ? 0 : -1;
    int* link = &root;
    for (; *link != -1; way >>= 1) {
        RegisteredString& string = *m_strings.get(*link);
        if (wanted.equals(string))
            return string;
        link = &string.m_next[way & 1];
    }
    // Set the link only after adding: if that throws, no link leads to a missing place.
    addOwned(m_strings, std::make_unique<RegisteredString>(text));
    *link = m_strings.size() - 1;
    return *m_strings.last();
}

}
