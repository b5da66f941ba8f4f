#include "rq_core/style/LineEndStyle.h"

#include <cmath>
#include <iterator>

namespace qel {

namespace {

using namespace shape;

constexpr VECTORSHAPEDEFtag ROUND_CAP = {SHAPE_PEN_ENDCAP, UQPENENDCAP_ROUND, 0};
constexpr VECTORSHAPEDEFtag ROUND_JOIN = {SHAPE_PEN_JOIN, UQPENJOIN_ROUND, 0};
constexpr VECTORSHAPEDEFtag MITER_JOIN = {SHAPE_PEN_JOIN, UQPENJOIN_MITER, 0};

constexpr VECTORSHAPEDEFtag FILLED_ARROW[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-54, -36), line(-54, 36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag OPEN_ARROW[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-54, -36), line(0, 0), line(-54, 36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag NOTCHED_ARROW[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-54, 36), line(-36, 0), line(-54, -36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag DIAMOND[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-36, 36), line(-72, 0), line(-36, -36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag CIRCLE[] = {ROUND_CAP, ROUND_JOIN, BEGIN_PATH, move(36, 36), {SHAPE_ELLIPSE_TO, -36, -36}, END_PATH, END};
constexpr VECTORSHAPEDEFtag SQUARE[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 36), line(0, -36), line(-72, -36), line(-72, 36), line(0, 36), END_PATH, END};
constexpr VECTORSHAPEDEFtag TRIANGLE[]
    = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, -36), line(-72, -36), line(-36, 36), line(0, -36), END_PATH, END};
constexpr VECTORSHAPEDEFtag BAR_AND_FILLED_ARROW[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 36), line(0, -36), END_PATH, BEGIN_PATH,
    move(0, 0), line(-54, 36), line(-54, -36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag BAR_AND_NOTCHED_ARROW[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 36), line(0, -36), END_PATH, BEGIN_PATH,
    move(0, 0), line(-54, 36), line(-36, 0), line(-54, -36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag BAR_AND_OPEN_ARROW[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 36), line(0, -36), END_PATH, BEGIN_PATH,
    move(0, 0), line(-54, -36), line(0, 0), line(-54, 36), line(0, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag BAR[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 36), line(0, -36), END_PATH, END};
constexpr VECTORSHAPEDEFtag SLASH[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(12, 36), line(-12, -36), END_PATH, END};
constexpr VECTORSHAPEDEFtag TWO_FILLED_ARROWS[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-54, 36), line(-54, -36), line(0, 0),
    END_PATH, BEGIN_PATH, move(-55, 0), line(-109, 36), line(-109, -36), line(-55, 0), END_PATH, END};
constexpr VECTORSHAPEDEFtag TWO_OPEN_ARROWS[] = {ROUND_CAP, MITER_JOIN, BEGIN_PATH, move(0, 0), line(-54, 36), line(0, 0), line(-54, -36),
    line(0, 0), END_PATH, BEGIN_PATH, move(-55, 0), line(-109, 36), line(-55, 0), line(-109, -36), line(-55, 0), END_PATH, END};

/// By kind, from SOLINEEND_FILLED_ARROW on.
constexpr LineEnderDef LINE_ENDERS[] = {
    {FILLED_ARROW, 18},
    {OPEN_ARROW, 0},
    {NOTCHED_ARROW, 18},
    {DIAMOND, 0},
    {CIRCLE, 0},
    {SQUARE, 0},
    {TRIANGLE, 0},
    {BAR_AND_FILLED_ARROW, 0},
    {BAR_AND_NOTCHED_ARROW, 18},
    {BAR_AND_OPEN_ARROW, 0},
    {BAR, 0},
    {SLASH, 0},
    {TWO_FILLED_ARROWS, 0},
    {TWO_OPEN_ARROWS, 0},
};

float ratioOf(unsigned int word)
{
    return static_cast<float>(word >> 16) / static_cast<float>(word & 0xFFFF);
}

float finite(float factor)
{
    return std::isfinite(factor) ? factor : 1;
}

bool same(float a, float b)
{
    return a == b || (std::isnan(a) && std::isnan(b));
}

}

LineEndStyle& LineEndStyle::operator=(tagSOLINEEND const& record)
{
    m_kind = record.kind;
    m_size = ratioOf(record.size);
    m_aspect = ratioOf(record.aspect);
    m_flags = record.flags;
    return *this;
}

bool LineEndStyle::equals(LineEndStyle const& other) const
{
    return m_kind == other.m_kind && m_flags == other.m_flags && same(m_size, other.m_size) && same(m_aspect, other.m_aspect);
}

bool LineEndStyle::equals(Object const& other) const
{
    auto const* const lineEnd = dynamic_cast<LineEndStyle const*>(&other);
    return lineEnd && (lineEnd == this || equals(*lineEnd));
}

VECTORSHAPEDEFtag const* LineEndStyle::shapeDef() const
{
    LineEnderDef const* const def = lineEnderDef();
    return def ? def->program : nullptr;
}

unsigned int LineEndStyle::hashcode() const
{
    return m_kind ^ m_flags ^ (m_flags & 2) << 30 ^ (m_flags & 4) << 28;
}

LineEnderDef const* LineEndStyle::lineEnderDef() const
{
    return m_flags & SOLINEEND_NO_SHAPE || m_kind == SOLINEEND_NONE || m_kind > std::size(LINE_ENDERS) ? nullptr : &LINE_ENDERS[m_kind - 1];
}

void LineEndStyle::getScale(int penWidth, float* xScale, float* yScale) const
{
    *yScale = finite(m_size);
    if (!(m_flags & SOLINEEND_FIXED_SIZE)) {
        int height;
        defaultSize(nullptr, &height);
        *yScale = *yScale * static_cast<float>(1LL * penWidth + height) / static_cast<float>(height);
    }
    *xScale = *yScale * finite(m_aspect);
}

}
