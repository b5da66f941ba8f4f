/*
 * Turns what a font says about its encodings into character sets and registers the faces that go
 * with them. getFontInfo() describes a single cmap record by way of getSOEncoding(), while
 * enumerateUnicodeCodePages() reads six fields of the table OS/2 and walks their bits with the
 * mask arrays. The BitCharset tables lead from a bit to its character set, and letterOf() searches
 * the same tables by character set. Tables, mask arrays and fields must keep one order: code pages
 * 1 and 2, then ranges 1 to 4.
 */
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"

#include <algorithm>
#include <bit>
#include <span>

namespace qel {

namespace {

constexpr unsigned int END = 0xFFFFFFFF;

// The bit counts from 0 within one 32-bit field, not across the whole table. The range that OS/2
// numbers 52 is therefore bit 20 of the second range field, as 52 - 32 = 20.
struct BitCharset {
    int bit;
    unsigned int charset;
    unsigned short letter; ///< see FontLibrary::letterOf()
};

// Which character sets the bits in the table OS/2 stand for

constexpr BitCharset CODE_PAGES_1[] = {
    {30, CHARSET_MACINTOSH_ROMAN, u'A'},
    {21, CHARSET_KOREAN_JOHAB, u'\uAC00'},
    {20, CHARSET_TRADITIONAL_CHINESE, u'\u5011'},
    {19, CHARSET_KOREAN, u'\uAC00'},
    {18, CHARSET_SIMPLIFIED_CHINESE, u'\u4EEC'},
    {17, CHARSET_JAPANESE, u'\u3042'},
    {16, 0x136A0100, u'\u0E01'}, // Thai
    {7, 0x14E90100, u'\u0101'},  // Baltic
    {6, 0x14E80100, u'\u0627'},  // Arabic
    {5, 0x14E70100, u'\u05D0'},  // Hebrew
    {4, 0x14E60100, u'\u011F'},  // Turkish
    {3, CHARSET_GREEK, u'\u03B1'},
    {2, CHARSET_CYRILLIC, u'\u0416'},
    {1, CHARSET_CENTRAL_EUROPEAN, u'\u0142'},
    {0, CHARSET_WESTERN, u'A'},
};
constexpr BitCharset CODE_PAGES_2[] = {
    {31, CHARSET_DOS, u'A'},     // 437
    {30, 0x13520100, u'A'},      // 850
    {29, 0x12C40100, u'\u0627'}, // Arabic ASMO 708
    {28, 0x12E10100, u'\u03B1'}, // 737
    {27, 0x13070100, u'\u0101'}, // 775
    {26, 0x13540100, u'\u0142'}, // 852
    {25, 0x13570100, u'\u0416'}, // 855
    {24, 0x13590100, u'\u011F'}, // 857
    {23, 0x135C0100, u'A'},      // 860
    {22, 0x135D0100, u'A'},      // 861
    {21, 0x135E0100, u'\u05D0'}, // 862
    {20, 0x135F0100, u'A'},      // 863
    {19, 0x13600100, u'\u0627'}, // 864
    {18, 0x13610100, u'A'},      // 865
    {17, 0x13620100, u'\u0416'}, // 866
    {16, 0x13650100, u'\u03B1'}, // 869
};
constexpr BitCharset RANGES_1[] = {
    {15, 0x81170100, u'\u0915'}, // Devanagari
    {28, 0x81250100, u'\u1100'}, // Hangul Jamo
};
constexpr BitCharset RANGES_2[] = {
    {20, 0x81480100, u'\u3131'}, // Hangul Compatibility Jamo
    {24, 0x814C0000, u'\uAC00'}, // Hangul syllables
    {31, 0x815A0100, u'\uFB56'}, // Arabic Presentation Forms-A
};
constexpr BitCharset RANGES_3[] = {
    {3, 0x815F0100, u'\uFE8D'}, // Arabic Presentation Forms-B
};
// Indexed by the number of the field, 0 to 5. The empty last entry keeps the index valid for the
// fourth range field, so charsetOf(5, bits) gives 0 for any bits.
constexpr std::span<BitCharset const> CHARSETS[] = {CODE_PAGES_1, CODE_PAGES_2, RANGES_1, RANGES_2, RANGES_3, {}};

/// The character set of a bit that is set, the first in the table above; 0 when no bit has one.
unsigned int charsetOf(std::size_t field, unsigned int bits)
{
    // With several bits set, the order of the rows decides. CODE_PAGES_1 has its higher bits
    // first: 0x00020001 has the bits 17 and 0, and gives CHARSET_JAPANESE, not CHARSET_WESTERN.
    for (BitCharset const& row : CHARSETS[field]) {
        if (bits >> row.bit & 1)
            return row.charset;
    }
    return 0;
}

/// A mask for each bit that is set, from the lowest on. END follows.
template<unsigned int BITS>
consteval auto masksOf()
{
    std::array<unsigned int, std::popcount(BITS) + 1> masks{};
    unsigned int left = BITS;
    for (unsigned int& mask : masks) {
        // left & -left isolates the lowest bit, and left & (left - 1) removes it: 6 gives 2, then
        // 4, then END. The array has one place more than there are bits, so END gets in exactly
        // once.
        mask = left ? left & -left : END;
        left &= left - 1;
    }
    return masks;
}

}

// Bits 0 to 7, 16 to 21 and 30 make 15 masks, and END makes 16 entries. The sizes must be the
// number of bits plus one, or this doesn't compile. A new row in CODE_PAGES_1 needs its bit here
// too, or no face is registered for it.
constinit std::array<unsigned int, 16> const FontLibrary::m_dwCodePageOneBits = masksOf<0x403F00FF>();
constinit std::array<unsigned int, 17> const FontLibrary::m_dwCodePageTwoBits = masksOf<0xFFFF0000>();
constinit std::array<unsigned int, 33> const FontLibrary::m_dwUnicodeRangeOneBits = masksOf<0xFFFFFFFF>();
constinit std::array<unsigned int, 33> const FontLibrary::m_dwUnicodeRangeTwoBits = masksOf<0xFFFFFFFF>();
constinit std::array<unsigned int, 33> const FontLibrary::m_dwUnicodeRangeThreeBits = masksOf<0xFFFFFFFF>();
constinit std::array<unsigned int, 28> const FontLibrary::m_dwUnicodeRangeFourBits = masksOf<0x07FFFFFF>();

unsigned short FontLibrary::getFontInfo(GDIFONTINFOtag* info, TTFFont* font, unsigned short cmapIndex)
{
    constexpr short USUAL_SIZE = 10;
    *info = {.charset = CHARSET_UNKNOWN, .size = USUAL_SIZE};
    if (!font)
        return 0;
    if (char const* const family = requiredTable(font->m_name).GetNameSB(TTFTableName::FAMILY))
        setFaceName(info->faceName, family);
    unsigned short platform, encoding;
    if (requiredTable(font->m_cmap).GetPlatformEncoding(cmapIndex, platform, encoding))
        info->charset = getSOEncoding(font, platform, encoding);
    return info->charset != CHARSET_UNKNOWN;
}

unsigned int FontLibrary::getSOEncoding(TTFFont* font, unsigned short platform, unsigned short encoding)
{
    constexpr unsigned int OF_WINDOWS[] = {CHARSET_OTHER_SYMBOLS, CHARSET_UNICODE, CHARSET_JAPANESE, CHARSET_SIMPLIFIED_CHINESE,
        CHARSET_TRADITIONAL_CHINESE, CHARSET_KOREAN, CHARSET_KOREAN_JOHAB};
    // Records for Unicode and Macintosh Roman count only when the font has no other record. Of (0,
    // 3), (1, 0) and (3, 1) just the last gets a character set, CHARSET_UNICODE; for the others
    // getFontInfo() returns 0.
    bool const isOnlyOne = requiredTable(font->m_cmap).numTables == 1;
    unsigned int charset = CHARSET_UNKNOWN;
    switch (platform) {
    case 0: // Unicode
        return isOnlyOne ? CHARSET_UNICODE : CHARSET_UNKNOWN;
    case 1: // Macintosh
        if (encoding == 0)
            return isOnlyOne ? CHARSET_MACINTOSH_ROMAN : CHARSET_UNKNOWN;
        return encoding == 3 ? CHARSET_KOREAN_JOHAB : encoding == 25 ? CHARSET_SIMPLIFIED_CHINESE : CHARSET_UNKNOWN;
    case 3: // Windows
        // The encoding is the index, so encoding 10 is past the seven entries and stays
        // CHARSET_UNKNOWN.
        if (encoding < std::size(OF_WINDOWS))
            charset = OF_WINDOWS[encoding];
        if (encoding == 0)
            getCharsetFromName(requiredTable(font->m_name).GetNameSB(TTFTableName::FAMILY), &charset);
        return charset;
    default:
        return CHARSET_UNKNOWN;
    }
}

unsigned short FontLibrary::getCharsetFromName(char const* familyName, unsigned int* charset)
{
    constexpr unsigned int UNKNOWN = 1;
    unsigned int const found = CharMapUtils::getCharSetFromName(WString(familyName).value(), UNKNOWN);
    if (found == UNKNOWN)
        return 0;
    *charset = found;
    return 1;
}

unsigned int FontLibrary::determineUnicodeCodePage(GDIFONTINFOtag*, TTFFont* font, unsigned int* codePages1, unsigned int* codePages2,
    unsigned int* ranges1, unsigned int* ranges2, unsigned int* ranges3, unsigned int* ranges4)
{
    TTFTableOs2 const& os2 = requiredTable(font->m_os2);
    // This return comes before the fields are cleared. A caller that reads them afterwards must
    // have set them to zero itself, as enumerateUnicodeCodePages() does.
    if (os2.version == 0)
        return CHARSET_OLD_UNICODE;
    *codePages1 = *codePages2 = *ranges1 = *ranges2 = *ranges3 = *ranges4 = 0;
    if (!requiredTable(font->m_cmap).hasUnicode())
        return 0;
    if (!os2.hasOnlySymbols()) {
        *codePages1 = os2.ulCodePageRange1;
        *codePages2 = os2.ulCodePageRange2;
    }
    *ranges1 = os2.ulUnicodeRange1;
    *ranges2 = os2.ulUnicodeRange2;
    *ranges3 = os2.ulUnicodeRange3;
    *ranges4 = os2.ulUnicodeRange4;
    return *codePages1 | *codePages2 | *ranges1 | *ranges2 | *ranges3 | *ranges4 ? CHARSET_UNICODE : 0;
}

unsigned int FontLibrary::unicodeToSOCharSet(unsigned int codePages1, unsigned int codePages2, unsigned int ranges1, unsigned int ranges2,
    unsigned int ranges3, unsigned int ranges4)
{
    unsigned int const fields[] = {codePages1, codePages2, ranges1, ranges2, ranges3, ranges4};
    for (std::size_t i = 0; i < std::size(fields); ++i) {
        // The first field that isn't 0 settles the result, even when none of its bits has a row:
        // later fields aren't tried.
        if (fields[i])
            return charsetOf(i, fields[i]);
    }
    return 0;
}

unsigned short FontLibrary::letterOf(unsigned int charset)
{
    if (charset == CHARSET_UNICODE)
        return 'A';
    // The rows hold plain values, so the caller has to take CHARSET_AS_UNICODE off first, as
    // findAnyFace() does. 0x14E80100, for example, gives U+0627.
    for (std::span<BitCharset const> const rows : CHARSETS) {
        for (BitCharset const& row : rows) {
            if (row.charset == charset)
                return row.letter;
        }
    }
    return 0;
}

FontFace* FontLibrary::enumerateUnicodeCodePages(GDIFONTINFOtag* info, TTFFont* font, int cmapIndex)
{
    auto const take = [&](unsigned int charset) {
        info->charset = charset;
        return m_tracker->takeFont(info, font, cmapIndex);
    };
    if (!font)
        return take(info->charset);
    unsigned int fields[6] = {};
    unsigned int const charset
        = determineUnicodeCodePage(info, font, &fields[0], &fields[1], &fields[2], &fields[3], &fields[4], &fields[5]);
    // CHARSET_OLD_UNICODE is passed on as it is. 0, for a font without Unicode or without any bit,
    // becomes Western, so that the font is still offered to the font map.
    if (charset != CHARSET_UNICODE)
        return take(charset ? charset : CHARSET_WESTERN | CHARSET_AS_UNICODE);

    std::span<unsigned int const> const masks[] = {m_dwCodePageOneBits, m_dwCodePageTwoBits, m_dwUnicodeRangeOneBits,
        m_dwUnicodeRangeTwoBits, m_dwUnicodeRangeThreeBits, m_dwUnicodeRangeFourBits};
    bool hasAllCodePages = true;
    FontFace* last = nullptr;
    for (std::size_t i = 0; i < std::size(fields); ++i) {
        // The last element is END and must be left out: with all its bits set it would match every
        // field that isn't 0.
        for (unsigned int const mask : masks[i].first(masks[i].size() - 1)) {
            if (fields[i] & mask)
                last = take(charsetOf(i, mask) | CHARSET_AS_UNICODE);
            else if (i < 2)
                hasAllCodePages = false;
        }
    }
    // This takes all 31 bits of the two code page lists, 15 and 16; a single missing one rules it
    // out. The face comes in addition to those for the bits.
    if (hasAllCodePages)
        return take(CHARSET_UNICODE);
    // A font that has only bits without a meaning is treated like one that has none.
    return last ? last : take(CHARSET_WESTERN | CHARSET_AS_UNICODE);
}

}
