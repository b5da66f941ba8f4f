#pragma once

#include "rq_core/geometry/VectorShape.h"
#include "rq_core/iface/DocumentRecords.h"

namespace qel {

struct LineEnderDef;

/// The head at one end of a line: an arrow, a circle, a bar. Its tip, or a circle's centre, lies at (0, 0); the line comes from negative x.
///
///     unsigned int const size = ratioWord(1, 4); // 72 / 4 units across, and wider pens have larger heads
///     pen.setLineEnd({0, SOLINEEND_FILLED_ARROW, size, ratioWord(1, 1), SOLINEEND_SHORTENS_LINE});
///
/// LineEndToPoly draws it.
class LineEndStyle : public VectorShape {
public:
    LineEndStyle() = default;
    explicit LineEndStyle(tagSOLINEEND const& record) { *this = record; }
    LineEndStyle(LineEndStyle const&) = default;
    LineEndStyle& operator=(LineEndStyle const&) = default;
    LineEndStyle& operator=(tagSOLINEEND const& record);

    bool equals(LineEndStyle const& other) const;
    bool equals(Object const& other) const override;
    /// Null for a head without a shape.
    VECTORSHAPEDEFtag const* shapeDef() const override;
    /// Equal heads have the same one. hashCode() differs from object to object.
    virtual unsigned int hashcode() const;

    /// SOLINEENDKIND.
    unsigned int kind() const { return m_kind; }
    float size() const { return m_size; }
    /// Of length to thickness, on top of the size.
    float aspect() const { return m_aspect; }
    /// SOLINEENDFLAG.
    unsigned int flags() const { return m_flags; }
    /// Null for a head without a shape.
    LineEnderDef const* lineEnderDef() const;
    /// What the program's coordinates are multiplied by for a pen of this width.
    void getScale(int penWidth, float* xScale, float* yScale) const;

    /// Back to no head.
    void setNull() { *this = LineEndStyle(); }

private:
    unsigned int m_kind = SOLINEEND_NONE;
    float m_size = 1;
    float m_aspect = 1;
    unsigned int m_flags = 0;
};

/// The shape of a head, and where the line begins behind it.
struct LineEnderDef {
    VECTORSHAPEDEFtag const* program;
    int inset; ///< in the program's units
};

}
