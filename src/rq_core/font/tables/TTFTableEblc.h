#pragma once

#include "rq_core/font/tables/TTFTable.h"

// Bitmaps of glyphs, for small sizes at which outlines look poor: the table EBDT has the images, and EBLC says where each is. The fields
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

/// Says where the images of some glyphs are. They follow each other.
struct indexSubTableRecord {
    unsigned int glyphCount() const;
    // `i` must be below glyphCount().
    unsigned short glyphAt(unsigned int i) const;
    unsigned int imageLength(unsigned int i) const;
    /// The place of an image in the table EBDT, as the font's file has it.
    unsigned long long sourceOffset(unsigned int i) const;

    unsigned short firstGlyphIndex;
    unsigned short lastGlyphIndex;
    unsigned int additionalOffsetToIndexSubtable; ///< in the file
    unsigned short indexFormat;                   ///< 1 to 5
    unsigned short imageFormat;
    unsigned int imageDataOffset;
    unsigned int imageSize = 0;        ///< of each image, in formats 2 and 5
    bigGlyphMetrics bigMetrics = {};   ///< of each glyph, in formats 2 and 5
    std::vector<unsigned int> offsets; ///< in formats 1, 3 and 4: where images begin, from imageDataOffset on, and where the last one ends
    std::vector<unsigned short>
        glyphs; ///< in formats 4 and 5; format 4 has one too many. Others have all glyphs from the first to the last
    std::vector<unsigned int> sourceOffsets; ///< after TTFTableEblc::Update(): see sourceOffset()
};

/// The images for one size.
struct bitmapSizeTable {
    // These three are only right for the table in the file.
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

/// Says where the embedded bitmaps of a font are. Fonts don't load them. If you want them, make this table and TTFTableEbdt, and add both
/// to the font, this one first. Images in unknown formats and those that are cut off are left out.
///
/// Don't do that for a font that is cut down to some characters: its glyphs get new ids, but the images keep the old ones.
class TTFTableEblc : public TTFTableParsed {
public:
    static TTFTableEblc* New(TTFFont*, TABLEDIRECTORY);
    /// In spite of its name this returns null.
    TTFTable* New() { return TTFTable::New(m_font, m_directory); }

    /// Leaves the images of the glyphs that the font uses, also in its table EBDT. If you add that later, call this again. Returns 0, or 9
    /// when one of the two tables can't be read.
    unsigned int Update();

    // `s` is the index of a size, `t` that of a subtable there, and `g` that of an image. These return 0 when there is no such thing.
    unsigned int getNumGlyphs(unsigned short s, unsigned short t) const;
    /// The place of the image in the table EBDT, as the font's file has it. 0 before Update().
    unsigned int getOriginalImageDataOffset(unsigned short s, unsigned short t, unsigned int g) const;
    unsigned int getImageDataLength(unsigned short s, unsigned short t, unsigned int g) const;
    /// Null when there is no such subtable.
    indexSubTableRecord const* subtable(unsigned short s, unsigned short t) const;

    // These move `start` up and `end` down to the next used glyph, and return 1; 0 when there is none.
    static unsigned int GetStartGlyphIndex(std::vector<unsigned int> const& used, unsigned short& start, unsigned short end);
    static unsigned int GetEndGlyphIndex(std::vector<unsigned int> const& used, unsigned short& end);

    // These read and write records of the file. The writers return the number of bytes.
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
