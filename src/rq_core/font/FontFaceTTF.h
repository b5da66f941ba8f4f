/*
 * Presents one character map of a TrueType font through the general face interface. A call first
 * goes to getTTFFont(), which moves the face on to the newest reading of the font, and then to one
 * of the font's tables. Calls that may themselves discover an updated file go through ask(), while
 * single fields of OS/2 and maxp go through os2() and maxp(). The face keeps the platform and
 * encoding by which it looks up characters, and also widths and marks for low characters, so that
 * it needn't ask the font again.
 */
#pragma once

#include "rq_core/font/FontFace.h"
#include "rq_core/font/TTFFont.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/tables/StandardFields.h"

#include <array>
#include <bitset>
#include <map>
#include <memory>
#include <type_traits>

namespace qel {

/// A face of a TrueType font: see FontFace and UQFontFaceWhite. The font map owns the font, and the font's faces share it: characters that
/// one of them marks as used are used for all.
class FontFaceTTF : public FontFace, public UQFontFaceWhite {
public:
    // A face made this way has no font, so the table getters below answer with zero or null rather
    // than fail.
    FontFaceTTF()
        : FontFaceTTF(nullptr, nullptr, -1, 0)
    {
    }
    /// Request and font may be null. `cmapIndex` is -1 for a face without an encoding. Throws the number 25 when the font lacks the table
    /// cmap or OS/2.
    FontFaceTTF(GDIFONTINFOtag const* request, TTFFont*, int cmapIndex, int fontId);
    ~FontFaceTTF() override;

    // The white interface is this object itself, so the pointer lives exactly as long as the face.
    // The three has... answers below say which of these pointers is not null and must be changed
    // together with them.
    UQFontFaceWhite* getWhiteInterface() override { return this; }
    UQFontFaceBlue* getBlueInterface() override { return nullptr; }
    UQFontFaceGray* getGrayInterface() override { return nullptr; }
    unsigned short hasWhiteInterface() override { return 1; }
    unsigned short hasBlueInterface() override { return 0; }
    unsigned short hasGrayInterface() override { return 0; }
    unsigned char const* nextFontName(unsigned short& length) override;
    void resetNameIter(unsigned short cmapIndex) override;
    void resetNameIter() override;

    // Characters below 256 count as present without a look at the font. From 256 up, glyph 0 means
    // that the character is missing. So 65 gives 1 even for a face without a font, while 0x4E00
    // gives 0 there, because ask() then answers 0.
    unsigned short hasCharacter(unsigned short character) override { return character < 256 || getCharGlyphIndex(character) != 0; }
    unsigned short hasFilePath() override { return filePathname() != nullptr; }
    unsigned short isEmbeddable() override;
    unsigned short isInstallable() override;
    unsigned short isPreviewAndPrintable() override;
    unsigned short isEditable() override;
    unsigned short isMetricComplete() override;
    unsigned short isUnicode() override { return m_isUnicode; }
    unsigned short getFontTableMissing() override;
    unsigned char const* filePathname() override;
    unsigned int getFontId() override { return m_fontId; }
    FontType getFontType() override { return m_fontType; }
    unsigned char const* getHash() override;
    unsigned short isSymbolEncoding() override;
    unsigned short isSymbolFont() override;
    unsigned short isBold() override;
    unsigned short isItalic() override;
    unsigned short getTextMetrics(GDITEXTMETRICtag*, short size) override;
    unsigned short getCharWidths(unsigned short first, unsigned short last, short* widths, short size) override;
    unsigned short getFontCharWidths(unsigned short first, unsigned short last, short* widths, short size) override;
    float getFontCharWidth(unsigned short character, short size) override;
    void getFontInfo(GDIFONTINFOtag*) override;
    // The type is kept in this face alone. Other faces that share the font keep theirs.
    void setFontType(FontType type) override { m_fontType = type; }
    int getTextWidth(unsigned short const* text, int count, short size) override;
    char const* getFamilyName() const override;
    WString* outputSinkString() override;
    // The qualified name calls the base class's version directly. Without it, the method would
    // call itself without end.
    String* stringReference() override { return FontFace::stringReference(); }

    // What only a TrueType font has (FontFaceTTFTables.cpp)

    unsigned short getPdfCharWidths(unsigned short, unsigned short, short*) override { return 0; }
    // Looks in the character map of this face's platform and encoding, so two faces of one font
    // can give different glyphs for the same character.
    unsigned int getCharGlyphIndex(unsigned short character) override;
    unsigned int getCharForGlyphId(unsigned int glyph) override;
    // Every access to the font should start here. The call can replace m_font, so a font or table
    // pointer obtained before it may belong to an older reading. Null means that the face has no
    // font.
    TTFFont* getTTFFont() override
    {
        // The font has to be tested for null before newest() is called on it. A font that is its
        // own newest stays in place, which is the usual, cheap case.
        if (m_font && m_font->newest() != m_font)
            goOnWith(m_font->newest());
        // Read again after goOnWith(), so that the caller gets the font the face has just moved
        // to.
        return m_font;
    }
    unsigned int setUsedCharacter(unsigned int character) override;
    unsigned int setFontCharMap(HVHASH__*) override;
    void setTamselFeatures(short) override;
    unsigned short useTamselFeatures() override;
    unsigned int write(OutputStream&, TTFFile::FileFormat) override;
    // Stays set once setFontCharMap() has been called, even if that call reported a failure.
    unsigned short usingFontCharMap() override { return m_usesFontCharMap; }
    int cmapIndex() override { return m_cmapIndex; }
    unsigned short getPlatform() override { return m_platform; }
    unsigned short getEncoding() override { return m_encoding; }
    unsigned short setRequireUnicodeMap(short) override;
    unsigned int getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size) override;

    // From here on, a getter that reads one field of OS/2 gives 0 without a font. A caller can't
    // tell this from a 0 stored in the table.
    unsigned short getVersion() override { return os2(&Os2Fields::version); }
    short getAvgCharWidth() override { return os2(&Os2Fields::xAvgCharWidth); }
    unsigned short getWeightClass() override { return os2(&Os2Fields::usWeightClass); }
    unsigned short getWidthClass() override { return os2(&Os2Fields::usWidthClass); }
    unsigned short getFSType() override { return os2(&Os2Fields::fsType); }
    short getSubscriptXSize() override { return os2(&Os2Fields::ySubscriptXSize); }
    short getSubscriptYSize() override { return os2(&Os2Fields::ySubscriptYSize); }
    short getSubscriptXOffset() override { return os2(&Os2Fields::ySubscriptXOffset); }
    short getSubscriptYOffset() override { return os2(&Os2Fields::ySubscriptYOffset); }
    short getSuperscriptXSize() override { return os2(&Os2Fields::ySuperscriptXSize); }
    short getSuperscriptYSize() override { return os2(&Os2Fields::ySuperscriptYSize); }
    short getSuperscriptXOffset() override { return os2(&Os2Fields::ySuperscriptXOffset); }
    short getSuperscriptYOffset() override { return os2(&Os2Fields::ySuperscriptYOffset); }
    short getStrikeoutSize() override { return os2(&Os2Fields::yStrikeoutSize); }
    short getStrikeoutPosition() override { return os2(&Os2Fields::yStrikeoutPosition); }
    short getFamilyClass() override { return os2(&Os2Fields::sFamilyClass); }
    // The ten PANOSE digits are bytes 0 to 9 of one field, in the order of these getters. The
    // index is what ties a name to its byte, so the order matters.
    unsigned char getPanFamilyType() override { return panose(0); }
    unsigned char getPanSerifStyle() override { return panose(1); }
    unsigned char getPanWeight() override { return panose(2); }
    unsigned char getPanProportion() override { return panose(3); }
    unsigned char getPanContrast() override { return panose(4); }
    unsigned char getPanStrokeVariation() override { return panose(5); }
    unsigned char getPanArmStyle() override { return panose(6); }
    unsigned char getPanLetterform() override { return panose(7); }
    unsigned char getPanMidline() override { return panose(8); }
    unsigned char getPanXHeight() override { return panose(9); }
    unsigned short getUnicodeRange(unsigned int& range1, unsigned int& range2, unsigned int& range3, unsigned int& range4) override;
    void getVendID(char (&id)[4]) override;
    unsigned short getSelectionFlags() override { return os2(&Os2Fields::fsSelection); }
    unsigned short getFirstCharIndex() override { return os2(&Os2Fields::usFirstCharIndex); }
    unsigned short getLastCharIndex() override { return os2(&Os2Fields::usLastCharIndex); }
    short getTypoAscender() override { return os2(&Os2Fields::sTypoAscender); }
    short getTypoDescender() override { return os2(&Os2Fields::sTypoDescender); }
    short getTypoLineGap() override { return os2(&Os2Fields::sTypoLineGap); }
    unsigned short getWinAscent() override { return os2(&Os2Fields::usWinAscent); }
    unsigned short getWinDescent() override { return os2(&Os2Fields::usWinDescent); }
    unsigned short getCodePageRange(unsigned int& range1, unsigned int& range2) override;
    short getxHeight() override { return os2(&Os2Fields::sxHeight); }
    short getCapHeight() override { return os2(&Os2Fields::sCapHeight); }
    unsigned short getDefaultChar() override { return os2(&Os2Fields::usDefaultChar); }
    unsigned short getBreakChar() override { return os2(&Os2Fields::usBreakChar); }
    unsigned short getMaxContext() override { return os2(&Os2Fields::usMaxContext); }

    unsigned char const* getName(
        unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language) override;
    char const* getPSNameSB() override;

    // The maxp getters follow the same pattern as those for OS/2: one field each, and 0 without a
    // font.
    unsigned int getMAXPVersion() override { return maxp(&MaxpFields::version); }
    unsigned short getNumGlyphs() override { return maxp(&MaxpFields::numGlyphs); }
    unsigned short getMaxPoints() override { return maxp(&MaxpFields::maxPoints); }
    unsigned short getMaxContours() override { return maxp(&MaxpFields::maxContours); }
    unsigned short getMaxCompositePoints() override { return maxp(&MaxpFields::maxCompositePoints); }
    unsigned short getMaxCompositeContours() override { return maxp(&MaxpFields::maxCompositeContours); }
    unsigned short getMaxZones() override { return maxp(&MaxpFields::maxZones); }
    unsigned short getMaxTwighlightPoints() override { return maxp(&MaxpFields::maxTwilightPoints); }
    unsigned short getMaxStorage() override { return maxp(&MaxpFields::maxStorage); }
    unsigned short getMaxFunctionDefs() override { return maxp(&MaxpFields::maxFunctionDefs); }
    unsigned short getMaxInstructionDefs() override { return maxp(&MaxpFields::maxInstructionDefs); }
    unsigned short getMaxStackElements() override { return maxp(&MaxpFields::maxStackElements); }
    unsigned short getMaxSizeOfInstructions() override { return maxp(&MaxpFields::maxSizeOfInstructions); }
    unsigned short getMaxComponentElements() override { return maxp(&MaxpFields::maxComponentElements); }
    unsigned short getMaxComponentDepth() override { return maxp(&MaxpFields::maxComponentDepth); }

    // Valid indexes for getCMapByIndex() run from 0 to one less than this count.
    unsigned short getNumCMaps() override;
    unsigned short getCMapByIndex(unsigned short index, unsigned short& platform, unsigned short& encoding) override;
    // The argument is a character here and in getLSBForGlyph(), in spite of the names. It is
    // looked up in the font's Windows Unicode map, not in the map of this face, so it has to be a
    // Unicode value even for a symbol face.
    unsigned short getWidthForGlyph(unsigned int character) override;
    short getLSBForGlyph(unsigned int character) override;
    // Unlike the two methods above, this one takes a glyph index and looks nothing up in a
    // character map.
    unsigned short getGlyphXMinMax(unsigned short glyph, short& xMin, short& xMax) override;
    unsigned short getUnitsPerEm() override;

private:
    // Must divide 0x10000 without remainder, or the last characters would have no page. With 256
    // there are 256 pages: character 0x4E2D belongs to page 0x4E (78), at place 0x2D (45).
    static constexpr unsigned int PAGE_SIZE = 256;
    /// The widths at one size, in pages of 256 characters. A page is null until one of its characters is asked for.
    using WidthPages = std::array<std::unique_ptr<short[]>, 0x10000 / PAGE_SIZE>;

    /// Calls a function for the font and returns its result; `none` without a font. If the function has found out that the font's file was
    /// updated, it is called again for the new font.
    template<typename Question, typename Answer = std::invoke_result_t<Question, TTFFont&>>
    Answer ask(Question const& question, Answer none = {})
    {
        // Remembered for the comparison below, since the question may lead to a newer font.
        TTFFont* const font = getTTFFont();
        // If a caller passes `none`, Answer is deduced from it and not from the question. It
        // therefore needs the exact type: 1u makes the answer an unsigned int, a plain 1 would
        // make it an int.
        if (!font)
            return none;
        // The question may run a second time below, so it has to bear repetition. Results that it
        // stores through references are then overwritten by the second run.
        Answer const answer = question(*font);
        // Asking again is what reveals an update: getTTFFont() returns a different pointer if the
        // question has made a newer font known.
        TTFFont* const newest = getTTFFont();
        // The first answer came from the outdated font and is dropped. The second is returned
        // without another comparison, so there are at most two runs.
        return newest == font ? answer : question(*newest);
    }
    // Called by getTTFFont() when the font has a newer reading. Afterwards m_font must be that
    // font, because getTTFFont() returns m_font and ask() compares it with the earlier one.
    void goOnWith(TTFFont* newest);
    /// Null without a font.
    Os2Fields const* os2Fields();
    // Null without a font, too. The result points into the font's own table, so use it at once and
    // don't keep it across calls that may move the face to a newer font.
    MaxpFields const* maxpFields();
    // The type of the field decides the type of the result, so one helper serves signed and
    // unsigned fields of different sizes. Value() is zero for them.
    template<typename Value>
    Value os2(Value Os2Fields::* field)
    {
        Os2Fields const* const fields = os2Fields();
        return fields ? fields->*field : Value();
    }
    template<typename Value>
    Value maxp(Value MaxpFields::* field)
    {
        MaxpFields const* const fields = maxpFields();
        return fields ? fields->*field : Value();
    }
    // The index is not checked. The getters above pass 0 to 9.
    unsigned char panose(int index)
    {
        Os2Fields const* const fields = os2Fields();
        return fields ? fields->panose[index] : 0;
    }

    // A declaration is enough here, because the header uses the class only by reference.
    class Ruler;
    /// Reads what widths need. False while the font's file can't be opened: then all widths seem to be 0.
    bool isReadyToMeasure();
    void fillTextMetrics(GDITEXTMETRICtag&, short size, TTFFont&);
    /// Null without memory. The ruler must be ready.
    short const* widthPage(unsigned int index, Ruler const&);

    // Together with m_platform, this selects the character map for glyph lookups and for marking
    // used characters.
    unsigned short m_encoding = 0;
    unsigned short m_platform = 0;
    FontType m_fontType{1};
    bool m_isUnicode = false;
    bool m_usesFontCharMap = false;
    // One bit for each character below 256. Higher characters have no bit, so setUsedCharacter()
    // passes them to the font every time.
    std::bitset<256> m_usedLowCharacters; ///< that the font has, and has marked
    // This member, m_cmapIndex and m_font have no initial value here, so a constructor has to set
    // them.
    unsigned int m_fontId;
    int m_cmapIndex;
    GDIFONTINFOtag m_info{};
    // Read it through getTTFFont(). Used directly, it may still be a font that has since been
    // replaced by a newer one. The face doesn't own it.
    TTFFont* m_font;
    // Depends on which glyph a character leads to, so it has to be emptied when the character map
    // changes, as setFontCharMap() does. The key is signed: 12 and -12 are separate entries.
    std::map<short, WidthPages> m_widths; ///< by size
    std::unique_ptr<TTFFontNameIterator> m_names;
};

}
