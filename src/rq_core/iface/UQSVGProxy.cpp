/*
 * Defines how the proxy finds its writer, and the calls that must return a reference. Without a
 * writer they have nothing to refer to, so they throw.
 */
#include "rq_core/iface/UQSVGProxy.h"

#include "rq_core/util/Exception.h"

namespace qel {

namespace {

// Returned, not thrown, so that `throw` can stand in the conditionals below, where the other
// branch alone sets the type.
Exception noTarget()
{
    return Exception(ERR_FAILED, "Method not implemented");
}

}

UQSVGProxy::~UQSVGProxy() = default;

UQSVG* UQSVGProxy::fetchTarget()
{
    return m_source ? m_source->getTarget() : nullptr;
}

// What only a target can answer.

XmlDataSink& UQSVGProxy::metadata()
{
    return hasTarget() ? m_target->metadata() : throw noTarget();
}

UQCSS& UQSVGProxy::stylesheet()
{
    return hasTarget() ? m_target->stylesheet() : throw noTarget();
}

UQCSS::Properties& UQSVGProxy::elementStyle()
{
    return hasTarget() ? m_target->elementStyle() : throw noTarget();
}

UQSVG& UQSVGProxy::defs()
{
    return hasTarget() ? m_target->defs() : throw noTarget();
}

UQCSS& UQSVGProxy::create_style(char const* a)
{
    return hasTarget() ? m_target->create_style(a) : throw noTarget();
}

UQSVG::Path& UQSVGProxy::create_path(TransformStack const* transforms)
{
    return hasTarget() ? m_target->create_path(transforms) : throw noTarget();
}

}
