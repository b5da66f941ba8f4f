#include "rq_core/composition/LinearComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/row_widths.h"

#include <numeric>

namespace qel {

namespace {

/// The length that a glyph takes when it is given this one. Those with others inside aren't given it yet: they would lay them all out at
/// each try.
template<typename Along>
int tryLength(Glyph& glyph, int length)
{
    if (GlyphUtils::hasChildren(glyph))
        return Along::limited(glyph, length);
    Along::setSize(glyph, length);
    return Along::sizeOf(glyph);
}

/// Shrinks glyphs that are too long by steps of a tenth, down to one. Returns the lengths that they take.
template<typename Along, typename LengthAt>
std::vector<int> shrinkToFit(GlyphPosList const& glyphs, LengthAt lengthAt, long long room, bool isTooBroad)
{
    std::vector<int> lengths(glyphs.size());
    for (int percent = 100; percent >= LEAST_PERCENT; percent -= 10) {
        for (int i = 0; i < glyphs.size(); ++i)
            lengths[i] = tryLength<Along>(*glyphs[i]->glyph, static_cast<int>(lengthAt(i, percent)));
        if (std::accumulate(lengths.begin(), lengths.end(), 0LL) <= room && !isTooBroad)
            break;
    }
    return lengths;
}

}

bool LinearComposition::isHorizontal() const
{
    return m_direction == UQLINEARDIRECTION_LEFT_TO_RIGHT || m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT;
}

template<typename Axis, typename SizeOf>
int LinearComposition::combined(SizeOf sizeOf) const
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

int LinearComposition::preferredWidth(int which)
{
    // In a column the boxes don't have their heights yet.
    if (which > 0)
        which = isHorizontal() ? std::max(insets().clientHeight(which), 1) : INT_MAX;
    if (isHorizontal() && (which == LEAST || which == UNBROKEN)) {
        std::vector<int> const widths = leastWidthsInRow(children(), which);
        return insets().outsideWidth(truncateTo<int>(std::accumulate(widths.begin(), widths.end(), 0LL)));
    }
    return insets().outsideWidth(combined<HorizontalAxis>([which](Glyph& glyph) { return widthOf(glyph, which); }));
}

int LinearComposition::preferredHeight(int which)
{
    bool const isLeast = which < 0;
    int const width = insets().clientWidth(which == 0 ? this->width() : HorizontalAxis::limited(*this, std::abs(which)));
    if (!isHorizontal())
        return insets().outsideHeight(children().sum([&](Glyph& glyph) { return heightAt(glyph, width, isLeast); }));
    auto const heightWith = [this](std::vector<int> const& widths, bool areLeast) {
        int height = 0;
        for (int i = 0; i < childCount(); ++i)
            height = std::max(height, heightAt(*childAt(i), widths[i], areLeast));
        return height;
    };
    int height = heightWith(widthsInRow(children(), width, INT_MAX), false);
    if (isLeast)
        height = std::min(height, heightWith(widthsInLowestRow(children(), width), true));
    return insets().outsideHeight(height);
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
    if (isHorizontal()) {
        sizeRow();
        place<HorizontalAxis>(clientWidth(), clientHeight(), m_horizontalAlignment, vertical);
    } else {
        sizeColumn();
        place<VerticalAxis>(clientHeight(), clientWidth(), vertical, m_horizontalAlignment);
    }
}

void LinearComposition::sizeRow()
{
    bool const hasHeight = givenSize().height.isSet();
    int const height = hasHeight ? clientHeight() : INT_MAX;
    long long const room = givenSize().width.isSet() ? clientWidth() : LLONG_MAX;
    std::vector<int> const widths = GlyphUtils::wraps(*this) ? widthsInRow(children(), room, height) : widthsOfBoxes(room, height);
    for (int i = 0; i < childCount(); ++i)
        changeSize(*childAt(i), true, widths[i], hasHeight, height);
    if (hasHeight)
        return;
    int const tallest = clientHeight();
    for (GlyphPos const* pos : children())
        pos->glyph->setHeight(tallest);
}

std::vector<int> LinearComposition::widthsOfBoxes(long long room, int height) const
{
    bool isTooTall = false;
    if (height != INT_MAX) {
        for (GlyphPos const* pos : children())
            isTooTall |= tryLength<VerticalAxis>(*pos->glyph, height) > height;
    }
    // Columns that flow are wider where they are lower.
    auto const widthAt = [&](int i, int percent) { return percentOf(children()[i]->glyph->preferredWidth(std::max(height, 1)), percent); };
    return shrinkToFit<HorizontalAxis>(children(), widthAt, room, isTooTall);
}

void LinearComposition::sizeColumn()
{
    int const width = clientWidth();
    bool isTooWide = false;
    std::vector<int> preferred;
    for (GlyphPos const* pos : children()) {
        pos->glyph->setWidth(width);
        isTooWide |= pos->glyph->width() > width;
        preferred.push_back(pos->glyph->preferredHeight(0));
    }
    long long const room = givenSize().height.isSet() ? clientHeight() : LLONG_MAX;
    bool const isTight = isTooWide || std::accumulate(preferred.begin(), preferred.end(), 0LL) > room;

    // Texts are asked only once: a layout with many of them takes long to answer.
    std::vector<int> leastOfTexts(preferred.size());
    for (int i = 0; isTight && i < childCount(); ++i) {
        if (GlyphUtils::wraps(*childAt(i)))
            leastOfTexts[i] = heightAt(*childAt(i), width, true);
    }
    auto const heightOf = [&](int i, int percent) -> long long {
        if (percent == 100)
            return preferred[i];
        if (leastOfTexts[i] == 0)
            return percentOf(childAt(i)->preferredHeight(0), percent);
        return percent == LEAST_PERCENT ? leastOfTexts[i] : std::max<long long>(percentOf(preferred[i], percent), leastOfTexts[i]);
    };
    std::vector<int> const heights = shrinkToFit<VerticalAxis>(children(), heightOf, room, isTooWide);
    for (int i = 0; i < childCount(); ++i)
        childAt(i)->setHeight(heights[i]);
}

template<typename Along>
void LinearComposition::place(long long length, int breadth, UQHorizAligntag along, UQHorizAligntag across)
{
    using Across = typename Along::Across;
    long long spare = length;
    for (GlyphPos const* pos : children())
        spare -= Along::sizeOf(*pos->glyph);
    long long offset = 0;
    long long gap = 0;
    if (along == UQHORIZALIGN_RIGHT)
        offset = spare;
    else if (along == UQHORIZALIGN_CENTER)
        offset = spare / 2;
    else if (along == UQHORIZALIGN_JUSTIFY && spare > 0 && children().size() > 1)
        gap = spare / (children().size() - 1);

    bool const isReverse = m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT || m_direction == UQLINEARDIRECTION_BOTTOM_TO_TOP;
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
