/*
 * Defines the exception's destructor here, once, rather than in each includer.
 */
#include "rq_core/io/xml/XmlParserException.h"

namespace qel {

XmlParserException::~XmlParserException() = default;

}
