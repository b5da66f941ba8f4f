#pragma once

#include "rq_core/util/Handles.h"

#include <cstddef>

// Converts characters from one character set to the first of several others that has them:
//
//     CharMapHost const host = {}; // no map file: the built-in maps do
//     Win32VCharMapInit(&host);
//     CharMapRequest request{};
//     request.source = CHARSET_WESTERN;
//     request.targetCount = 1;
//     request.targets[0] = CHARSET_DOS;
//     request.unmappable = '?'; // without it, characters that no target has become 0 and end the text
//     CharMapState state;
//     CharMapResult result;
//     Win32VCreateMap(&state, &request);
//     Win32VMapCharRtn(&state, 0xFC, &result); // result.code is 0x81
//     Win32VReleaseMap(&state);
//
// A character set is named by an id. Its upper half is the family. The low byte is the page: the high byte of the codes that one map
// covers. A map holds the Unicode values of 256 codes. Those of CHARSET_DOS, CHARSET_WESTERN, CHARSET_MACINTOSH_ROMAN and a few sets more
// are built in (code_pages.h), the others stand in a file that the host opens. CHARSET_UNICODE needs none. When the source has no map,
// every character becomes the one for those that can't be mapped.

constexpr unsigned int CHARSET_ONE_PAGE = 0x100; ///< the set has no more than 256 codes
/// On a target: it gives Unicode values in place of its codes. On a font face: it reaches the set through Unicode.
constexpr unsigned int CHARSET_AS_UNICODE = 0x400;

// In place of these three a default set of the process is used (CharMapUtils.h).
constexpr unsigned int CHARSET_UNKNOWN_CODE_PAGE = 0x10100;
constexpr unsigned int CHARSET_UNKNOWN_MACINTOSH = 0x20100;
constexpr unsigned int CHARSET_UNKNOWN = 0x30100;

constexpr unsigned int CHARSET_DOS = 0x11B50100;
constexpr unsigned int CHARSET_JAPANESE = 0x13A40000;
constexpr unsigned int CHARSET_SIMPLIFIED_CHINESE = 0x13A80000;
constexpr unsigned int CHARSET_KOREAN = 0x13B50000;
constexpr unsigned int CHARSET_TRADITIONAL_CHINESE = 0x13B60000;
constexpr unsigned int CHARSET_UNICODE = 0x14B00000;
constexpr unsigned int CHARSET_OLD_UNICODE = 0x14B10000; ///< in fonts that don't say which parts of Unicode they have
constexpr unsigned int CHARSET_CENTRAL_EUROPEAN = 0x14E20100;
constexpr unsigned int CHARSET_CYRILLIC = 0x14E30100;
constexpr unsigned int CHARSET_WESTERN = 0x14E40100;
constexpr unsigned int CHARSET_GREEK = 0x14E50100;
constexpr unsigned int CHARSET_KOREAN_JOHAB = 0x15510000;
constexpr unsigned int CHARSET_SYMBOL = 0x20000100;
constexpr unsigned int CHARSET_OTHER_SYMBOLS = 0x201B0100;   ///< a symbol font that has no set of its own
constexpr unsigned int CHARSET_MACINTOSH_ROMAN = 0x80000100; ///< also of fonts that only say "OEM character set"

struct CharMapStream;

/// What the host does for the map file. All return 0 for success.
struct CharMapStreamOperations {
    unsigned int (*close)(CharMapStream*);
    unsigned int (*read)(CharMapStream*, void* buffer, unsigned int size, unsigned int* sizeRead);
    void (*unused2)();
    /// `origin` is always 0, the start of the file.
    unsigned int (*seek)(CharMapStream*, unsigned int origin, unsigned int position);
};

struct CharMapStream {
    CharMapStreamOperations const* operations;
};

/// How the host opens the map file, whose form is described in code_pages.h.
struct CharMapHost {
    /// Returns 0 and a stream. The flags are 1 to see whether the file is there, 193 to read it.
    unsigned int (*open)(CharMapStream**, unsigned int parameter, char const* fileName, unsigned int flags);
    unsigned int parameter; ///< handed to open()
    char fileName[260];
};
static_assert(sizeof(CharMapHost) == 272);

/// An entry of a sorted map.
struct CharMapPair {
    unsigned short character; ///< Unicode
    unsigned short code;
};

/// What becomes of a character.
struct CharMapResult {
    unsigned short target; ///< its index in the request
    unsigned short code;
};

struct CharMapRequest {
    unsigned short unused0;
    unsigned short unmappable; ///< Unicode; stands for characters that no target has. 0 is the process's own
    unsigned short targetCount;
    unsigned short unused6;
    unsigned int tag; ///< the caller's; conversions with different tags share nothing
    unsigned int source;
    unsigned int targets[16]; ///< the best first
};
static_assert(offsetof(CharMapRequest, source) == 12 && sizeof(CharMapRequest) == 80);

/// What becomes of 256 codes of the source.
struct CharMapPage {
    HVMEM__* block; ///< the page itself
    unsigned short useCount;
    unsigned short page; ///< what its codes have in common: the high byte
    CharMapResult results[256];
    CharMapPage* next;
};
static_assert(offsetof(CharMapPage, results) == 12 && sizeof(CharMapPage) == 1048);

struct CharMap;

/// A conversion in use, with the two pages that it used last. It belongs to the caller.
struct CharMapState {
    unsigned short pageCodes[2]; ///< 0xFFFF: none
    CharMapPage* pages[2];
    CharMap* map; ///< null after a failure: then nothing can be mapped
};
static_assert(sizeof(CharMapState) == 32);

extern "C" {

/// The host calls this once, before all else here. A second call frees all conversions: they may not even be released any more. Returns 0,
/// or 2304 when the file can't be opened: then there are only the built-in maps.
unsigned int Win32VCharMapInit(CharMapHost const*);
/// Frees all maps, and with them every conversion and result.
unsigned int Win32VCharMapDeInit();

/// The process's own character for those that can't be mapped, 0 at first.
void Win32VCMSetGlobalUnMappableChar(unsigned short character);
unsigned short Win32VCMGetGlobalUnMappableChar();

/// Gives a map: the Unicode values of 256 codes as `unsigned short const*`, or with flag 1 as 256 pairs, sorted by character. It holds
/// only until the next map is loaded, which any conversion may do: copy what you keep. Returns 18 when there is no such map.
unsigned int Win32VCMLoadUnicodeMap(unsigned int id, void const** map, unsigned int flags);
/// Expands the program of a map into its 256 values. Returns 1; a program that writes too far ends in a bail-out with code 18.
unsigned int Win32VCMUncompressMap(unsigned short* values, unsigned char const* program);

/// Prepares a conversion. Targets without a map are passed over. When none has one, every character becomes
/// Win32VCMGetGlobalUnMappableChar(): ask Win32VCMLoadUnicodeMap() before. Returns 18 for more than 16 targets or without memory.
unsigned int Win32VCreateMap(CharMapState*, CharMapRequest const*);
/// `character` is a code of the source with 16 bits; for CHARSET_UNICODE it is a unit of UTF-16.
void Win32VMapCharRtn(CharMapState*, unsigned int character, CharMapResult*);
unsigned int Win32VReleaseMap(CharMapState*);

/// The number by which Windows fonts know a character set. Only modes 1 and 3 look at the id, the others give the fallback.
unsigned int Win32VMapDUCharSetToWin(unsigned int id, unsigned int fallback, unsigned int mode);
}

namespace qel {

/// Whether the set is that of a symbol font, which may have the same codes from 0xF000 on, too.
bool isSymbolCharset(unsigned int id);

}
