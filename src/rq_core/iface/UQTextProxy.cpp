/*
 * Asks the source, if one was given, for the target.
 */
#include "rq_core/iface/UQTextProxy.h"

namespace qel {

UQTextProxy::~UQTextProxy() = default;

UQText* UQTextProxy::fetchTarget()
{
    return m_source ? m_source->getTarget() : nullptr;
}

}
