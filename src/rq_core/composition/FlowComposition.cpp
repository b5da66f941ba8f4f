#include "rq_core/composition/FlowComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/ShrinkStep.h"

#include <climits>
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

/// Where the lines of a flow lie and in which order. Glyphs and lines run against the axis where they are in reverse.
struct FlowOrder {
    UQHorizAligntag glyphAlignment;
    UQHorizAligntag lineAlignment;
    bool isGlyphReverse;
    bool isLineReverse;
    /// For lines that are spread over less room than they need.
    bool mayOverlap;
    int xDir;
    int yDir;
};

/// The lines of one layout.
template<typename Along>
class FlowLineSet {
public:
    using Axis = Along;

    /// With a limit of 0 a line takes what fits into its length.
    FlowLineSet(GlyphPosList const& glyphs, int glyphsPerLine, int length)
        : m_glyphs(glyphs)
        , m_glyphsPerLine(glyphsPerLine)
        , m_length(length)
    {
        fill();
    }

    /// Breaks the lines of texts that are wider than this.
    void wrapTexts(int width);
    /// Makes the lines longer until they fit beside each other, or only one is left.
    void lengthenToFit(int breadth);
    /// Tries smaller scales until the lines fit, or get no smaller.
    void shrinkToFit(int breadth);
    /// Must be called before the glyphs are placed.
    void sizeCompounds() const;
    int longest() const;
    int totalBreadth() const;
    void setPos(long long length, long long breadth, FlowOrder const& order) const;

private:
    void fill();
    GDISIZEtag sizeGlyph(Glyph& glyph);
    void appendGlyph(GlyphPos* const& pos, GDISIZEtag const& size);
    void setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const;

    GlyphPosList const& m_glyphs;
    int m_glyphsPerLine;
    int m_length;
    int m_widestText = Along::IS_HORIZONTAL ? m_length : INT_MAX;
    float m_scale = 1;
    /// What glyphs with others inside get in the end. They would lay them all out at each try.
    std::vector<std::pair<Glyph*, GDISIZEtag>> m_compounds;
    /// Those that an earlier scale has filled stay, empty, and take their part when lines are spread.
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
    m_compounds.clear();
    for (GlyphPos* const& pos : m_glyphs)
        appendGlyph(pos, sizeGlyph(*pos->glyph));
}

template<typename Along>
void FlowLineSet<Along>::wrapTexts(int width)
{
    m_widestText = width;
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
void FlowLineSet<Along>::sizeCompounds() const
{
    for (auto const& [glyph, size] : m_compounds)
        glyph->setSize(size.width, size.height);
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
GDISIZEtag FlowLineSet<Along>::sizeGlyph(Glyph& glyph)
{
    int const widest = Along::IS_HORIZONTAL ? m_length : INT_MAX;
    int const tallest = Along::IS_HORIZONTAL ? INT_MAX : m_length;
    auto const scaled = [this](int size, int most) { return std::min(truncateTo<int>(static_cast<float>(size) * m_scale), most); };
    if (GlyphUtils::wraps(glyph)) {
        // Narrower text would only get taller.
        glyph.setWidth(std::min(glyph.preferredWidth(0), m_widestText));
        if (!glyph.autoHeight())
            glyph.setHeight(std::min(glyph.preferredHeight(0), tallest));
    } else if (glyph.autoWidth()) {
        glyph.setHeight(scaled(glyph.preferredHeight(0), tallest));
    } else {
        GDISIZEtag const size{scaled(glyph.preferredWidth(0), widest), scaled(glyph.preferredHeight(0), tallest)};
        if (GlyphUtils::hasChildren(glyph)) {
            m_compounds.emplace_back(&glyph, size);
            return {HorizontalAxis::limited(glyph, size.width), VerticalAxis::limited(glyph, size.height)};
        }
        glyph.setSize(size.width, size.height);
    }
    return {glyph.width(), glyph.height()};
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
        // Full rows and all columns are spaced alike, so that their glyphs stand below or beside each other.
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
    // The third bit tells columns from rows, the second turns the glyphs of a line round and the first the lines.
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
    int width = isByRows() ? children().sum(HorizontalAxis::preferredOf) : children().greatest(HorizontalAxis::preferredOf);
    bool const isSeveralColumns = autoWidth() && heightLimit().isSet() && m_breadth.isSet() && m_breadth.value() > width;
    if (isSeveralColumns)
        width = m_breadth.value();
    else if (which == NARROWEST)
        width = children().greatest(HorizontalAxis::narrowestOf);
    return HorizontalAxis::limited(*this, insets().outsideWidth(width));
}

int FlowComposition::preferredHeight(int)
{
    int height = 0;
    if (isByRows() && widthLimit().isSet() && m_breadth.isSet() && GlyphUtils::wraps(*this))
        height = m_breadth.value();
    else
        height = isByRows() ? children().greatest(VerticalAxis::preferredOf) : children().sum(VerticalAxis::preferredOf);
    return VerticalAxis::limited(*this, insets().outsideHeight(height));
}

void FlowComposition::layout()
{
    // What an earlier layout came to is no limit for this one.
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
    Lines lines(children(), Along::IS_HORIZONTAL ? m_glyphsPerRow : 0, along.isLimited ? along.size : INT_MAX);
    m_breadth.set(lines.totalBreadth());
    int const room = across.isLimited ? across.size : INT_MAX;
    bool const isTextInColumns = !Along::IS_HORIZONTAL && GlyphUtils::wraps(*this);
    if (isTextInColumns && lines.totalBreadth() > room)
        lines.wrapTexts(room);
    if (m_shrinksToFit)
        lines.shrinkToFit(room);
    if (isTextInColumns)
        lines.lengthenToFit(room);
    lines.sizeCompounds();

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
