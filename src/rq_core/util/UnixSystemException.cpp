#include "rq_core/util/UnixSystemException.h"

#include <cerrno>

namespace qel {

UnixSystemException::~UnixSystemException() = default;

unsigned int UnixSystemException::translateErrno(int error)
{
    switch (error) {
    case ENOENT:
        return ERR_FILE_NOT_FOUND;
    case E2BIG:
    case EINVAL:
        return ERR_INVALID_ARGUMENT;
    case ENOMEM:
        return ERR_OUT_OF_MEMORY;
    case EFAULT:
        return 100;
    default:
        return ERR_FAILED;
    }
}

}
