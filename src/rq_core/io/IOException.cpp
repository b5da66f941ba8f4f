#include "rq_core/io/IOException.h"

namespace qel {

IOException::~IOException() = default;
EOFException::~EOFException() = default;

}
