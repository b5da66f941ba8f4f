#pragma once

#include "rq_core/font/tables/LayoutCommon.h"

/// The base class of TTFTableGpos and TTFTableGsub. New() reads the table into fields; parts that are cut off are left out. It throws
/// `std::bad_array_new_length` when a rule or a ligature has no glyphs.
///
/// Don't add such a table to a font that is cut down to some characters: it would keep the old glyph ids, and so mean other glyphs.
///
/// There are no fields for the filtering sets of marks, the parameters of features, and variations. Read() writes the table from the
/// fields, with zeros in place of what they lack. The font itself, write(), the checksum and GetFontData() use the bytes in the font's
/// file.
template<typename Subtable>
class TTFTableLayout : public TTFTableParsed {
public:
    /// Computes the checksum and returns 0. It doesn't change the fields.
    unsigned int Update()
    {
        TTFTableGeneric::ReadReset();
        CalcChecksum();
        return TTFTableGeneric::update();
    }

    unsigned int version = 0;
    TableAt<ScriptListTable> scriptList;
    TableAt<FeatureListTable> featureList;
    TableAt<LookupListTable<Subtable>> lookupList;

    void describe(auto& fields) { fields(version, scriptList, featureList, lookupList); }

    // These read and write a list with all that it refers to. The buffer is for the whole table.

    void ReadScriptListTable() { readPart(scriptList); }
    void ReadFeatureListTable() { readPart(featureList); }
    void ReadLookupListTable() { readPart(lookupList); }
    void WriteScriptListTable(unsigned char* buffer) const { writePart(scriptList, buffer); }
    void WriteFeatureListTable(unsigned char* buffer) const { writePart(featureList, buffer); }
    void WriteLookupListTable(unsigned char* buffer) const { writePart(lookupList, buffer); }
    // These two do the same as the ones for the lookup list, since that comes with its lookups.
    void ReadLookupTables() { ReadLookupListTable(); }
    void WriteLookupTables(unsigned char* buffer) const { WriteLookupListTable(buffer); }

    LAYOUT_STRUCTURE(ClassDefinitionTable, ReadClassDefinitionTable, WriteClassDefinitionTable);

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader& reader) override
    {
        m_sourceSize = static_cast<unsigned int>(reader.size());
        LayoutReader(reader).read(*this, 0, 0);
    }
    void writeFields(TTFTableWriter& writer) const override
    {
        std::vector<unsigned char> bytes(paddedTableSize(m_sourceSize));
        LayoutWriter(bytes.data(), m_sourceSize).write(*this, 0, 0);
        writer.writeBytes(bytes.data(), bytes.size());
    }

private:
    template<typename Table>
    void readPart(TableAt<Table>& place)
    {
        std::vector<unsigned char> const source = readSource();
        LayoutReader(TTFTableReader(source)).readPlace(place, 0);
    }
    template<typename Table>
    void writePart(TableAt<Table> const& place, unsigned char* buffer) const
    {
        LayoutWriter(buffer, m_directory.length).writePlace(place, 0);
    }

    unsigned int m_sourceSize = 0;
};
