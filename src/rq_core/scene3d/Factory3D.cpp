/*
 * Makes empty elements and groups through make(), which puts each new object into the scene's root
 * group before the caller gets it.
 */
#include "rq_core/scene3d/Factory3D.h"

#include "rq_core/scene3d/ComplexObject3D.h"
#include "rq_core/scene3d/Scene3D.h"

namespace qel {

Factory3D::Factory3D(Scene3D& scene)
    : m_scene(scene)
    , m_styleRegistry(scene)
{
}

void Factory3D::addToRoot(Object3D& object)
{
    m_scene.root().addObject(object);
}

Element3D* Factory3D::createElement()
{
    return make<Element3D>();
}

Group3D* Factory3D::createGroup()
{
    return make<Group3D>();
}

}
