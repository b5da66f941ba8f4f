/*
 * Asks the source, if one was given, for the target.
 */
#include "rq_core/iface/UQVectProxy.h"

namespace qel {

UQVectProxy::~UQVectProxy() = default;

UQVect* UQVectProxy::fetchTarget()
{
    return m_source ? m_source->getTarget() : nullptr;
}

}
