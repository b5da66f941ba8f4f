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

/// The lines of a flow. They are broken by what the glyphs prefer; no glyph changes before setSizes().
template<typename Along>
class FlowLineSet {
public:
    using Axis = Along;

    /// With a limit of 0 a line takes what fits into its length. No glyph gets wider than `widest`.
    FlowLineSet(GlyphPosList const& glyphs, int glyphsPerLine, int length, int widest)
        : m_glyphs(glyphs)
        , m_glyphsPerLine(glyphsPerLine)
        , m_length(length)
        , m_widest(widest)
    {
        measure();
    }

    /// Tries smaller scales until the lines fit, or get no smaller.
    void shrinkToFit(int breadth);
    /// As shrinkToFit(), but for flows with texts: these keep their lines, and the boxes shrink by steps of a tenth.
    void shrinkBoxesToFit(int breadth);
    void shrinkBoxes(int percentOfWidths, int percentOfHeights);
    /// Makes the lines as short as they can be to fit beside each other.
    void makeShortest(int breadth);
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
    void appendGlyph(GlyphPos* const* pos, GDISIZEtag const& size);
    void setLength(int length);
    void setPos(FlowLine const& line, long long length, int across, FlowOrder const& order) const;

    GlyphPosList const& m_glyphs;
    int m_glyphsPerLine;
    int m_length;
    int m_widest;
    float m_scale = 1;
    // What is left of boxes that lie beside texts.
    int m_percentOfWidths = 100;
    int m_percentOfHeights = 100;
    std::vector<GDISIZEtag> m_sizes;
    /// After glyphs were shrunk, the last ones may be empty. They stay, and lines that are spread leave room for them.
    std::vector<FlowLine> m_lines{1};
    std::size_t m_lineCount = 1;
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
        if (formerLength <= m_length && formerBreadth <= breadth)
            return;
        float const ratioToFit = formerLength > m_length ? ratio(m_length, formerLength) : ratio(breadth, formerBreadth);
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
    auto const fits = [this, breadth] { return longest() <= m_length && totalBreadth() <= breadth; };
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
void FlowLineSet<Along>::makeShortest(int breadth)
{
    // Longer lines can take more room beside each other than shorter ones, so the search begins with the shortest.
    int tooShort = m_glyphs.greatest([this](Glyph& glyph) { return heightAt(glyph, m_widest, true); });
    setLength(tooShort);
    while (totalBreadth() > breadth && m_lineCount > 1 && m_length < INT_MAX) {
        tooShort = m_length;
        float const ratio = static_cast<float>(breadth) / static_cast<float>(totalBreadth());
        setLength(truncateTo<int>(m_length / shrinkStep(std::min(ratio, NEARLY_FITS)) + 1.0));
    }
    int enough = m_length;
    while (enough - tooShort > 1) {
        setLength(std::midpoint(tooShort, enough));
        (totalBreadth() > breadth ? tooShort : enough) = m_length;
    }
    setLength(enough);
    m_lines.resize(m_lineCount); // There were more when they were shorter.
}

template<typename Along>
void FlowLineSet<Along>::setLength(int length)
{
    int const shorter = std::min(m_length, length);
    m_length = length;
    // Only glyphs that are longer than a line depend on its length.
    auto const isShorter = [shorter](GDISIZEtag const& size) { return Along::point(size.width, size.height).x < shorter; };
    std::all_of(m_sizes.begin(), m_sizes.end(), isShorter) ? breakLines() : measure();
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
    int const tallest = Along::IS_HORIZONTAL ? INT_MAX : m_length;
    auto const scaled = [this](int size, int most) { return std::min(truncateTo<int>(static_cast<float>(size) * m_scale), most); };
    int const preferredWidth = glyph.preferredWidth(INT_MAX);
    int height = scaled(heightAt(glyph, std::min(preferredWidth, m_widest), false), tallest);
    int width = glyph.autoWidth() ? glyph.preferredWidth(std::max(height, 1)) : scaled(preferredWidth, m_widest);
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
    int const tallest = Along::IS_HORIZONTAL ? INT_MAX : m_length;
    int width = std::min(glyph.preferredWidth(INT_MAX), m_widest);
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
void FlowLineSet<Along>::breakLines()
{
    for (FlowLine& line : m_lines)
        line = {};
    m_lineCount = 1;
    for (int i = 0; i < m_glyphs.size(); ++i)
        appendGlyph(m_glyphs.begin() + i, m_sizes[static_cast<std::size_t>(i)]);
}

template<typename Along>
void FlowLineSet<Along>::appendGlyph(GlyphPos* const* pos, GDISIZEtag const& size)
{
    auto const [length, breadth] = Along::point(size.width, size.height);
    FlowLine const& last = m_lines[m_lineCount - 1];
    bool const isFull = length > 1LL * m_length - last.length || (m_glyphsPerLine > 0 && last.count >= m_glyphsPerLine);
    if (isFull && last.count > 0 && ++m_lineCount > m_lines.size())
        m_lines.emplace_back();
    FlowLine& line = m_lines[m_lineCount - 1];
    if (line.count++ == 0)
        line.first = pos;
    line.length = truncateTo<int>(1LL * line.length + length);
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
        return FlowColumnSet(children(), 0, insets().clientHeight(height), INT_MAX).totalBreadth();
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
        FlowRowSet rows(children(), m_glyphsPerRow, width, width);
        if (isLeast && m_shrinksToFit)
            rows.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
        return rows.totalBreadth();
    }
    FlowColumnSet columns(children(), 0, INT_MAX, width);
    if (m_shrinksToFit)
        columns.shrinkBoxes(LEAST_PERCENT, LEAST_PERCENT);
    columns.makeShortest(width);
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
    int const widest = Along::IS_HORIZONTAL ? along.size : hasText ? across.size : INT_MAX;
    for (GlyphPos const* pos : children()) {
        Glyph& glyph = *pos->glyph;
        // Flows without texts, and what holds them, get their size only once, below: else flows within each other would take twice as long
        // at each level.
        if (!GlyphUtils::foresees(glyph) && (GlyphUtils::wraps(glyph) || !holdsFlow(glyph)))
            glyph.setWidth(std::min(glyph.preferredWidth(INT_MAX), widest));
    }
    Lines lines(children(), Along::IS_HORIZONTAL ? m_glyphsPerRow : 0, along.size, widest);
    if (m_shrinksToFit) {
        if (Along::IS_HORIZONTAL)
            m_unshrunkRows = {SizeAnswers::Session::number(), along.size, lines.totalBreadth()};
        hasText ? lines.shrinkBoxesToFit(across.size) : lines.shrinkToFit(across.size);
    }
    if (hasText && !Along::IS_HORIZONTAL && lines.totalBreadth() > across.size)
        lines.makeShortest(across.size);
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
