/*
 * Defines the destructor of the parser's exception outside its header.
 */
#include "io/xml/XmlParserException.h"

namespace qel {

XmlParserException::~XmlParserException() = default;

}
