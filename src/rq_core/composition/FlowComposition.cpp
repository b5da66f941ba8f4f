#include "rq_core/composition/FlowComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/ShrinkStep.h"

#include <climits>
#include <cmath>
#include <vector>

namespace qel {

namespace {

/// A row or a column: glyphs that follow each other in the composition's list.
struct FlowLine {
    GlyphPos* const* first = nullptr;
    int count = 0;
    int length = 0;
    int breadth = 0;
};

/// Where the lines of a flow lie and in which order. In reverse order, glyphs or lines run from right to left or upwards.
struct FlowOrder {
    UQHorizAligntag glyphAlignment;
    UQHorizAligntag lineAlignment;
    bool isGlyphReverse;
    bool isLineReverse;
    /// Whether lines overlap when they are spread over less room than they need.
    bool mayOverlap;
    int xDir;
    int yDir;
};

/// The lines of one layout.
template<typename Along>
class FlowLineSet {
public:
    using Axis = Along;

    enum class Purpose {
        LAYOUT,
        MEASURE, ///< changes no glyph
    };

    /// With a limit of 0 a line takes what fits into its length.
    FlowLineSet(GlyphPosList const& glyphs, int glyphsPerLine, int length, Purpose purpose)
        : m_glyphs(glyphs)
        , m_glyphsPerLine(glyphsPerLine)
        , m_length(length)
        , m_purpose(purpose)
    {
        fill();
    }

    /// Breaks the lines of texts that are wider than this, and narrows such boxes.
    void limitWidth(int width);
    /// Makes the lines longer until they fit beside each other, or only one is left.
    void lengthenToFit(int breadth);
    /// Tries smaller scales until the lines fit, or get no smaller.
    void shrinkToFit(int breadth);
    /// As shrinkToFit(), but for flows with texts: these keep their lines, and the boxes shrink by steps of a tenth.
    void shrinkBoxesToFit(int breadth);
    void shrinkBoxes(int percentOfWidths, int percentOfHeights);
    /// Must be called before the glyphs are placed.
    void sizeGlyphs();
    int longest() const;
    int totalBreadth() const;
    void setPos(long long length, long long breadth, FlowOrder const& order) const;

private:
    void fill();
    GDISIZEtag sizeGlyph(Glyph& glyph);
    GDISIZEtag sizeOfText(Glyph& glyph) const;
    void appendGlyph(GlyphPos* const& pos, GDISIZEtag const& size);
    void setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const;

    GlyphPosList const& m_glyphs;
    int m_glyphsPerLine;
    int m_length;
    Purpose m_purpose;
    int m_widest = Along::IS_HORIZONTAL ? m_length : INT_MAX;
    float m_scale = 1;
    // What is left of boxes that lie beside texts.
    int m_percentOfWidths = 100;
    int m_percentOfHeights = 100;
    /// What texts, and glyphs with others inside, get in the end. At each try they would lay out all that they hold.
    std::vector<std::pair<Glyph*, GDISIZEtag>> m_sizes;
    /// After glyphs were shrunk, the last ones may be empty. They stay, and lines that are spread leave room for them.
    std::vector<FlowLine> m_lines{1};
    std::size_t m_last = 0;
};

using FlowRowSet = FlowLineSet<HorizontalAxis>;
using FlowColumnSet = FlowLineSet<VerticalAxis>;

template<typename Along>
void FlowLineSet<Along>::fill()
{
    for (FlowLine& line : m_lines)
        line = {};
    m_last = 0;
    m_sizes.clear();
    for (GlyphPos* const& pos : m_glyphs)
        appendGlyph(pos, sizeGlyph(*pos->glyph));
}

template<typename Along>
void FlowLineSet<Along>::limitWidth(int width)
{
    m_widest = width;
    fill();
}

template<typename Along>
void FlowLineSet<Along>::lengthenToFit(int breadth)
{
    while (totalBreadth() > breadth && m_last > 0 && m_length < INT_MAX) {
        float const ratio = static_cast<float>(breadth) / static_cast<float>(totalBreadth());
        m_length = truncateTo<int>(m_length / shrinkStep(std::min(ratio, NEARLY_FITS)) + 1.0);
        fill();
    }
}

template<typename Along>
void FlowLineSet<Along>::shrinkToFit(int breadth)
{
    auto const ratio = [](int room, int size) { return static_cast<float>(room) / static_cast<float>(size); };
    for (int pass = 1; pass < MAX_SHRINK_PASSES; ++pass) {
        int const formerLength = longest();
        int const formerBreadth = totalBreadth();
        if (formerLength <= m_length && formerBreadth <= breadth)
            return;
        float const ratioToFit = formerLength > m_length ? ratio(m_length, formerLength) : ratio(breadth, formerBreadth);
        if (ratioToFit > NEARLY_FITS)
            return;
        m_scale *= shrinkStep(ratioToFit);
        fill();
        if (longest() == formerLength && totalBreadth() == formerBreadth)
            return;
    }
}

template<typename Along>
void FlowLineSet<Along>::shrinkBoxesToFit(int breadth)
{
    auto const fits = [this, breadth] { return longest() <= m_length && totalBreadth() <= breadth; };
    int percent = 100;
    while (!fits() && percent > LEAST_PERCENT) {
        percent -= 10;
        shrinkBoxes(percent, percent);
    }
    // Narrower glyphs may come into fewer rows, which leaves them more height.
    for (int higher = 100; Along::IS_HORIZONTAL && percent < 100; higher -= 10) {
        shrinkBoxes(percent, higher);
        if (higher == percent || fits())
            return;
    }
}

template<typename Along>
void FlowLineSet<Along>::shrinkBoxes(int percentOfWidths, int percentOfHeights)
{
    m_percentOfWidths = percentOfWidths;
    m_percentOfHeights = percentOfHeights;
    m_scale = static_cast<float>(percentOfWidths) / 100;
    fill();
}

template<typename Along>
void FlowLineSet<Along>::sizeGlyphs()
{
    for (auto const& [glyph, size] : m_sizes) {
        bool const isText = GlyphUtils::wraps(*glyph);
        changeSize(*glyph, isText || !glyph->autoWidth(), size.width, !glyph->autoHeight(), size.height);
        // A layout of another library may only be able to tell its height for the width that it has.
        if (isText && !glyph->autoHeight())
            glyph->setHeight(std::max(size.height, sizeOfText(*glyph).height));
    }
    for (FlowLine& line : m_lines) {
        line.length = 0;
        line.breadth = 0;
        for (int i = 0; i < line.count; ++i) {
            auto const [length, breadth] = Along::point(line.first[i]->glyph->width(), line.first[i]->glyph->height());
            line.length = truncateTo<int>(1LL * line.length + length);
            line.breadth = std::max(line.breadth, breadth);
        }
    }
}

template<typename Along>
GDISIZEtag FlowLineSet<Along>::sizeGlyph(Glyph& glyph)
{
    if (GlyphUtils::wraps(glyph)) {
        m_sizes.emplace_back(&glyph, sizeOfText(glyph));
        return m_sizes.back().second;
    }
    int const tallest = Along::IS_HORIZONTAL ? INT_MAX : m_length;
    auto const scaled = [this](int size, int most) { return std::min(truncateTo<int>(static_cast<float>(size) * m_scale), most); };
    int const preferredWidth = glyph.preferredWidth(INT_MAX);
    int const height = scaled(glyph.preferredHeight(std::max(std::min(preferredWidth, m_widest), 1)), tallest);
    int const width = glyph.autoWidth() ? glyph.preferredWidth(std::max(height, 1)) : scaled(preferredWidth, m_widest);
    if (m_purpose == Purpose::MEASURE || GlyphUtils::hasChildren(glyph)) {
        m_sizes.emplace_back(&glyph, GDISIZEtag{width, height});
        return {HorizontalAxis::limited(glyph, width), VerticalAxis::limited(glyph, height)};
    }
    glyph.setSize(width, height);
    return {glyph.width(), glyph.height()};
}

/// Narrower text would only get taller. So where a flow shrinks, a text keeps its lines, and only boxes that lie in the same glyph get
/// smaller.
template<typename Along>
GDISIZEtag FlowLineSet<Along>::sizeOfText(Glyph& glyph) const
{
    int const tallest = Along::IS_HORIZONTAL ? INT_MAX : m_length;
    int width = std::min(glyph.preferredWidth(INT_MAX), m_widest);
    // A text of another library may only be able to tell its height for the width that it has.
    if (m_purpose == Purpose::LAYOUT && !GlyphUtils::hasChildren(glyph))
        glyph.setWidth(width);
    int height = heightAt(glyph, width, false);
    if (m_percentOfWidths == 100 && height <= tallest)
        return {width, height};
    int least = heightAt(glyph, width, true);
    if (m_percentOfWidths < 100 && least < height) {
        int const narrowest = std::min(glyph.preferredWidth(Glyph::UNBROKEN), width);
        width = static_cast<int>(shrunkTo(m_percentOfWidths, narrowest, width));
        least = heightAt(glyph, width, true);
        height = static_cast<int>(shrunkTo(m_percentOfHeights, least, heightAt(glyph, width, false)));
    }
    return {width, std::max(std::min(height, tallest), least)};
}

template<typename Along>
void FlowLineSet<Along>::appendGlyph(GlyphPos* const& pos, GDISIZEtag const& size)
{
    auto const [length, breadth] = Along::point(size.width, size.height);
    bool const isFull
        = length > 1LL * m_length - m_lines[m_last].length || (m_glyphsPerLine > 0 && m_lines[m_last].count >= m_glyphsPerLine);
    if (isFull && m_lines[m_last].count > 0 && ++m_last == m_lines.size())
        m_lines.emplace_back();
    FlowLine& line = m_lines[m_last];
    if (line.count++ == 0)
        line.first = &pos;
    line.length += length;
    line.breadth = std::max(line.breadth, breadth);
}

template<typename Along>
int FlowLineSet<Along>::longest() const
{
    int longest = 0;
    for (FlowLine const& line : m_lines)
        longest = std::max(longest, line.length);
    return longest;
}

template<typename Along>
int FlowLineSet<Along>::totalBreadth() const
{
    long long total = 0;
    for (FlowLine const& line : m_lines)
        total += line.breadth;
    return truncateTo<int>(total);
}

template<typename Along>
void FlowLineSet<Along>::setPos(long long length, long long breadth, FlowOrder const& order) const
{
    long long const spare = breadth - totalBreadth();
    auto const lines = static_cast<long long>(m_lines.size());
    long long offset = 0;
    long long gap = 0;
    if (order.lineAlignment == UQHORIZALIGN_RIGHT) {
        offset = spare;
    } else if (order.lineAlignment == UQHORIZALIGN_CENTER || (order.lineAlignment == UQHORIZALIGN_JUSTIFY && lines == 1)) {
        offset = spare / 2;
    } else if (order.lineAlignment == UQHORIZALIGN_JUSTIFY) {
        gap = order.mayOverlap ? spare / lines : std::max(spare / lines, 0LL);
        offset = gap / 2;
    }
    for (FlowLine const& line : m_lines) {
        if (line.count == 0)
            break;
        setPos(line, length, truncateTo<int>(order.isLineReverse ? breadth - offset - line.breadth : offset), order);
        offset += line.breadth + gap;
    }
}

template<typename Along>
void FlowLineSet<Along>::setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const
{
    long long start = 0;
    long long gap = 0; // on either side of each glyph
    if (order.glyphAlignment == UQHORIZALIGN_RIGHT) {
        start = length - line.length;
    } else if (order.glyphAlignment == UQHORIZALIGN_CENTER) {
        start = (length - line.length) / 2;
    } else if (order.glyphAlignment == UQHORIZALIGN_JUSTIFY) {
        // With setGlyphsPerRow() all rows get the gaps of a full one; columns get those of the first. So glyphs stand below or beside each
        // other.
        int const usual = Along::IS_HORIZONTAL ? m_glyphsPerLine : m_lines.front().count;
        gap = std::max((length - longest()) / (2LL * (usual > 1 ? usual : line.count)), 0LL);
    }
    if (Along::IS_HORIZONTAL && order.isGlyphReverse) {
        long long end = order.glyphAlignment == UQHORIZALIGN_JUSTIFY ? length : start + line.length;
        for (int i = 0; i < line.count; ++i) {
            GDIPOINTtag const corner = directed({truncateTo<int>(end - gap), across}, order.xDir, order.yDir);
            line.first[i]->setPos(corner.x, corner.y, UQALIGNPOINT_TOP_RIGHT);
            end -= line.first[i]->glyph->width() + 2 * gap;
        }
        return;
    }
    for (int i = 0; i < line.count; ++i) {
        GlyphPos& pos = *line.first[order.isGlyphReverse ? line.count - 1 - i : i];
        GDIPOINTtag const corner = directed(Along::point(truncateTo<int>(start + gap), across), order.xDir, order.yDir);
        pos.setPos(corner.x, corner.y, UQALIGNPOINT_TOP_LEFT);
        start += Along::sizeOf(*pos.glyph) + 2 * gap;
    }
}

}

FlowComposition::FlowComposition(
    int xDir, int yDir, UQFlowDirectiontag direction, UQHorizAligntag horizontal, UQVertAligntag vertical, bool shrinkToFit)
    : Composition(xDir, yDir)
    , m_horizontalAlignment(horizontal)
    , m_verticalAlignment(vertical)
    , m_shrinksToFit(shrinkToFit)
{
    setDirection(direction);
}

void FlowComposition::setDirection(UQFlowDirectiontag direction)
{
    m_direction = direction;
    if (direction < UQFLOWDIRECTION_RIGHT_DOWN || direction > UQFLOWDIRECTION_UP_LEFT)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid flow direction");
    // The third bit stands for columns, the second reverses the glyphs of a line, and the first reverses the lines.
    int const alongLine = direction >> 1;
    int const acrossLines = (direction < UQFLOWDIRECTION_DOWN_RIGHT ? 2 : 0) + (direction & 1);
    m_lineDirection = static_cast<UQLinearDirectiontag>(alongLine);
    m_stackingDirection = static_cast<UQLinearDirectiontag>(acrossLines);
}

void FlowComposition::setMaximum(SettableValue<int>& maximum, int size)
{
    if (size == -1)
        maximum.clear();
    else
        maximum.set(size);
}

int FlowComposition::width()
{
    if (givenSize().width.isSet())
        return givenSize().width.value();
    if (m_laidOutWidth.isSet())
        return m_laidOutWidth.value();
    return m_maximumWidth.isSet() ? m_maximumWidth.value() : preferredWidth(0);
}

int FlowComposition::height()
{
    if (givenSize().height.isSet())
        return givenSize().height.value();
    if (m_laidOutHeight.isSet())
        return m_laidOutHeight.value();
    return m_maximumHeight.isSet() ? m_maximumHeight.value() : preferredHeight(0);
}

int FlowComposition::minimumWidth()
{
    return insets().outsideWidth(children().greatest(HorizontalAxis::minimumOf));
}

int FlowComposition::minimumHeight()
{
    return insets().outsideHeight(children().greatest(VerticalAxis::minimumOf));
}

int FlowComposition::preferredWidth(int which)
{
    int width = 0;
    // Columns that shrink can do with less than this. Only for boxes it is worth more room beside texts.
    bool const isForHeight = which > 0 && !isByRows() && (autoWidth() || !GlyphUtils::wraps(*this));
    if (isForHeight || (which == 0 && autoWidth() && heightLimit().isSet())) {
        int const height = which > 0 ? VerticalAxis::limited(*this, which) : heightLimit().value();
        width = FlowColumnSet(children(), 0, insets().clientHeight(height), FlowColumnSet::Purpose::MEASURE).totalBreadth();
    } else {
        auto const widthOfChild = [which](Glyph& child) { return widthOf(child, which > 0 ? INT_MAX : which); };
        bool const isOneRow = isByRows() && which != NARROWEST && which != LEAST;
        width = isOneRow ? children().sum(widthOfChild) : children().greatest(widthOfChild);
    }
    return HorizontalAxis::limited(*this, insets().outsideWidth(width));
}

int FlowComposition::preferredHeight(int which)
{
    int width = INT_MAX;
    if (which != 0)
        width = insets().clientWidth(HorizontalAxis::limited(*this, std::abs(which)));
    else if (widthLimit().isSet())
        width = insets().clientWidth(widthLimit().value());
    int const height = isByRows() ? heightOfRows(width, which < 0) : heightOfColumns(width, which < 0);
    return VerticalAxis::limited(*this, insets().outsideHeight(height));
}

int FlowComposition::heightOfRows(int width, bool isLeast)
{
    FlowRowSet rows(children(), m_glyphsPerRow, width, FlowRowSet::Purpose::MEASURE);
    if (isLeast && m_shrinksToFit)
        rows.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
    return rows.totalBreadth();
}

int FlowComposition::heightOfColumns(int width, bool isLeast)
{
    auto const heightOfChild = [width, isLeast](Glyph& child) { return heightAt(child, width, isLeast); };
    if (!isLeast)
        return children().sum(heightOfChild);
    FlowColumnSet columns(children(), 0, children().greatest(heightOfChild), FlowColumnSet::Purpose::MEASURE);
    if (m_shrinksToFit)
        columns.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
    if (columns.totalBreadth() > width)
        columns.limitWidth(width);
    columns.lengthenToFit(width);
    return columns.longest();
}

void FlowComposition::layout()
{
    // The size that an earlier layout came to doesn't limit this one.
    Room const width{insets().clientWidth(widthLimit().value()), givenSize().width.isSet(), widthLimit().isSet()};
    Room const height{insets().clientHeight(heightLimit().value()), givenSize().height.isSet(), heightLimit().isSet()};
    GDISIZEtag const size = isByRows() ? layoutIn<FlowRowSet>(width, height) : layoutIn<FlowColumnSet>(height, width);
    m_laidOutWidth.set(insets().outsideWidth(size.width));
    m_laidOutHeight.set(insets().outsideHeight(size.height));
}

template<typename Lines>
GDISIZEtag FlowComposition::layoutIn(Room const& along, Room const& across)
{
    using Along = typename Lines::Axis;
    Lines lines(children(), Along::IS_HORIZONTAL ? m_glyphsPerRow : 0, along.isLimited ? along.size : INT_MAX, Lines::Purpose::LAYOUT);
    int const room = across.isLimited ? across.size : INT_MAX;
    bool const hasText = GlyphUtils::wraps(*this);
    bool const isTextInColumns = hasText && !Along::IS_HORIZONTAL;
    if (isTextInColumns && lines.totalBreadth() > room)
        lines.limitWidth(room);
    if (m_shrinksToFit)
        hasText ? lines.shrinkBoxesToFit(room) : lines.shrinkToFit(room);
    if (isTextInColumns)
        lines.lengthenToFit(room);
    lines.sizeGlyphs();

    int const length = lines.longest();
    int const breadth = lines.totalBreadth();
    UQHorizAligntag const vertical = toHorizontal(m_verticalAlignment);
    bool const isGlyphReverse = m_lineDirection & 1;
    bool const isLineReverse = m_stackingDirection & 1;
    FlowOrder const order = Along::IS_HORIZONTAL
        ? FlowOrder{m_horizontalAlignment, vertical, isGlyphReverse, isLineReverse, !m_shrinksToFit, xDir(), yDir()}
        : FlowOrder{vertical, m_horizontalAlignment, isGlyphReverse, isLineReverse, m_shrinksToFit, xDir(), yDir()};
    lines.setPos(along.isSet ? along.size : length, across.isSet ? across.size : breadth, order);
    return Along::IS_HORIZONTAL ? GDISIZEtag{length, breadth} : GDISIZEtag{breadth, length};
}

}
