#include "rq_core/util/Number.h"

#include <cstdint>

namespace qel {

template<typename T>
bool Number<T>::equals(Object const& other) const
{
    if (this == &other)
        return true;
    auto const* number = dynamic_cast<Number const*>(&other);
    return number && number->m_value == m_value;
}

template<typename T>
String const& Number<T>::toString() const
{
    if constexpr (std::integral<T>)
        return getToStringBuf().appendInteger(m_value);
    else
        return getToStringBuf().appendDouble(m_value);
}

template class Number<unsigned char>;
template class Number<short>;
template class Number<unsigned short>;
template class Number<int>;
template class Number<unsigned int>;
template class Number<float>;
template class Number<double>;

int Double::hashCode() const
{
    auto const bits = std::bit_cast<std::uint64_t>(doubleValue());
    return static_cast<int>(static_cast<std::uint32_t>(bits >> 32 | bits));
}

}
