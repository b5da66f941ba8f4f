/*
 * Copies the texts of an identifier into memory of its own and compares them with those of
 * another. The constructors here go through copyTexts(), which lays four of the texts out in one
 * block; equals() and matches() read the other side through its virtual getters, so it can be
 * another kind of Identifier.
 */
#include "rq_core/util/Identifier.h"

#include "rq_core/util/Wildcard.h"

#include <algorithm>

namespace qel {

namespace {

template<typename T>
bool sameText(T const* a, T const* b)
{
    return AbstractString<T>(a).equals(b);
}

template<typename T>
bool fits(T const* text, T const* pattern)
{
    // The null checks come first, so matchesWildcards() is only called with two texts.
    return text && pattern && matchesWildcards(text, pattern);
}

}

StaticIdentifier::StaticIdentifier(char const* uid, char const* name, char const* description, char const* version, char const* company)
{
    copyTexts(uid, {name, description, version, company});
}

StaticIdentifier::StaticIdentifier(char const* uid, unsigned short const* name, unsigned short const* description,
    unsigned short const* version, unsigned short const* company)
{
    copyTexts(uid, {name, description, version, company});
}

template<typename Char>
void StaticIdentifier::copyTexts(char const* uid, Char const* const (&texts)[4])
{
    // The blocks come zeroed, so every text is terminated.
    int const uidLength = String::lengthOf(uid);
    m_uid = std::make_unique<char[]>(static_cast<std::size_t>(uidLength) + 1);
    std::copy_n(uid, uidLength, m_uid.get());

    int lengths[4];
    std::size_t size = 0;
    for (int i = 0; i < 4; ++i) {
        lengths[i] = AbstractString<Char>::lengthOf(texts[i]);
        // One more unit for the terminator: lengths 3, 0, 2 and 4 need 4 + 1 + 3 + 5 = 13 units,
        // and the texts start at 0, 4, 5 and 8.
        size += static_cast<std::size_t>(lengths[i]) + 1;
    }
    m_name = std::make_unique<unsigned short[]>(size);
    unsigned short const* starts[4];
    unsigned short* place = m_name.get();
    for (int i = 0; i < 4; ++i) {
        starts[i] = place;
        // transform() returns the place behind the last unit; the + 1 steps over the terminating
        // zero.
        place = std::transform(texts[i], texts[i] + lengths[i], place, [](Char unit) { return unitOf(unit); }) + 1;
    }
    // These point into the block that m_name owns, in the order of the constructors' lists.
    m_description = starts[1];
    m_version = starts[2];
    m_company = starts[3];
}

bool StaticIdentifier::equals(Identifier const& other) const
{
    return sameText(uid(), other.uid()) && sameText(name(), other.name()) && sameText(description(), other.description())
        && sameText(version(), other.version()) && sameText(company(), other.company());
}

bool StaticIdentifier::matches(Identifier const& pattern) const
{
    return fits(uid(), pattern.uid()) && fits(name(), pattern.name()) && fits(description(), pattern.description())
        && fits(version(), pattern.version()) && fits(company(), pattern.company());
}

}
