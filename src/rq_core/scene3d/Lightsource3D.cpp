/*
 * Keeps the direction of a light at unit length and gives the light an empty box.
 */
#include "rq_core/scene3d/Lightsource3D.h"

#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/style/color_words.h"

namespace qel {

void Lightsource3D::setDirection(float x, float y, float z)
{
    m_direction = {x, y, z};
    // Only the direction counts, not the length: (0, 0, 5) becomes (0, 0, 1).
    m_direction.normalize();
}

Extents3D const& Lightsource3D::worldExtents(bool)
{
    // Shared by all lights and static, because the caller gets a reference.
    static constinit Extents3D const NOTHING;
    return NOTHING;
}

String const& Lightsource3D::toString(bool) const
{
    String& text = getToStringBuf();
    text.append("Lightsource3D:  Intensity=rgb(").appendInteger(channelOf(color, 0)).append(",").appendInteger(channelOf(color, 8));
    text.append(",").appendInteger(channelOf(color, 16)).append(") Normal=");
    m_direction.toString(text);
    return text.append("\n");
}

Lightsource3D* Factory3D::createLightsource()
{
    return make<Lightsource3D>();
}

}
