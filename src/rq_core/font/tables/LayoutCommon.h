#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

// The small tables that GDEF, GPOS and GSUB have in common. The fields are named as in the OpenType standard.

/// Reads a structure with all that it refers to. `fileOffset` is its place in the font's file, inside `table`. If it is cut off, it becomes
/// empty.
template<typename Structure>
void readLayoutStructure(TTFTable const& table, Structure& structure, unsigned int fileOffset)
{
    std::vector<unsigned char> const source = table.readSource();
    std::size_t const start = fileOffset - std::size_t{table.m_directory.offset};
    structure = {};
    if (!LayoutReader(TTFTableReader(source)).read(structure, start, start))
        structure = {};
}

/// Writes a structure with all that it refers to into a buffer for the whole of `table`. Returns the size of the structure alone, or 0 when
/// it doesn't fit.
template<typename Structure>
unsigned int writeLayoutStructure(TTFTable const& table, Structure const& structure, unsigned char* buffer, unsigned int position)
{
    return LayoutWriter(buffer, table.m_directory.length).write(structure, position, position);
}

/// Defines two members of a table's class that call these two functions.
#define LAYOUT_STRUCTURE(Structure, READ, WRITE)                                                                                           \
    void READ(Structure& structure, unsigned int fileOffset)                                                                               \
    {                                                                                                                                      \
        readLayoutStructure(*this, structure, fileOffset);                                                                                 \
    }                                                                                                                                      \
    unsigned int WRITE(Structure const& structure, unsigned char* buffer, unsigned int position) const                                     \
    {                                                                                                                                      \
        return writeLayoutStructure(*this, structure, buffer, position);                                                                   \
    }

/// Says for which glyphs another table has entries, and where in its list these are.
struct CoverageTable {
    struct Range {
        unsigned short startGlyphID;
        unsigned short endGlyphID;
        unsigned short startCoverageIndex;

        void describe(auto& fields) { fields(startGlyphID, endGlyphID, startCoverageIndex); }
    };

    unsigned short format = 0;
    std::vector<unsigned short> glyphs; ///< in format 1
    std::vector<Range> ranges;          ///< in all others

    void describe(auto& fields)
    {
        fields(format);
        if (format == 1)
            fields.list(glyphs);
        else
            fields.list(ranges);
    }

    void ReadCoverageTable(TTFTable& table, unsigned int fileOffset) { readLayoutStructure(table, *this, fileOffset); }
    unsigned int WriteCoverageTable(TTFTableGeneric& table, unsigned char* buffer, unsigned int position) const
    {
        return writeLayoutStructure(table, *this, buffer, position);
    }
};

/// Divides glyphs into classes. Glyphs that aren't listed have class 0.
struct ClassDefinitionTable {
    struct Range {
        unsigned short startGlyphID;
        unsigned short endGlyphID;
        unsigned short glyphClass;

        void describe(auto& fields) { fields(startGlyphID, endGlyphID, glyphClass); }
    };

    unsigned short format = 0;
    unsigned short startGlyphID = 0;         ///< in format 1
    std::vector<unsigned short> classValues; ///< in format 1, from startGlyphID on
    std::vector<Range> ranges;               ///< in all others

    void describe(auto& fields)
    {
        fields(format);
        if (format == 1) {
            fields(startGlyphID);
            fields.list(classValues);
        } else {
            fields.list(ranges);
        }
    }
};

/// Corrections of a measure for some sizes in pixels. With a deltaFormat above 3 the first two fields mean something else, and there are no
/// others.
struct DeviceTable {
    unsigned short startSize = 0;
    unsigned short endSize = 0;
    unsigned short deltaFormat = 0;
    std::vector<unsigned short> deltaValues; ///< packed

    unsigned int wordCount() const
    {
        if (deltaFormat < 1 || deltaFormat > 3 || endSize < startSize)
            return 0;
        unsigned int const bitsPerSize = 1u << deltaFormat;
        return ((endSize - startSize + 1u) * bitsPerSize + 15) / 16;
    }
    void describe(auto& fields)
    {
        fields(startSize, endSize, deltaFormat);
        fields.array(deltaValues, wordCount());
    }
};

/// An entry of a list that is sorted by tags.
template<typename Table>
struct TaggedTable {
    unsigned int tag = 0;
    TableAt<Table> place;

    void describe(auto& fields) { fields(tag, place); }
};

struct LangSysTable {
    unsigned short lookupOrder = 0;
    unsigned short requiredFeatureIndex = 0;
    std::vector<unsigned short> featureIndices;

    void describe(auto& fields)
    {
        fields(lookupOrder, requiredFeatureIndex);
        fields.list(featureIndices);
    }
};

struct ScriptTable {
    TableAt<LangSysTable> defaultLangSys;
    std::vector<TaggedTable<LangSysTable>> langSysRecords;

    void describe(auto& fields)
    {
        fields(defaultLangSys);
        fields.list(langSysRecords);
    }
};

struct ScriptListTable {
    std::vector<TaggedTable<ScriptTable>> scriptRecords;

    void describe(auto& fields) { fields.list(scriptRecords); }
};

struct FeatureTable {
    unsigned short featureParams = 0; ///< the offset of a table that isn't read
    std::vector<unsigned short> lookupListIndices;

    void describe(auto& fields)
    {
        fields(featureParams);
        fields.list(lookupListIndices);
    }
};

struct FeatureListTable {
    std::vector<TaggedTable<FeatureTable>> featureRecords;

    void describe(auto& fields) { fields.list(featureRecords); }
};

/// A subtable of a lookup. Its class depends on the lookup's type: 1 is the first of `Types`. Subtables of unknown types aren't read.
template<typename... Types>
struct LookupSubtable {
    struct Unknown {
        void describe(auto&) { }
    };
    std::variant<Unknown, Types...> content;

    void describe(auto& fields, unsigned short lookupType)
    {
        fields.choose(content, lookupType);
        std::visit([&](auto& subtable) { fields(subtable); }, content);
    }
};

/// Stands for a subtable that is too far away for an offset of 16 bits.
template<typename Subtable, unsigned short OWN_TYPE>
struct ExtensionSubtable {
    unsigned short format = 0;
    unsigned short extensionLookupType = 0;
    TableAt<Subtable, unsigned int> extension; ///< isn't read when it is an extension, too

    void describe(auto& fields)
    {
        fields(format, extensionLookupType);
        fields.with(extension, extensionLookupType == OWN_TYPE ? static_cast<unsigned short>(0) : extensionLookupType);
    }
};

template<typename Subtable>
struct LookupTable {
    unsigned short lookupType = 0;
    unsigned short lookupFlag = 0;
    std::vector<TableAt<Subtable>> subtables;

    void describe(auto& fields)
    {
        fields(lookupType, lookupFlag);
        fields.list(subtables, lookupType);
    }
};

template<typename Subtable>
struct LookupListTable {
    std::vector<TableAt<LookupTable<Subtable>>> lookups;

    void describe(auto& fields) { fields.list(lookups); }
};
