/*
 * Keeps a list of text segments together with their joined form, in which slashes stand between
 * them. Adding a segment extends the joined text, while replacing one builds it anew from the
 * whole list. Searches compare whole segments and give the place of the first match, or -1.
 */
#include "util/CompoundString.h"

namespace qel {

namespace {

template<typename Text>
int placeOf(ArrayList<WString*> const& segments, Text const& text)
{
    auto const* const place = std::find_if(segments.begin(), segments.end(), [&](WString const* segment) { return segment->equals(text); });
    return place == segments.end() ? -1 : static_cast<int>(place - segments.begin());
}

}

bool CompoundString::equals(Object const& other) const
{
    auto const* const name = dynamic_cast<CompoundString const*>(&other);
    return name && equals(*name);
}

void CompoundString::addSegment(WString const& text)
{
    addOwned(m_segments, std::make_unique<WString>(text));
    join(text);
}

void CompoundString::setSegment(int index, WString const& text)
{
    // An index beyond the end first fills the gap with empty segments.
    while (m_segments.size() <= index)
        addOwned(m_segments, std::make_unique<WString>());
    *m_segments.get(index) = text;
    m_joined.setLength(0);
    for (WString const* segment : m_segments)
        join(*segment);
}

int CompoundString::indexOf(unsigned short const* text) const
{
    return text ? placeOf(m_segments, AbstractString<unsigned short>(text, -1)) : -1;
}

int CompoundString::indexOf(char const* text) const
{
    return placeOf(m_segments, text);
}

void CompoundString::join(WString const& segment)
{
    // The slash depends on the text so far, not on the segment count: "" and "a" join to "a", but
    // "a" and "" to "a/".
    if (m_joined.length() > 0)
        m_joined.append('/');
    m_joined.append(segment);
}

}
