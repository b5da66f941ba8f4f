#pragma once

#include "rq_core/font/tables/LayoutCommon.h"

// Lookups that apply others where a sequence of glyphs matches. GPOS and GSUB have the same.

/// A lookup to apply to one glyph of the sequence.
struct SequenceLookupRecord {
    unsigned short sequenceIndex = 0;
    unsigned short lookupListIndex = 0;

    void describe(auto& fields) { fields(sequenceIndex, lookupListIndex); }
};

/// What follows the first glyph, which its set of rules goes by. Sequences consist of glyphs or, in format 2 of the subtable, of classes.
struct SequenceRule {
    unsigned short glyphCount = 0; ///< with the first one
    unsigned short lookupCount = 0;
    std::vector<unsigned short> inputSequence;
    std::vector<SequenceLookupRecord> lookupRecords;

    void describe(auto& fields)
    {
        fields(glyphCount, lookupCount);
        fields.array(inputSequence, glyphCount - 1);
        fields.array(lookupRecords, lookupCount);
    }
};

/// The same with the glyphs around the sequence.
struct ChainedSequenceRule {
    std::vector<unsigned short> backtrackSequence; ///< the nearest first
    unsigned short inputGlyphCount = 0;            ///< with the first one
    std::vector<unsigned short> inputSequence;
    std::vector<unsigned short> lookaheadSequence;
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

/// For sequences that begin with the same glyph or class.
template<typename Rule>
struct SequenceRuleSet {
    std::vector<TableAt<Rule>> rules;

    void describe(auto& fields) { fields.list(rules); }
};

/// Format 1 goes by glyphs, format 2 by classes. Format 3 is a single sequence, with the glyphs that fit each place.
struct ContextSubtable {
    unsigned short format = 0;
    // Formats 1 and 2.
    TableAt<CoverageTable> coverage;
    TableAt<ClassDefinitionTable> classDefinition; ///< in format 2
    std::vector<TableAt<SequenceRuleSet<SequenceRule>>> ruleSets;
    // Format 3.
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

/// The same with the glyphs around the sequence.
struct ChainContextSubtable {
    unsigned short format = 0;
    // Formats 1 and 2.
    TableAt<CoverageTable> coverage;
    TableAt<ClassDefinitionTable> backtrackClassDefinition; ///< this and the next two in format 2
    TableAt<ClassDefinitionTable> inputClassDefinition;
    TableAt<ClassDefinitionTable> lookaheadClassDefinition;
    std::vector<TableAt<SequenceRuleSet<ChainedSequenceRule>>> ruleSets;
    // Format 3.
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
