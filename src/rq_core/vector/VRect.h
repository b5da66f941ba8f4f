#pragma once

#include "rq_core/style/BoxStyle.h"
#include "rq_core/util/SettableValue.h"
#include "rq_core/vector/VShape.h"

#include <array>

namespace qel {

/// A box that can be turned, such as that of a text. One of its points, the align point, lies at the origin and stays there when the size
/// or the rotation changes:
///
///     VRect box(100, 50, 80, 20, UQALIGNPOINT_MIDDLE_CENTER, nullptr, nullptr); // centred on (100, 50)
///     box.setRotationAngle(0.5f);                                               // radians, counter-clockwise
class VRect : public VShape {
public:
    // Empty boxes at (0, 0), whose align point is the upper left corner.
    VRect(Pen const* pen, Brush const* brush);
    explicit VRect(BoxStyle const& style);
    // The box fills the rectangle.
    VRect(GDIRECTtag const& rect, UQAlignPointtag alignPoint, Pen const* pen, Brush const* brush);
    VRect(GDIRECTtag const& rect, UQAlignPointtag alignPoint, BoxStyle const& style);
    // The align point lies at (x, y).
    VRect(int x, int y, int width, int height, UQAlignPointtag alignPoint, Pen const* pen, Brush const* brush);
    VRect(int x, int y, int width, int height, UQAlignPointtag alignPoint, BoxStyle const& style);
    /// Copying and assigning leave out the look of the shape, its name and its hover text; clone() takes them along.
    VRect(VRect const& other);
    VRect& operator=(VRect const& other);
    VRect& operator=(GDIRECTtag const& rect);
    VRect* clone() const override;

    GDIPOINTtag const& origin() const { return m_origin; }
    UQAlignPointtag alignPoint() const { return m_alignPoint; }
    /// Null when there is none. It isn't drawn: VectorBorderRenderer does that, for upright boxes.
    BoxStyle const* boxStyle() const { return m_boxStyle.get(); }
    /// 1 where coordinates grow to the right, else -1.
    int xDir() const { return m_xDir; }
    /// 1 where coordinates grow downwards, else -1.
    int yDir() const { return m_yDir; }
    int width() const { return m_width; }
    int height() const { return m_height; }
    /// From the upper edge to the baseline of the text. Without it the baseline is the lower edge.
    SettableValue<int> const& ascent() const { return m_ascent; }
    /// In radians, from the x axis towards the upper edge of the page.
    float rotationAngle() const { return m_rotation; }
    /// Upper left, upper right, lower right and lower left, as seen by the text in the box.
    std::array<GDIPOINTtag, 4> const& corners() const { return m_corners; }

    void setOrigin(int x, int y);
    /// The origin stays and the box moves. An unknown point throws code 15.
    void setAlignPoint(UQAlignPointtag alignPoint);
    void setWidth(int width) { setSize(width, m_height); }
    void setHeight(int height) { setSize(m_width, height); }
    void setSize(int width, int height);
    void setXDir(int dir);
    void setYDir(int dir);
    void setRotationAngle(float radians);
    void setAscent(int ascent);
    // The box moves to these corners, and the origin moves along.

    void setRect(int left, int top, int right, int bottom);
    void setRect(GDIPOINTtag const& topLeft, GDIPOINTtag const& topRight, GDIPOINTtag const& bottomRight, GDIPOINTtag const& bottomLeft);
    /// Moves, turns and scales the box. It is never mirrored, so that its text stays readable; xDir() and yDir() stay.
    void transform(TransformStack const& transforms);

    /// `out` is where the point `to` of the box lies when its point `from` is at `point`. Unknown points throw code 15, unless both are the
    /// same.
    void offsetPoint(UQAlignPointtag from, GDIPOINTtag const& point, UQAlignPointtag to, GDIPOINTtag& out) const;
    void getBoundingRect(GDIRECTtag& out) const override;
    bool pointInRect(GDIPOINTtag const& point) const;
    /// Whether the box is this upright rectangle.
    bool equals(GDIRECTtag const& rect) const;
    /// The look doesn't count.
    bool equals(VRect const& other) const;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    void render(UQSimpleVect& out, UQText&) const override;

private:
    struct Offset;
    Offset offsetOf(UQAlignPointtag point) const;
    /// A way in the box as one on the page.
    Offset turned(int across, int down) const;
    template<typename T>
    void change(T& own, T value);
    void updateCorners();

    GDIPOINTtag m_origin = {};
    UQAlignPointtag m_alignPoint = UQALIGNPOINT_TOP_LEFT;
    std::unique_ptr<BoxStyle> m_boxStyle;
    int m_xDir = 1;
    int m_yDir = 1;
    std::array<GDIPOINTtag, 4> m_corners = {};
    int m_width = 0;
    int m_height = 0;
    SettableValue<int> m_ascent;
    float m_rotation = 0;
};

}
