#include "rq_core/composition/LinearComposition.h"

#include "rq_core/composition/GlyphAxis.h"

#include <climits>

namespace qel {

namespace {

int percentOf(int size, int percent)
{
    return static_cast<int>(static_cast<long long>(size) * percent / 100);
}

template<typename Along>
void sizeGlyph(Glyph& glyph, int percent, int breadth)
{
    if constexpr (Along::IS_HORIZONTAL) {
        // Columns that flow get wider when they get lower.
        if (glyph.autoWidth())
            glyph.setHeight(breadth);
        glyph.setSize(percentOf(glyph.preferredWidth(0), percent), breadth);
    } else {
        // Text gets taller when it gets narrower, so the width comes first.
        glyph.setWidth(breadth);
        glyph.setHeight(percentOf(glyph.preferredHeight(0), percent));
    }
}

}

bool LinearComposition::isHorizontal() const
{
    return m_direction == UQLINEARDIRECTION_LEFT_TO_RIGHT || m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT;
}

template<typename Axis>
int LinearComposition::combined(int (*sizeOf)(Glyph&)) const
{
    return isHorizontal() == Axis::IS_HORIZONTAL ? children().sum(sizeOf) : children().greatest(sizeOf);
}

template<typename Axis>
int LinearComposition::combinedMaximum() const
{
    for (GlyphPos const* pos : children()) {
        if (Axis::maximumOf(*pos->glyph) == -1)
            return -1;
    }
    return combined<Axis>(Axis::maximumOf);
}

int LinearComposition::minimumWidth()
{
    return insets().outsideWidth(combined<HorizontalAxis>(HorizontalAxis::minimumOf));
}

int LinearComposition::minimumHeight()
{
    return insets().outsideHeight(combined<VerticalAxis>(VerticalAxis::minimumOf));
}

int LinearComposition::preferredWidth(int)
{
    return insets().outsideWidth(combined<HorizontalAxis>(HorizontalAxis::preferredOf));
}

int LinearComposition::preferredHeight(int)
{
    return insets().outsideHeight(combined<VerticalAxis>(VerticalAxis::preferredOf));
}

int LinearComposition::maximumWidth()
{
    int const maximum = combinedMaximum<HorizontalAxis>();
    return maximum == -1 ? -1 : insets().outsideWidth(maximum);
}

int LinearComposition::maximumHeight()
{
    int const maximum = combinedMaximum<VerticalAxis>();
    return maximum == -1 ? -1 : insets().outsideHeight(maximum);
}

void LinearComposition::layout()
{
    UQHorizAligntag const vertical = toHorizontal(m_verticalAlignment);
    if (isHorizontal())
        layoutAlong<HorizontalAxis>(m_horizontalAlignment, vertical, m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT);
    else
        layoutAlong<VerticalAxis>(vertical, m_horizontalAlignment, m_direction == UQLINEARDIRECTION_BOTTOM_TO_TOP);
}

template<typename Axis>
bool LinearComposition::isSizeSet() const
{
    return Axis::IS_HORIZONTAL ? givenSize().width.isSet() : givenSize().height.isSet();
}

template<typename Axis>
int LinearComposition::clientSize()
{
    return Axis::IS_HORIZONTAL ? clientWidth() : clientHeight();
}

/// Sizes the children and returns the length that they come to.
template<typename Along>
long long LinearComposition::shrinkToFit(long long length, int breadth) const
{
    long long total = 0;
    int broadest = 0; // of all passes
    for (int percent = 100; percent > 0; percent -= 10) {
        long long const previousTotal = total;
        total = 0;
        for (GlyphPos const* pos : children()) {
            sizeGlyph<Along>(*pos->glyph, percent, breadth);
            total += Along::sizeOf(*pos->glyph);
            broadest = std::max(broadest, Along::Across::sizeOf(*pos->glyph));
        }
        if ((total <= length && broadest <= breadth) || total == previousTotal)
            break;
    }
    return total;
}

template<typename Along>
void LinearComposition::layoutAlong(UQHorizAligntag along, UQHorizAligntag across, bool isReverse)
{
    using Across = typename Along::Across;
    int const formerBreadth = clientSize<Across>();
    long long const total = shrinkToFit<Along>(isSizeSet<Along>() ? clientSize<Along>() : LLONG_MAX, formerBreadth);
    // What isn't set follows from the boxes as they are now: text that has become narrower is taller.
    int const length = clientSize<Along>();
    int const breadth = clientSize<Across>();
    if (breadth != formerBreadth) {
        for (GlyphPos const* pos : children())
            Across::setSize(*pos->glyph, breadth);
    }

    long long const spare = length - total;
    long long offset = 0;
    long long gap = 0;
    if (along == UQHORIZALIGN_RIGHT)
        offset = spare;
    else if (along == UQHORIZALIGN_CENTER)
        offset = spare / 2;
    else if (along == UQHORIZALIGN_JUSTIFY && spare > 0 && children().size() > 1)
        gap = spare / (children().size() - 1);

    long long position = isReverse ? length - offset : offset;
    for (GlyphPos* pos : children()) {
        int const size = Along::sizeOf(*pos->glyph);
        int const spareAcross = breadth - Across::sizeOf(*pos->glyph);
        int const offsetAcross = across == UQHORIZALIGN_RIGHT ? spareAcross : across == UQHORIZALIGN_CENTER ? spareAcross / 2 : 0;
        if (isReverse)
            position -= size;
        pos->point = directed(Along::point(truncateTo<int>(position), offsetAcross), xDir(), yDir());
        position += isReverse ? -gap : size + gap;
    }
}

}
