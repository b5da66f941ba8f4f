#pragma once

#include "rq_core/util/AbstractString.h"

namespace qel {

/// 8-bit text: ASCII, Latin-1 or UTF-8. The class doesn't know which.
///
///     String text("Total: ");
///     text.append("EUR ").appendInteger(5);
///     std::puts(text.value()); // Total: EUR 5
///
/// value(), length(), equals(), toLong() and others stand in AbstractString.h. While one thread changes a text, no other may use it.
/// A copy ends at the first zero byte.
class String : public AbstractMutableString<char> {
public:
    String() = default;
    /// Empty, with room for `capacity` bytes.
    explicit String(int capacity) { insureCapacity(capacity); }
    /// For the text of one character say String::valueOf(c).
    template<std::same_as<char> Char>
    explicit String(Char c) = delete;
    String(char const* text) { setValue(text); }
    String(char const* text, int offset) { setValue(text, offset); }
    /// `offset` must lie in the text.
    String(char const* text, int offset, int count) { setValue(text, offset, count); }
    String(String const& other)
        : AbstractObject()
        , AbstractMutableString()
    {
        copy(other);
    }
    String(String const& other, int offset)
        : String(other.value(), offset)
    {
    }
    String(String const& other, int offset, int count)
        : String(other.value(), offset, offset < other.length() ? count : 0)
    {
    }
    String(String&& other) noexcept { steal(other); }
    String& operator=(String const& other)
    {
        copy(other);
        return *this;
    }
    String& operator=(String&& other) noexcept
    {
        steal(other);
        return *this;
    }
    String& operator=(char const* text)
    {
        setValue(text);
        return *this;
    }
    ~String() override { delete[] m_buffer; }

    String const& toString() const override { return *this; }
    int insureCapacity(int capacity) override { return grow(capacity); }

    /// A shared empty text. It is never destroyed.
    static String const& EMPTY_STRING();

    String& append(char c) { return chain(AbstractMutableString::append(c)); }
    /// For numbers say appendInteger(): here they would be taken for the code of a character.
    template<IntegerOrEnum Value>
    String& append(Value)
        requires(!std::same_as<Value, char>)
    = delete;
    String& append(char const* text) { return chain(AbstractMutableString::append(text)); }
    /// The first `count` bytes. With a WString the number is where to start.
    String& append(char const* text, int count) { return chain(AbstractMutableString::append(text, count)); }
    String& append(AbstractString<char> const& text, int offset = 0, int count = INT_MAX)
    {
        return chain(AbstractMutableString::append(text, offset, count));
    }
    String& appendDouble(double value, int decimals = -1) { return chain(AbstractMutableString::appendDouble(value, decimals)); }

    template<IntegerOrEnum Value>
    String& appendInteger(Value value, int minDigits = 0, int radix = 10, bool prefix = false, bool grouping = false)
    {
        return chain(AbstractMutableString::appendInteger(value, minDigits, radix, prefix, grouping));
    }

    /// Turns `count` UTF-16 units into UTF-8, and keeps UTF-8 that has a unit for each byte. For text that was decoded there is
    /// appendDecoded() in outgoing_text.h, which never guesses.
    String& appendUTF8(unsigned short const* text, int count);
    /// `count` UTF-16 units, "?" for those beyond Latin-1 and nothing for zeros.
    String& appendLatin1(unsigned short const* text, int count);

    using AbstractString::equals;
    /// For a WString say wide.equals(text): the other way round the two would never be equal.
    template<std::derived_from<AbstractString<unsigned short>> Text>
    bool equals(Text const&) const = delete;

    static String valueOf(char value);
    /// "true" or "false".
    static String valueOf(bool value);
    /// A pointer would count as true.
    static String valueOf(void const*) = delete;
    template<IntegerOrEnum Value>
    static String valueOf(Value value)
    {
        String text;
        text.appendInteger(value);
        return text;
    }
    /// Six decimals at most: "0" for 1e-7.
    static String valueOf(double value);

private:
    /// The operations of the base return the base, those of this class the String.
    String& chain(AbstractMutableString&) { return *this; }
};
// The templates are compiled into every user of the library.
static_assert(sizeof(String) == 48);

}
