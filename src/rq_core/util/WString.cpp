#include "rq_core/util/WString.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Exception.h"
#include "rq_core/util/Wildcard.h"

namespace qel {

namespace {

unsigned short asItIs(unsigned short unit)
{
    return unit;
}

/// The difference where the texts first differ, 0 when they end together or have `length` units in common.
template<typename T, typename Fold>
int compare(T const* text, unsigned short const* units, Fold fold, int length = INT_MAX)
{
    for (int i = 0; i < length; ++i) {
        int const difference = fold(unitOf(text[i])) - fold(units[i]);
        if (difference != 0 || !units[i])
            return difference;
    }
    return 0;
}

template<typename T, typename Fold>
bool begins(unsigned short const* units, AbstractString<T> const& text, Fold fold)
{
    T const* const begin = text.value();
    return std::equal(begin, begin + text.length(), units, [=](T a, unsigned short b) { return fold(unitOf(a)) == fold(b); });
}

void checkText(char const* text)
{
    if (!text)
        throw Exception(ERR_NULL_ARGUMENT, "WString.append: val may not be null");
}

void checkOffset(int offset)
{
    if (offset < 0)
        throw Exception(ERR_OUT_OF_RANGE, "WString.append: offset must be 0 or greater");
}

[[noreturn]] void throwOutOfRange()
{
    throw Exception(ERR_OUT_OF_RANGE, "WString.append: offset is out of range");
}

}

WString::~WString()
{
    delete m_text;
    delete[] m_buffer;
}

WString const& WString::EMPTY_STRING()
{
    static WString const& empty = *new WString;
    return empty;
}

String const& WString::toString() const
{
    if (!m_text)
        m_text = new String;
    m_text->setLength(0);
    return m_text->appendLatin1(value(), lengthOf(value()));
}

WString& WString::appendBytes(char const* bytes, int count)
{
    count = count > 0 ? makeRoom(count) : 0;
    if (count > 0) {
        std::transform(bytes, bytes + count, m_buffer + m_length, [](char byte) { return unitOf(byte); });
        setEnd(m_length + count);
    }
    return *this;
}

void WString::setBytes(char const* bytes, int count)
{
    count = String::lengthOf(bytes, count);
    insureCapacity(count); // when that fails, the old text is still there
    setLength(0);
    appendBytes(bytes, count);
}

void WString::setValue(char const* text)
{
    setBytes(text, INT_MAX);
}

void WString::setValue(char const* text, int offset)
{
    bool const inside = offset >= 0 && String::lengthOf(text, offset) == offset;
    setBytes(text && inside ? text + offset : nullptr, INT_MAX);
}

void WString::setValue(char const* text, int offset, int count)
{
    setBytes(text && offset >= 0 && count > 0 ? text + offset : nullptr, count);
}

void WString::setValue(String const& text, int offset, int count)
{
    bool const inside = offset >= 0 && offset < text.length();
    setValue(text.value(), offset, inside ? std::min(count, text.length() - offset) : 0);
}

WString& WString::append(char const* val)
{
    return append(val, 0);
}

WString& WString::append(char const* val, int offset)
{
    checkText(val);
    checkOffset(offset);
    if (String::lengthOf(val, offset) < offset)
        throwOutOfRange();
    return appendBytes(val + offset, String::lengthOf(val + offset));
}

WString& WString::append(char const* val, int offset, int count)
{
    checkText(val);
    checkOffset(offset);
    if (count < 0)
        throw Exception(ERR_OUT_OF_RANGE, "WString.append: length must be 0 or greater");
    return appendBytes(val + offset, count);
}

WString& WString::append(String const& text)
{
    return appendBytes(text.value(), text.length());
}

WString& WString::append(String const& text, int offset)
{
    checkOffset(offset);
    if (offset > text.length())
        throwOutOfRange();
    return appendBytes(text.value() + offset, text.length() - offset);
}

WString& WString::append(String const& text, int offset, int count)
{
    if (offset >= text.length())
        throwOutOfRange();
    checkOffset(offset);
    return append(text.value(), offset, std::min(count, text.length() - offset));
}

WString WString::valueOf(char value)
{
    return valueOf(unitOf(value));
}

WString WString::valueOf(unsigned short value)
{
    WString text;
    text.append(value);
    return text;
}

WString WString::valueOf(bool value)
{
    return value ? "true" : "false";
}

WString WString::valueOf(double value)
{
    WString text;
    text.appendDouble(value);
    return text;
}

int WString::swstrcmp(char const* a, unsigned short const* b)
{
    return compare(a, b, asItIs);
}

bool WString::equals(char const* text) const
{
    return text && compare(text, value(), asItIs) == 0;
}

bool WString::equals(String const& text) const
{
    return text.length() == m_length && equals(text.value());
}

bool WString::equalsIgnoreCase(char const* text) const
{
    return text && compare(text, value(), upperCase<unsigned short>) == 0;
}

template<typename T>
bool WString::equalsIgnoreCase(AbstractString<T> const& text) const
{
    return text.length() == m_length && compare(text.value(), value(), upperCase<unsigned short>, m_length) == 0;
}

template<typename T>
bool WString::startsWith(AbstractString<T> const& prefix) const
{
    return prefix.length() <= m_length && begins(value(), prefix, asItIs);
}

template<typename T>
bool WString::startsWithIgnoreCase(AbstractString<T> const& prefix) const
{
    return prefix.length() <= m_length && begins(value(), prefix, upperCase<unsigned short>);
}

template<typename T>
bool WString::endsWith(AbstractString<T> const& suffix) const
{
    return suffix.length() <= m_length && begins(value() + m_length - suffix.length(), suffix, asItIs);
}

template<typename T>
int WString::indexOf(AbstractString<T> const& text, int from) const
{
    if (from < 0 || from >= m_length)
        return -1;
    T const* const begin = text.value();
    unsigned short const* const end = m_value + m_length;
    unsigned short const* const place
        = std::search(m_value + from, end, begin, begin + text.length(), [](unsigned short unit, T c) { return unit == unitOf(c); });
    return place == end ? -1 : static_cast<int>(place - m_value);
}

#define INSTANTIATE_FOR(Char)                                                                                                              \
    template bool WString::equalsIgnoreCase(AbstractString<Char> const&) const;                                                            \
    template bool WString::startsWith(AbstractString<Char> const&) const;                                                                  \
    template bool WString::startsWithIgnoreCase(AbstractString<Char> const&) const;                                                        \
    template bool WString::endsWith(AbstractString<Char> const&) const;                                                                    \
    template int WString::indexOf(AbstractString<Char> const&, int) const;
INSTANTIATE_FOR(char)
INSTANTIATE_FOR(unsigned short)
#undef INSTANTIATE_FOR

bool WString::matches(char const* pattern) const
{
    return matchesWildcards(value(), pattern ? pattern : "");
}

unsigned short* WString::copyString(unsigned short* dst, char const* src, int count)
{
    if (count == -1)
        count = String::lengthOf(src);
    if (count < 0)
        count = 0;
    std::transform(src, src + count, dst, [](char byte) { return unitOf(byte); });
    dst[count] = 0;
    return dst;
}

}
