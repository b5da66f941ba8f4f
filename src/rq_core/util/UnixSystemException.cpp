#include "rq_core/util/UnixSystemException.h"

#include <cerrno>
#include <cstring>

namespace qel {

UnixSystemException::UnixSystemException(int error, char const* message, Throwable const* cause, char const* file, unsigned int line)
    : Exception(translateErrno(error), message, cause, file, line)
{
    if (error != 0)
        addContext(strerrordesc_np(error));
}

UnixSystemException::UnixSystemException(int error, String const& message, Throwable const* cause, char const* file, unsigned int line)
    : UnixSystemException(error, message.value(), cause, file, line)
{
}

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
