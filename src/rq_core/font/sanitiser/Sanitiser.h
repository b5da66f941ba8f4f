#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/sanitiser/OpenTypeFile.h"

namespace qel::sanitiser {

/// Decides whether a TrueType font is sound enough to be offered to anybody. Results are 0 for a sound font, 9 for one that is refused or
/// can't be read, and 14 for other kinds of OpenType fonts. One object may check one font after the other.
class Sanitiser {
public:
    Sanitiser() = default;

    /// Reads from the stream's position, and the tables from the start. While the stream stays, write() can copy them.
    int validate(TTFInputStream&);
    /// Takes the block, which came from `new[]`, and frees it, whatever the result.
    int validate(HVMEM__* font, unsigned int size);
    /// The file stays the caller's. It may be closed, and then is closed again.
    int validate(TTFFile*);

    /// Copies the tables of the font that was checked, as they were read, one after the other: no header, no directory.
    int write(BinaryOutputStream&);
    /// Checks, and writes a sound font's tables.
    int sanitise(TTFInputStream&, BinaryOutputStream&);
    /// Only checks: nothing is put into `output`. Takes the block as validate() does.
    int sanitise(HVMEM__* font, unsigned int size, HVMEM__*& output, unsigned int& outputSize);

    /// What is found is printed here; null for nowhere. It stays the caller's.
    PrintStream* errorStream = nullptr;

private:
    int validateAndRelease(TTFInputStream*, char const* failureMessage);

    OpenTypeFile m_font;
};

}
