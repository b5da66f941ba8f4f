#pragma once

#include "rq_core/win32v/rqcore/character_maps.h"

// The table of all character maps. Take the lock "Data.CharMap" before you call these. Ids may have the bit CHARSET_AS_UNICODE.

namespace qel {

/// Forgets everything and starts with the built-in maps. Returns the result of Win32VCharMapInit().
unsigned int startUnicodeMaps(CharMapHost const&);
void endUnicodeMaps();

/// The Unicode values of a map's 256 codes, or null.
unsigned short const* unicodeMap(unsigned int id);
/// The 256 values with their codes, sorted by character, then by code. The next call may overwrite them.
CharMapPair const* sortedUnicodeMap(unsigned int id);
/// The lowest id from this one on that has a map, or 0.
unsigned int nextUnicodeMap(unsigned int id);

/// How often memory or the file failed. Don't keep a result that was made while this number rose: a map that seemed to be missing may be
/// there next time.
unsigned int unicodeMapFailures();

/// Runs a map's program. False when it wants to write where no code can be, or names a map that is out of reach.
bool expandUnicodeMap(unsigned short* values, unsigned char const* program);

}
