#pragma once

#include "rq_core/font/tables/LayoutCommon.h"

// Lookups that apply other lookups where certain glyphs follow each other. GPOS and GSUB share them.

/// A lookup to apply to one glyph of the sequence.
struct SequenceLookupRecord {
    unsigned short sequenceIndex = 0;
    unsigned short lookupListIndex = 0;

    void describe(auto& fields) { fields(sequenceIndex, lookupListIndex); }
};

/// A sequence, and the lookups to apply where it occurs. It consists of glyph ids or, in format 2 of the subtable, of classes.
struct SequenceRule {
    unsigned short glyphCount = 0; ///< counts the first glyph, too
    unsigned short lookupCount = 0;
    std::vector<unsigned short> inputSequence; ///< without the first glyph: all rules of a set begin with the same one
    std::vector<SequenceLookupRecord> lookupRecords;

    void describe(auto& fields)
    {
        fields(glyphCount, lookupCount);
        fields.array(inputSequence, glyphCount - 1);
        fields.array(lookupRecords, lookupCount);
    }
};

/// A SequenceRule that also says which glyphs must stand before and behind the sequence.
struct ChainedSequenceRule {
    std::vector<unsigned short> backtrackSequence; ///< before it, the nearest first
    unsigned short inputGlyphCount = 0;            ///< counts the first glyph, too
    std::vector<unsigned short> inputSequence;     ///< without the first glyph
    std::vector<unsigned short> lookaheadSequence; ///< behind it
    std::vector<SequenceLookupRecord> lookupRecords;

    void describe(auto& fields)
    {
        fields.list(backtrackSequence);
        fields(inputGlyphCount);
        fields.array(inputSequence, inputGlyphCount - 1);
        fields.list(lookaheadSequence);
        fields.list(lookupRecords);
    }
};

/// Rules whose sequences begin with the same glyph or class.
template<typename Rule>
struct SequenceRuleSet {
    std::vector<TableAt<Rule>> rules;

    void describe(auto& fields) { fields.list(rules); }
};

/// Has rules for glyphs in format 1, and for classes in format 2. Format 3 has a single sequence, and lists the glyphs that fit at each
/// place.
struct ContextSubtable {
    unsigned short format = 0;
    // Formats 1 and 2
    TableAt<CoverageTable> coverage;
    TableAt<ClassDefinitionTable> classDefinition; ///< in format 2
    std::vector<TableAt<SequenceRuleSet<SequenceRule>>> ruleSets;
    // Format 3
    unsigned short glyphCount = 0;
    unsigned short lookupCount = 0;
    std::vector<TableAt<CoverageTable>> inputCoverages;
    std::vector<SequenceLookupRecord> lookupRecords;

    void describe(auto& fields)
    {
        fields(format);
        if (format == 1 || format == 2) {
            fields(coverage);
            if (format == 2)
                fields(classDefinition);
            fields.list(ruleSets);
        } else if (format == 3) {
            fields(glyphCount, lookupCount);
            fields.array(inputCoverages, glyphCount);
            fields.array(lookupRecords, lookupCount);
        }
    }
};

/// A ContextSubtable that also says which glyphs must stand before and behind the sequence.
struct ChainContextSubtable {
    unsigned short format = 0;
    // Formats 1 and 2
    TableAt<CoverageTable> coverage;
    TableAt<ClassDefinitionTable> backtrackClassDefinition; ///< this and the next two in format 2
    TableAt<ClassDefinitionTable> inputClassDefinition;
    TableAt<ClassDefinitionTable> lookaheadClassDefinition;
    std::vector<TableAt<SequenceRuleSet<ChainedSequenceRule>>> ruleSets;
    // Format 3
    std::vector<TableAt<CoverageTable>> backtrackCoverages; ///< the nearest first
    std::vector<TableAt<CoverageTable>> inputCoverages;
    std::vector<TableAt<CoverageTable>> lookaheadCoverages;
    std::vector<SequenceLookupRecord> lookupRecords;

    void describe(auto& fields)
    {
        fields(format);
        if (format == 1 || format == 2) {
            fields(coverage);
            if (format == 2)
                fields(backtrackClassDefinition, inputClassDefinition, lookaheadClassDefinition);
            fields.list(ruleSets);
        } else if (format == 3) {
            fields.list(backtrackCoverages);
            fields.list(inputCoverages);
            fields.list(lookaheadCoverages);
            fields.list(lookupRecords);
        }
    }
};
