/*
 * Describes how an area is painted: not at all, in one colour, or with a hatch, a pattern, a
 * gradient or a tile. Two colours and their transparencies are plain members, while whatever else
 * a kind needs is in m_data, whose type has to match m_style. The setters that choose a kind
 * finish their new data first and hand it to become(), which swaps it in and reports the change.
 * Getters for one kind go through data(), which throws for a brush of another kind. Comparison and
 * hash code look at the colours only for kinds that use them, so leftovers from an earlier kind
 * don't matter there.
 */
#include "rq_core/style/Brush.h"

#include "rq_core/geometry/TransformStack.h"
#include "rq_core/io/CSSStrings.h"
#include "rq_core/style/Palette.h"
#include "rq_core/style/color_words.h"
#include "rq_core/util/EnumText.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

namespace qel {

namespace {

constexpr unsigned int WHITE = 0xFFFFFF;
// Alpha values in this class count transparency: 0 is opaque and 255 can't be seen.
constexpr unsigned char TRANSPARENT = 255;

template<typename Record>
unsigned int hashOf(Record const& record)
{
    return Object::hashdata(reinterpret_cast<unsigned char const*>(&record), sizeof record);
}

/// The width or height of the box around a tile. When the tile is turned, both of its sides count.
unsigned int tileExtent(double corner, double nextCorner, double previousCorner)
{
    // The three corners are the ends of two sides that meet in `corner`. A tile of 30 by 40 after
    // a quarter turn has a width of 0 + 40 and a height of 30 + 0. A square of 100 turned by 45
    // degrees gets 70.7 + 70.7, rounded to 141.
    return truncateTo<unsigned int>(std::round(std::fabs(nextCorner - corner) + std::fabs(previousCorner - corner)));
}

void appendColor(String& text, unsigned int color, unsigned char alpha)
{
    text.append(RGBColor(color, alpha).toString());
}

/// The value for a brush that paints nothing. Properties for a colour, whose names all end in "color", don't know "none".
UQCSSValuetag nothingFor(UQCSSPropertytag property)
{
    char const* const name = CSSStrings::propertyToString(property, 0);
    return name && std::string_view(name).ends_with("color") ? UQCSSVALUE_TRANSPARENT : UQCSSVALUE_NONE;
}

}

/// Missing bytes of the record are zero, and rows that aren't there don't count.
Brush::Pattern::Pattern(SOPATTERNtag const& source, unsigned int size)
    : bytes(std::max<std::size_t>(size, sizeof source))
{
    // `source` is the head of a longer block with the rows right behind it, so `size` bytes must
    // be readable from there. The buffer is at least as long as the head, and its bytes start as
    // zero.
    std::memcpy(bytes.data(), &source, size);
    auto& copy = reinterpret_cast<SOPATTERNtag&>(*bytes.data());
    // Whole rows that fit behind the head. With 100 bytes there and 16 per row these are 6, so a
    // height of 8 becomes 6. A row length of 0 gives no rows instead of a division by zero.
    std::size_t const rows = copy.bytesPerRow ? (bytes.size() - sizeof source) / copy.bytesPerRow : 0;
    // forEachRow() relies on this height to stay inside the buffer.
    copy.height = static_cast<unsigned int>(std::min<std::size_t>(copy.height, rows));
}

// Calls `visit` with the start of each row and the number of bytes that hold pixels. Comparison
// and hash code both use it, so they agree on which bytes count.
template<typename Visit>
void Brush::Pattern::forEachRow(Visit visit) const
{
    SOPATTERNtag const& head = record();
    // The product may need 96 bits, so it is a double. For sizes that a real row has, that is exact.
    double const bits = 1.0 * head.planes * head.bitsPerPixel * head.width;
    // Bits are rounded up to whole bytes, and the filler at the end of a row is left out. For 10
    // pixels of one bit in rows of 4 bytes the length is 2. A row that claims more bits than it
    // has bytes for is cut to bytesPerRow.
    std::size_t const length = bits < 8.0 * head.bytesPerRow ? (static_cast<std::size_t>(bits) + 7) / 8 : head.bytesPerRow;
    unsigned char const* row = bytes.data() + sizeof head;
    for (unsigned int i = 0; i < head.height; ++i, row += head.bytesPerRow)
        visit(row, length);
}

bool Brush::Pattern::operator==(Pattern const& other) const
{
    // Once sizes and heads are the same, each row has the same offset in both buffers, which the
    // loop below needs.
    if (bytes.size() != other.bytes.size() || std::memcmp(bytes.data(), other.bytes.data(), sizeof(SOPATTERNtag)) != 0)
        return false;
    bool same = true;
    forEachRow([&](unsigned char const* row, std::size_t length) {
        same = same && std::memcmp(row, other.bytes.data() + (row - bytes.data()), length) == 0;
    });
    return same;
}

// True for one form only: 8 by 8 pixels of one bit, two bytes per row, all of them zero. Unlike
// operator==, it also wants the filler bytes to be zero.
bool Brush::Pattern::isBlank() const
{
    SOPATTERNtag const& head = record();
    return bytes.size() == 40 && head.width == 8 && head.height == 8 && head.bytesPerRow == 2 && head.planes == 1 && head.bitsPerPixel == 1
        && std::all_of(bytes.begin() + sizeof head, bytes.end(), [](unsigned char byte) { return byte == 0; });
}

unsigned int Brush::Pattern::hash() const
{
    SOPATTERNtag const& head = record();
    unsigned int hash = combinedHash(bytes.size(), head.planes, head.bitsPerPixel, head.type, head.width, head.height, head.bytesPerRow);
    forEachRow(
        [&](unsigned char const* row, std::size_t length) { hash = combinedHash(hash, hashdata(row, static_cast<unsigned int>(length))); });
    return hash;
}

// Lists of different length are unequal. The order of the stops counts, and setGradientBrush() has
// sorted them by position.
bool Brush::Gradient::operator==(Gradient const& other) const
{
    auto const same = [](GRADIENT_STOPtag const& a, GRADIENT_STOPtag const& b) {
        return a.position == b.position && a.color == b.color && a.transparency == b.transparency;
    };
    return record == other.record && std::equal(stops.begin(), stops.end(), other.stops.begin(), other.stops.end(), same);
}

unsigned int Brush::Gradient::hash() const
{
    unsigned int hash = combinedHash(record.kind, record.focusOrCenterX, record.centerY, record.angle, record.unknown16);
    for (GRADIENT_STOPtag const& stop : stops)
        hash = combinedHash(hash, stop.position, stop.color, stop.transparency);
    return hash;
}

// A tile is the sole owner of its effect, so a copy gets an effect of its own, or none if there
// was none.
Brush::Tile::Tile(Tile const& other)
    : records(other.records)
    , effect(other.effect ? std::make_unique<RenderEffect const>(*other.effect) : nullptr)
{
}

bool Brush::Tile::operator==(Tile const& other) const
{
    // Two effects are compared by content. If one is missing, the pointers are compared, which is
    // true only when both are null. The unique id is not compared.
    return records->generator == other.records->generator && records->object == other.records->object
        && records->tile == other.records->tile && (effect && other.effect ? effect->equals(*other.effect) : effect == other.effect);
}

unsigned int Brush::Tile::hash() const
{
    // The generator is compared in operator== but left out here. Tiles that differ only in it
    // share a hash code, which costs a comparison but is no error.
    return combinedHash(hashOf(records->object), hashOf(records->tile), effect ? effect->hashCode() : 0);
}

Brush::Brush(Brush const* other)
{
    if (other)
        *this = *other;
}

Brush& Brush::operator=(Brush const& other)
{
    if (&other == this)
        return *this;
    // The copy is made before a member changes. If it throws, this brush is still as it was.
    Data data = other.m_data;
    m_foreground = other.m_foreground;
    m_background = other.m_background;
    m_foregroundAlpha = other.m_foregroundAlpha;
    m_backgroundAlpha = other.m_backgroundAlpha;
    m_polyFillMode = other.m_polyFillMode;
    m_vectorDrawMode = other.m_vectorDrawMode;
    become(other.m_style, std::move(data));
    return *this;
}

bool Brush::equals(Object const& other) const
{
    auto const* const brush = dynamic_cast<Brush const*>(&other);
    return brush && (brush == this || equals(*brush));
}

bool Brush::equals(Brush const& other) const
{
    // These four count for every kind, even for a brush that paints nothing.
    if (m_style != other.m_style || m_foregroundAlpha != other.m_foregroundAlpha || m_polyFillMode != other.m_polyFillMode
        || m_vectorDrawMode != other.m_vectorDrawMode)
        return false;
    bool const hasTwoColors = m_style == UQBRUSHSTYLE_HATCHED || m_style == UQBRUSHSTYLE_PATTERN;
    if ((hasTwoColors || m_style == UQBRUSHSTYLE_SOLID) && m_foreground != other.m_foreground)
        return false;
    if (hasTwoColors && m_background != other.m_background)
        return false;
    // For a gradient this is the transparency of the last stop, put there by setGradientBrush(). A
    // value that was set equals the same value that wasn't.
    if ((hasTwoColors || m_style == UQBRUSHSTYLE_GRADIENT) && m_backgroundAlpha.value() != other.m_backgroundAlpha.value())
        return false;
    return m_data == other.m_data;
}

// Leaves out whatever equals() ignores for the kind; otherwise two equal solid brushes with
// different old backgrounds would get different codes. Leaving out more, such as the background's
// transparency of a pattern, is allowed.
unsigned int Brush::calculateHashCode() const
{
    unsigned int const hash = combinedHash(m_vectorDrawMode, m_polyFillMode, m_foregroundAlpha, m_style);
    switch (m_style) {
    case UQBRUSHSTYLE_SOLID:
        return combinedHash(hash, m_foreground);
    case UQBRUSHSTYLE_HATCHED:
        return combinedHash(hash, m_foreground, m_background, hatch(), m_backgroundAlpha.value());
    case UQBRUSHSTYLE_PATTERN:
        return combinedHash(hash, m_foreground, m_background, data<Pattern>().hash());
    case UQBRUSHSTYLE_GRADIENT:
        return combinedHash(hash, data<Gradient>().hash());
    case UQBRUSHSTYLE_TILE:
        return combinedHash(hash, data<Tile>().hash());
    default:
        return hash;
    }
}

String const& Brush::toString() const
{
    String& text = getToStringBuf();
    if (m_style == UQBRUSHSTYLE_SOLID) {
        appendColor(text, m_foreground, m_foregroundAlpha);
        return text;
    }
    text << m_style;
    if (m_style == UQBRUSHSTYLE_HATCHED) {
        text.append(" ") << hatch();
        appendColor(text.append(" "), m_foreground, m_foregroundAlpha);
        appendColor(text.append(" "), m_background, m_backgroundAlpha.value());
    } else if (m_style == UQBRUSHSTYLE_GRADIENT) {
        // Only the first stop follows a blank; the others follow a comma.
        char const* separator = " ";
        for (GRADIENT_STOPtag const& stop : data<Gradient>().stops) {
            appendColor(text.append(separator), stop.color, m_foregroundAlpha);
            text.append(" ").appendInteger(stop.position).append("%%");
            separator = ", ";
        }
    } else if (m_style != UQBRUSHSTYLE_NONE && m_foregroundAlpha != 0) {
        // Patterns and tiles come here, as their text has no colour that could show the
        // transparency. An opaque brush gets no remark.
        text.append(", alpha=").appendInteger(m_foregroundAlpha);
    }
    return text;
}

void Brush::toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const
{
    if (m_style == UQBRUSHSTYLE_NONE) {
        out.add(property, nothingFor(property), important, comment);
        return;
    }
    auto const* const hatch = std::get_if<UQBrushHatchtag>(&m_data);
    // Besides solid brushes, two hatches amount to a single colour. For other hatches, patterns,
    // gradients and tiles no colour is written.
    if (m_style == UQBRUSHSTYLE_SOLID || (hatch && (*hatch == UQBRUSHHATCH_BACKGROUND || *hatch == UQBRUSHHATCH_BLEND)))
        out.add(property, RGBColor(solidColor(), m_foregroundAlpha), important, comment);
    // Style sheets assume nonzero when there is no fill-rule, so only the even-odd mode has to be
    // written. This happens even if no colour was written above.
    if (property == UQCSSPROPERTY_FILL && m_polyFillMode == UQPOLYFILLMODE_EVEN_ODD)
        out.add(UQCSSPROPERTY_FILL_RULE, "evenodd", important, comment);
}

// One colour to stand for the whole brush. Apart from the two special hatches, it is the
// foreground, whatever the kind.
unsigned int Brush::solidColor() const
{
    auto const* const hatch = std::get_if<UQBrushHatchtag>(&m_data);
    if (hatch && *hatch == UQBRUSHHATCH_BACKGROUND)
        return m_background;
    if (!hatch || *hatch != UQBRUSHHATCH_BLEND || m_foregroundAlpha == 0)
        return m_foreground;
    if (m_foregroundAlpha == TRANSPARENT)
        return m_background;
    // A transparency becomes a share of opacity. With a foreground channel of 200 at transparency
    // 102 (share 0.6) and a background channel of 100 at 153 (share 0.4), the mixture is 120 + 40
    // = 160.
    float const backgroundShare = static_cast<float>(255 - m_backgroundAlpha.value()) / 255;
    float const foregroundShare = static_cast<float>(255 - m_foregroundAlpha) / 255;
    return makeColor([&](int shift) {
        return static_cast<float>(channelOf(m_background, shift)) * backgroundShare
            + static_cast<float>(channelOf(m_foreground, shift)) * foregroundShare;
    });
}

// The reference points into m_data and is good only until the kind or its data is replaced. Check
// the style first when it isn't known, or be ready for the exception.
template<typename T>
T const& Brush::data() const
{
    if (T const* const data = std::get_if<T>(&m_data))
        return *data;
    throw Exception(ERR_FAILED, "Incorrect brush style");
}

UQBrushHatchtag Brush::hatch() const
{
    return data<UQBrushHatchtag>();
}

SOPATTERNtag const& Brush::pattern() const
{
    return data<Pattern>().record();
}

// Counts the head together with the rows, and is at least the size of the head, even if
// setPatternBrush() was given less.
unsigned int Brush::patternSize() const
{
    return static_cast<unsigned int>(data<Pattern>().bytes.size());
}

SOGRADIENTtag const& Brush::gradient() const
{
    return data<Gradient>().record;
}

unsigned int Brush::gradientStopCount() const
{
    return static_cast<unsigned int>(data<Gradient>().stops.size());
}

GRADIENT_STOPtag const& Brush::gradientStop(unsigned int i) const
{
    auto const& stops = data<Gradient>().stops;
    if (i >= stops.size())
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid stop index");
    return stops[i];
}

unsigned int Brush::gradientAverageColor() const
{
    // The weight of a stop is the part of the gradient that is nearest to it, in percent.
    auto const& stops = data<Gradient>().stops;
    unsigned int sums[3] = {};
    unsigned int begin = 0;
    for (std::size_t i = 0; i < stops.size(); ++i) {
        bool const isLast = i + 1 == stops.size();
        // Stops at 0, 50 and 100 end at 25, 75 and 100, so their weights are 25, 50 and 25. The
        // last one ends at 100, which makes the weights add up to 100; a single stop gets it all.
        // The stops must be sorted, or `end - begin` would wrap around. The sum is made in 64 bits
        // so that large positions don't overflow.
        auto const end = static_cast<unsigned int>(isLast ? 100 : std::min((1ull * stops[i].position + stops[i + 1].position) / 2, 100ull));
        for (int channel = 0; channel < 3; ++channel)
            sums[channel] += channelOf(stops[i].color, channel * 8) * (end - begin);
        begin = end;
    }
    // Without stops the sums are still 0, and the result is black.
    return makeColor([&](int shift) { return sums[shift / 8] / 100; });
}

VMRDGENINFOtag* Brush::playtagGen() const
{
    return data<Tile>().records->generator;
}

SOEMBEDDEDOBJECTtag const& Brush::playtagObject() const
{
    return data<Tile>().records->object;
}

SOTILEINFOtag const& Brush::playtagTile() const
{
    return data<Tile>().records->tile;
}

unsigned int Brush::playtagUniqueId() const
{
    return data<Tile>().records->uniqueId;
}

RenderEffect const* Brush::playtagRenderEffect() const
{
    return data<Tile>().effect.get();
}

// Works only on a brush that is a tile already; for others data() throws. The effect is copied
// before the old tile goes, so it may be the one this brush holds now.
void Brush::setPlaytagRenderEffect(RenderEffect const& effect)
{
    Tile tile(*data<Tile>().records);
    tile.effect = std::make_unique<RenderEffect const>(effect);
    become(UQBRUSHSTYLE_TILE, std::move(tile));
}

/// Every change of the kind of brush ends here. `data` is complete before the old data is deleted: it may be made from it.
void Brush::become(UQBrushStyletag style, Data data)
{
    // Data and style change together, because the getters go by the data and most other methods by
    // the style.
    m_data = std::move(data);
    m_style = style;
    objectChanged();
}

// Doesn't report the change. Callers go on to become(), directly or through setHatch(), which
// does.
void Brush::setColors(unsigned int foreground, unsigned char foregroundAlpha, unsigned int background, unsigned char backgroundAlpha)
{
    m_foreground = foreground;
    m_foregroundAlpha = foregroundAlpha;
    m_background = background;
    m_backgroundAlpha.set(backgroundAlpha);
}

// Colours and transparencies stay, and a later setHatch() paints with them.
void Brush::setNull()
{
    if (m_style != UQBRUSHSTYLE_NONE)
        become(UQBRUSHSTYLE_NONE);
}

void Brush::setSolidBrush(unsigned int color, unsigned char alpha)
{
    m_foreground = color;
    m_foregroundAlpha = alpha;
    become(UQBRUSHSTYLE_SOLID);
}

void Brush::setHatch(UQBrushHatchtag hatch)
{
    become(UQBRUSHSTYLE_HATCHED, hatch);
}

void Brush::setHatchedBrush(unsigned int color, UQBrushHatchtag hatch, unsigned char alpha)
{
    // With one colour the gaps of the hatch let the ground show through: the background is white,
    // but fully transparent.
    setColors(color, alpha, WHITE, TRANSPARENT);
    setHatch(hatch);
}

void Brush::setHatchedBrush(unsigned int foreground, unsigned int background, UQBrushHatchtag hatch, unsigned char alpha)
{
    // With two colours the transparency applies to both.
    setColors(foreground, alpha, background, alpha);
    setHatch(hatch);
}

void Brush::setPatternBrush(unsigned int color, SOPATTERNtag const& pattern, unsigned int size, unsigned char alpha)
{
    // The copy comes first, since `pattern` may be the one this brush holds now and become()
    // replaces it. If the copy fails, the colours are untouched, too.
    Pattern copy(pattern, size);
    setColors(color, alpha, WHITE, TRANSPARENT);
    become(UQBRUSHSTYLE_PATTERN, std::move(copy));
}

void Brush::setPatternBrush(
    unsigned int foreground, unsigned int background, SOPATTERNtag const& pattern, unsigned int size, unsigned char alpha)
{
    Pattern copy(pattern, size);
    // A pattern of zeros shows nothing but the foreground, so a solid brush does the same. The
    // variant with one colour above makes no such check.
    if (copy.isBlank()) {
        setSolidBrush(foreground, alpha);
        return;
    }
    setColors(foreground, alpha, background, alpha);
    become(UQBRUSHSTYLE_PATTERN, std::move(copy));
}

void Brush::setGradientBrush(SOGRADIENTtag const& gradient, GRADIENT_STOPtag const* stops, unsigned int count)
{
    Gradient copy{gradient, std::vector(stops, stops + count)};
    // gradientAverageColor() needs ascending positions. The sort is stable, so stops at the same
    // position, as at a hard edge, keep their order.
    std::stable_sort(
        copy.stops.begin(), copy.stops.end(), [](GRADIENT_STOPtag const& a, GRADIENT_STOPtag const& b) { return a.position < b.position; });
    // The ends of the gradient supply the two transparencies. An empty list has no ends, so the
    // old values stay.
    if (count > 0) {
        m_foregroundAlpha = copy.stops.front().transparency;
        m_backgroundAlpha.set(copy.stops.back().transparency);
    }
    become(UQBRUSHSTYLE_GRADIENT, std::move(copy));
}

void Brush::setPlaytagBrush(
    VMRDGENINFOtag* generator, SOEMBEDDEDOBJECTtag const& object, SOTILEINFOtag const& tile, unsigned int uniqueId, unsigned char alpha)
{
    // Object and tile are copied before the old data is dropped, so they may come from this brush
    // itself.
    Tile data(TileRecords{generator, object, tile, uniqueId});
    m_foregroundAlpha = alpha;
    m_backgroundAlpha.set(TRANSPARENT);
    become(UQBRUSHSTYLE_TILE, std::move(data));
}

void Brush::setLogBrush(GDILOGBRUSHtag const& record)
{
    // In these records 2 rises and 3 falls; devices number the two the other way round.
    constexpr UQBrushHatchtag HATCHES[] = {UQBRUSHHATCH_HORIZONTAL, UQBRUSHHATCH_VERTICAL, UQBRUSHHATCH_RISING, UQBRUSHHATCH_FALLING,
        UQBRUSHHATCH_CROSS, UQBRUSHHATCH_DIAGONAL_CROSS};
    if (record.style == UQBRUSHSTYLE_SOLID) {
        setSolidBrush(RGBColor(record.red, record.green, record.blue).getRGB());
    } else if (record.style == UQBRUSHSTYLE_HATCHED) {
        // Numbers from 0 to 5 are looked up; anything higher becomes the hatch that shows just the
        // background.
        auto const hatch = record.hatch < std::size(HATCHES) ? HATCHES[record.hatch] : UQBRUSHHATCH_BACKGROUND;
        // For a hatch the record's colour isn't used: the brush keeps its own, which must be set
        // beforehand. A fully transparent background stays that way, while another one takes on
        // the transparency of the record.
        if (m_backgroundAlpha.value() == TRANSPARENT)
            setHatchedBrush(m_foreground, hatch, record.transparency);
        else
            setHatchedBrush(m_foreground, m_background, hatch, record.transparency);
    } else {
        setNull();
    }
}

// `own` is one of the two colour members of this brush, which is why the new value is already in
// place when the stops of a gradient are written.
void Brush::setColor(unsigned int& own, unsigned int color, Palette const* palette)
{
    // Resolved before the comparison, because `own` holds a resolved colour.
    if (palette)
        color = palette->resolveColor(color);
    if (color == own)
        return;
    own = color;
    // The first and last stop follow the two colours, in swapped roles for a reversed gradient;
    // those between keep theirs. A single stop is both first and last, and the second assignment
    // wins.
    if (auto* const gradient = std::get_if<Gradient>(&m_data); gradient && !gradient->stops.empty()) {
        bool const isReversed = gradient->record.kind & SOGRADIENT_REVERSED;
        gradient->stops.front().color = isReversed ? m_background : m_foreground;
        gradient->stops.back().color = isReversed ? m_foreground : m_background;
    }
    objectChanged();
}

void Brush::setBackgroundAlpha(unsigned char alpha)
{
    // A value that wasn't set so far is stored even if it is the same, as it counts as set from
    // then on.
    if (m_backgroundAlpha.isSet() && alpha == m_backgroundAlpha.value())
        return;
    m_backgroundAlpha.set(alpha);
    objectChanged();
}

// Changes the stored colours, so a second call works on the result of the first. Only colours that
// the kind uses are lit.
void Brush::setBrushLighting(unsigned int light, unsigned int ambient)
{
    auto const lit = [&](unsigned int& color) { color = setColorLighting(color, light, ambient); };
    bool const hasTwoColors = m_style == UQBRUSHSTYLE_HATCHED || m_style == UQBRUSHSTYLE_PATTERN;
    if (hasTwoColors || m_style == UQBRUSHSTYLE_SOLID)
        lit(m_foreground);
    if (hasTwoColors)
        lit(m_background);
    if (auto* const gradient = std::get_if<Gradient>(&m_data)) {
        for (GRADIENT_STOPtag& stop : gradient->stops)
            lit(stop.color);
    }
    objectChanged();
}

// Fits the size of a tile to the transformation. `out` is written only when the result is true;
// otherwise the caller goes on with this brush.
bool Brush::transform(TransformStack const* stack, Brush& out) const
{
    auto const* const data = std::get_if<Tile>(&m_data);
    if (!stack || !data || stack->isIdentity())
        return false;
    SOTILEINFOtag tile = data->records->tile;
    // The origin and the far ends of the two sides that meet there. Only distances from the first
    // corner are used later, so a mere shift changes nothing.
    QELDPOINTtag corners[] = {{0, 0}, {static_cast<double>(tile.width), 0}, {0, static_cast<double>(tile.height)}};
    stack->transformPoints(corners, corners, 3);
    tile.width = tileExtent(corners[0].x, corners[1].x, corners[2].x);
    tile.height = tileExtent(corners[0].y, corners[1].y, corners[2].y);
    // After rounding, a slight scaling may leave the size as it was, and then no new brush is
    // needed.
    if (tile == data->records->tile)
        return false;
    out.setPlaytagBrush(data->records->generator, data->records->object, tile, data->records->uniqueId, m_foregroundAlpha);
    return true;
}

unsigned int Brush::setColorLighting(unsigned int color, unsigned int light, unsigned int ambient)
{
    // The light scales a channel and the ambient part is added. A channel of 200 under 128 with 20
    // ambient gives 100 + 20 = 120. White light without ambient keeps the colour.
    return makeColor([&](int shift) { return channelOf(color, shift) * channelOf(light, shift) / 255 + channelOf(ambient, shift); });
}

unsigned int Brush::shadeColor(unsigned int color, float factor)
{
    if (factor == 1)
        return color;
    // Below 1 the colour gets darker: 0.5 turns a channel of 200 into 100. At 0 and below it is
    // black.
    if (factor < 1)
        return makeColor([&](int shift) { return static_cast<float>(channelOf(color, shift)) * std::max(factor, 0.0f); });
    HSLColor const hsl(color);
    // Above 1 the colour gets greyer, not lighter: 1.5 halves the saturation, and from 2 on none
    // is left. Hue and lightness stay.
    return HSLColor(hsl.hue(), hsl.saturation() * std::max(2 - factor, 0.0f), hsl.lightness()).getRGB();
}

}
