#pragma once

#include "rq_core/font/tables/ContextLookups.h"
#include "rq_core/font/tables/TTFTableLayout.h"

struct SingleSubstitutionType {
    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    short deltaGlyphID = 0;                         ///< in format 1: add it to a glyph id
    std::vector<unsigned short> substituteGlyphIDs; ///< in all others: a glyph for each covered one

    void describe(auto& fields)
    {
        fields(format, coverage);
        if (format == 1)
            fields(deltaGlyphID);
        else
            fields.list(substituteGlyphIDs);
    }
};

struct GlyphList {
    std::vector<unsigned short> glyphIDs;

    void describe(auto& fields) { fields.list(glyphIDs); }
};

/// A glyph that takes the place of several, such as "ffi".
struct LigatureTable {
    unsigned short ligatureGlyph = 0;
    unsigned short componentCount = 0;             ///< counts the first glyph, too
    std::vector<unsigned short> componentGlyphIDs; ///< without the first glyph, which is the same in the whole set

    void describe(auto& fields)
    {
        fields(ligatureGlyph, componentCount);
        fields.array(componentGlyphIDs, componentCount - 1);
    }
};

struct LigatureSet {
    std::vector<TableAt<LigatureTable>> ligatures;

    void describe(auto& fields) { fields.list(ligatures); }
};

/// Has a set for each covered glyph.
template<typename Set>
struct SubstitutionBySets {
    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    std::vector<TableAt<Set>> sets;

    void describe(auto& fields)
    {
        fields(format, coverage);
        fields.list(sets);
    }
};
using MultipleSubstitutionType = SubstitutionBySets<GlyphList>;  ///< all glyphs of the set take the place of one
using AlternateSubstitutionType = SubstitutionBySets<GlyphList>; ///< one glyph of the set does
using LigatureSubstitutionType = SubstitutionBySets<LigatureSet>;

using ContextSubstitutionType = ContextSubtable;
using ChainContextSubstitutionType = ChainContextSubtable;

/// Replaces a glyph where certain glyphs stand before and behind it. This goes from the end of the text to its start.
struct ReverseChainingSubstitutionType {
    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    std::vector<TableAt<CoverageTable>> backtrackCoverages; ///< the nearest first
    std::vector<TableAt<CoverageTable>> lookaheadCoverages;
    std::vector<unsigned short> substituteGlyphIDs;

    void describe(auto& fields)
    {
        fields(format, coverage);
        fields.list(backtrackCoverages);
        fields.list(lookaheadCoverages);
        fields.list(substituteGlyphIDs);
    }
};

struct SubstitutionSubtable;
using ExtensionSubstitutionType = ExtensionSubtable<SubstitutionSubtable, 7>;

struct SubstitutionSubtable
    : LookupSubtable<SingleSubstitutionType, MultipleSubstitutionType, AlternateSubstitutionType, LigatureSubstitutionType,
          ContextSubstitutionType, ChainContextSubstitutionType, ExtensionSubstitutionType, ReverseChainingSubstitutionType> { };

/// Says which glyphs take the place of others, such as ligatures and the forms of Arabic letters.
class TTFTableGsub : public TTFTableLayout<SubstitutionSubtable> {
public:
    static TTFTableGsub* New(TTFFont*, TABLEDIRECTORY);

    LAYOUT_STRUCTURE(SingleSubstitutionType, ReadSingleSubstitutionTable, WriteSingleSubstitutionTable);
    LAYOUT_STRUCTURE(MultipleSubstitutionType, ReadMultipleSubstitutionTable, WriteMultipleSubstitutionTable);
    LAYOUT_STRUCTURE(AlternateSubstitutionType, ReadAlternateSubstitutionTable, WriteAlternateSubstitutionTable);
    LAYOUT_STRUCTURE(LigatureSubstitutionType, ReadLigatureSubstitutionTable, WriteLigatureSubstitutionTable);
    LAYOUT_STRUCTURE(ContextSubstitutionType, ReadContextSubstitutionTable, WriteContextSubstitutionTable);
    LAYOUT_STRUCTURE(ChainContextSubstitutionType, ReadChainingContextSubstitutionTable, WriteChainingContextSubstitutionTable);
    LAYOUT_STRUCTURE(ExtensionSubstitutionType, ReadExtensionSubstitutionTable, WriteExtensionSubstitutionTable);
    LAYOUT_STRUCTURE(ReverseChainingSubstitutionType, ReadReverseChainingContextSingleSubstitutionTable,
        WriteReverseChainingContextSingleSubstitutionTable);

protected:
    using TTFTableLayout::TTFTableLayout;
};
