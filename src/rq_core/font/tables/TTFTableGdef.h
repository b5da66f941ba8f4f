#pragma once

#include "rq_core/font/tables/LayoutCommon.h"

/// The points of a glyph's outline to which other glyphs may be attached.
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
        fields.table(coverage); // this table stands behind them
    }
};

/// A place for the cursor inside a ligature.
struct CaretValueTable {
    unsigned short format = 0;
    unsigned short value = 0;    ///< in format 2 a point of the outline, else a coordinate: cast that to `short`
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

/// The fields of the table GDEF
struct TABLEGDEF {
    unsigned int version = 0;
    TableAt<ClassDefinitionTable> glyphClassDef;
    TableAt<AttachListTable> attachList;
    TableAt<LigatureCaretListTable> ligCaretList;
    TableAt<ClassDefinitionTable> markAttachClassDef;

    void describe(auto& fields) { fields(version, glyphClassDef, attachList, ligCaretList, markAttachClassDef); }
};

/// Says which glyphs of a font are letters, ligatures or marks, and where carets and marks go in them. New() reads the table, Update() cuts
/// it down to the glyphs that the font uses, with their old ids, and PlayDataToBuffer() writes the result.
///
/// In spite of Update() a font writes the whole table, as its file has it. So do Read(), write() and the checksum.
class TTFTableGdef : public TTFTableGeneric {
public:
    static TTFTableGdef* New(TTFFont*, TABLEDIRECTORY);

    /// Reads the table the first time. Parts that are cut off are left out.
    void InitialRead();
    /// Returns 1.
    unsigned int ReadReset() override;
    /// Returns 0.
    unsigned int Update();
    /// Writes a table of version 1.0 and returns its size, a multiple of 4. Without a buffer it only returns the size. Even after Update()
    /// that may be more than the table in the file has.
    unsigned int PlayDataToBuffer(unsigned char* buffer);

    // The steps of Update(). Each writes a part for these glyphs, in ascending order, into the first argument, and returns its size: 0 when
    // nothing is left.
    unsigned int UpdateGlyphClassDef(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateAttachListTable(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateLigCaretListTable(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    unsigned int UpdateMarkAttachmentClassDef(TABLEGDEF*, std::vector<unsigned int> const& glyphs) const;
    /// Moves the argument into m_content and leaves it empty.
    void CopyDataFromTempToMain(TABLEGDEF*);
    void CleanupMemory() { m_content = {}; }

    /// The place of the glyph in the list that the coverage belongs to, or -1.
    static int GetIndexFromCoverageTable(CoverageTable const*, unsigned int glyph);
    /// The place of a value in an ascending list, or -1.
    static int SearchList(unsigned short const* list, int count, unsigned short value);

    LAYOUT_STRUCTURE(DeviceTable, ReadDeviceTable, WriteDeviceTable);

    TABLEGDEF m_content;

protected:
    using TTFTableGeneric::TTFTableGeneric;

private:
    bool m_isRead = false;
};
