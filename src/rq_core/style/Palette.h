#pragma once

#include "rq_core/style/Color.h"
#include "rq_core/style/StyleProperty.h"
#include "rq_core/util/ArrayList.h"

#include <memory>

namespace qel {

/// The colours that a document refers to by number, each with a transparency.
class Palette : public StyleProperty {
public:
    Palette() = default;
    Palette(Palette const& other)
        : Palette()
    {
        *this = other;
    }
    Palette& operator=(Palette const& other);
    ~Palette() override;

    bool equals(Palette const& other) const;
    bool equals(Object const& other) const override;
    unsigned int calculateHashCode() const override;
    void objectChanged() override;

    int count() const { return m_count; }
    /// Both throw code 15 outside the palette, as setAlpha() and hslColor() do.
    unsigned int color(int i) const { return m_colors[checked(i)]; }
    unsigned char alpha(int i) const { return m_alphas[checked(i)]; }

    /// Replaces all colours by `count` opaque ones.
    void setPalette(unsigned int const* colors, int count);
    void addColor(unsigned int color, unsigned char alpha = 0);
    void addColors(unsigned int const* colors, int count);
    void setAlpha(int i, unsigned char alpha);

    /// Turns the colour word of a document into a plain one. With a high byte of 1 it is a number in this palette, black if there is no
    /// such colour; with 2 the high byte is dropped. Others are plain already.
    unsigned int resolveColor(unsigned int color) const;
    /// Made once for each colour; good until the palette changes. Threads that share the palette must copy the colour before they write it
    /// into a style sheet, since its toString() is for one thread at a time.
    HSLColor const& hslColor(int i) const;

private:
    int checked(int i) const;
    void grow(int capacity);

    std::unique_ptr<unsigned int[]> m_colors;
    std::unique_ptr<unsigned char[]> m_alphas;
    int m_count = 0;
    int m_capacity = 0;
    /// Null until hslColor() is asked for this colour.
    mutable OwningList<HSLColor> m_hslColors;
};

}
