#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/UQFontFace.h"

class TTFFont;

namespace qel {

class OutputStream;
class String;
class WString;

/// A face as a TrueType font: for those who embed the font or describe it. A face sees its font through one record of the table cmap, with
/// a platform and an encoding. The fields of the font's tables are those of the OpenType standard.
///
/// A face without a font answers 0 or null and leaves references as they are, unless something else is said. A font without the table that
/// is asked for throws the number 25.
class UQFontFaceWhite : public UQFontFace {
public:
    virtual TTFFont* getTTFFont() = 0;
    /// Not 0: the font's code pages tell a symbol font, not its cmap record.
    virtual void setTamselFeatures(short) = 0;
    virtual unsigned short useTamselFeatures() = 0;
    /// Writes the font with the characters that are marked as used so far, by whomever: the face stays as it is, and others may be marked
    /// and written later. Returns 0; 9 without a font or when it can't be read any more.
    virtual unsigned int write(OutputStream&, TTFFile::FileFormat) = 0;

    virtual unsigned short isSymbolFont() = 0;
    virtual unsigned short isItalic() = 0;
    virtual unsigned short isBold() = 0;
    virtual unsigned short hasFilePath() = 0;
    virtual unsigned short isEmbeddable() = 0;
    virtual unsigned int getFontId() = 0;

    virtual int cmapIndex() = 0;
    virtual unsigned short getPlatform() = 0;
    virtual unsigned short getEncoding() = 0;
    /// 1 has the font written as a Unicode font, whatever its encoding. Returns what was set before.
    virtual unsigned short setRequireUnicodeMap(short) = 0;
    virtual unsigned short usingFontCharMap() = 0;
    virtual unsigned int getCharForGlyphId(unsigned int glyph) = 0;
    virtual unsigned int getCharGlyphIndex(unsigned short character) = 0;
    /// Marks a character for write(). 0 when the font has it.
    virtual unsigned int setUsedCharacter(unsigned int character) = 0;
    /// Glyph ids by character that go before the font's own. The map stays the caller's until the first write. 0 when the font took it.
    virtual unsigned int setFontCharMap(HVHASH__*) = 0;
    /// Does nothing and returns 0.
    virtual unsigned short getPdfCharWidths(unsigned short first, unsigned short last, short* widths) = 0;
    virtual WString* outputSinkString() = 0;
    virtual String* stringReference() = 0;

    /// TTFFont::getFontData(). 0xFFFFFFFF without a font, too.
    virtual unsigned int getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size) = 0;

    // OS/2. Ranges return 1 unless all of them are 0.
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
    virtual unsigned short getCodePageRange(unsigned int& range1, unsigned int& range2) = 0;
    virtual short getxHeight() = 0;
    virtual short getCapHeight() = 0;
    virtual unsigned short getDefaultChar() = 0;
    virtual unsigned short getBreakChar() = 0;
    virtual unsigned short getMaxContext() = 0;

    // name. The texts are the font's.
    /// The name's bytes as the font has them, and how many; null when there is none.
    virtual unsigned char const* getName(
        unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language)
        = 0;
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
    virtual unsigned short getNumCMaps() = 0;
    /// 1 when there is such a record. Without a font both become 0.
    virtual unsigned short getCMapByIndex(unsigned short index, unsigned short& platform, unsigned short& encoding) = 0;

    // hmtx, in units of the font. The argument is a character, looked up as Unicode whatever the face's encoding.
    virtual unsigned short getWidthForGlyph(unsigned int character) = 0;
    virtual short getLSBForGlyph(unsigned int character) = 0;

    // glyf and head
    /// 0 when the glyph can't be read; both are 0 then.
    virtual unsigned short getGlyphXMinMax(unsigned short glyph, short& xMin, short& xMax) = 0;
    virtual unsigned short getUnitsPerEm() = 0;

protected:
    ~UQFontFaceWhite() = default;
};

}
