#pragma once

#include "rq_core/util/String.h"

namespace qel {

/// UTF-16 text.
///
///     #include "rq_core/util/Utf16Literal.h"
///
///     WString text(utf16<u"Müller: ">);
///     text.append("EUR ").appendInteger(5);
///
/// A `char const*` or String is taken as Latin-1, a unit for each byte. So "Müller" in a source file in UTF-8 gives 7 units, not 6: write
/// utf16<u"Müller">. For UTF-8 from elsewhere there are UTF8Coder.h and io/CodingStreams.h, for the way back appendDecoded() in
/// outgoing_text.h.
///
/// value(), length(), toLong() and others stand in AbstractString.h. While one thread changes a text or asks for its toString(), no other
/// may use it.
class WString : public AbstractMutableString<unsigned short> {
public:
    WString() = default;
    WString(unsigned short const* text) { setValue(text); }
    WString(unsigned short const* text, int offset) { setValue(text, offset); }
    /// `offset` must lie in the text.
    WString(unsigned short const* text, int offset, int count) { setValue(text, offset, count); }
    WString(WString const& other)
        : AbstractObject()
        , AbstractMutableString()
    {
        copy(other);
    }
    WString(WString const& other, int offset)
        : WString(other.value(), offset)
    {
    }
    WString(WString const& other, int offset, int count)
        : WString(other.value(), offset, offset < other.length() ? count : 0)
    {
    }
    WString(WString&& other) noexcept { steal(other); }
    WString(char const* text) { setValue(text); }
    WString(char const* text, int offset) { setValue(text, offset); }
    /// `offset` must lie in the text.
    WString(char const* text, int offset, int count) { setValue(text, offset, count); }
    WString(String const& text) { setValue(text); }
    WString(String const& text, int offset) { setValue(text, offset); }
    WString(String const& text, int offset, int count) { setValue(text, offset, count); }
    WString& operator=(WString const& other)
    {
        copy(other);
        return *this;
    }
    WString& operator=(WString&& other) noexcept
    {
        steal(other);
        return *this;
    }
    WString& operator=(unsigned short const* text)
    {
        setValue(text);
        return *this;
    }
    ~WString() override;

    /// Latin-1, "?" for other units.
    String const& toString() const override;
    int insureCapacity(int capacity) override { return grow(capacity); }

    /// A shared empty text. It is never destroyed.
    static WString const& EMPTY_STRING();

    using AbstractMutableString::setValue;
    void setValue(char const* text);
    void setValue(char const* text, int offset);
    /// At most `count` bytes from `offset` on; a count below 1 empties the text. Nothing checks that `offset` lies in the text.
    void setValue(char const* text, int offset, int count);
    void setValue(String const& text, int offset = 0, int count = INT_MAX);

    WString& append(unsigned short unit) { return chain(AbstractMutableString::append(unit)); }
    WString& append(char16_t unit) { return append(static_cast<unsigned short>(unit)); }
    WString& append(char c) { return append(static_cast<unsigned short>(static_cast<unsigned char>(c))); }
    WString& append(unsigned short const* text) { return chain(AbstractMutableString::append(text)); }
    WString& append(unsigned short const* text, int count) { return chain(AbstractMutableString::append(text, count)); }
    WString& append(AbstractString<unsigned short> const& text, int offset = 0, int count = INT_MAX)
    {
        return chain(AbstractMutableString::append(text, offset, count));
    }
    WString& appendDouble(double value, int decimals = -1) { return chain(AbstractMutableString::appendDouble(value, decimals)); }

    // 8-bit texts. The first number is where to start, other than with a String: append("abc", 1) appends "bc". Null throws code 261, a
    // place outside the text code 137.
    WString& append(char const* val);
    WString& append(char const* val, int offset);
    /// Reads exactly `count` bytes: nothing checks that they lie in the text.
    WString& append(char const* val, int offset, int count);
    WString& append(String const& text);
    WString& append(String const& text, int offset);
    WString& append(String const& text, int offset, int count);

    template<IntegerOrEnum Value>
    WString& appendInteger(Value value, int minDigits = 0, int radix = 10, bool prefix = false, bool grouping = false)
    {
        return chain(AbstractMutableString::appendInteger(value, minDigits, radix, prefix, grouping));
    }

    static WString valueOf(char value);
    /// The unit itself, not its number.
    static WString valueOf(unsigned short value);
    static WString valueOf(char16_t value) { return valueOf(static_cast<unsigned short>(value)); }
    /// "true" or "false".
    static WString valueOf(bool value);
    /// A pointer would count as true.
    static WString valueOf(void const*) = delete;
    template<IntegerOrEnum Value>
    static WString valueOf(Value value)
    {
        WString text;
        text.appendInteger(value);
        return text;
    }
    /// Six decimals at most: "0" for 1e-7.
    static WString valueOf(double value);

    using AbstractString::equals;
    bool equals(char const* text) const;
    bool equals(String const& text) const;

    // The other text may be a String, a WString or a `char const*`; null never matches. Only ASCII letters have a case.

    template<typename T>
    bool equalsIgnoreCase(AbstractString<T> const& text) const;
    bool equalsIgnoreCase(char const* text) const;
    template<typename T>
    bool startsWith(AbstractString<T> const& prefix) const;
    bool startsWith(char const* prefix) const { return prefix && startsWith(AbstractString<char>(prefix)); }
    template<typename T>
    bool startsWithIgnoreCase(AbstractString<T> const& prefix) const;
    bool startsWithIgnoreCase(char const* prefix) const { return prefix && startsWithIgnoreCase(AbstractString<char>(prefix)); }
    template<typename T>
    bool endsWith(AbstractString<T> const& suffix) const;
    bool endsWith(char const* suffix) const { return suffix && endsWith(AbstractString<char>(suffix)); }
    /// The first place of `text` at or after `from`, or -1.
    template<typename T>
    int indexOf(AbstractString<T> const& text, int from = 0) const;
    int indexOf(char const* text, int from = 0) const { return text ? indexOf(AbstractString<char>(text), from) : -1; }

    /// Whether the text fits the pattern: "*" stands for any run of units, "?" for one. It doesn't see every match, see Wildcard.h.
    bool matches(char const* pattern) const;

    /// Widens `count` bytes (-1: up to the terminator) into `dst`, which has room for one unit more, and terminates it.
    static unsigned short* copyString(unsigned short* dst, char const* src, int count);
    /// 0 when equal, else the byte minus the unit at the first difference.
    static int swstrcmp(char const* a, unsigned short const* b);

private:
    /// The operations of the base return the base, those of this class the WString.
    WString& chain(AbstractMutableString&) { return *this; }
    void setBytes(char const* bytes, int count);
    WString& appendBytes(char const* bytes, int count);

    mutable String* m_text = nullptr;
};
static_assert(sizeof(WString) == 56);

}
