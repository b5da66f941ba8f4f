/*
 * Defines the destructors of both exceptions outside their header.
 */
#include "io/IOException.h"

namespace qel {

IOException::~IOException() = default;
EOFException::~EOFException() = default;

}
