#include "rq_core/scene3d/Scene3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"

#include <algorithm>

namespace qel {

Scene3D* Scene3D::create()
{
    return new Scene3D();
}

Scene3D::Scene3D()
    : m_factory(std::make_unique<Factory3D>(*this))
{
    m_root = std::make_unique<Group3D>(*this);
}

Scene3D::~Scene3D() = default;

void Scene3D::setAmbientLight(int red, int green, int blue)
{
    auto const channel = [](int value) { return static_cast<unsigned int>(std::clamp(value, 0, 255)); };
    m_ambientLight = channel(red) | channel(green) << 8 | channel(blue) << 16;
}

String const& Scene3D::toString(bool aligned) const
{
    String& text = getToStringBuf();
    text.append("Scene3D\nBoundingBoxMin=");
    (aligned ? boundingBoxMin.aligned : boundingBoxMin.world).toString(text);
    text.append("\nBoundingBoxMax=");
    (aligned ? boundingBoxMax.aligned : boundingBoxMax.world).toString(text);
    text.append("\nAmbientLight=").appendInteger(m_ambientLight).append("\n");
    return text.append(m_root->toString(aligned)).append("\n");
}

}
