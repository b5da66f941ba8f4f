#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/Array.h"
#include "rq_core/util/String.h"

#include <atomic>
#include <concepts>

namespace qel {

/// Prints texts, numbers and objects on another stream, its target:
///
///     PrintStream report(file);
///     report.print("Total: ");
///     report.println(1250);
///
/// UTF-16 text is written in UTF-8, bytes stay as they are. Without a target everything is dropped. The target stays the caller's, but the
/// print stream closes it, also when it is destroyed: so declare the target first.
/// Threads may share a print stream if they may share its target. Each print() arrives there in one piece, but println() in two: so print
/// the line end with the text, `print("Done\n")`.
class PrintStream : public OutputStream {
public:
    PrintStream() = default;
    explicit PrintStream(OutputStream& target)
        : m_target(&target)
    {
    }
    PrintStream(PrintStream const&) = delete;
    PrintStream& operator=(PrintStream const&) = delete;
    ~PrintStream() override;

    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    // These do nothing here. In a DebugPrintStream they give a dump its headers and blocks.
    virtual void beginStream(char const*) { }
    virtual void endStream() { }
    virtual void beginBlock(bool /*ruled*/) { }
    virtual void endBlock() { }

    /// Flushes the old target and goes on with the new one, even if flushing throws. The old one stays open.
    void setOutputStream(OutputStream* target);

    /// "true" or "false".
    void print(bool value);
    void print(char c);
    /// The character, not its number. Half of a surrogate pair prints as "?": print both in one text.
    void print(unsigned short unit);
    void print(char16_t unit) { print(static_cast<unsigned short>(unit)); }
    void print(Array<char> const& text);
    void print(Array<unsigned short> const& text);
    void print(char const* text) { print(text, -1); }
    void print(unsigned short const* text) { print(text, -1); }
    /// A `count` of -1 means up to the terminator.
    void print(char const* text, int count);
    void print(unsigned short const* text, int count);
    /// Faster than print(Object const&).
    void print(AbstractString<char> const& text) { printBytes(text.value(), text.length()); }
    /// The object's toString(). A WString is printed as UTF-16 text.
    void print(Object const& object);
    void print(Object const* object);
    void print(int value) { print(static_cast<long long>(value)); }
    void print(unsigned int value) { print(value, 0, 10); }
    void print(long long value);
    /// For `long`, `std::size_t` and other types of 64 bits.
    template<std::integral Integer>
    void print(Integer value)
        requires(sizeof(Integer) == sizeof(long long))
    {
        if constexpr (std::is_signed_v<Integer>)
            print(static_cast<long long>(value));
        else
            print(static_cast<unsigned long long>(value), 0, 10);
    }
    /// At least `digits` digits. The radix is 10 or 16; with any other nothing is printed.
    void print(unsigned long long value, int digits, int radix);
    /// With at most `precision` digits behind the point (-1 means six) and without zeros at the end. Cut after 63 characters.
    void print(float value, int precision = -1);
    /// Cut after 511 characters.
    void print(double value, int precision = -1);
    /// Any other pointer would print as "true".
    void print(void const*) = delete;

    /// Prints `c` as often as `count` says.
    void printIndent(int count, char c);

    void println();
    /// Prints as print() does with the same arguments, and ends the line.
    template<typename... Arguments>
    void println(Arguments const&... arguments)
    {
        print(arguments...);
        println();
    }

    /// Whether the last text that was printed ended its line. It is wrong after an integer: print(5) doesn't change it.
    bool isAtLineStart() const { return m_isAtLineStart.load(std::memory_order_relaxed); }

private:
    void writeText(char const* text, int count);
    void printBytes(char const* text, int count);
    void printUnits(unsigned short const* text, int count);
    void setAtLineStart(bool isAtLineStart) { m_isAtLineStart.store(isAtLineStart, std::memory_order_relaxed); }

    std::atomic<bool> m_isAtLineStart = true;
    OutputStream* m_target = nullptr;
};

/// A value that is printed in a form of its own: `PSHex(flags, 8).print(stream)`.
class PSPrintable {
public:
    virtual ~PSPrintable() = default;
    virtual void print(PrintStream& stream) = 0;
};

/// At least `digits` hexadecimal digits; a negative value has eight.
class PSHex : public PSPrintable {
public:
    PSHex(int value, int digits)
        : m_value(value)
        , m_digits(digits)
    {
    }
    void print(PrintStream& stream) override;

private:
    int m_value;
    int m_digits;
};

/// A colour, 0xBBGGRR, as "rgb(255,0,0)". With 1 in the high byte it is an index into a palette, with 2 a colour from a palette.
class PSRGB : public PSPrintable {
public:
    explicit PSRGB(unsigned int colour)
        : m_colour(colour)
    {
    }
    void print(PrintStream& stream) override;

private:
    unsigned int m_colour;
};

class PSNewline : public PSPrintable {
public:
    void print(PrintStream& stream) override;
};

/// Text as it is written in C source: "a\n". `quote` comes before and behind it, unless it is 0.
class PSEscape : public PSPrintable {
public:
    PSEscape(char const* text, char quote) { setValue(text, quote); }
    PSEscape(Object const& object, char quote);
    PSEscape(unsigned short const* text, char quote);

    void setValue(char const* text, char quote);
    void print(PrintStream& stream) override;

private:
    String m_text;
};

}
