#pragma once

#include "rq_core/composition/Glyph.h"

#include <utility>

namespace qel {

/// A place for one glyph, which stays with its owner. MonoGlyph and BorderGlyph have one.
class SingleChild {
public:
    SingleChild() = default;
    explicit SingleChild(Glyph& glyph)
        : m_glyph(&glyph)
    {
    }

    explicit operator bool() const { return m_glyph; }
    Glyph* operator->() const { return m_glyph; }
    Glyph& operator*() const { return *m_glyph; }
    /// Any index up to 0 stands for the child. Otherwise, and without a child, this throws code 15 with the message.
    Glyph& at(int i, char const* message) const;

    /// Calls contentsChanged(). If that throws, the former child comes back.
    template<typename ContentsChanged>
    void set(Glyph& glyph, ContentsChanged contentsChanged)
    {
        Glyph* const former = std::exchange(m_glyph, &glyph);
        try {
            contentsChanged();
        } catch (...) {
            m_glyph = former;
            throw;
        }
    }
    /// Returns the former child. If there was none, it returns null and calls nothing.
    template<typename ContentsChanged>
    Glyph* remove(ContentsChanged contentsChanged)
    {
        Glyph* const former = std::exchange(m_glyph, nullptr);
        if (former)
            contentsChanged();
        return former;
    }
    /// With the child's top left corner at (x, y).
    void dump(PrintStream& stream, int x, int y) const;

private:
    Glyph* m_glyph = nullptr;
};

}
