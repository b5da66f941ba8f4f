#pragma once

#include "rq_core/style/Brush.h"
#include "rq_core/style/LineEndStyle.h"

#include <memory>

namespace qel {

/// How a line is drawn: `Pen pen(0x0000FF); pen.setWidth(3);` is a red line, 3 units wide. The colour is that of a brush. The heads at the
/// ends of a line are only kept here and not drawn with it: LineEndToPoly makes them.
class Pen : public StyleProperty, public UQCSS::Visitor {
public:
    /// Draws nothing.
    Pen() = default;
    /// A solid line of width 1.
    explicit Pen(unsigned int color, unsigned char alpha = 0);
    Pen(Pen const& other);
    Pen& operator=(Pen const& other);

    bool equals(Pen const& other) const;
    bool equals(Object const& other) const override;
    /// Whether setPen() with this record would make an equal pen; modes, line ends and, for a SOLOGPENtag, the transparency don't count.
    bool equals(SOLOGPENtag const& record, Palette const* palette) const;
    bool equals(SOLOGPENEXtag const& record, Palette const* palette) const;
    String const& toString() const override;
    using StyleProperty::removeSysData;
    /// Releases the native object of the brush, too.
    void removeSysData() override;
    unsigned int calculateHashCode() const override;
    /// For "stroke" it writes all that SVG can tell of a line, for any other property the colour. The transparency is left out, and a pen
    /// whose brush isn't solid writes nothing.
    void toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const override;

    int width() const { return m_width; }
    int height() const { return m_height; }
    Brush const& brush() const { return m_brush; }
    UQPenStyletag style() const { return m_style; }
    UQPenEndcaptag endcap() const { return m_endcap; }
    UQPenJointag join() const { return m_join; }
    /// Null when there is none.
    LineEndStyle const* lineBegin() const { return m_lineBegin.get(); }
    LineEndStyle const* lineEnd() const { return m_lineEnd.get(); }
    UQVectorDrawModetag vectorDrawMode() const { return m_vectorDrawMode; }
    UQShapeRenderingtag shapeRendering() const { return m_shapeRendering; }

    /// Draws nothing from now on. Brush, line ends and modes stay.
    void setNull();
    /// The palette, for colours from documents, may be null.
    void setPen(SOLOGPENtag const& record, Palette const* palette);
    void setPen(SOLOGPENEXtag const& record, Palette const* palette);
    void setPen(Brush const& brush, int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join);
    void setPen(
        unsigned int color, unsigned char alpha, int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join);
    void setBrush(unsigned int color, unsigned char alpha = 0);
    void setWidth(int width) { change(m_width, width); }
    void setHeight(int height) { change(m_height, height); }
    void setStyle(UQPenStyletag style) { change(m_style, style); }
    void setEndcap(UQPenEndcaptag endcap) { change(m_endcap, endcap); }
    void setJoin(UQPenJointag join) { change(m_join, join); }
    void setVectorDrawMode(UQVectorDrawModetag mode) { change(m_vectorDrawMode, mode); }
    void setShapeRendering(UQShapeRenderingtag rendering) { change(m_shapeRendering, rendering); }
    /// A record of kind 0 takes the head away.
    void setLineBegin(tagSOLINEEND const& record) { setHead(m_lineBegin, record); }
    void setLineEnd(tagSOLINEEND const& record) { setHead(m_lineEnd, record); }
    /// Change the brush right away and don't keep the reference: a later change through it is not seen when the pen is drawn.
    Brush& editBrush();

private:
    void setHead(std::unique_ptr<LineEndStyle>& head, tagSOLINEEND const& record);
    void setLine(int width, int height, UQPenStyletag style, UQPenEndcaptag endcap, UQPenJointag join);

    int m_width = 0;
    int m_height = 0;
    Brush m_brush;
    UQPenStyletag m_style = UQPENSTYLE_NONE;
    UQPenEndcaptag m_endcap = UQPENENDCAP_ROUND;
    UQPenJointag m_join = UQPENJOIN_ROUND;
    std::unique_ptr<LineEndStyle> m_lineBegin;
    std::unique_ptr<LineEndStyle> m_lineEnd;
    UQVectorDrawModetag m_vectorDrawMode = UQVECTORDRAWMODE_COPY;
    UQShapeRenderingtag m_shapeRendering = UQSHAPERENDERING_NOT_SET;
};

}
