#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/UQFontFace.h"

class TTFFont;

namespace qel {

class OutputStream;
class String;
class WString;

/// What only TrueType fonts have: the fields of their tables, and functions to embed a font with just the characters that a document uses.
/// You get it from FontFace::getWhiteInterface(); FontLibrary shows how to embed a font.
///
/// The table cmap of a font has a record for each encoding that it supports, with the numbers of a platform and an encoding: Unicode is 3
/// and 1. A face goes by one of these records. The OpenType standard explains the fields of the tables.
///
/// A face without a font returns 0 or null and leaves references as they are, unless a comment says otherwise. If the font lacks the table
/// that a function needs, that throws the number 25, as an `unsigned int`.
class UQFontFaceWhite : public UQFontFace {
public:
    virtual TTFFont* getTTFFont() = 0;
    /// 1: a font counts as a symbol font by its code pages, 0: by its cmap record.
    virtual void setTamselFeatures(short) = 0;
    virtual unsigned short useTamselFeatures() = 0;
    /// Writes the font with the characters that setUsedCharacter() has marked so far, also through other faces of the font. You may mark
    /// and write more later. Returns 0, or 9 without a font or when its file can't be read or has no outlines.
    virtual unsigned int write(OutputStream&, TTFFile::FileFormat) = 0;

    virtual unsigned short isSymbolFont() = 0;
    virtual unsigned short isItalic() = 0;
    virtual unsigned short isBold() = 0;
    virtual unsigned short hasFilePath() = 0;
    virtual unsigned short isEmbeddable() = 0;
    virtual unsigned int getFontId() = 0;

    // The record of the table cmap that the face goes by.
    virtual int cmapIndex() = 0;
    virtual unsigned short getPlatform() = 0;
    virtual unsigned short getEncoding() = 0;
    /// With 1, write() makes a Unicode font of one that has another encoding. Returns what was set before.
    virtual unsigned short setRequireUnicodeMap(short) = 0;
    /// Whether setFontCharMap() was called.
    virtual unsigned short usingFontCharMap() = 0;
    /// One of the characters with this glyph.
    virtual unsigned int getCharForGlyphId(unsigned int glyph) = 0;
    /// 0 when the font lacks the character.
    virtual unsigned int getCharGlyphIndex(unsigned short character) = 0;
    /// Marks a character, so that write() keeps it. Returns 0 when the font has the character, else 1.
    virtual unsigned int setUsedCharacter(unsigned int character) = 0;
    /// Sets the glyphs of some characters, in place of those that the font has for them: a table of glyph ids (unsigned short) by
    /// character. It stays yours, and must be there until the first write(); until then setUsedCharacter() returns 0 for every character.
    /// Returns 0, or 1 without a font or a table.
    virtual unsigned int setFontCharMap(HVHASH__*) = 0;
    /// In spite of its name it returns 0 and writes nothing: see FontFace::getCharWidths().
    virtual unsigned short getPdfCharWidths(unsigned short first, unsigned short last, short* widths) = 0;
    virtual WString* outputSinkString() = 0;
    virtual String* stringReference() = 0;

    /// Copies a table of the font: see TTFFont::getFontData(). Returns 0xFFFFFFFF without a font.
    virtual unsigned int getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size) = 0;

    // OS/2
    virtual unsigned short getVersion() = 0;
    virtual short getAvgCharWidth() = 0;
    virtual unsigned short getWeightClass() = 0;
    virtual unsigned short getWidthClass() = 0;
    virtual unsigned short getFSType() = 0;
    virtual short getSubscriptXSize() = 0;
    virtual short getSubscriptYSize() = 0;
    virtual short getSubscriptXOffset() = 0;
    virtual short getSubscriptYOffset() = 0;
    virtual short getSuperscriptXSize() = 0;
    virtual short getSuperscriptYSize() = 0;
    virtual short getSuperscriptXOffset() = 0;
    virtual short getSuperscriptYOffset() = 0;
    virtual short getStrikeoutSize() = 0;
    virtual short getStrikeoutPosition() = 0;
    virtual short getFamilyClass() = 0;
    virtual unsigned char getPanFamilyType() = 0;
    virtual unsigned char getPanSerifStyle() = 0;
    virtual unsigned char getPanWeight() = 0;
    virtual unsigned char getPanProportion() = 0;
    virtual unsigned char getPanContrast() = 0;
    virtual unsigned char getPanStrokeVariation() = 0;
    virtual unsigned char getPanArmStyle() = 0;
    virtual unsigned char getPanLetterform() = 0;
    virtual unsigned char getPanMidline() = 0;
    virtual unsigned char getPanXHeight() = 0;
    /// Returns 1 unless all are 0.
    virtual unsigned short getUnicodeRange(unsigned int& range1, unsigned int& range2, unsigned int& range3, unsigned int& range4) = 0;
    virtual void getVendID(char (&id)[4]) = 0;
    virtual unsigned short getSelectionFlags() = 0;
    virtual unsigned short getFirstCharIndex() = 0;
    virtual unsigned short getLastCharIndex() = 0;
    virtual short getTypoAscender() = 0;
    virtual short getTypoDescender() = 0;
    virtual short getTypoLineGap() = 0;
    virtual unsigned short getWinAscent() = 0;
    virtual unsigned short getWinDescent() = 0;
    /// Returns 1 unless both are 0.
    virtual unsigned short getCodePageRange(unsigned int& range1, unsigned int& range2) = 0;
    virtual short getxHeight() = 0;
    virtual short getCapHeight() = 0;
    virtual unsigned short getDefaultChar() = 0;
    virtual unsigned short getBreakChar() = 0;
    virtual unsigned short getMaxContext() = 0;

    // name. The texts belong to the font.
    /// The bytes of a name as the font has them; `length` becomes their number. Null when there is no such name.
    virtual unsigned char const* getName(
        unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language)
        = 0;
    // The English PostScript and family names, in 8 bits a character; null when the font has none.
    virtual char const* getPSNameSB() = 0;
    virtual char const* getFamilyName() const = 0;

    // maxp
    virtual unsigned int getMAXPVersion() = 0;
    virtual unsigned short getNumGlyphs() = 0;
    virtual unsigned short getMaxPoints() = 0;
    virtual unsigned short getMaxContours() = 0;
    virtual unsigned short getMaxCompositePoints() = 0;
    virtual unsigned short getMaxCompositeContours() = 0;
    virtual unsigned short getMaxZones() = 0;
    virtual unsigned short getMaxTwighlightPoints() = 0;
    virtual unsigned short getMaxStorage() = 0;
    virtual unsigned short getMaxFunctionDefs() = 0;
    virtual unsigned short getMaxInstructionDefs() = 0;
    virtual unsigned short getMaxStackElements() = 0;
    virtual unsigned short getMaxSizeOfInstructions() = 0;
    virtual unsigned short getMaxComponentElements() = 0;
    virtual unsigned short getMaxComponentDepth() = 0;

    // cmap
    /// How many records there are.
    virtual unsigned short getNumCMaps() = 0;
    /// Returns 1 when there is such a record. Without a font both references become 0.
    virtual unsigned short getCMapByIndex(unsigned short index, unsigned short& platform, unsigned short& encoding) = 0;

    // hmtx, in units of the font. In spite of their names these take a character, in Unicode whatever the face's encoding is.
    virtual unsigned short getWidthForGlyph(unsigned int character) = 0;
    virtual short getLSBForGlyph(unsigned int character) = 0;

    // glyf and head
    /// The left and the right edge of a glyph's outline. Returns 0 when the glyph can't be read, and both become 0.
    virtual unsigned short getGlyphXMinMax(unsigned short glyph, short& xMin, short& xMax) = 0;
    virtual unsigned short getUnitsPerEm() = 0;

protected:
    ~UQFontFaceWhite() = default;
};

}
