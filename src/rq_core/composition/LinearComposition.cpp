#include "rq_core/composition/LinearComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphUtils.h"

#include <climits>
#include <vector>

namespace qel {

namespace {

using Glyphs = std::vector<Glyph*>;

long long sumOf(Glyphs const& glyphs, int (*sizeOf)(Glyph&))
{
    long long sum = 0;
    for (Glyph* const glyph : glyphs)
        sum += sizeOf(*glyph);
    return sum;
}

/// Of what they prefer, boxes shrink to this at most.
constexpr int LEAST_PERCENT = 10;

long long percentOf(long long size, int percent)
{
    return size * percent / 100;
}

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

/// Boxes that are too long shrink by steps of a tenth of what they prefer, down to one. Returns the length that they come to.
template<typename Along>
long long shrinkToFit(Glyphs const& boxes, long long length, bool isTooBroad)
{
    std::vector<int> sizes(boxes.size());
    long long total = 0;
    for (int percent = 100; percent >= LEAST_PERCENT; percent -= 10) {
        long long const previousTotal = std::exchange(total, 0);
        for (std::size_t i = 0; i < boxes.size(); ++i) {
            sizes[i] = static_cast<int>(percentOf(Along::preferredOf(*boxes[i]), percent));
            total += tryLength<Along>(*boxes[i], sizes[i]);
        }
        if ((total <= length && !isTooBroad) || total == previousTotal)
            break;
    }
    for (std::size_t i = 0; i < boxes.size(); ++i)
        Along::setSize(*boxes[i], sizes[i]);
    return total;
}

/// How wide a glyph may be where not even the narrowest widths of all fit together. Those that need less keep it.
int limitToFit(Glyphs const& glyphs, long long room)
{
    std::vector<int> widths;
    for (Glyph* const glyph : glyphs)
        widths.push_back(glyph->preferredWidth(Glyph::NARROWEST));
    std::sort(widths.begin(), widths.end());
    auto wider = std::ssize(widths);
    for (int const width : widths) {
        if (width * wider > room)
            return static_cast<int>(room / wider);
        room -= width;
        --wider;
    }
    return INT_MAX;
}

/// Where there is less room than the texts prefer, each gives up a part of what it can do without. Words are broken only when even that is
/// too little.
void shareRoom(Glyphs const& texts, long long room)
{
    long long const preferred = sumOf(texts, HorizontalAxis::preferredOf);
    long long const narrowest = preferred > room ? sumOf(texts, HorizontalAxis::narrowestOf) : 0;
    int const limit = narrowest > room ? limitToFit(texts, room) : INT_MAX;
    for (Glyph* const text : texts) {
        long long width = text->preferredWidth(0);
        if (preferred > room) {
            long long const least = text->preferredWidth(Glyph::NARROWEST);
            width = narrowest > room ? std::min<long long>(least, limit)
                                     : least + (width - least) * (room - narrowest) / (preferred - narrowest);
        }
        text->setWidth(static_cast<int>(width));
    }
}

/// Boxes make room for the words of the texts beside them, but not where even the smallest ones would be in the way.
long long roomForBoxes(Glyphs const& boxes, Glyphs const& texts, long long width)
{
    long long const preferred = sumOf(boxes, HorizontalAxis::preferredOf);
    long long const besideTexts = width - sumOf(texts, HorizontalAxis::preferredOf);
    if (preferred <= besideTexts)
        return besideTexts;
    long long const besideWords = width - sumOf(texts, HorizontalAxis::narrowestOf);
    if (percentOf(preferred, LEAST_PERCENT) <= besideWords)
        return besideWords;
    Glyphs all = boxes;
    all.insert(all.end(), texts.begin(), texts.end());
    int const limit = limitToFit(all, width);
    long long room = 0;
    for (Glyph* const box : boxes)
        room += std::min(box->preferredWidth(0), limit);
    return room;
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

int LinearComposition::preferredWidth(int which)
{
    return insets().outsideWidth(combined<HorizontalAxis>(which == NARROWEST ? HorizontalAxis::narrowestOf : HorizontalAxis::preferredOf));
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
    Glyphs boxes;
    Glyphs texts;
    for (GlyphPos const* pos : children()) {
        // In a column, text that flows into columns itself makes do with what height there is.
        bool const isText = GlyphUtils::wraps(*pos->glyph) && (isHorizontal() || !pos->glyph->autoWidth());
        (isText ? texts : boxes).push_back(pos->glyph);
    }

    UQHorizAligntag const vertical = toHorizontal(m_verticalAlignment);
    if (isHorizontal()) {
        sizeRow(boxes, texts);
        place<HorizontalAxis>(clientWidth(), clientHeight(), m_horizontalAlignment, vertical);
    } else {
        sizeColumn(boxes, texts);
        place<VerticalAxis>(clientHeight(), clientWidth(), vertical, m_horizontalAlignment);
    }
}

void LinearComposition::sizeRow(Glyphs const& boxes, Glyphs const& texts)
{
    // Turned text and columns that flow get wider when they get lower, so the heights come first.
    int const heightLimit = givenSize().height.isSet() ? clientHeight() : INT_MAX;
    bool isTooTall = false;
    for (GlyphPos const* pos : children()) {
        pos->glyph->setHeight(heightLimit == INT_MAX ? pos->glyph->preferredHeight(0) : heightLimit);
        isTooTall |= pos->glyph->height() > heightLimit;
    }

    long long const width = givenSize().width.isSet() ? clientWidth() : LLONG_MAX;
    long long const boxWidth = shrinkToFit<HorizontalAxis>(boxes, roomForBoxes(boxes, texts, width), isTooTall);
    shareRoom(texts, std::max(width - boxWidth, 0LL));

    int const height = clientHeight();
    for (GlyphPos const* pos : children())
        pos->glyph->setHeight(height);
}

void LinearComposition::sizeColumn(Glyphs const& boxes, Glyphs const& texts)
{
    int const width = clientWidth();
    bool isTooWide = false;
    for (GlyphPos const* pos : children()) {
        pos->glyph->setWidth(width);
        isTooWide |= pos->glyph->width() > width;
    }
    for (Glyph* const text : texts)
        text->setHeight(text->preferredHeight(0));
    long long const height = givenSize().height.isSet() ? clientHeight() : LLONG_MAX;
    shrinkToFit<VerticalAxis>(boxes, height - sumOf(texts, VerticalAxis::sizeOf), isTooWide);
    for (Glyph* const box : boxes) {
        bool const isTextTooLow = GlyphUtils::wraps(*box) && box->preferredWidth(Glyph::NARROWEST) > width;
        if (isTextTooLow)
            box->setHeight(box->preferredHeight(0));
    }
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
