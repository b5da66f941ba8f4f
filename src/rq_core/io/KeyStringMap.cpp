/*
 * Turns tables of byte codes into key alphabets. build() copies the codes into a map of 256
 * entries and notes their range, then chooseTerminator() reserves one byte that no key may hold
 * and gives it a code of its own. The shared maps and the public constructor both go through
 * build().
 */
#include "rq_core/io/KeyStringMap.h"

#include "rq_core/util/Exception.h"

#include <algorithm>
#include <array>
#include <climits>

namespace qel {

namespace {

constexpr int FORBIDDEN = -1;

// The codes must never change: they decide where the nodes of a trie lie, and stored tries hold their nodes in these places.

constexpr int letterOrDigitCode(int byte)
{
    if (byte >= '0' && byte <= '9')
        return byte - '0' + 1;
    if (byte >= 'A' && byte <= 'Z')
        return byte - 'A' + 11;
    if (byte >= 'a' && byte <= 'z')
        return byte - 'a' + 37;
    return FORBIDDEN;
}

constexpr int urnCode(int byte)
{
    return byte == '-' ? 63 : byte == ':' ? 64 : letterOrDigitCode(byte);
}

// A lower-case letter takes the code of the byte 32 below it: 'a' counts as 'A', which gives 65 -
// 32 + 1 = 34. The bytes 0xE0 to 0xFE fold likewise, except 0xF7.
constexpr int foldedCode(int byte)
{
    constexpr int UPPER_TO_LOWER = 'a' - 'A';
    constexpr int MULTIPLICATION_SIGN = 0xD7;
    if (byte < '`')
        return byte - ' ' + 1;
    if (byte == '`')
        return 66;
    if (byte <= 'z')
        return foldedCode(byte - UPPER_TO_LOWER);
    if (byte < 0xE0)
        return byte - '{' + 67;
    if (byte == MULTIPLICATION_SIGN + UPPER_TO_LOWER) // the division sign, which is no lower-case letter
        return 168;
    return byte == 0xFF ? 169 : foldedCode(byte - UPPER_TO_LOWER);
}

template<int FIRST, int LAST>
constexpr auto tableOf(int (*codeOf)(int))
{
    std::array<int, LAST - FIRST + 1> table{};
    for (int byte = FIRST; byte <= LAST; ++byte)
        table[static_cast<std::size_t>(byte - FIRST)] = codeOf(byte);
    return table;
}

constexpr auto FOLDED = tableOf<0x20, 0xFF>(foldedCode);
constexpr auto LETTERS_AND_NUMBERS = tableOf<0x30, 0x7F>(letterOrDigitCode);
constexpr auto URN = tableOf<0x20, 0x7F>(urnCode);

}

constexpr KeyStringMap KeyStringMap::build(int const* table, int first, int last)
{
    if (!table) {
        first = 2;
        last = 0xFF;
    }
    KeyStringMap map;
    std::fill(map.m_codes, map.m_codes + 256, FORBIDDEN);
    map.m_minCode = INT_MAX;
    map.m_maxCode = INT_MIN;
    int lowest = 0xFF;
    int highest = 0;
    // Starting at 1 keeps zero forbidden even if the table covers it.
    for (int byte = std::max(first, 1); byte <= last; ++byte) {
        int const code = table ? table[byte - first] : byte;
        if (code == FORBIDDEN)
            continue;
        map.m_codes[byte] = code;
        map.m_minCode = std::min(map.m_minCode, code);
        map.m_maxCode = std::max(map.m_maxCode, code);
        lowest = std::min(lowest, byte);
        highest = byte;
    }
    if (highest == 0)
        throw Exception(ERR_ILLEGAL_STATE, "Invalid key string map");
    map.chooseTerminator(lowest, highest);
    return map;
}

constexpr void KeyStringMap::chooseTerminator(int lowest, int highest)
{
    // A gap between the key bytes comes first, then the byte below them, then the one above.
    // lettersAndNumbers gets ':', the first byte behind '9'; defaultMap has no gap and gets 1.
    int const gap = static_cast<int>(std::find(m_codes + lowest, m_codes + highest, FORBIDDEN) - m_codes);
    int const terminator = gap < highest ? gap : lowest > 1 ? lowest - 1 : highest + 1;
    if (terminator > 0xFF)
        throw Exception(ERR_INVALID_ARGUMENT, "KeyStringMap: At least one character code must be available for internal use by Trie");
    m_terminator = static_cast<unsigned char>(terminator);
    // The new code extends the range at one end, so no other byte shares it: defaultMap goes down
    // from 2 to 1, caseInsensitive up from 169 to 170.
    m_codes[terminator] = m_minCode > 1 ? --m_minCode : ++m_maxCode;
}

// Being set at compile time, these maps are ready for the constructors of other static objects.
constinit KeyStringMap const KeyStringMap::defaultMap = build(nullptr, 0, 0);
constinit KeyStringMap const KeyStringMap::caseInsensitive = build(FOLDED.data(), 0x20, 0xFF);
constinit KeyStringMap const KeyStringMap::lettersAndNumbers = build(LETTERS_AND_NUMBERS.data(), 0x30, 0x7F);
constinit KeyStringMap const KeyStringMap::urnMap = build(URN.data(), 0x20, 0x7F);

KeyStringMap::KeyStringMap(int const* table, unsigned char first, unsigned char last)
    : KeyStringMap(build(table, first, last))
{
}

char KeyStringMap::codeToChar(int code) const
{
    // The first match wins: 34 in caseInsensitive gives 'A', not 'a'.
    std::ptrdiff_t const byte = std::find(m_codes, m_codes + 256, code) - m_codes;
    return byte < 256 ? static_cast<char>(byte) : '\0';
}

}
