#pragma once

namespace qel {

class BorderStyle;
class BoxStyle;

/// Draws the borders of a layout. Each kind of output has its own, such as VectorBorderRenderer. Lines of the style none are left out.
class BorderRenderer {
public:
    BorderRenderer() = default;
    virtual ~BorderRenderer() = default;
    /// Draws this line on all four sides.
    virtual void renderBorderFrame(BorderStyle const& line, int left, int top, int right, int bottom) = 0;
    virtual void renderBorderFrame(BoxStyle const& box, int left, int top, int right, int bottom) = 0;
};

}
