#include "rq_core/scene3d/Lightsource3D.h"

#include "rq_core/scene3d/Factory3D.h"

namespace qel {

void Lightsource3D::setDirection(float x, float y, float z)
{
    m_direction = {x, y, z};
    m_direction.normalize();
}

Extents3D const& Lightsource3D::worldExtents(bool)
{
    static constinit Extents3D const NOTHING;
    return NOTHING;
}

String const& Lightsource3D::toString(bool) const
{
    String& text = getToStringBuf();
    text.append("Lightsource3D:  Intensity=rgb(").appendInteger(color & 0xFF).append(",").appendInteger(color >> 8 & 0xFF);
    text.append(",").appendInteger(color >> 16 & 0xFF).append(") Normal=");
    m_direction.toString(text);
    return text.append("\n");
}

Lightsource3D* Factory3D::createLightsource()
{
    return make<Lightsource3D>();
}

}
