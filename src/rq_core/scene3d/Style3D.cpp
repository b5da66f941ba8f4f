/*
 * Works out the pen and brush that a figure gets under a given light, and keeps the last lit ones
 * so that a run of figures in the same light needn't make them again. pen() and brush() compare
 * both colours with those of the kept copy and light a fresh one only when they differ, and the
 * edit methods drop that copy. fillPen() takes its paint from brush() but puts its result where
 * pen() keeps the lit pen.
 */
#include "rq_core/scene3d/Style3D.h"

#include "rq_core/scene3d/Scene3D.h"

namespace qel {

Pen& Style3D::editPen()
{
    m_litPen.reset();
    return m_pen;
}

Brush& Style3D::editBrush()
{
    m_litBrush.reset();
    return m_brush;
}

Brush* Style3D::brush(unsigned int light, unsigned int specular)
{
    if (m_brush.style() == UQBRUSHSTYLE_NONE)
        return nullptr;
    if (!lighting)
        return &m_brush;
    if (!m_litBrush.isFor(light, specular)) {
        // Starts from the plain brush and not from the last lit one, so that light doesn't add up.
        m_litBrush.value = m_brush;
        m_litBrush.value.setBrushLighting(light, specular);
        m_litBrush.setFor(light, specular);
    }
    return &m_litBrush.value;
}

Pen* Style3D::pen(unsigned int light, unsigned int specular)
{
    if (m_scene->useOutlinePen)
        return &m_scene->outlinePen;
    if (m_pen.style() == UQPENSTYLE_NONE)
        return fillPen(light, specular);
    if (!lighting)
        return &m_pen;
    if (!m_litPen.isFor(light, specular)) {
        m_litPen.value = m_pen;
        m_litPen.value.editBrush().setBrushLighting(light, specular);
        m_litPen.setFor(light, specular);
    }
    return &m_litPen.value;
}

Pen* Style3D::fillPen(unsigned int light, unsigned int specular)
{
    Brush const* const fill = brush(light, specular);
    if (!fill)
        return hasLine() ? &m_pen : nullptr;
    // The value below isn't the lit pen. With the old mark, pen() would return this thin line for
    // the same light.
    m_litPen.reset();
    m_litPen.value = Pen(); // without the heads that the style's line may have
    m_litPen.value.setPen(*fill, 1, 1, UQPENSTYLE_SOLID, UQPENENDCAP_ROUND, UQPENJOIN_ROUND);
    m_litPen.value.setShapeRendering(m_pen.shapeRendering());
    return &m_litPen.value;
}

Style3D* StyleRegistry3D::createStyle(Pen const* pen, Brush const* brush, UQShapeRenderingtag hint)
{
    Style3D* const style = createStyle(Style3D(*m_scene));
    if (pen && pen->style() != UQPENSTYLE_NONE)
        style->editPen() = *pen;
    if (brush && brush->style() != UQBRUSHSTYLE_NONE)
        style->editBrush() = *brush;
    // Comes after the pen is copied, which would overwrite it. A hint alone already makes
    // hasLine() true.
    if (hint != UQSHAPERENDERING_NOT_SET)
        style->editPen().setShapeRendering(hint);
    return style;
}

Style3D* StyleRegistry3D::createStyle(Style3D const& other)
{
    addOwned(m_styles, std::make_unique<Style3D>(other));
    return m_styles.last();
}

}
