#include "rq_core/io/IOException.h"

#include <cstring>

namespace qel {

IOException::~IOException() = default;
EOFException::~EOFException() = default;

void throwSystemFailure(int error, unsigned int code, char const* message)
{
    IOException failure(code, message);
    if (error != 0)
        failure.addContext(strerrordesc_np(error));
    throw failure;
}

}
