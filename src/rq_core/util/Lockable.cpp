/*
 * Counts the uses of an object down and, if it was set up so, deletes it at 0.
 */
#include "rq_core/util/Lockable.h"

#include "rq_core/util/Exception.h"

namespace qel {

unsigned int ConcreteLockable::unlock()
{
    if (m_count == 0)
        throw Exception(ERR_FAILED, "Object is already unlocked");
    // A copy, since m_count is gone after the delete.
    unsigned int const left = --m_count;
    if (left == 0 && m_deleteOnLastUnlock)
        delete this;
    return left;
}

}
