#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A name made of segments, such as "a/b/c". Names are equal when their segments are, joined with "/".
/// One thread at a time, even for const calls.
class CompoundString : public Object {
public:
    /// `unit` has no effect: segments are always joined with "/".
    explicit CompoundString(unsigned short unit)
        : m_unit(unit)
    {
    }

    int hashCode() const override { return m_joined.hashCode(); }
    bool equals(Object const& other) const override;
    String const& toString() const override { return m_joined.toString(); }

    void addSegment(WString const& text);
    /// Empty segments fill the gap when `index` lies behind the last one. Those at the beginning don't show in the name.
    void setSegment(int index, WString const& text);
    /// The first segment with this text, or -1.
    int indexOf(unsigned short const* text) const;
    int indexOf(char const* text) const;
    int indexOf(WString const& text) const { return indexOf(text.value()); }
    bool equals(CompoundString const& other) const { return m_joined.equals(other.m_joined); }

private:
    WString m_joined;
    OwningList<WString> m_segments;
    [[maybe_unused]] unsigned short m_unit;
};

}
