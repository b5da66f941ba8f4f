#pragma once

#include "rq_core/util/NumberText.h"
#include "rq_core/util/String.h"

#include <algorithm>

namespace qel {

/// A truth value as an object; it never changes. Text that begins with "t" or "1" is true, even "today"; all other text is false.
class Boolean : public Object {
public:
    // Shared objects and their texts. They exist before all other static objects and are never destroyed.
    static Boolean const& False;
    static Boolean const& True;
    static String const& strFalse;
    static String const& strTrue;

    Boolean(bool value)
        : m_value(value)
    {
    }
    template<typename Char>
    Boolean(Char const* text)
        : m_value(fromString(text))
    {
    }
    template<typename Char>
    Boolean(AbstractMutableString<Char> const& text)
        : Boolean(text.value())
    {
    }

    int hashCode() const override { return m_value; }
    bool equals(Object const& other) const override;
    String const& toString() const override { return m_value ? strTrue : strFalse; }

    /// One of the two shared objects.
    static Boolean const& valueOf(bool value) { return value ? True : False; }
    template<typename Char>
    static Boolean const& valueOf(Char const* text)
    {
        return valueOf(fromString(text));
    }
    template<typename Char>
    static Boolean const& valueOf(AbstractMutableString<Char> const& text)
    {
        return valueOf(text.value());
    }

    template<typename Char>
    static bool fromString(Char const* text, int length = -1, std::type_identity_t<Char> const** end = nullptr)
    {
        return CPPUTILBooleanFromString(text, length, end);
    }
    /// Writes at most `size` characters, terminator included, and returns where the terminator stands.
    template<typename Char>
    static Char* toString(bool value, Char* buffer, int size)
    {
        if (size < 1)
            return buffer;
        String const& text = value ? strTrue : strFalse;
        Char* const end = std::copy_n(text.value(), std::min(size - 1, text.length()), buffer);
        *end = 0;
        return end;
    }

private:
    bool const m_value;
};

}
