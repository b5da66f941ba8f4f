#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// The text that a const function such as toString() returns by reference. While no thread changes the object, several may call such a
/// function, and copy the object, at the same time:
///
///     KeptText m_text; // a field of Size
///
///     String const& Size::toString() const
///     {
///         String text;
///         text.appendInteger(m_width).append('x').appendInteger(m_height);
///         return m_text.keep(std::move(text));
///     }
class KeptText {
public:
    KeptText() = default;
    /// A copy is empty, since another thread may be filling the other one.
    KeptText(KeptText const&) { }
    KeptText& operator=(KeptText const&)
    {
        clear();
        return *this;
    }

    /// Takes `text` unless it is here already: then other threads may be reading it.
    String const& keep(String&& text) const;
    /// What was kept last, or null.
    String const* find() const;
    /// For changes of the object.
    void clear() { m_text.setLength(0); }

private:
    mutable String m_text;
};
// The objects of programs that were compiled earlier have a String in its place.
static_assert(sizeof(KeptText) == sizeof(String));

}
