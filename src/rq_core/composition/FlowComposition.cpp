#include "rq_core/composition/FlowComposition.h"

#include "rq_core/composition/GlyphAxis.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/ShrinkStep.h"

#include <climits>
#include <cmath>
#include <numeric>
#include <vector>

namespace qel {

namespace {

/// A row or a column: glyphs that follow each other in the composition's list.
struct FlowLine {
    GlyphPos* const* first;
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

/// The lines of a flow. They are broken by what the glyphs prefer; no glyph changes before setSizes().
template<typename Along>
class FlowLineSet {
public:
    using Axis = Along;

    /// Lines end at `most`, and no glyph gets wider or higher. `glyphsPerLine` is 0 for as many as fit.
    FlowLineSet(GlyphPosList const& glyphs, int glyphsPerLine, GDISIZEtag const& most)
        : m_glyphs(glyphs)
        , m_glyphsPerLine(glyphsPerLine)
        , m_most(most)
    {
        measure();
    }

    /// Tries smaller scales until the lines fit, or get no smaller.
    void shrinkToFit(int breadth);
    /// As shrinkToFit(), but for flows with texts: these keep their lines, and the boxes shrink by steps of a tenth.
    void shrinkBoxesToFit(int breadth);
    void shrinkBoxes(int percentOfWidths, int percentOfHeights);
    /// Makes columns as low as they can be to fit beside each other.
    void makeLowest(int width);
    /// Must be called before the glyphs are placed.
    void setSizes();
    int longest() const;
    int totalBreadth() const;
    void setPos(long long length, long long breadth, FlowOrder const& order) const;

private:
    void measure();
    GDISIZEtag measured(Glyph& glyph) const;
    GDISIZEtag measuredText(Glyph& glyph) const;
    void breakLines();
    bool hasRoom(FlowLine const& line, int length) const;
    void setMostHeight(int height);
    int mostLength() const { return Along::point(m_most.width, m_most.height).x; }
    void setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const;

    GlyphPosList const& m_glyphs;
    int m_glyphsPerLine;
    GDISIZEtag m_most;
    float m_scale = 1;
    // What is left of boxes that lie beside texts.
    int m_percentOfWidths = 100;
    int m_percentOfHeights = 100;
    std::vector<GDISIZEtag> m_sizes;
    std::vector<FlowLine> m_lines;
    /// Glyphs that have shrunk may need fewer lines than before. When the lines are spread, they leave room for as many as there were.
    std::ptrdiff_t m_mostLines = 1;
};

using FlowRowSet = FlowLineSet<HorizontalAxis>;
using FlowColumnSet = FlowLineSet<VerticalAxis>;

template<typename Along>
void FlowLineSet<Along>::shrinkToFit(int breadth)
{
    auto const ratio = [](int room, int size) { return static_cast<float>(room) / static_cast<float>(size); };
    for (int pass = 1; pass < MAX_SHRINK_PASSES; ++pass) {
        int const formerLength = longest();
        int const formerBreadth = totalBreadth();
        if (formerLength <= mostLength() && formerBreadth <= breadth)
            return;
        float const ratioToFit = formerLength > mostLength() ? ratio(mostLength(), formerLength) : ratio(breadth, formerBreadth);
        if (ratioToFit > NEARLY_FITS)
            return;
        m_scale *= shrinkStep(ratioToFit);
        measure();
        if (longest() == formerLength && totalBreadth() == formerBreadth)
            return;
    }
}

template<typename Along>
void FlowLineSet<Along>::shrinkBoxesToFit(int breadth)
{
    auto const fits = [this, breadth] { return longest() <= mostLength() && totalBreadth() <= breadth; };
    if (fits())
        return;
    std::vector<GDISIZEtag> const unshrunk = m_sizes;
    shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
    if (m_sizes == unshrunk)
        return; // there are only texts and their marks
    auto const fitWith = [this, &fits](int percentOfWidths, int percentOfHeights) {
        shrinkBoxes(percentOfWidths, percentOfHeights);
        return fits();
    };
    int percent = 90;
    while (!fitWith(percent, percent) && percent > LEAST_PERCENT)
        percent -= 10;
    // Narrower glyphs may come into fewer rows, which leaves them more height. Others have room to stay wider.
    for (int higher = 100; Along::IS_HORIZONTAL && higher > percent; higher -= 10) {
        if (fitWith(percent, higher))
            return;
    }
    for (int wider = 90; wider > percent; wider -= 10) {
        if (fitWith(wider, percent))
            return;
    }
    shrinkBoxes(percent, percent);
}

template<typename Along>
void FlowLineSet<Along>::shrinkBoxes(int percentOfWidths, int percentOfHeights)
{
    m_percentOfWidths = percentOfWidths;
    m_percentOfHeights = percentOfHeights;
    m_scale = static_cast<float>(percentOfWidths) / 100;
    measure();
}

template<typename Along>
void FlowLineSet<Along>::makeLowest(int width)
{
    // Higher columns can take more room beside each other than lower ones, so the search begins with the lowest.
    int tooLow = m_glyphs.greatest([this](Glyph& glyph) { return heightAt(glyph, m_most.width, true); });
    setMostHeight(tooLow);
    while (totalBreadth() > width && m_lines.size() > 1 && m_most.height < INT_MAX) {
        tooLow = m_most.height;
        float const ratio = static_cast<float>(width) / static_cast<float>(totalBreadth());
        setMostHeight(truncateTo<int>(m_most.height / shrinkStep(std::min(ratio, NEARLY_FITS)) + 1.0));
    }
    int enough = m_most.height;
    while (enough - tooLow > 1) {
        setMostHeight(std::midpoint(tooLow, enough));
        (totalBreadth() > width ? tooLow : enough) = m_most.height;
    }
    setMostHeight(enough);
    m_mostLines = std::ssize(m_lines); // There were more columns when they were lower.
}

template<typename Along>
void FlowLineSet<Along>::setMostHeight(int height)
{
    int const lower = std::min(m_most.height, height);
    m_most.height = height;
    // Only glyphs that are higher than a column depend on its height.
    auto const isLower = [lower](GDISIZEtag const& size) { return size.height < lower; };
    std::all_of(m_sizes.begin(), m_sizes.end(), isLower) ? breakLines() : measure();
}

template<typename Along>
void FlowLineSet<Along>::setSizes()
{
    for (int i = 0; i < m_glyphs.size(); ++i) {
        Glyph& glyph = *m_glyphs[i]->glyph;
        GDISIZEtag& size = m_sizes[static_cast<std::size_t>(i)];
        changeSize(glyph, !glyph.autoWidth() || GlyphUtils::wraps(glyph), size.width, !glyph.autoHeight(), size.height);
        size = {glyph.width(), glyph.height()};
    }
    breakLines();
}

template<typename Along>
void FlowLineSet<Along>::measure()
{
    m_sizes.clear();
    for (GlyphPos const* pos : m_glyphs)
        m_sizes.push_back(GlyphUtils::wraps(*pos->glyph) ? measuredText(*pos->glyph) : measured(*pos->glyph));
    breakLines();
}

template<typename Along>
GDISIZEtag FlowLineSet<Along>::measured(Glyph& glyph) const
{
    auto const scaled = [this](int size, int most) { return std::min(truncateTo<int>(static_cast<float>(size) * m_scale), most); };
    int const preferredWidth = glyph.preferredWidth(INT_MAX);
    int height = scaled(heightAt(glyph, std::min(preferredWidth, m_most.width), false), m_most.height);
    int width = glyph.autoWidth() ? glyph.preferredWidth(std::max(height, 1)) : scaled(preferredWidth, m_most.width);
    if (m_percentOfWidths < 100) { // frames around boxes don't shrink
        width = std::max(width, widthOf(glyph, Glyph::LEAST));
        height = std::max(height, heightAt(glyph, width, true));
    }
    return {HorizontalAxis::limited(glyph, width), VerticalAxis::limited(glyph, height)};
}

/// Narrower text would only get taller. So where a flow shrinks, a text keeps its lines, and only boxes that lie in the same glyph get
/// smaller.
template<typename Along>
GDISIZEtag FlowLineSet<Along>::measuredText(Glyph& glyph) const
{
    int width = std::min(glyph.preferredWidth(INT_MAX), m_most.width);
    int height = heightAt(glyph, width, false);
    if (m_percentOfWidths == 100 && height <= m_most.height)
        return {width, height};
    int least = heightAt(glyph, width, true);
    if (m_percentOfWidths < 100 && least < height) {
        int const narrowest = std::min(glyph.preferredWidth(Glyph::UNBROKEN), width);
        width = static_cast<int>(shrunkTo(m_percentOfWidths, narrowest, width));
        least = heightAt(glyph, width, true);
        height = static_cast<int>(shrunkTo(m_percentOfHeights, least, heightAt(glyph, width, false)));
    }
    return {width, std::max(std::min(height, m_most.height), least)};
}

template<typename Along>
void FlowLineSet<Along>::breakLines()
{
    m_lines.clear();
    for (int i = 0; i < m_glyphs.size(); ++i) {
        GDISIZEtag const& size = m_sizes[static_cast<std::size_t>(i)];
        auto const [length, breadth] = Along::point(size.width, size.height);
        if (m_lines.empty() || !hasRoom(m_lines.back(), length))
            m_lines.push_back({m_glyphs.begin() + i});
        FlowLine& line = m_lines.back();
        ++line.count;
        line.length = truncateTo<int>(1LL * line.length + length);
        line.breadth = std::max(line.breadth, breadth);
    }
    m_mostLines = std::max(m_mostLines, std::ssize(m_lines));
}

template<typename Along>
bool FlowLineSet<Along>::hasRoom(FlowLine const& line, int length) const
{
    bool const isFull = m_glyphsPerLine > 0 && line.count >= m_glyphsPerLine;
    return !isFull && length <= 1LL * mostLength() - line.length;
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
    long long offset = 0;
    long long gap = 0;
    if (order.lineAlignment == UQHORIZALIGN_RIGHT) {
        offset = spare;
    } else if (order.lineAlignment == UQHORIZALIGN_CENTER || (order.lineAlignment == UQHORIZALIGN_JUSTIFY && m_mostLines == 1)) {
        offset = spare / 2;
    } else if (order.lineAlignment == UQHORIZALIGN_JUSTIFY) {
        gap = order.mayOverlap ? spare / m_mostLines : std::max(spare / m_mostLines, 0LL);
        offset = gap / 2;
    }
    for (FlowLine const& line : m_lines) {
        setPos(line, length, truncateTo<int>(order.isLineReverse ? breadth - offset - line.breadth : offset), order);
        offset += line.breadth + gap;
    }
}

template<typename Along>
void FlowLineSet<Along>::setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const
{
    long long const spare = length - line.length;
    long long start = 0;
    long long gap = 0; // on either side of each glyph
    if (order.glyphAlignment == UQHORIZALIGN_RIGHT) {
        start = spare;
    } else if (order.glyphAlignment == UQHORIZALIGN_CENTER) {
        start = spare / 2;
    } else if (order.glyphAlignment == UQHORIZALIGN_JUSTIFY) {
        // With setGlyphsPerRow() all rows get the gaps of a full one; columns get those of the first. So glyphs stand below or beside each
        // other.
        int const usual = Along::IS_HORIZONTAL ? m_glyphsPerLine : m_lines.front().count;
        gap = std::max((length - longest()) / (2LL * (usual > 1 ? usual : line.count)), 0LL);
        if (Along::IS_HORIZONTAL && order.isGlyphReverse)
            start = spare - 2 * gap * line.count; // what is left over lies behind the last glyph
    }
    for (int i = 0; i < line.count; ++i) {
        GlyphPos& pos = *line.first[order.isGlyphReverse ? line.count - 1 - i : i];
        GDIPOINTtag const corner = directed(Along::point(truncateTo<int>(start + gap), across), order.xDir, order.yDir);
        pos.setPos(corner.x, corner.y, UQALIGNPOINT_TOP_LEFT);
        start += Along::sizeOf(*pos.glyph) + 2 * gap;
    }
}

/// Whether the glyph is a flow, or one lies in it.
bool holdsFlow(Glyph& glyph)
{
    if (dynamic_cast<FlowComposition*>(&glyph))
        return true;
    auto* const compound = dynamic_cast<CompoundGlyph*>(&glyph);
    int const count = compound ? compound->childCount() : 0;
    for (int i = 0; i < count; ++i) {
        if (holdsFlow(*compound->childAt(i)))
            return true;
    }
    return false;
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
    return widthAnswers().find(which, [this, which] { return HorizontalAxis::limited(*this, insets().outsideWidth(measureWidth(which))); });
}

int FlowComposition::measureWidth(int which)
{
    if ((which > 0 && !isByRows()) || (which == 0 && autoWidth() && heightLimit().isSet())) {
        int const height = which > 0 ? VerticalAxis::limited(*this, which) : heightLimit().value();
        return FlowColumnSet(children(), 0, {INT_MAX, insets().clientHeight(height)}).totalBreadth();
    }
    auto const widthOfChild = [which](Glyph& child) { return widthOf(child, which > 0 ? INT_MAX : which); };
    bool const isOneRow = isByRows() && which != NARROWEST && which != LEAST;
    return isOneRow ? children().sum(widthOfChild) : children().greatest(widthOfChild);
}

int FlowComposition::preferredHeight(int which)
{
    return heightAnswers().find(which, [this, which] {
        int width = INT_MAX;
        if (which != 0)
            width = insets().clientWidth(HorizontalAxis::limited(*this, std::abs(which)));
        else if (widthLimit().isSet())
            width = insets().clientWidth(widthLimit().value());
        return VerticalAxis::limited(*this, insets().outsideHeight(measureHeight(width, which < 0)));
    });
}

int FlowComposition::measureHeight(int width, bool isLeast)
{
    if (!isByRows() && !isLeast)
        return children().sum([width](Glyph& child) { return heightAt(child, width, false); });
    if (isByRows()) {
        if (!isLeast && m_unshrunkRows.session == SizeAnswers::Session::number() && m_unshrunkRows.width == width)
            return m_unshrunkRows.height;
        FlowRowSet rows(children(), m_glyphsPerRow, {width, INT_MAX});
        if (isLeast && m_shrinksToFit)
            rows.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
        return rows.totalBreadth();
    }
    FlowColumnSet columns(children(), 0, {width, INT_MAX});
    if (m_shrinksToFit)
        columns.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
    columns.makeLowest(width);
    return columns.longest();
}

void FlowComposition::layout()
{
    SizeAnswers::Session const session;
    // The size that an earlier layout came to doesn't limit this one.
    Room const width{widthLimit().isSet() ? insets().clientWidth(widthLimit().value()) : INT_MAX, givenSize().width.isSet()};
    Room const height{heightLimit().isSet() ? insets().clientHeight(heightLimit().value()) : INT_MAX, givenSize().height.isSet()};
    GDISIZEtag const size = isByRows() ? layoutIn<FlowRowSet>(width, height) : layoutIn<FlowColumnSet>(height, width);
    m_laidOutWidth.set(insets().outsideWidth(size.width));
    m_laidOutHeight.set(insets().outsideHeight(size.height));
}

template<typename Lines>
GDISIZEtag FlowComposition::layoutIn(Room const& along, Room const& across)
{
    using Along = typename Lines::Axis;
    bool const hasText = GlyphUtils::wraps(*this);
    GDISIZEtag const most
        = Along::IS_HORIZONTAL ? GDISIZEtag{along.size, INT_MAX} : GDISIZEtag{hasText ? across.size : INT_MAX, along.size};
    for (GlyphPos const* pos : children()) {
        Glyph& glyph = *pos->glyph;
        // Flows without texts, and what holds them, get their size only once, below: else flows within each other would take twice as long
        // at each level.
        if (!GlyphUtils::foresees(glyph) && (GlyphUtils::wraps(glyph) || !holdsFlow(glyph)))
            glyph.setWidth(std::min(glyph.preferredWidth(INT_MAX), most.width));
    }
    Lines lines(children(), Along::IS_HORIZONTAL ? m_glyphsPerRow : 0, most);
    if (m_shrinksToFit) {
        if (Along::IS_HORIZONTAL)
            m_unshrunkRows = {SizeAnswers::Session::number(), along.size, lines.totalBreadth()};
        hasText ? lines.shrinkBoxesToFit(across.size) : lines.shrinkToFit(across.size);
    }
    if (hasText && !Along::IS_HORIZONTAL && lines.totalBreadth() > across.size)
        lines.makeLowest(across.size);
    lines.setSizes();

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
