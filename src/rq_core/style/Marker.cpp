#include "rq_core/style/Marker.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/Truncate.h"

#include <iterator>

namespace qel {

namespace {

using namespace shape;

// The programs are made for a size of 2000.

constexpr VECTORSHAPEDEFtag SQUARE_FRAME[] = {PEN, NO_BRUSH, BEGIN_PATH, move(-1000, -1000), line(1000, -1000), line(1000, 1000),
    line(-1000, 1000), line(-1000, -1000), END_PATH, END};
constexpr VECTORSHAPEDEFtag CIRCLE_FRAME[] = {PEN, NO_BRUSH, move(0, 0), {SHAPE_ELLIPSE, 1000, 1000}, END};
/// The area that is filled behind the lines of a marker.
constexpr VECTORSHAPEDEFtag GROUND[] = {NO_PEN, BRUSH, BEGIN_PATH, move(-1000, -1000), line(-1000, 1000), line(1000, 1000),
    line(1000, -1000), line(-1000, -1000), END_PATH, END};

constexpr VECTORSHAPEDEFtag BOX[] = {
    PEN, BRUSH, BEGIN_PATH, move(-1000, -1000), line(1000, -1000), line(1000, 1000), line(-1000, 1000), line(-1000, -1000), END_PATH, END};
constexpr VECTORSHAPEDEFtag DIAMOND[]
    = {PEN, BRUSH, BEGIN_PATH, move(-1000, 0), line(0, 1000), line(1000, 0), line(0, -1000), line(-1000, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag CROSS[] = {PEN, NO_BRUSH, move(-1000, 0), line(1000, 0), move(0, -1000), line(0, 1000), END};
constexpr VECTORSHAPEDEFtag CIRCLE[] = {PEN, BRUSH, move(0, 0), {SHAPE_ELLIPSE, 1000, 1000}, END};
constexpr VECTORSHAPEDEFtag X[] = {PEN, NO_BRUSH, move(0, 0), line(-1000, -1000), move(0, 0), line(-1000, 1000), move(0, 0),
    line(1000, 1000), move(0, 0), line(1000, -1000), END};
constexpr VECTORSHAPEDEFtag TRIANGLE[]
    = {PEN, BRUSH, BEGIN_PATH, move(0, -866), line(1000, 866), line(-1000, 866), line(0, -866), END_PATH, END};
constexpr VECTORSHAPEDEFtag STAR[] = {PEN, NO_BRUSH, move(0, 0), line(-1000, -1000), move(0, 0), line(-1000, 1000), move(0, 0),
    line(1000, 1000), move(0, 0), line(1000, -1000), move(0, -1000), line(0, 1000), END};
constexpr VECTORSHAPEDEFtag ASTERISK[]
    = {PEN, NO_BRUSH, move(-600, 0), line(600, 0), move(-500, -600), line(500, 600), move(500, -600), line(-500, 600), END};
constexpr VECTORSHAPEDEFtag Y[]
    = {PEN, NO_BRUSH, move(0, 0), line(-1000, -1000), move(0, 0), line(1000, -1000), move(0, 0), line(0, 1000), END};
constexpr VECTORSHAPEDEFtag VLINE[] = {PEN, NO_BRUSH, move(0, -1000), line(0, 1000), END};
constexpr VECTORSHAPEDEFtag HLINE[] = {PEN, NO_BRUSH, move(-1000, 0), line(1000, 0), END};
constexpr VECTORSHAPEDEFtag VLINEUP[] = {PEN, NO_BRUSH, move(0, -1000), line(0, 0), END};
constexpr VECTORSHAPEDEFtag VLINEDOWN[] = {PEN, NO_BRUSH, move(0, 0), line(0, 1000), END};
constexpr VECTORSHAPEDEFtag HLINELEFT[] = {PEN, NO_BRUSH, move(-1000, 0), line(0, 0), END};
constexpr VECTORSHAPEDEFtag HLINERIGHT[] = {PEN, NO_BRUSH, move(0, 0), line(1000, 0), END};
constexpr VECTORSHAPEDEFtag POINT[] = {PEN, NO_BRUSH, move(0, 0), line(0, 0), END};

/// By kind.
constexpr struct {
    char const* name;
    VECTORSHAPEDEFtag const* program;
    bool hasGround = false;
} KINDS[] = {
    {"SOC_MARKER_DEFAULT ", nullptr},
    {"SOC_MARKER_NONE ", nullptr},
    {"SOC_MARKER_BOX ", BOX},
    {"SOC_MARKER_DIAMOND ", DIAMOND},
    {"SOC_MARKER_CROSS ", CROSS, true},
    {"SOC_MARKER_CIRCLE ", CIRCLE},
    {"SOC_MARKER_X ", X, true},
    {"SOC_MARKER_TRIANGLE ", TRIANGLE},
    {"SOC_MARKER_STAR ", STAR, true},
    {"SOC_MARKER_ASTERISK ", ASTERISK, true},
    {"SOC_MARKER_Y ", Y, true},
    {"SOC_MARKER_VLINE ", VLINE},
    {"SOC_MARKER_HLINE ", HLINE},
    {"SOC_MARKER_VLINEUP ", VLINEUP},
    {"SOC_MARKER_VLINEDOWN ", VLINEDOWN},
    {"SOC_MARKER_HLINELEFT ", HLINELEFT},
    {"SOC_MARKER_HLINERIGHT ", HLINERIGHT},
    {"SOC_MARKER_POINT ", POINT},
};

constexpr struct {
    unsigned int flag;
    char const* name;
} FLAGS[] = {
    {Marker::SOC_MARKER_UPSIDEDOWN, " SOC_MARKER_UPSIDEDOWN "},
    {Marker::SOC_MARKER_BOXED, " SOC_MARKER_BOXED "},
    {Marker::SOC_MARKER_FILLED, " SOC_MARKER_FILLED "},
    {Marker::SOC_MARKER_GRAPHIC, " SOC_MARKER_GRAPHIC "},
    {Marker::SOC_MARKER_CIRCLED, " SOC_MARKER_CIRCLED "},
    {Marker::SOC_MARKER_DONTSCALE, " SOC_MARKER_DONTSCALE "},
};

}

Marker::Marker(unsigned int type, int size)
    : m_type(type)
    , m_size(size)
{
    renderMarker();
}

Marker::Marker(Marker const& other)
    : AbstractObject()
    , VectorShape()
    , m_type(other.m_type.value())
    , m_size(other.m_size.value())
    , m_pen(other.m_pen)
    , m_isPenSet(other.m_isPenSet)
    , m_brush(other.m_brush)
    , m_isBrushSet(other.m_isBrushSet)
{
    renderMarker();
}

Marker& Marker::operator=(Marker const& other)
{
    m_pen = other.m_pen;
    m_isPenSet = other.m_isPenSet;
    m_brush = other.m_brush;
    m_isBrushSet = other.m_isBrushSet;
    // The type comes last: copying pen and brush may throw, and the shape must always fit the type.
    m_type.set(other.m_type.value());
    m_size.set(other.m_size.value());
    renderMarker();
    return *this;
}

String const& Marker::toString() const
{
    String& text = getToStringBuf();
    text.append("type=");
    if (unsigned int const kind = m_type.value() & KIND; kind < std::size(KINDS))
        text.append(KINDS[kind].name);
    for (auto const& flag : FLAGS) {
        if (m_type.value() & flag.flag)
            text.append(flag.name);
    }
    text.append("; size=").appendInteger(m_size.value());
    if (pen())
        text.append("; pen=").append(m_pen.toString());
    if (brush())
        text.append("; brush=").append(m_brush.toString());
    return text;
}

void Marker::setPen(Pen const& pen)
{
    m_pen = pen;
    m_isPenSet = true;
}

void Marker::setBrush(Brush const& brush)
{
    m_brush = brush;
    m_isBrushSet = true;
}

void Marker::setMarker(unsigned int type, int size)
{
    if ((type & KIND) == 0)
        throw Exception(ERR_INVALID_ARGUMENT, "SOC_MARKER_DEFAULT is not a valid marker type");
    m_type.set(type);
    m_size.set(size);
    renderMarker();
}

void Marker::renderMarker()
{
    m_shapes.reset();
    unsigned int const type = m_type.value();
    unsigned int const kind = type & KIND;
    if (kind == SOC_MARKER_NONE)
        return;
    if (kind >= std::size(KINDS) || !KINDS[kind].program)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid marker type");

    VECTORSHAPEDEFtag const* const parts[] = {
        type & SOC_MARKER_BOXED ? SQUARE_FRAME : nullptr,
        type & SOC_MARKER_CIRCLED || kind == SOC_MARKER_CIRCLE ? CIRCLE_FRAME : nullptr,
        KINDS[kind].hasGround ? GROUND : nullptr,
        KINDS[kind].program,
    };
    int count = 0;
    for (VECTORSHAPEDEFtag const* part : parts)
        count += countShapeDefs(part);
    m_shapes = std::make_unique<VECTORSHAPEDEFtag[]>(static_cast<std::size_t>(count));
    VECTORSHAPEDEFtag* end = m_shapes.get();
    for (VECTORSHAPEDEFtag const* part : parts) {
        if (part)
            end = appendShapeDefs(end, part, m_size.value());
    }
}

int Marker::countShapeDefs(VECTORSHAPEDEFtag const* program)
{
    if (!program)
        return 0;
    int count = 1;
    for (; program->operation != SHAPE_END; ++program)
        ++count;
    return count;
}

VECTORSHAPEDEFtag* Marker::appendShapeDefs(VECTORSHAPEDEFtag* out, VECTORSHAPEDEFtag const* program, int size)
{
    for (; program->operation != SHAPE_END; ++program, ++out) {
        *out = *program;
        if (program->operation >= SHAPE_MOVE_TO && program->operation <= SHAPE_ELLIPSE_TO) {
            out->a = truncateTo<int>(1LL * program->a * size / 2000);
            out->b = truncateTo<int>(1LL * program->b * size / 2000);
        }
    }
    *out = END;
    return out;
}

}
