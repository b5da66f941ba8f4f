#pragma once

#include "rq_core/gdi/GenericBrush.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class MappingMode;

struct GRADIENTSTOPtag {
    unsigned int color;
    int percent; ///< in thousandths of the gradient, in spite of its name
};

/// Paints a gradient as bands, each in one colour and over those before it. Subclasses give the bands their shape. Positions are
/// thousandths of the gradient.
class GenericGradientBrush : public GenericBrush {
public:
    GenericGradientBrush(HVOUTPUT__* output, UQPolyFillModetag fillMode, bool alphaMode);
    /// With the stops of a gradient brush.
    GenericGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode);
    ~GenericGradientBrush() override;

    /// A stop at the same position as another comes behind it.
    void addStop(int percent, unsigned int color);

    /// False, and nothing changes, when the device has no brush of this colour.
    bool selectSolidBrush(HVDC__* dc, unsigned int color);
    /// Selects the brush that the first selectSolidBrush() replaced.
    void restoreBrush(HVDC__* dc);

    /// The first time it adds stops at both ends where there are none. Throws code 15 when there are fewer than two.
    void fillClippedRectangle(GdiLayer& layer, int left, int top, int right, int bottom) override;
    /// For shapes no wider or higher than a pixel.
    bool useFlatFill(GdiLayer& layer, GDIRECTtag const& bounds, unsigned int* color) override;

    /// In tenths of a degree.
    virtual int rotationAngle() = 0;
    /// How many bands can be told apart.
    virtual int gradientLength(GdiLayer& layer, HVDC__* dc, int left, int top, int right, int bottom) = 0;
    /// The four corners of the area that the bands have to cover, clockwise on the surface. Which one is the first depends on the angle.
    virtual void setBoundingPoly(GDIPOINTtag const* corners) = 0;
    virtual void drawBand(GdiLayer& layer, HVDC__* dc, int start, int end) = 0;

private:
    void drawBands(GdiLayer& layer, HVDC__* dc, GRADIENTSTOPtag const& from, GRADIENTSTOPtag const& to, int length);
    unsigned int averageColor() const;

    OwningList<GRADIENTSTOPtag> m_stops; ///< by position
    void* m_savedBrush = nullptr;        ///< the device context's own
    HVBRUSH__* m_bandBrush = nullptr;
};

/// Parallel bands. At an angle of 0 the first colour is on the right and the last on the left, at 270 degrees the first is at the top and
/// the last at the bottom, whichever way the axes of the mapping mode run. With a focus of 100 the colours change places. With a focus of
/// 50 both edges have the first colour and the middle has the last.
class GenericLinearGradientBrush : public GenericGradientBrush {
public:
    GenericLinearGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode);
    /// The angle is in tenths of a degree.
    GenericLinearGradientBrush(HVOUTPUT__* output, unsigned int firstColor, unsigned int lastColor, int focus, int angle,
        UQPolyFillModetag fillMode, bool alphaMode);

    int rotationAngle() override { return m_angle; }
    int gradientLength(GdiLayer& layer, HVDC__* dc, int left, int top, int right, int bottom) override;
    void setBoundingPoly(GDIPOINTtag const* corners) override;
    void drawBand(GdiLayer& layer, HVDC__* dc, int start, int end) override;

private:
    bool hasTwoSides() const { return m_focus != 0 && m_focus != 100; }
    int endBelowNext(int end, long long share, MappingMode const& mapping) const;
    GDIPOINTtag alongAxis(GDIPOINTtag const& corner, long long share, int position) const;

    int m_focus;
    int m_angle;
    int m_axisX = 0;
    int m_axisY = 0;
    GDIPOINTtag m_corners[4]{};
    bool m_isTilted = false;
};

/// Bands around a centre, which has the last colour. It is given in per cent of the width and height.
class GenericCenteredGradientBrush : public GenericGradientBrush {
public:
    GenericCenteredGradientBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode);
    GenericCenteredGradientBrush(HVOUTPUT__* output, unsigned int firstColor, unsigned int lastColor, int centerX, int centerY,
        UQPolyFillModetag fillMode, bool alphaMode);

    int rotationAngle() override { return 0; }
    int gradientLength(GdiLayer& layer, HVDC__* dc, int left, int top, int right, int bottom) override;
    void setBoundingPoly(GDIPOINTtag const* corners) override;

protected:
    int m_centerX;
    int m_centerY;
    int m_width = 0;
    int m_height = 0;
};

/// The bands are circles.
class GenericRadialGradientBrush : public GenericCenteredGradientBrush {
public:
    using GenericCenteredGradientBrush::GenericCenteredGradientBrush;

    void setBoundingPoly(GDIPOINTtag const* corners) override;
    void drawBand(GdiLayer& layer, HVDC__* dc, int start, int end) override;

private:
    GDIPOINTtag m_center{};
    GDIRECTtag m_area{};
};

/// The bands are rectangles.
class GenericBoxRadialGradientBrush : public GenericCenteredGradientBrush {
public:
    using GenericCenteredGradientBrush::GenericCenteredGradientBrush;

    void setBoundingPoly(GDIPOINTtag const* corners) override;
    void drawBand(GdiLayer& layer, HVDC__* dc, int start, int end) override;

private:
    GDIRECTtag m_area{};
};

}
