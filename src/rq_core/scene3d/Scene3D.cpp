/*
 * Builds and deletes a scene with its factory and root group, packs its ambient light into one
 * color and describes the tree as text.
 */
#include "rq_core/scene3d/Scene3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/style/color_words.h"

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

// Stands here because deleting both members needs their complete types, which the header only
// forward-declares.
Scene3D::~Scene3D() = default;

void Scene3D::setAmbientLight(int red, int green, int blue)
{
    int const channels[] = {red, green, blue};
    // Shifts 0, 8 and 16 pick red, green and blue; negative levels count as 0.
    m_ambientLight = makeColor([&](int shift) { return std::max(channels[shift / 8], 0); });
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
