#pragma once

#include "rq_core/gdi/GdiBrush.h"
#include "rq_core/gdi/Win32VStyleObject.h"

#include <optional>

enum UQBrushHatchtag : int;
enum UQPolyFillModetag : int;

namespace qel {

class Brush;

/// A brush that the output solution fills with. The colours are for patterns and hatches: without a background their gaps stay as they are.
class Win32VBrush : public Win32VStyleObject, public GdiBrush {
public:
    /// For a solid colour, a hatch or a pattern, in alpha mode for any brush. Null for others, and when the device couldn't make it.
    static Win32VBrush* createWin32VBrush(HVOUTPUT__* output, Brush const& brush, bool alphaMode);

    Win32VBrush(HVOUTPUT__* output, HVBRUSH__* handle, UQPolyFillModetag fillMode, bool alphaMode);
    Win32VBrush(HVOUTPUT__* output, HVBRUSH__* handle, unsigned int foreground, unsigned int background, UQPolyFillModetag fillMode,
        bool alphaMode);
    Win32VBrush(HVOUTPUT__* output, HVBRUSH__* handle, unsigned int foreground, UQPolyFillModetag fillMode, bool alphaMode);
    Win32VBrush(HVOUTPUT__* output, GDISTOCKOBJECT id, UQPolyFillModetag fillMode, bool alphaMode);
    ~Win32VBrush() override = default;

    bool alphaMode() const override { return m_alphaMode; }
    void fillRectangle(GdiLayer& layer, int left, int top, int right, int bottom) override;
    void fillRoundRect(GdiLayer& layer, int left, int top, int right, int bottom, int radiusX, int radiusY) override;
    void fillPie(GdiLayer& layer, VArc const& arc) override;
    void fillChord(GdiLayer& layer, VArc const& arc) override;
    void fillEllipse(GdiLayer& layer, int centerX, int centerY, int radiusX, int radiusY) override;
    void fillPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int count) override;
    void fillPolyPolygon(GdiLayer& layer, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygonCount) override;
    /// Selects the native brush with its colours and fill mode. A layer of another kind throws std::bad_cast.
    virtual void selectBrush(GdiLayer& layer);

protected:
    std::optional<unsigned int> const& foreground() const { return m_foreground; }

private:
    std::optional<unsigned int> m_foreground;
    std::optional<unsigned int> m_background;
    UQPolyFillModetag m_fillMode;
    bool m_alphaMode;
};

/// The native brush is made when it is selected for the first time.
class Win32VHatchBrush : public Win32VBrush {
public:
    Win32VHatchBrush(HVOUTPUT__* output, unsigned int kind, unsigned int foreground, UQPolyFillModetag fillMode, bool alphaMode);
    Win32VHatchBrush(HVOUTPUT__* output, unsigned int kind, unsigned int foreground, unsigned int background, UQPolyFillModetag fillMode,
        bool alphaMode);

    void selectBrush(GdiLayer& layer) override;

private:
    unsigned int m_kind;
};

}
