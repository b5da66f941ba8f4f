#include "rq_core/font/sanitiser/Os2.h"

#include <algorithm>

namespace qel::sanitiser {

namespace {

constexpr unsigned int RESERVED_TYPE = 0x0001;
constexpr unsigned int TYPE_BITS = 0x030F;

constexpr unsigned int SIZE_OF_VERSION_0 = 78;
constexpr unsigned int SIZE_OF_VERSION_2 = 96;

/// Leaves only one of the bits that say how the font may be embedded: the strictest.
unsigned short correctedType(unsigned int type)
{
    if (type & Os2::RESTRICTED)
        type &= ~(Os2::PREVIEW_AND_PRINT | Os2::EDITABLE);
    else if (type & Os2::PREVIEW_AND_PRINT)
        type &= ~(RESERVED_TYPE | Os2::EDITABLE);
    return static_cast<unsigned short>(type & TYPE_BITS);
}

}

Os2::~Os2() = default;

int Os2::read()
{
    note("OS/2 read.");
    if (int const result = readStyle())
        return result;
    if (int const result = readCharacters())
        return result;
    return readExtensions();
}

int Os2::readStyle()
{
    if (!seekTo(0)
        || !readFields(version, xAvgCharWidth, usWeightClass, usWidthClass, fsType, ySubscriptXSize, ySubscriptYSize, ySubscriptXOffset,
            ySubscriptYOffset, ySuperscriptXSize, ySuperscriptYSize, ySuperscriptXOffset, ySuperscriptYOffset, yStrikeoutSize,
            yStrikeoutPosition, sFamilyClass))
        return failure("os/2 error reading data.");
    if (version > 4)
        return failure("os/2 bad version.");
    if (usWeightClass < 100 || usWeightClass > 900 || usWeightClass % 100 != 0) {
        warning("os/2 bad weight class.");
        usWeightClass = 400;
    }
    if (usWidthClass < 1 || usWidthClass > 9) {
        warning("os/2 bad width class.");
        usWidthClass = std::clamp<unsigned short>(usWidthClass, 1, 9);
    }
    fsType = correctedType(fsType);
    raiseToZero(ySubscriptXSize, "os/2 bad subscript x size.");
    raiseToZero(ySubscriptYSize, "os/2 bad subscript y size.");
    raiseToZero(ySuperscriptXSize, "os/2 bad superscript x size.");
    raiseToZero(ySuperscriptYSize, "os/2 bad superscript y size.");
    raiseToZero(yStrikeoutSize, "os/2 bad strikeout size.");
    return readFully(*m_input, panose, sizeof panose) == sizeof panose ? 0 : failure("os/2 error reading panose data.");
}

int Os2::readCharacters()
{
    if (!readFields(ulUnicodeRange1, ulUnicodeRange2, ulUnicodeRange3, ulUnicodeRange4, achVendID, fsSelection, usFirstCharIndex,
            usLastCharIndex, sTypoAscender, sTypoDescender, sTypoLineGap, usWinAscent, usWinDescent))
        return failure("os/2 error reading data.");
    unsigned int selection = fsSelection;
    if (selection & REGULAR)
        selection &= ~(ITALIC | BOLD);
    if (version < 4 && (selection & SELECTION_BITS_SINCE_VERSION_4))
        return failure("os/2 error, fsSelection bad value.");
    fsSelection = static_cast<unsigned short>(selection & SELECTION_BITS);
    if (usFirstCharIndex > usLastCharIndex)
        return failure("os/2 firsCharIndex > lastCharIndex.");
    raiseToZero(sTypoLineGap, "os/2 typoLineGap < 0.");
    return 0;
}

/// Reads the fields that versions 1 and 2 have added. A table that is too short for its version counts as an earlier one.
int Os2::readExtensions()
{
    if (version > 0 && m_entry.length < SIZE_OF_VERSION_0)
        version = 0;
    if (version == 0)
        return 0;
    if (!readFields(ulCodePageRange1, ulCodePageRange2))
        return failure("os/2 error reading code page ranges.");
    if (version > 1 && m_entry.length < SIZE_OF_VERSION_2) {
        warning("os/2 bad version number");
        version = 1;
    }
    if (version == 1)
        return 0;
    if (!readFields(sxHeight, sCapHeight, usDefaultChar, usBreakChar, usMaxContext))
        return failure("os/2 error reading code data.");
    raiseToZero(sxHeight, "os/2 bad sxHeight");
    shouldWrite(true);
    return 0;
}

void Os2::raiseToZero(short& field, char const* message)
{
    if (field >= 0)
        return;
    warning(message);
    field = 0;
}

int Os2::write(BinaryOutputStream& output)
{
    return copyTo(output, "Bad os/2 table read.");
}

}
