#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/sanitiser/OpenTypeFile.h"

namespace qel::sanitiser {

/// Checks a TrueType font before it is given to browsers, which refuse damaged ones:
///
///     std::unique_ptr<TTFFile> const file(TTFFile::New("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
///     bool const isSound = sanitiser::Sanitiser().validate(file.get()) == 0;
///
/// The functions return 0 for a sound font, 14 for old Macintosh fonts, and 9 for what is refused or can't be read. Collections and WOFF
/// files are refused, so check a font before you write it as WOFF. One object may check several fonts, one after the other.
class Sanitiser {
public:
    Sanitiser() = default;

    /// The stream must be open and stand at its start. For write() it must still be there.
    int validate(TTFInputStream&);
    /// Takes the block, which must come from `new[]`, and frees it.
    int validate(HVMEM__* font, unsigned int size);
    /// The file stays yours. It may be open or closed, and is the same afterwards.
    int validate(TTFFile*);

    /// In spite of its name this writes no font: it copies the tables of the font that was checked, one behind the other, without the
    /// directory.
    int write(BinaryOutputStream&);
    /// Calls validate(), and for a sound font write().
    int sanitise(TTFInputStream&, BinaryOutputStream&);
    /// In spite of its name this only calls validate(): it doesn't set `output`.
    int sanitise(HVMEM__* font, unsigned int size, HVMEM__*& output, unsigned int& outputSize);

    /// Set this to have the findings printed. The stream stays yours.
    PrintStream* errorStream = nullptr;

private:
    int validateAndRelease(TTFInputStream*, char const* failureMessage);

    OpenTypeFile m_font;
};

}
