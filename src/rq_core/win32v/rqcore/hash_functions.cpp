/*
 * Computes 32-bit hashes for integer keys, for zero-terminated text of 8-bit or 16-bit units, and
 * for memory of a given size. All of them count on unsigned arithmetic that wraps around, and none
 * keeps any state.
 */
#include "rq_core/win32v/rqcore/hash_functions.h"

#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/Handles.h"

#include <algorithm>

// Jenkins' hash of a 32-bit integer.
unsigned int SPHashLongKey(void const* key)
{
    // The pointer carries the key's number itself and is never followed.
    unsigned int a = qel::handleNumber(key);
    a = a + 0x7ed55d16 + (a << 12);
    a = a ^ 0xc761c23c ^ a >> 19;
    a = a + 0x165667b1 + (a << 5);
    a = (a + 0xd3a2646c) ^ a << 9;
    a = a + 0xfd7046c5 + (a << 3);
    return a ^ 0xb55a4f09 ^ a >> 16;
}

namespace {

// Jenkins' one-at-a-time hash.
template<typename Unit>
unsigned int hashText(Unit const* text)
{
    // Empty text hashes to 0, since every later step leaves 0 as it is.
    unsigned int hash = 0;
    for (; *text; ++text) {
        hash += *text;
        hash += hash << 10;
        hash ^= hash >> 6;
    }
    hash += hash << 3;
    hash ^= hash >> 11;
    return hash + (hash << 15);
}

}

unsigned int SPHashCharKey(void const* text)
{
    // Reading the bytes as unsigned makes those from 0x80 up add 128 to 255, whether or not plain
    // char is signed.
    return hashText(static_cast<unsigned char const*>(text));
}

unsigned int SPHashWideKey(void const* text)
{
    return hashText(static_cast<unsigned short const*>(text));
}

// Jenkins' hash() of 1996, also known as lookup2.
unsigned int SPHashMemory(void const* data, unsigned int size, unsigned int seed)
{
    constexpr unsigned int GOLDEN_RATIO = 0x9e3779b9;
    constexpr unsigned int BLOCK = 12;
    unsigned int a = GOLDEN_RATIO;
    unsigned int b = GOLDEN_RATIO;
    unsigned int c = seed;
    auto const add = [&](unsigned char const* bytes, int shift) {
        // Loading as little-endian gives the same hash on machines of either byte order.
        a += qel::loadValue<unsigned int>(bytes, std::endian::little);
        b += qel::loadValue<unsigned int>(bytes + 4, std::endian::little);
        c += qel::loadValue<unsigned int>(bytes + 8, std::endian::little) << shift;

        a = (a - b - c) ^ c >> 13;
        b = (b - c - a) ^ a << 8;
        c = (c - a - b) ^ b >> 13;
        a = (a - b - c) ^ c >> 12;
        b = (b - c - a) ^ a << 16;
        c = (c - a - b) ^ b >> 5;
        a = (a - b - c) ^ c >> 3;
        b = (b - c - a) ^ a << 10;
        c = (c - a - b) ^ b >> 15;
    };
    auto const* bytes = static_cast<unsigned char const*>(data);
    unsigned int left = size;
    for (; left >= BLOCK; left -= BLOCK, bytes += BLOCK)
        add(bytes, 0);
    // At most 11 bytes are left, and zeros fill the rest. For 29 bytes, two blocks are done and 5
    // bytes go in here.
    unsigned char last[BLOCK] = {};
    std::copy_n(bytes, left, last);
    // The bytes that are left go one place up in the last word: its lowest byte is kept for the size.
    c += size;
    // This runs even when nothing is left, so empty data still mixes in the seed. The shift loses
    // nothing, because the twelfth byte is always 0.
    add(last, 8);
    return c;
}
