#pragma once

#include "rq_core/style/Pen.h"

namespace qel {

/// The symbol at a data point of a chart.
class Marker : public VectorShape {
public:
    /// The low twelve bits of a type: the kind, 1 (none) to 17.
    static constexpr unsigned int KIND = 0xFFF;
    /// The bits above. Those without a comment are only kept for whoever draws.
    enum : unsigned int {
        SOC_MARKER_UPSIDEDOWN = 0x1000,
        SOC_MARKER_BOXED = 0x2000,  ///< in a square
        SOC_MARKER_FILLED = 0x4000, ///< with the brush
        SOC_MARKER_GRAPHIC = 0x8000,
        SOC_MARKER_CIRCLED = 0x10000, ///< in a circle
        SOC_MARKER_DONTSCALE = 0x80000000,
    };

    /// Throws code 15 for an unknown kind, as everything does that changes the type. The size is the full width.
    Marker(unsigned int type, int size);
    /// Type and size count as not set in the copy.
    Marker(Marker const& other);
    Marker& operator=(Marker const& other);

    String const& toString() const override;
    /// At the marker's size; null for the kind none.
    VECTORSHAPEDEFtag const* shapeDef() const override { return m_shapes.get(); }

    SettableValue<unsigned int> const& type() const { return m_type; }
    SettableValue<int> const& size() const { return m_size; }
    /// Null when none was set.
    Pen const* pen() const { return m_isPenSet ? &m_pen : nullptr; }
    /// Null when none was set or the type isn't filled.
    Brush const* brush() const { return m_isBrushSet && (m_type.value() & SOC_MARKER_FILLED) ? &m_brush : nullptr; }
    void setPen(Pen const& pen);
    void setBrush(Brush const& brush);
    /// After an unknown kind the marker has no shape.
    void setMarker(unsigned int type, int size);
    /// Makes the shape anew, as every change of type and size does.
    void renderMarker();

    /// The records of a program, its end included; 0 for null.
    static int countShapeDefs(VECTORSHAPEDEFtag const* program);
    /// Copies a program made for a size of 2000 and returns where its end went, so that another can follow in its place.
    static VECTORSHAPEDEFtag* appendShapeDefs(VECTORSHAPEDEFtag* out, VECTORSHAPEDEFtag const* program, int size);

private:
    SettableValue<unsigned int> m_type;
    SettableValue<int> m_size;
    Pen m_pen;
    bool m_isPenSet = false;
    Brush m_brush;
    bool m_isBrushSet = false;
    std::unique_ptr<VECTORSHAPEDEFtag[]> m_shapes;
};

}
