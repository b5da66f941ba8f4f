#pragma once

#include "rq_core/style/Pen.h"

namespace qel {

/// The symbol at a data point of a chart.
class Marker : public VectorShape {
public:
    /// A type is a kind with flags.
    enum : unsigned int {
        SOC_MARKER_NONE = 1, ///< nothing is drawn
        SOC_MARKER_BOX = 2,
        SOC_MARKER_DIAMOND = 3,
        SOC_MARKER_CROSS = 4,
        SOC_MARKER_CIRCLE = 5,
        SOC_MARKER_X = 6,
        SOC_MARKER_TRIANGLE = 7,
        SOC_MARKER_STAR = 8,
        SOC_MARKER_ASTERISK = 9,
        SOC_MARKER_Y = 10,
        SOC_MARKER_VLINE = 11,
        SOC_MARKER_HLINE = 12,
        SOC_MARKER_VLINEUP = 13, ///< from the centre, as the next three
        SOC_MARKER_VLINEDOWN = 14,
        SOC_MARKER_HLINELEFT = 15,
        SOC_MARKER_HLINERIGHT = 16,
        SOC_MARKER_POINT = 17,
        KIND = 0xFFF, ///< the bits of the above

        // Flags. Those without a comment have no effect here; an output may know them.
        SOC_MARKER_UPSIDEDOWN = 0x1000,
        SOC_MARKER_BOXED = 0x2000,  ///< in a square
        SOC_MARKER_FILLED = 0x4000, ///< with the brush
        SOC_MARKER_GRAPHIC = 0x8000,
        SOC_MARKER_CIRCLED = 0x10000, ///< in a circle
        SOC_MARKER_DONTSCALE = 0x80000000,
    };

    /// `type` is a kind with flags, `size` the full width. Everything that sets the type throws code 15 for an unknown kind.
    Marker(unsigned int type, int size);
    /// The copy has the type and the size, but type().isSet() and size().isSet() are false there.
    Marker(Marker const& other);
    Marker& operator=(Marker const& other);

    String const& toString() const override;
    /// At the marker's size; null for SOC_MARKER_NONE.
    VECTORSHAPEDEFtag const* shapeDef() const override { return m_shapes.get(); }

    SettableValue<unsigned int> const& type() const { return m_type; }
    SettableValue<int> const& size() const { return m_size; }
    /// Null when none was set.
    Pen const* pen() const { return m_isPenSet ? &m_pen : nullptr; }
    /// Null when none was set or the type isn't filled.
    Brush const* brush() const { return m_isBrushSet && (m_type.value() & SOC_MARKER_FILLED) ? &m_brush : nullptr; }
    void setPen(Pen const& pen);
    void setBrush(Brush const& brush);
    /// For an unknown kind it throws, and from then on the marker has no shape and can't be copied.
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
