#include "rq_core/util/Object.h"

#include "rq_core/util/String.h"

#include <bit>
#include <cstdint>
#include <cstring>
#include <typeinfo>

namespace qel {

int Object::hashCode() const
{
    auto const address = reinterpret_cast<std::uintptr_t>(this);
    return static_cast<int>(static_cast<unsigned int>(address >> 32 | (address & 0xFFFFFFFF)));
}

bool Object::equals(Object const& other) const
{
    return this == &other;
}

String const& Object::toString() const
{
    static String const& unknown = *new String("[UNKNOWN]");
    return unknown;
}

char const* Object::className(Object const& object) const
{
    char const* name = typeid(object).name();
    if (*name == '*')
        ++name;
    return std::strncmp(name, "class ", 6) == 0 ? name + 6 : name;
}

char const* Object::className() const
{
    return className(*this);
}

unsigned int Object::hashdata(unsigned char const* data, unsigned int length)
{
    static_assert(std::endian::native == std::endian::little);
    unsigned int hash = 0;
    for (; length >= 4; data += 4, length -= 4) {
        unsigned int word;
        std::memcpy(&word, data, 4);
        hash ^= word;
    }
    for (; length > 0; ++data, --length)
        hash ^= *data;
    return hash;
}

Object2::~Object2()
{
    delete m_text;
}

String& Object2::getToStringBuf() const
{
    if (!m_text)
        m_text = new String;
    m_text->setLength(0);
    return *m_text;
}

String const& Object2::toString() const
{
    return getToStringBuf().append(className()).append("@").appendInteger(static_cast<unsigned int>(hashCode()), 8, 16);
}

}
