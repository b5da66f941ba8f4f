/*
 * Turns errno values into the codes of exceptions: EINVAL and E2BIG share 15, and whatever isn't
 * listed becomes 18.
 */
#include "util/UnixSystemException.h"

#include <cerrno>

namespace qel {

UnixSystemException::~UnixSystemException() = default;

unsigned int UnixSystemException::translateErrno(int error)
{
    switch (error) {
    case ENOENT:
        return 7;
    case E2BIG:
    case EINVAL:
        return 15;
    case ENOMEM:
        return 30;
    case EFAULT:
        return 100;
    default:
        return 18;
    }
}

}
