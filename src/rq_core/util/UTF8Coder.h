#pragma once

namespace qel {

/// Turns whole buffers of UTF-16 into bytes.
class UnicodeEncoder {
public:
    /// Returns the number of bytes written; nothing terminates them.
    virtual int encode(unsigned char* dst, int dstSize, unsigned short const* src, int srcCount) = 0;
    virtual ~UnicodeEncoder() = default;
};

/// Turns whole buffers of bytes into UTF-16.
class UnicodeDecoder {
public:
    /// Returns the number of units written; nothing terminates them.
    virtual int decode(unsigned short* dst, int dstSize, unsigned char const* src, int srcCount) = 0;
    virtual ~UnicodeDecoder() = default;
};

/// Writes UTF-8. For short texts appendDecoded() in outgoing_text.h is simpler. Characters below U+0020 (but not tab and line ends), lone
/// surrogates, U+FFFE and U+FFFF become "*". Any number of threads may share one coder.
class UTF8Encoder : public UnicodeEncoder {
public:
    /// `dst` must have room for 6 bytes a unit, or nothing is written and code 15 thrown.
    int encode(unsigned char* dst, int dstSize, unsigned short const* src, int srcCount) override;
};

/// Reads UTF-8:
///
///     WString text;
///     text.setLength(bytes.length()); // a String; there are never more units than bytes
///     text.setLength(UTF8Decoder().decode(text.value(), text.length(), bytes.bytes(), bytes.length()));
///
/// A character beyond U+FFFF becomes a surrogate pair, two units. Every byte that belongs to no character becomes "?", also where a
/// character has more bytes than it needs; but four bytes that only look like a character become one "?". Only a zero may have two bytes,
/// 0xC0 and 0x80. Any number of threads may share one coder.
class UTF8Decoder : public UnicodeDecoder {
public:
    /// `dst` must have room for a unit a byte, or nothing is written and code 15 thrown.
    int decode(unsigned short* dst, int dstSize, unsigned char const* src, int srcCount) override;
    /// For text that comes in pieces: stops before a character whose rest is still missing, or when the room is used up. `src` and `dst`
    /// move to where it stopped.
    static void decodeWhole(unsigned char const*& src, unsigned char const* srcEnd, unsigned short*& dst, unsigned short const* dstEnd);
};

}
