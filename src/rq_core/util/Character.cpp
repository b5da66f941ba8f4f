/*
 * Compares 16-bit units by value, also across different objects, and gives one as a single-byte
 * text.
 */
#include "rq_core/util/Character.h"

#include "rq_core/util/String.h"

namespace qel {

bool Character::equals(Object const& other) const
{
    auto const* character = dynamic_cast<Character const*>(&other);
    return character && character->m_value == m_value;
}

String const& Character::toString() const
{
    return getToStringBuf().append(static_cast<char>(m_value));
}

}
