#include "rq_core/font/face_names.h"

#include "rq_core/util/AbstractString.h"
#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <iterator>

namespace qel {

namespace {

/// How many units of a name fit into a request. A character beyond U+FFFF has two, which stay together.
int fittingLength(unsigned short const* name)
{
    int const length = AbstractString<unsigned short>::lengthOf(name, FACE_NAME_UNITS);
    return length == FACE_NAME_UNITS && isHighSurrogate(name[length - 1]) ? length - 1 : length;
}

}

FaceName::FaceName(unsigned short const (&field)[FACE_NAME_UNITS])
{
    std::copy_n(field, fittingLength(field), units);
}

FaceName::FaceName(unsigned char const* name, unsigned int length)
{
    unsigned int const count = std::min<unsigned int>(length / 2, FACE_NAME_UNITS);
    for (unsigned int i = 0; i < count; ++i)
        units[i] = loadValue<unsigned short>(name + 2 * i, std::endian::big);
    units[fittingLength(units)] = 0;
}

FaceName::FaceName(char const* name)
{
    std::copy_n(reinterpret_cast<unsigned char const*>(name), AbstractString<char>::lengthOf(name, FACE_NAME_UNITS), units);
}

void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], unsigned short const* name)
{
    std::fill(std::copy_n(name, fittingLength(name), field), std::end(field), 0);
}

void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], char const* name)
{
    setFaceName(field, FaceName(name));
}

}
