#pragma once

#include "rq_core/font/tables/TTFTable.h"

// Small bitmaps of glyphs, for sizes at which outlines look poor: the table EBDT holds the images, and EBLC says where each is. The fields
// are named as in the OpenType standard.

struct sbitLineMetrics {
    signed char ascender;
    signed char descender;
    unsigned char widthMax;
    signed char caretSlopeNumerator;
    signed char caretSlopeDenominator;
    signed char caretOffset;
    signed char minOriginSB;
    signed char minAdvanceSB;
    signed char maxBeforeBL;
    signed char minAfterBL;
    signed char pad1;
    signed char pad2;
};

struct bigGlyphMetrics {
    unsigned char height;
    unsigned char width;
    signed char horiBearingX;
    signed char horiBearingY;
    unsigned char horiAdvance;
    signed char vertBearingX;
    signed char vertBearingY;
    unsigned char vertAdvance;
};

struct smallGlyphMetrics {
    unsigned char height;
    unsigned char width;
    signed char bearingX;
    signed char bearingY;
    unsigned char advance;
};

/// Where the images of some glyphs are. They lie one after the other.
struct indexSubTableRecord {
    unsigned int glyphCount() const;
    // Of the image at an index below that.
    unsigned short glyphAt(unsigned int i) const;
    unsigned int imageLength(unsigned int i) const;
    /// Its place in the table EBDT as the font's file has it.
    unsigned long long sourceOffset(unsigned int i) const;

    unsigned short firstGlyphIndex;
    unsigned short lastGlyphIndex;
    unsigned int additionalOffsetToIndexSubtable; ///< as it was read
    unsigned short indexFormat;                   ///< 1 to 5
    unsigned short imageFormat;
    unsigned int imageDataOffset;
    unsigned int imageSize = 0;              ///< of each image, in formats 2 and 5
    bigGlyphMetrics bigMetrics = {};         ///< of each glyph, in formats 2 and 5
    std::vector<unsigned int> offsets;       ///< from imageDataOffset on, in formats 1, 3 and 4; the last one ends the last image
    std::vector<unsigned short> glyphs;      ///< in formats 4 and 5, and in 4 one more; else they are all from the first to the last
    std::vector<unsigned int> sourceOffsets; ///< of a subset
};

/// The images for one size.
struct bitmapSizeTable {
    // As they were read.
    unsigned int indexSubTableArrayOffset;
    unsigned int indexTablesSize;
    unsigned int numberOfIndexSubTables;

    unsigned int colorRef;
    sbitLineMetrics hori;
    sbitLineMetrics vert;
    unsigned short startGlyphIndex;
    unsigned short endGlyphIndex;
    unsigned char ppemX;
    unsigned char ppemY;
    unsigned char bitDepth;
    unsigned char flags;
    std::vector<indexSubTableRecord> indexSubTables;
};

/// Fonts don't load embedded bitmaps. Whoever wants them makes both tables and adds them to the font, this one first; what it doesn't know
/// or what lies outside the table is left out. A font that is subset gives its glyphs new ids, but the images keep the old ones: they only
/// fit a font that is written with all its glyphs.
class TTFTableEblc : public TTFTableParsed {
public:
    static TTFTableEblc* New(TTFFont*, TABLEDIRECTORY);
    /// What TTFTable::New() makes of this table: null.
    TTFTable* New() { return TTFTable::New(m_font, m_directory); }

    /// Leaves the images of the glyphs that the font uses, once, also in the font's table EBDT; one that is added later needs another
    /// Update(). Returns 0, or 9 when one of them can't be read.
    unsigned int Update();

    // Image `g` of index subtable `t` of size `s`: 0 for what isn't there.
    unsigned int getNumGlyphs(unsigned short s, unsigned short t) const;
    /// In the table EBDT as the font's file has it; 0 before Update().
    unsigned int getOriginalImageDataOffset(unsigned short s, unsigned short t, unsigned int g) const;
    unsigned int getImageDataLength(unsigned short s, unsigned short t, unsigned int g) const;
    /// Null when it isn't there.
    indexSubTableRecord const* subtable(unsigned short s, unsigned short t) const;

    // These move the ends of a range to the first and the last number in it that is used. 0 when none is.
    static unsigned int GetStartGlyphIndex(std::vector<unsigned int> const& used, unsigned short& start, unsigned short end);
    static unsigned int GetEndGlyphIndex(std::vector<unsigned int> const& used, unsigned short& end);

    // Records of the file. The writers return how many bytes they wrote.
    static void readSbitLineMetrics(TTFTableReader&, sbitLineMetrics&);
    static void readBitmapSizeTable(TTFTableReader&, bitmapSizeTable&);
    static void ReadBigGlyphMetrics(TTFTableReader&, bigGlyphMetrics&);
    static void ReadSmallGlyphMetrics(TTFTableReader&, smallGlyphMetrics&);
    static unsigned int writeSbitLineMetrics(TTFTableWriter&, sbitLineMetrics const&);
    static unsigned int writeBitmapSizeTable(TTFTableWriter&, bitmapSizeTable const&);
    static unsigned int WriteBigGlyphMetrics(TTFTableWriter&, bigGlyphMetrics const&);
    static unsigned int WriteSmallGlyphMetrics(TTFTableWriter&, smallGlyphMetrics const&);

    unsigned int version = 0;
    std::vector<bitmapSizeTable> sizes;

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    void keepUsedImages();
};
