#include "rq_core/font/face_names.h"

#include "rq_core/util/AbstractString.h"
#include "rq_core/util/ByteOrder.h"

#include <algorithm>
#include <iterator>

namespace qel {

namespace {

template<typename Unit>
int lengthOf(Unit const* name)
{
    return AbstractString<Unit>::lengthOf(name, FACE_NAME_UNITS);
}

}

FaceName::FaceName(unsigned short const (&field)[FACE_NAME_UNITS])
{
    std::copy_n(field, lengthOf(field), units);
}

FaceName::FaceName(unsigned char const* name, unsigned int length)
{
    unsigned int const count = std::min<unsigned int>(length / 2, FACE_NAME_UNITS);
    for (unsigned int i = 0; i < count; ++i)
        units[i] = loadValue<unsigned short>(name + 2 * i, std::endian::big);
}

FaceName::FaceName(char const* name)
{
    std::copy_n(reinterpret_cast<unsigned char const*>(name), lengthOf(name), units);
}

void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], unsigned short const* name)
{
    std::fill(std::copy_n(name, lengthOf(name), field), std::end(field), 0);
}

}
