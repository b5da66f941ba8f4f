#pragma once

#include <cstddef>

struct HVDC__;
struct HVHASH__;
struct HVVECTOR__;

// Records about fonts that the sibling libraries share. Names are UTF-16; a field that is full has no terminator.

/// A request for a font, or the description of a face. It is hashed and compared as a block of bytes, so clear it before you fill it:
/// `GDIFONTINFOtag request{};`.
struct GDIFONTINFOtag {
    unsigned short faceName[64];
    unsigned int charset; ///< CHARSET_UNICODE or another id of character_maps.h
    unsigned int unused132;
    short size; ///< in twips: 240 is 12 points; the sign doesn't count
    unsigned short unused138;
    unsigned int weight; ///< bold from 600 on
    unsigned int style;  ///< 1 italic, 0x800 outline; 0xFFFFFFFF is any
    unsigned int unused148;
    unsigned short unused152;
    unsigned short unused154;
    unsigned int uniqueFontId;        ///< 0 and 0xFFFFFFFF for none
    unsigned short requiredCharacter; ///< 0 for none
    /// An installed font for a name that is neither installed nor has a known substitute. Without it any plain face may serve.
    unsigned short defaultFaceName[64];
    unsigned short unused290;
};
static_assert(offsetof(GDIFONTINFOtag, charset) == 128 && offsetof(GDIFONTINFOtag, size) == 136 && offsetof(GDIFONTINFOtag, weight) == 140
    && offsetof(GDIFONTINFOtag, uniqueFontId) == 156 && offsetof(GDIFONTINFOtag, defaultFaceName) == 162 && sizeof(GDIFONTINFOtag) == 292);

/// The measures of a face at one size.
struct GDITEXTMETRICtag {
    int height;
    int ascent;
    int descent;
    int internalLeading;
    int externalLeading;
    int averageWidth;
    int maximumWidth;
    int weight;
    int unused32[3];
    unsigned short firstCharacter;
    unsigned short lastCharacter;
    unsigned short defaultCharacter;
    unsigned short breakCharacter;
    unsigned int italic;
    unsigned int unused56;
    unsigned int pitchAndFamily;
    unsigned int charset;
};
static_assert(
    offsetof(GDITEXTMETRICtag, firstCharacter) == 44 && offsetof(GDITEXTMETRICtag, pitchAndFamily) == 60 && sizeof(GDITEXTMETRICtag) == 68);

/// What a document knows of a font that it brings.
struct MEMFONTINFOtag {
    GDIFONTINFOtag info;
    HVHASH__* charMap;  ///< glyph ids (unsigned short) by character, for a font without a cmap table; stays the caller's
    unsigned int flags; ///< 1: make the tables that are missing
};
static_assert(offsetof(MEMFONTINFOtag, charMap) == 296 && sizeof(MEMFONTINFOtag) == 312);

/// A font family's name in a list.
struct FONTNAMENODEtag {
    char name[256];
    FONTNAMENODEtag* next;
};
static_assert(offsetof(FONTNAMENODEtag, next) == 256);

/// Which fonts a font library takes. The lists stay the caller's.
struct FONTOPTIONSOStag {
    char fontDirectories[8192];  ///< separated by ":"; empty for those that FontLibrary::New() lists
    unsigned short nameListMode; ///< 0: only fonts of the name list; else all but these
    unsigned char unused8194[6];
    FONTNAMENODEtag* nameList; ///< null for every font
    unsigned short requireEmbeddable;
    unsigned short requireInstallable;
    // These two refuse fonts that may even be installed, as most free ones may: only a font that names the right itself counts.
    unsigned short requirePreviewAndPrintable;
    unsigned short requireEditable;
    unsigned short requireSystemInstalled; ///< leave it 0: no font counts as that, and all text gets the same one
    unsigned short unused8218;
    unsigned short requireMetricComplete;
    unsigned short requireFilePath;
    unsigned short sanitizeMemoryFonts;
    unsigned short unused8226;
    unsigned short allowRestricted;
    unsigned char unused8230[10];
    HVVECTOR__* aliases; ///< vectors of names, each followed by its aliases; null and the pointer with all bits set are none
};
static_assert(offsetof(FONTOPTIONSOStag, nameList) == 8200 && offsetof(FONTOPTIONSOStag, requireEmbeddable) == 8208
    && offsetof(FONTOPTIONSOStag, requireMetricComplete) == 8220 && offsetof(FONTOPTIONSOStag, allowRestricted) == 8228
    && offsetof(FONTOPTIONSOStag, aliases) == 8240 && sizeof(FONTOPTIONSOStag) == 8248);

/// An installed font, with the id that its font library knows it by.
struct AVAILABLEFONTtag {
    unsigned int id;
    unsigned short faceName[82];
};
static_assert(sizeof(AVAILABLEFONTtag) == 168);

/// The closest font that was found for a missing one.
struct FONTMATCHtag {
    unsigned short kind; ///< 99: from the database of font metrics
    AVAILABLEFONTtag const* font;
    unsigned int id; ///< that of the font
};
static_assert(offsetof(FONTMATCHtag, font) == 8 && sizeof(FONTMATCHtag) == 24);
