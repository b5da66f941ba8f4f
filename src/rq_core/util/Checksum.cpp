/*
 * Computes CRC-32, Adler-32, MD5 and SHA-1 over input that arrives in pieces and gives the result
 * as text. update() marks the kept text as stale and passes the bytes to the subclass; getValue()
 * lets computeValue() finish the digest only when the text is stale, and setChecksumValue() writes
 * it in the chosen form. zlib does the two plain sums. MD5 and SHA-1 share the cutting into blocks
 * and the padding, and differ in block function, state and byte order.
 */
#include "rq_core/util/Checksum.h"

#include "rq_core/util/Base32Encoder.h"
#include "rq_core/util/ByteOrder.h"

#include <zlib.h>

namespace qel {

namespace {

// MD5 and SHA-1 take their input in blocks of 16 words and end it with the length in bits.
constexpr int BLOCK_SIZE = 64;
constexpr int LENGTH_SIZE = 8;

/// Passes the input on in whole blocks and keeps the rest in `block`. `length` counts the bytes of the message.
template<typename AddBlock>
void addInBlocks(unsigned char* block, unsigned long long& length, unsigned char const* data, int n, AddBlock addBlock)
{
    // The length alone tells how full `block` is: after 70 bytes, 6 wait in it. So setting the
    // length to 0 is enough to empty it.
    int const used = static_cast<int>(length % BLOCK_SIZE);
    length += static_cast<unsigned int>(n);
    if (used > 0) {
        int const part = std::min(n, BLOCK_SIZE - used);
        std::memcpy(block + used, data, static_cast<std::size_t>(part));
        if (used + part < BLOCK_SIZE)
            return;
        addBlock(block);
        data += part;
        n -= part;
    }
    for (; n >= BLOCK_SIZE; data += BLOCK_SIZE, n -= BLOCK_SIZE)
        addBlock(data);
    // Fewer than 64 bytes are left here. They go to the front, where the next call and finish()
    // expect them.
    std::memcpy(block, data, static_cast<std::size_t>(n));
}

/// The digest of a message that ends with the first bytes of `block`; `state` is a copy, so the message can go on.
template<std::size_t WORDS, typename AddBlock>
std::array<unsigned char, 4 * WORDS> finish(
    std::array<unsigned int, WORDS> state, unsigned char const* block, unsigned long long length, std::endian order, AddBlock addBlock)
{
    int const used = static_cast<int>(length % BLOCK_SIZE);
    // The byte 0x80 and the length need nine bytes behind the message. After 55 bytes they just
    // fit into the block (55 + 9 = 64); after 56 a second block is needed.
    int const end = used < BLOCK_SIZE - LENGTH_SIZE ? BLOCK_SIZE : 2 * BLOCK_SIZE;
    unsigned char last[2 * BLOCK_SIZE] = {};
    std::memcpy(last, block, static_cast<std::size_t>(used));
    last[used] = 0x80;
    // Counted in bits, so 24 for "abc", and placed at the very end of the last block.
    storeValue(last + end - LENGTH_SIZE, 8 * length, order);
    for (int i = 0; i < end; i += BLOCK_SIZE)
        addBlock(state, last + i);

    std::array<unsigned char, 4 * WORDS> digest;
    for (std::size_t i = 0; i < WORDS; ++i)
        storeValue(&digest[4 * i], state[i], order);
    return digest;
}

/// 2^32 times the absolute sine of 1, 2, 3 and so on.
constexpr unsigned int MD5_SINES[64]
    = {0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501, 0x698098D8, 0x8B44F7AF, 0xFFFF5BB1,
        0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821, 0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453,
        0xD8A1E681, 0xE7D3FBC8, 0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A, 0xFFFA3942,
        0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70, 0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05,
        0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665, 0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D,
        0x85845DD1, 0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391};

constexpr int MD5_ROTATIONS[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

void addMD5Block(std::array<unsigned int, 4>& state, unsigned char const* block)
{
    auto [a, b, c, d] = state;
#pragma GCC unroll 64
    for (int step = 0; step < 64; ++step) {
        int const round = step / 16;
        // Each round takes all 16 words, but in another order: the second begins with 1, 6, 11, 0,
        // the third with 5, 8, 11, 14.
        int const word = (round == 0 ? step : round == 1 ? 5 * step + 1 : round == 2 ? 3 * step + 5 : 7 * step) % 16;
        unsigned int sum = a + MD5_SINES[step] + loadValue<unsigned int>(block + 4 * word, std::endian::little);
        if (round == 0)
            sum += d ^ (b & (c ^ d));
        else if (round == 1)
            sum += (c & ~d) + (b & d); // no bit is in both: a sum does what an "or" does, sooner
        else if (round == 2)
            sum += b ^ c ^ d;
        else
            sum += c ^ (b | ~d);
        a = d;
        d = c;
        c = b;
        // `c` has just taken the old `b`, so this may now change it. The order of these four
        // assignments matters.
        b += std::rotl(sum, MD5_ROTATIONS[round][step % 4]);
    }
    state[0] += a;
    state[1] += b;
    state[2] += c;
    state[3] += d;
}

void addSHA1Block(std::array<unsigned int, 5>& hash, unsigned char const* block)
{
    unsigned int words[16];
    for (int i = 0; i < 16; ++i)
        words[i] = loadValue<unsigned int>(block + 4 * i, std::endian::big);
    auto [a, b, c, d, e] = hash;
#pragma GCC unroll 80
    for (int step = 0; step < 80; ++step) {
        // Sixteen words serve as a ring for all 80 steps. `word` still holds the value from 16
        // steps ago; +13, +8 and +2 modulo 16 reach those from 3, 8 and 14 steps ago.
        unsigned int& word = words[step % 16];
        if (step >= 16)
            word = std::rotl(words[(step + 13) % 16] ^ words[(step + 8) % 16] ^ words[(step + 2) % 16] ^ word, 1);
        unsigned int sum = std::rotl(a, 5) + e + word;
        if (step < 20)
            sum += (d ^ (b & (c ^ d))) + 0x5A827999;
        else if (step < 40)
            sum += (b ^ c ^ d) + 0x6ED9EBA1;
        else if (step < 60)
            sum += ((b & c) | (d & (b | c))) + 0x8F1BBCDC;
        else
            sum += (b ^ c ^ d) + 0xCA62C1D6;
        e = d;
        d = c;
        c = std::rotl(b, 30);
        b = a;
        a = sum;
    }
    // The old hash is added to the result, so every block depends on all blocks before it.
    hash[0] += a;
    hash[1] += b;
    hash[2] += c;
    hash[3] += d;
    hash[4] += e;
}

}

void Checksum::update(unsigned char b)
{
    update(&b, 1);
}

void Checksum::update(unsigned char const* data, int n)
{
    // Must return before the text becomes stale: once an MD5 has been read its state is reset, and
    // computing again would give the digest of an empty message.
    if (!data || n < 1)
        return;
    m_stale = true;
    addInputData(data, n);
}

void Checksum::reset()
{
    resetChecksum();
    m_value.setLength(0);
    m_stale = true;
}

void Checksum::calculateValue()
{
    if (!m_stale)
        return;
    m_value.setLength(0);
    computeValue();
    m_stale = false;
}

String const& Checksum::getValue()
{
    calculateValue();
    return m_value;
}

void Checksum::setChecksumValue(unsigned char* digest, int n)
{
    // The text stays empty when the form is neither of the two.
    m_value.setLength(0);
    if (m_valueForm == HEXADECIMAL) {
        // Two digits for each byte keep leading zeros, so an MD5 has 32 characters and a SHA-1 has
        // 40.
        for (int i = 0; i < n; ++i)
            m_value.appendInteger(digest[i], 2, 16);
    } else if (m_valueForm == BASE32) {
        Base32Encoder encoder;
        encoder.update(reinterpret_cast<char const*>(digest), n);
        m_value = encoder.getValue();
    }
}

void Checksum::setChecksumValue(unsigned int number)
{
    String digits;
    digits.appendInteger(number, 8, 16);
    setChecksumValue(reinterpret_cast<unsigned char*>(digits.value()), digits.length());
}

void CRC32Checksum::addInputData(unsigned char const* data, int n)
{
    // zlib goes on from the earlier result, so the pieces give the same value as the whole input
    // at once.
    m_crc = static_cast<unsigned int>(crc32(m_crc, data, static_cast<unsigned int>(n)));
}

// Bits leave `value` at the low end and enter the result there too, so the first one ends up
// highest: 3 with 4 bits goes through 1, 3, 6 to 12. Higher bits of `value` are dropped.
unsigned int CRC32Checksum::reflect(unsigned int value, int bits)
{
    unsigned int reflected = 0;
    for (; bits > 0; --bits, value >>= 1)
        reflected = reflected << 1 | (value & 1);
    return reflected;
}

void Adler32Checksum::addInputData(unsigned char const* data, int n)
{
    m_sums = static_cast<unsigned int>(adler32(m_sums, data, static_cast<unsigned int>(n)));
}

void MD5Checksum::addInputData(unsigned char const* data, int n)
{
    addInBlocks(m_block, m_length, data, n, [this](unsigned char const* block) { addMD5Block(m_state, block); });
}

void MD5Checksum::resetChecksum()
{
    m_state = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476};
    m_length = 0;
}

void MD5Checksum::computeValue()
{
    auto digest = finish(m_state, m_block, m_length, std::endian::little, addMD5Block);
    setChecksumValue(digest.data(), static_cast<int>(digest.size()));
    // The text is already stored, so the state can begin anew for the next update().
    resetChecksum();
}

void SHA1Checksum::addInputData(unsigned char const* data, int n)
{
    addInBlocks(m_block, m_length, data, n, [this](unsigned char const* block) { addSHA1Block(m_hash, block); });
}

void SHA1Checksum::resetChecksum()
{
    m_hash = {0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    m_length = 0;
}

void SHA1Checksum::computeValue()
{
    // Works on a copy of the hash and only reads the block, so later input continues the same
    // message.
    auto digest = finish(m_hash, m_block, m_length, std::endian::big, addSHA1Block);
    setChecksumValue(digest.data(), static_cast<int>(digest.size()));
}

}
