#include "rq_core/util/StringRegistry.h"

#include <compare>

namespace qel {

RegisteredString const& StringRegistry::registerString(unsigned short const* text)
{
    int const length = WString::lengthOf(text);
    if (length == 0)
        return m_empty;
    int root = m_strings.size() > 0 ? 0 : -1;
    int* link = &root;
    while (*link != -1) {
        RegisteredString& string = *m_strings.get(*link);
        unsigned short const* const other = string.value();
        auto const order = std::lexicographical_compare_three_way(text, text + length, other, other + string.length());
        if (order == 0)
            return string;
        link = order < 0 ? &string.m_lower : &string.m_higher;
    }
    addOwned(m_strings, std::make_unique<RegisteredString>(text));
    *link = m_strings.size() - 1;
    return *m_strings.last();
}

}
