#include "rq_core/util/UTF8Coder.h"

#include "rq_core/util/Exception.h"
#include "rq_core/util/utf16_text.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>

namespace qel {

namespace {

constexpr unsigned char ENCODING_MARKER = '*';
constexpr unsigned short DECODING_MARKER = '?';

/// ASCII is converted this many characters at a time.
constexpr int BLOCK = 8;

template<typename From, typename To>
void copyBlock(From const* src, To* dst)
{
    // Without the local array the compiler must assume that the two overlap, and copies unit by unit.
    To block[BLOCK];
    std::copy_n(src, BLOCK, block);
    std::memcpy(dst, block, sizeof block);
}

/// How many of the next BLOCK units are U+0020 to U+007F, up to the first that is not.
int countPrintable(unsigned short const* units)
{
    std::uint64_t words[2];
    std::memcpy(words, units, sizeof words);
    constexpr std::uint64_t EACH = 0x0001000100010001;
    auto const others = [](std::uint64_t word) {
        // Adding 0x60 sets bit 7 of all that are 0x20 or more.
        std::uint64_t const controls = ~((word & 0x7F * EACH) + 0x60 * EACH) & 0x80 * EACH;
        return (word & 0xFF80 * EACH) | controls;
    };
    std::uint64_t const first = others(words[0]);
    return first != 0 ? std::countr_zero(first) / 16 : 4 + std::countr_zero(others(words[1])) / 16;
}

/// How many of the next BLOCK bytes are ASCII, up to the first that is not.
int countASCII(unsigned char const* bytes)
{
    std::uint64_t word;
    std::memcpy(&word, bytes, sizeof word);
    return std::countr_zero(word & 0x8080808080808080) / 8;
}

unsigned char encodedASCII(unsigned int unit)
{
    bool const allowed = unit >= 0x20 || unit == '\t' || unit == '\n' || unit == '\r';
    return allowed ? static_cast<unsigned char>(unit) : ENCODING_MARKER;
}

/// Whether `count` continuation bytes follow the first byte of a character.
bool isContinued(unsigned char const* src, unsigned char const* end, int count)
{
    if (end - src <= count)
        return false;
    for (int i = 1; i <= count; ++i) {
        if (!qel::isContinuation(src[i]))
            return false;
    }
    return true;
}

/// Whether one byte less would do for the two or three bytes of a character. A zero may have two, so that it doesn't end a text.
bool isTooLong(unsigned char const* src)
{
    return src[0] == 0xC1 || (src[0] == 0xC0 && src[1] != 0x80) || (src[0] == 0xE0 && src[1] < 0xA0);
}

/// Writes the character that four bytes spell, as a surrogate pair; the marker if there is no such character, or if it needs fewer bytes.
unsigned short* writeLongCharacter(unsigned short* out, int character)
{
    if (character < 0x10000 || character > 0x10FFFF) {
        *out++ = DECODING_MARKER;
        return out;
    }
    *out++ = static_cast<unsigned short>(0xD800 + ((character - 0x10000) >> 10));
    *out++ = static_cast<unsigned short>(0xDC00 + (character & 0x3FF));
    return out;
}

/// Whether the text ends in the middle of the character at `src`.
bool isCutOff(unsigned char const* src, unsigned char const* end)
{
    // The first byte begins with as many ones as the character has bytes.
    int const length = std::countl_one(*src);
    int const left = static_cast<int>(std::min<std::ptrdiff_t>(end - src, 4));
    return length <= 4 && left < length && isContinued(src, end, left - 1);
}

}

int UTF8Encoder::encode(unsigned char* dst, int dstSize, unsigned short const* src, int srcCount)
{
    if (srcCount <= 0)
        return 0;
    if (dstSize < 6LL * srcCount)
        throw Exception(ERR_INVALID_ARGUMENT,
            "UTF8Encoder::encode: Provided destination buffer must be at least 6 times as large as the source buffer");

    unsigned char* out = dst;
    unsigned short const* const end = src + srcCount;
    while (src != end) {
        unsigned int const unit = *src;
        if (unit < 0x80) {
            int const printable = end - src >= BLOCK ? countPrintable(src) : 0;
            if (printable > 0) {
                copyBlock(src, out);
                out += printable;
                src += printable;
                continue;
            }
            *out++ = encodedASCII(unit);
        } else if (unit < 0xD800 || (unit >= 0xE000 && unit <= 0xFFFD)) {
            out = writeUTF8(out, unit);
        } else if (isHighSurrogate(unit) && end - src > 1 && isLowSurrogate(src[1])) {
            ++src;
            out = writeUTF8(out, joinSurrogates(unit, *src));
        } else {
            *out++ = ENCODING_MARKER;
        }
        ++src;
    }
    return static_cast<int>(out - dst);
}

int UTF8Decoder::decode(unsigned short* dst, int dstSize, unsigned char const* src, int srcCount)
{
    if (srcCount <= 0)
        return 0;
    if (dstSize < srcCount)
        throw Exception(
            ERR_INVALID_ARGUMENT, "UTF8Decoder::decode: provided destination buffer must be at least as large as the source buffer");

    unsigned short* out = dst;
    unsigned char const* const end = src + srcCount;
    decodeWhole(src, end, out, dst + dstSize);
    for (; src != end; ++src)
        *out++ = DECODING_MARKER;
    return static_cast<int>(out - dst);
}

void UTF8Decoder::decodeWhole(unsigned char const*& src, unsigned char const* srcEnd, unsigned short*& dst, unsigned short const* dstEnd)
{
    unsigned char const* in = src;
    unsigned short* out = dst;
    while (in != srcEnd && out != dstEnd) {
        if (*in < 0x80) {
            if (srcEnd - in >= BLOCK && dstEnd - out >= BLOCK) {
                copyBlock(in, out);
                int const count = countASCII(in);
                out += count;
                in += count;
            } else
                *out++ = *in++;
            continue;
        }
        if (*in >> 5 == 0b110 && isContinued(in, srcEnd, 1) && !isTooLong(in)) {
            *out++ = static_cast<unsigned short>((in[0] & 0x1F) << 6 | (in[1] & 0x3F));
            in += 2;
        } else if (*in >> 4 == 0b1110 && isContinued(in, srcEnd, 2) && !isTooLong(in)) {
            *out++ = static_cast<unsigned short>((in[0] & 0x0F) << 12 | (in[1] & 0x3F) << 6 | (in[2] & 0x3F));
            in += 3;
        } else if (*in >> 3 == 0b11110 && isContinued(in, srcEnd, 3)) {
            if (dstEnd - out < 2)
                break;
            out = writeLongCharacter(out, (in[0] & 0x07) << 18 | (in[1] & 0x3F) << 12 | (in[2] & 0x3F) << 6 | (in[3] & 0x3F));
            in += 4;
        } else {
            if (isCutOff(in, srcEnd))
                break;
            *out++ = DECODING_MARKER;
            ++in;
        }
    }
    src = in;
    dst = out;
}

}
