#pragma once

#include "rq_core/style/Pen.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class Scene3D;

/// How figures are drawn. It keeps the pen and the brush that it lit last.
class Style3D {
public:
    /// Draws nothing.
    explicit Style3D(Scene3D& scene)
        : m_scene(&scene)
    {
    }
    Style3D(Style3D const&) = default;
    Style3D& operator=(Style3D const&) = default;
    virtual ~Style3D() = default;

    // Pen and brush as no light has touched them.

    Pen const& pen() const { return m_pen; }
    Brush const& brush() const { return m_brush; }
    // For a change at once, not when a reference that was kept is used later.
    Pen& editPen();
    Brush& editBrush();
    /// Whether Line3D draws anything with the pen.
    bool hasLine() const { return m_pen.style() != UQPENSTYLE_NONE || m_pen.shapeRendering() != UQSHAPERENDERING_NOT_SET; }

    // Pen and brush for a figure with these colours of light, or null for none. They are good until the next call and must not be changed.

    /// A figure without a line of its own is outlined in its fill.
    Pen* pen(unsigned int light, unsigned int specular);
    Brush* brush(unsigned int light, unsigned int specular);
    /// A thin line in the fill.
    Pen* fillPen(unsigned int light, unsigned int specular);

private:
    /// What was lit last, and the colours for which it was. Copies start empty.
    template<typename T>
    struct Lit {
        /// No light has this colour.
        static constexpr unsigned int NONE = 0xFFFFFFFF;

        Lit() = default;
        Lit(Lit const&) { }
        Lit& operator=(Lit const&)
        {
            reset();
            return *this;
        }
        void reset() { setFor(NONE, NONE); }
        bool isFor(unsigned int otherLight, unsigned int otherSpecular) const { return light == otherLight && specular == otherSpecular; }
        void setFor(unsigned int newLight, unsigned int newSpecular)
        {
            light = newLight;
            specular = newSpecular;
        }

        T value;
        unsigned int light = NONE;
        unsigned int specular = NONE;
    };

    Scene3D* m_scene;
    Pen m_pen;
    Brush m_brush;

public:
    bool lighting = true; ///< Off: the figures keep the colours of pen and brush.

private:
    Lit<Pen> m_litPen;
    Lit<Brush> m_litBrush;
};

/// Owns the styles of a scene.
class StyleRegistry3D {
public:
    explicit StyleRegistry3D(Scene3D& scene)
        : m_scene(&scene)
        , m_defaultStyle(scene)
    {
    }

    /// Pen and brush may be null, and the hint 0.
    Style3D* createStyle(Pen const* pen, Brush const* brush, UQShapeRenderingtag hint);
    Style3D* createStyle(Style3D const& other);
    /// Draws nothing; for figures that are made without a style.
    Style3D& defaultStyle() { return m_defaultStyle; }

private:
    Scene3D* m_scene;
    OwningList<Style3D> m_styles;
    Style3D m_defaultStyle;
};

}
