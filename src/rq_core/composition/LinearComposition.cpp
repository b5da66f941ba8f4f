/*
 * Measures boxes in a row or column, and sizes and places them. Questions about preferred sizes go
 * through stores of earlier answers to measureWidth() and measureHeight(), which work inside the
 * border; the insets are added afterwards. layout() first gives the boxes their sizes and then
 * calls place(), which reads back what they really took. The axis classes let the same code serve
 * both directions. If something inside wraps, the lengths come from the functions for lines of
 * text, otherwise from lengthsOfBoxes().
 */
#include "rq_core/composition/LinearComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/line_lengths.h"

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
    // The length is read back because a glyph may refuse it: a SimpleGlyph with a maximum width of
    // 10 that is given 50 answers 10.
    Along::setSize(glyph, length);
    return Along::sizeOf(glyph);
}

}

bool LinearComposition::isHorizontal() const
{
    return m_direction == UQLINEARDIRECTION_LEFT_TO_RIGHT || m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT;
}

template<typename Axis, typename SizeOf>
int LinearComposition::combined(SizeOf sizeOf) const
{
    // Sizes add up along the line, and the greatest counts across it: widths of 30 and 50 make 80
    // in a row, but 50 in a column.
    return isHorizontal() == Axis::IS_HORIZONTAL ? children().sum(sizeOf) : children().greatest(sizeOf);
}

template<typename Axis>
int LinearComposition::combinedMaximum() const
{
    // Each glyph is asked only once: asked twice, compositions within each other would take twice as long at each level.
    bool isLimited = true;
    int const maximum = combined<Axis>([&isLimited](Glyph& glyph) {
        int const size = isLimited ? Axis::maximumOf(glyph) : -1;
        isLimited = size != -1;
        return size;
    });
    // The flag decides, not the number: maxima of 40 and -1 would add up to 39, which looks like a
    // real limit.
    return isLimited ? maximum : -1;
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
    return widthAnswers().find(which, [this, which] { return insets().outsideWidth(measureWidth(which)); });
}

int LinearComposition::measureWidth(int which) const
{
    // A given height of 0 becomes 1, since 0 would again ask for the present state. INT_MAX stands
    // for a height that isn't set.
    if (which == 0) // as it is now
        which = givenSize().height.isSet() ? std::max(givenSize().height.value(), 1) : INT_MAX;
    // In a column the boxes don't have their heights yet.
    if (which > 0)
        which = isHorizontal() ? std::max(insets().clientHeight(which), 1) : INT_MAX;
    if (isHorizontal() && (which == LEAST || which == UNBROKEN)) {
        // The sum is made as long long, so that many wide boxes can't overflow an int on the way.
        std::vector<int> const least = leastWidthsInRow(children(), which);
        return truncateTo<int>(std::accumulate(least.begin(), least.end(), 0LL));
    }
    return combined<HorizontalAxis>([which](Glyph& glyph) { return widthOf(glyph, which); });
}

int LinearComposition::preferredHeight(int which)
{
    return heightAnswers().find(which, [this, which] {
        // The sign only selects the least height: 200 and -200 both ask about a width of 200. That
        // width is first brought within the composition's own limits.
        int const width = which == 0 ? this->width() : HorizontalAxis::limited(*this, std::abs(which));
        return insets().outsideHeight(measureHeight(insets().clientWidth(width), which < 0));
    });
}

int LinearComposition::measureHeight(int width, bool isLeast) const
{
    if (!isHorizontal())
        return children().sum([&](Glyph& glyph) { return heightAt(glyph, width, isLeast); });
    int const height = heightOfRow(widthsInRow(children(), width, INT_MAX), false);
    // The ordinary arrangement may turn out lower than the one made for lowness, so the smaller
    // height counts.
    return isLeast ? std::min(height, heightOfRow(widthsInLowestRow(children(), width), true)) : height;
}

int LinearComposition::heightOfRow(std::vector<int> const& widths, bool isLeast) const
{
    // `widths` needs one entry for each child, in the same order. A row without children has
    // height 0.
    int height = 0;
    for (int i = 0; i < children().size(); ++i)
        height = std::max(height, heightAt(*children()[i]->glyph, widths[i], isLeast));
    return height;
}

int LinearComposition::maximumWidth()
{
    int const maximum = combinedMaximum<HorizontalAxis>();
    // -1 must be caught before the insets are added: with insets of 10 it would become a maximum
    // of 9.
    return maximum == -1 ? -1 : insets().outsideWidth(maximum);
}

int LinearComposition::maximumHeight()
{
    int const maximum = combinedMaximum<VerticalAxis>();
    return maximum == -1 ? -1 : insets().outsideHeight(maximum);
}

void LinearComposition::layout()
{
    SizeAnswers::Session const session;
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
    int height = hasHeight ? clientHeight() : INT_MAX;
    long long const room = givenSize().width.isSet() ? clientWidth() : LLONG_MAX;
    std::vector<int> const widths
        = GlyphUtils::wraps(*this) ? widthsInRow(children(), room, height) : lengthsOfBoxes<HorizontalAxis>(room, height);
    // Without a given height the row is as high as its highest box at the final widths. Boxes that
    // can't foresee their height must get their width before heightOfRow() asks them.
    if (!hasHeight) {
        for (int i = 0; i < childCount(); ++i) {
            if (!GlyphUtils::foresees(*childAt(i)))
                childAt(i)->setWidth(widths[i]);
        }
        height = heightOfRow(widths, false);
    }
    for (int i = 0; i < childCount(); ++i)
        childAt(i)->setSize(widths[i], height);
}

void LinearComposition::sizeColumn()
{
    int const width = clientWidth();
    // Widths come first, since the heights chosen below may depend on them.
    for (GlyphPos const* pos : children()) {
        if (!GlyphUtils::foresees(*pos->glyph))
            pos->glyph->setWidth(width);
    }
    long long const room = givenSize().height.isSet() ? clientHeight() : LLONG_MAX;
    std::vector<int> const heights
        = GlyphUtils::wraps(*this) ? heightsInColumn(children(), width, room) : lengthsOfBoxes<VerticalAxis>(room, width);
    for (int i = 0; i < childCount(); ++i)
        childAt(i)->setSize(width, heights[i]);
}

/// Boxes that are too long shrink by steps of a tenth, down to one.
template<typename Along>
std::vector<int> LinearComposition::lengthsOfBoxes(long long room, int breadth) const
{
    bool isTooBroad = false;
    // The |= has no short circuit, so each box is tried at this breadth even after one was too
    // broad; with || the later ones would keep their old breadth.
    for (GlyphPos const* pos : children())
        isTooBroad |= breadth != INT_MAX && tryLength<typename Along::Across>(*pos->glyph, breadth) > breadth;
    std::vector<int> lengths(children().size());
    // Boxes that prefer 200 and 100 in a room of 250 need 300, then 270, then 240 at 80 percent,
    // where the loop ends. If one is too broad, it runs down to the last step. Lengths that don't
    // fit even there are returned all the same.
    for (int percent = 100; percent >= LEAST_PERCENT; percent -= 10) {
        for (int i = 0; i < children().size(); ++i) {
            Glyph& glyph = *children()[i]->glyph;
            // Each step starts from the preferred size, so the cuts don't multiply.
            lengths[i] = tryLength<Along>(glyph, static_cast<int>(percentOf(Along::preferredAt(glyph, breadth), percent)));
        }
        if (std::accumulate(lengths.begin(), lengths.end(), 0LL) <= room && !isTooBroad)
            break;
    }
    return lengths;
}

template<typename Along>
void LinearComposition::place(long long length, int breadth, UQHorizAligntag along, UQHorizAligntag across)
{
    using Across = typename Along::Across;
    // Becomes negative when the boxes are longer than the line; RIGHT and CENTER then let them
    // begin before its start.
    long long spare = length;
    for (GlyphPos const* pos : children())
        spare -= Along::sizeOf(*pos->glyph);
    long long offset = 0;
    long long gap = 0;
    // With a length of 100 and boxes of 20 and 30, 50 are spare: RIGHT starts at 50, CENTER at 25,
    // and JUSTIFY puts a gap of 50 between them. A single box has no gap to widen, and the check
    // also prevents a division by zero.
    if (along == UQHORIZALIGN_RIGHT)
        offset = spare;
    else if (along == UQHORIZALIGN_CENTER)
        offset = spare / 2;
    else if (along == UQHORIZALIGN_JUSTIFY && spare > 0 && children().size() > 1)
        gap = spare / (children().size() - 1);

    bool const isReverse = m_direction == UQLINEARDIRECTION_RIGHT_TO_LEFT || m_direction == UQLINEARDIRECTION_BOTTOM_TO_TOP;
    // In reverse the position is the far edge of the next box, so its size is subtracted before it
    // is placed: in a length of 100 a first box of 20 lies at 80.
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
