#pragma once

#include "rq_core/win32v/rqcore/character_maps.h"

#include <cstddef>

// Maps are stored as small programs. They write the Unicode values of 256 codes, from code 1 on unless MAP_POSITION says otherwise.
//
// The map file of a host (CharMapHost) begins with the bytes FF 56 4D 52 FF and 11 that aren't read. A directory follows: for each map its
// id and the offset of its program, by rising ids, and then two entries more. The programs come right behind it, in the same order. Each
// ends where the next one begins, and the last one at the offset in the first of the two entries; the rest of these doesn't count.
//
// All numbers are big-endian; ids and offsets have 4 bytes.

namespace qel {

/// Other numbers do nothing.
enum MapOpcode : unsigned char {
    MAP_END = 1,
    MAP_IDENTITY = 2,   ///< every code is its own value
    MAP_FILL = 3,       ///< value: for every code
    MAP_COPY = 4,       ///< id: of the map to copy
    MAP_POSITION = 5,   ///< code
    MAP_VALUE = 6,      ///< value
    MAP_VALUES = 7,     ///< n, n values
    MAP_COUNT = 8,      ///< n, first value: the next n numbers
    MAP_LOW_BYTES = 9,  ///< n, high byte, n low bytes
    MAP_REPEAT = 10,    ///< n, value
    MAP_COPY_PART = 11, ///< id, first code, last code, the other map's first code
};

struct BuiltInMap {
    unsigned int id;
    unsigned char const* program;
    std::size_t size;
    /// Nothing is known of the set but its id: a map in the host's file is better.
    bool isStandIn = false;
};

/// The program of a code page that begins with ASCII.
struct CodePageProgram {
    explicit consteval CodePageProgram(char16_t const (&upperHalf)[129])
    {
        unsigned char* out = bytes + 5;
        for (int i = 0; i < 128; ++i) {
            *out++ = static_cast<unsigned char>(upperHalf[i] >> 8);
            *out++ = static_cast<unsigned char>(upperHalf[i]);
        }
        *out = MAP_END;
    }

    unsigned char bytes[5 + 2 * 128 + 1] = {MAP_IDENTITY, MAP_POSITION, 128, MAP_VALUES, 128};
};

inline constexpr unsigned char IDENTITY[] = {MAP_IDENTITY, MAP_END};
inline constexpr unsigned char COUNT_FROM_1[] = {MAP_COUNT, 255, 0, 1, MAP_END};

// The tables are those that the Unicode Consortium publishes for these sets.

inline constexpr CodePageProgram CODE_PAGE_437(u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒ"
                                               u"áíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
                                               u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
                                               u"αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0");

inline constexpr CodePageProgram CODE_PAGE_850(u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
                                               u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
                                               u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀"
                                               u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0");

/// Codes without a character are their own values.
inline constexpr CodePageProgram CODE_PAGE_1252(u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ"
                                                u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
                                                u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
                                                u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ");

inline constexpr CodePageProgram MACINTOSH_ROMAN(u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü"
                                                 u"†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø"
                                                 u"¿¡¬√ƒ≈∆«»…\u00A0ÀÃÕŒœ–—“”‘’÷◊ÿŸ⁄€‹›ﬁﬂ"
                                                 u"‡·‚„‰ÂÊÁËÈÍÎÏÌÓÔ\uF8FFÒÚÛÙıˆ˜¯˘˙˚¸˝˛ˇ");

/// Code 0 is left out: it is 0.
inline constexpr unsigned char EBCDIC_037[] = {
    // clang-format off
    MAP_LOW_BYTES, 255, 0,
          0x01, 0x02, 0x03, 0x9C, 0x09, 0x86, 0x7F, 0x97, 0x8D, 0x8E, 0x0B, 0x0C, 0x0D, 0x0E, 0x0F,
    0x10, 0x11, 0x12, 0x13, 0x9D, 0x85, 0x08, 0x87, 0x18, 0x19, 0x92, 0x8F, 0x1C, 0x1D, 0x1E, 0x1F,
    0x80, 0x81, 0x82, 0x83, 0x84, 0x0A, 0x17, 0x1B, 0x88, 0x89, 0x8A, 0x8B, 0x8C, 0x05, 0x06, 0x07,
    0x90, 0x91, 0x16, 0x93, 0x94, 0x95, 0x96, 0x04, 0x98, 0x99, 0x9A, 0x9B, 0x14, 0x15, 0x9E, 0x1A,
    0x20, 0xA0, 0xE2, 0xE4, 0xE0, 0xE1, 0xE3, 0xE5, 0xE7, 0xF1, 0xA2, 0x2E, 0x3C, 0x28, 0x2B, 0x7C,
    0x26, 0xE9, 0xEA, 0xEB, 0xE8, 0xED, 0xEE, 0xEF, 0xEC, 0xDF, 0x21, 0x24, 0x2A, 0x29, 0x3B, 0xAC,
    0x2D, 0x2F, 0xC2, 0xC4, 0xC0, 0xC1, 0xC3, 0xC5, 0xC7, 0xD1, 0xA6, 0x2C, 0x25, 0x5F, 0x3E, 0x3F,
    0xF8, 0xC9, 0xCA, 0xCB, 0xC8, 0xCD, 0xCE, 0xCF, 0xCC, 0x60, 0x3A, 0x23, 0x40, 0x27, 0x3D, 0x22,
    0xD8, 0x61, 0x62, 0x63, 0x64, 0x65, 0x66, 0x67, 0x68, 0x69, 0xAB, 0xBB, 0xF0, 0xFD, 0xFE, 0xB1,
    0xB0, 0x6A, 0x6B, 0x6C, 0x6D, 0x6E, 0x6F, 0x70, 0x71, 0x72, 0xAA, 0xBA, 0xE6, 0xB8, 0xC6, 0xA4,
    0xB5, 0x7E, 0x73, 0x74, 0x75, 0x76, 0x77, 0x78, 0x79, 0x7A, 0xA1, 0xBF, 0xD0, 0xDD, 0xDE, 0xAE,
    0x5E, 0xA3, 0xA5, 0xB7, 0xA9, 0xA7, 0xB6, 0xBC, 0xBD, 0xBE, 0x5B, 0x5D, 0xAF, 0xA8, 0xB4, 0xD7,
    0x7B, 0x41, 0x42, 0x43, 0x44, 0x45, 0x46, 0x47, 0x48, 0x49, 0xAD, 0xF4, 0xF6, 0xF2, 0xF3, 0xF5,
    0x7D, 0x4A, 0x4B, 0x4C, 0x4D, 0x4E, 0x4F, 0x50, 0x51, 0x52, 0xB9, 0xFB, 0xFC, 0xF9, 0xFA, 0xFF,
    0x5C, 0xF7, 0x53, 0x54, 0x55, 0x56, 0x57, 0x58, 0x59, 0x5A, 0xB2, 0xD4, 0xD6, 0xD2, 0xD3, 0xD5,
    0x30, 0x31, 0x32, 0x33, 0x34, 0x35, 0x36, 0x37, 0x38, 0x39, 0xB3, 0xDB, 0xDC, 0xD9, 0xDA, 0x9F,
    MAP_END,
    // clang-format on
};

inline constexpr BuiltInMap BUILT_IN_MAPS[] = {
    {0x00080101, IDENTITY, sizeof IDENTITY},
    {0x00080109, IDENTITY, sizeof IDENTITY, true},
    {0x10000100, COUNT_FROM_1, sizeof COUNT_FROM_1},
    {CHARSET_DOS, CODE_PAGE_437.bytes, sizeof CODE_PAGE_437},
    {0x13520100, CODE_PAGE_850.bytes, sizeof CODE_PAGE_850},
    {CHARSET_WESTERN, CODE_PAGE_1252.bytes, sizeof CODE_PAGE_1252},
    {0x201A0100, IDENTITY, sizeof IDENTITY, true},
    {0x40250100, EBCDIC_037, sizeof EBCDIC_037},
    {CHARSET_MACINTOSH_ROMAN, MACINTOSH_ROMAN.bytes, sizeof MACINTOSH_ROMAN},
};

}
