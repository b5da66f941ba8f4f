#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>

// Numbers and fields of the OpenType standard that several files need. The fields have the names that the standard gives them.

/// A record of the tables cmap and name is for one platform and one of its encodings.
struct FontPlatform {
    static constexpr unsigned short MACINTOSH = 1;
    static constexpr unsigned short WINDOWS = 3;
};

struct WindowsEncoding {
    static constexpr unsigned short SYMBOL = 0;
    static constexpr unsigned short UNICODE = 1;
    /// Symbol fonts have their characters in the private area: 0xF041 for an A.
    static constexpr unsigned int SYMBOL_BITS = 0xF000;
};

// A font file begins with a directory: a header, and an entry for each table.

struct PlainDirectory {
    static constexpr unsigned int HEADER_SIZE = 12;
    static constexpr unsigned int ENTRY_SIZE = 16;
};

struct WoffDirectory {
    static constexpr unsigned int HEADER_SIZE = 44;
    static constexpr unsigned int ENTRY_SIZE = 20;
};

/// Three numbers that stand in front of some sorted lists and help to search them by halves.
struct SearchFields {
    SearchFields(std::size_t count, std::size_t itemSize)
    {
        std::size_t const searched = std::bit_floor(std::max<std::size_t>(count, 1));
        searchRange = static_cast<unsigned short>(itemSize * searched);
        entrySelector = static_cast<unsigned short>(std::countr_zero(searched));
        rangeShift = static_cast<unsigned short>(itemSize * (std::max(count, searched) - searched));
    }

    unsigned short searchRange; ///< the largest power of 2 up to the number of items, in bytes
    unsigned short entrySelector;
    unsigned short rangeShift; ///< the bytes of the remaining items
};

struct MaxpFields {
    static constexpr unsigned int TRUETYPE_VERSION = 0x00010000;

    unsigned int version = 0;
    unsigned short numGlyphs = 0;
    // Only in TRUETYPE_VERSION
    unsigned short maxPoints = 0;
    unsigned short maxContours = 0;
    unsigned short maxCompositePoints = 0;
    unsigned short maxCompositeContours = 0;
    unsigned short maxZones = 0;
    unsigned short maxTwilightPoints = 0;
    unsigned short maxStorage = 0;
    unsigned short maxFunctionDefs = 0;
    unsigned short maxInstructionDefs = 0;
    unsigned short maxStackElements = 0;
    unsigned short maxSizeOfInstructions = 0;
    unsigned short maxComponentElements = 0;
    unsigned short maxComponentDepth = 0;
};

struct Os2Fields {
    // In fsType: how the font may be embedded.
    static constexpr unsigned int RESTRICTED = 0x0002;
    static constexpr unsigned int PREVIEW_AND_PRINT = 0x0004;
    static constexpr unsigned int EDITABLE = 0x0008;
    static constexpr unsigned int NO_SUBSETTING = 0x0100;
    static constexpr unsigned int ONLY_BITMAPS = 0x0200;
    // In fsSelection.
    static constexpr unsigned int ITALIC = 0x0001;
    static constexpr unsigned int BOLD = 0x0020;
    static constexpr unsigned int REGULAR = 0x0040;
    static constexpr unsigned int SELECTION_BITS = 0x03FF;
    static constexpr unsigned int SELECTION_BITS_SINCE_VERSION_4 = 0x0300;
    // In ulCodePageRange1.
    static constexpr unsigned int SYMBOLS = 0x80000000;

    bool allowsEmbedding() const { return !(fsType & ONLY_BITMAPS) && fsType != RESTRICTED; }
    bool hasOnlySymbols() const { return ulCodePageRange1 == SYMBOLS; }

    unsigned short version = 0;
    short xAvgCharWidth = 0;
    unsigned short usWeightClass = 0;
    unsigned short usWidthClass = 0;
    unsigned short fsType = 0;
    short ySubscriptXSize = 0;
    short ySubscriptYSize = 0;
    short ySubscriptXOffset = 0;
    short ySubscriptYOffset = 0;
    short ySuperscriptXSize = 0;
    short ySuperscriptYSize = 0;
    short ySuperscriptXOffset = 0;
    short ySuperscriptYOffset = 0;
    short yStrikeoutSize = 0;
    short yStrikeoutPosition = 0;
    short sFamilyClass = 0;
    unsigned char panose[10] = {};
    unsigned int ulUnicodeRange1 = 0;
    unsigned int ulUnicodeRange2 = 0;
    unsigned int ulUnicodeRange3 = 0;
    unsigned int ulUnicodeRange4 = 0;
    unsigned int achVendID = 0; ///< its first character is the highest byte
    unsigned short fsSelection = 0;
    unsigned short usFirstCharIndex = 0;
    unsigned short usLastCharIndex = 0;
    short sTypoAscender = 0;
    short sTypoDescender = 0;
    short sTypoLineGap = 0;
    unsigned short usWinAscent = 0;
    unsigned short usWinDescent = 0;
    unsigned int ulCodePageRange1 = 0; ///< from version 1 on
    unsigned int ulCodePageRange2 = 0;
    short sxHeight = 0; ///< from version 2 on
    short sCapHeight = 0;
    unsigned short usDefaultChar = 0;
    unsigned short usBreakChar = 0;
    unsigned short usMaxContext = 0;
};
