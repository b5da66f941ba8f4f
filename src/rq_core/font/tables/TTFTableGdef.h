#pragma once

#include "rq_core/font/tables/LayoutCommon.h"

/// The points of a glyph's outline that others attach to.
struct AttachPointTable {
    std::vector<unsigned short> pointIndices;

    void describe(auto& fields) { fields.list(pointIndices); }
};

struct AttachListTable {
    TableAt<CoverageTable> coverage;
    std::vector<TableAt<AttachPointTable>> attachPoints;

    void describe(auto& fields)
    {
        fields(coverage.offset);
        fields.list(attachPoints);
        fields.table(coverage); // it stands behind them
    }
};

/// A place for the cursor inside a ligature.
struct CaretValueTable {
    unsigned short format = 0;
    unsigned short value = 0;    ///< a coordinate, which is signed, or in format 2 a point of the outline
    TableAt<DeviceTable> device; ///< in format 3

    void describe(auto& fields)
    {
        fields(format);
        if (format >= 1 && format <= 3)
            fields(value);
        if (format == 3)
            fields(device);
    }
};

struct LigatureGlyphTable {
    std::vector<TableAt<CaretValueTable>> caretValues;

    void describe(auto& fields) { fields.list(caretValues); }
};

struct LigatureCaretListTable {
    TableAt<CoverageTable> coverage;
    std::vector<TableAt<LigatureGlyphTable>> ligatureGlyphs;

    void describe(auto& fields)
    {
        fields(coverage);
        fields.list(ligatureGlyphs);
    }
};

/// What TTFTableGdef holds.
struct TABLEGDEF {
    unsigned int version = 0;
    TableAt<ClassDefinitionTable> glyphClassDef;
    TableAt<AttachListTable> attachList;
    TableAt<LigatureCaretListTable> ligCaretList;
    TableAt<ClassDefinitionTable> markAttachClassDef;

    void describe(auto& fields) { fields(version, glyphClassDef, attachList, ligCaretList, markAttachClassDef); }
};

/// What kinds of glyphs a font has, and where carets and marks go in them. New() reads the table; Update() cuts it down to the glyphs that
/// the font uses, under their old ids; and PlayDataToBuffer() writes it anew. The font writer knows nothing of that: it takes the bytes in
/// the font's file, as do Read() and the checksum.
class TTFTableGdef : public TTFTableGeneric {
public:
    static TTFTableGdef* New(TTFFont*, TABLEDIRECTORY);

    /// Reads the table when that hasn't been done. What isn't wholly inside it is taken as absent.
    void InitialRead();
    /// Returns 1.
    unsigned int ReadReset() override;
    /// Returns 0.
    unsigned int Update();
    /// Writes a table of version 1.0, and returns its size, filled up to a multiple of 4; without a buffer it only tells the size. After
    /// Update() it can be larger than the one in the file.
    unsigned int PlayDataToBuffer(unsigned char* buffer);

    // The steps of Update(). Each builds its part for the glyphs, which ascend, and returns the size: 0 when nothing is left.
    unsigned int UpdateGlyphClassDef(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateAttachListTable(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateLigCaretListTable(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateMarkAttachmentClassDef(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    /// Leaves the argument empty.
    void CopyDataFromTempToMain(TABLEGDEF*);
    void CleanupMemory() { m_content = {}; }

    /// The glyph's place in what the coverage is for, or -1.
    static int GetIndexFromCoverageTable(CoverageTable const*, unsigned int glyph);
    /// The place of the value in an ascending list, or -1.
    static int SearchList(unsigned short const* list, int count, unsigned short value);

    LAYOUT_STRUCTURE(DeviceTable, ReadDeviceTable, WriteDeviceTable);

    TABLEGDEF m_content;

protected:
    using TTFTableGeneric::TTFTableGeneric;

private:
    bool m_isRead = false;
};
