#pragma once

#include "rq_core/style/Pen.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class Scene3D;

/// How figures are drawn: their pen and brush, and what light makes of them.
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

    // Pen and brush without any light.

    Pen const& pen() const { return m_pen; }
    Brush const& brush() const { return m_brush; }
    // Change what these return at once. Changes through a reference that you keep may not be seen.
    Pen& editPen();
    Brush& editBrush();
    /// Whether Line3D draws anything with the pen.
    bool hasLine() const { return m_pen.style() != UQPENSTYLE_NONE || m_pen.shapeRendering() != UQSHAPERENDERING_NOT_SET; }

    // Pen and brush as a figure with these colours of light is drawn, or null for none. They are good until the next call and must not be
    // changed.

    /// Figures of a style without a line get fillPen().
    Pen* pen(unsigned int light, unsigned int specular);
    Brush* brush(unsigned int light, unsigned int specular);
    /// A thin line that is painted with the brush.
    Pen* fillPen(unsigned int light, unsigned int specular);

private:
    /// The pen or brush that was lit last, and the light for which it was made. Copies start empty.
    template<typename T>
    struct Lit {
        /// Not the colour of any light, which has 24 bits.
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

    /// Pen and brush are copied, and may be null. The hint may be 0.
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
