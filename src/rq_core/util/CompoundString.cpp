/*
 * Keeps a name both as a list of segments and as their joined text, so that comparing needs just
 * one string. Changes must keep the two in step, also when memory runs out, so what can fail is
 * done before anything visible changes. Searches compare whole segments and give the index of the
 * first match.
 */
#include "rq_core/util/CompoundString.h"

namespace qel {

namespace {

template<typename Text>
int placeOf(ArrayList<WString*> const& segments, Text const& text)
{
    auto const* const place = std::find_if(segments.begin(), segments.end(), [&](WString const* segment) { return segment->equals(text); });
    return place == segments.end() ? -1 : static_cast<int>(place - segments.begin());
}

void join(WString& text, WString const& segment)
{
    // No slash follows an empty beginning: "" and "b" give "b", but "a", "" and "b" give "a//b".
    if (text.length() > 0)
        text.append('/');
    text.append(segment);
}

}

bool CompoundString::equals(Object const& other) const
{
    auto const* const name = dynamic_cast<CompoundString const*>(&other);
    return name && equals(*name);
}

void CompoundString::addSegment(WString const& text)
{
    auto segment = std::make_unique<WString>(text);
    // Once the segment is in the list, nothing may fail.
    m_joined.insureCapacity(m_joined.length() + 1 + segment->length());
    addOwned(m_segments, std::move(segment));
    join(m_joined, *m_segments.last());
}

void CompoundString::setSegment(int index, WString const& text)
{
    // What takes memory comes first, so that a failure changes nothing.
    OwningList<WString> missing;
    // With two segments and index 4 this makes three, for the places 2, 3 and 4.
    while (m_segments.size() + missing.size() <= index)
        addOwned(missing, std::make_unique<WString>());
    m_segments.insureCapacity(m_segments.size() + missing.size());
    WString segment(text);
    WString joined;
    for (int i = 0; i < m_segments.size() + missing.size(); ++i)
        join(joined, i == index ? segment : i < m_segments.size() ? *m_segments.get(i) : WString::EMPTY_STRING());

    for (WString* added : missing)
        m_segments.add(added);
    // m_segments has taken these objects over, so `missing` must not hold them any more when it is
    // destroyed.
    missing.clear();
    *m_segments.get(index) = std::move(segment);
    m_joined = std::move(joined);
}

int CompoundString::indexOf(unsigned short const* text) const
{
    return text ? placeOf(m_segments, AbstractString<unsigned short>(text)) : -1;
}

int CompoundString::indexOf(char const* text) const
{
    return placeOf(m_segments, text);
}

}
