#pragma once

#include "rq_core/font/tables/ContextLookups.h"
#include "rq_core/font/tables/TTFTableLayout.h"

#include <bit>

/// How far to move a glyph, and the glyphs behind it. The bits of the value format say which fields there are.
struct ValueRecord {
    static constexpr unsigned int X_PLACEMENT = 0x0001;
    static constexpr unsigned int Y_PLACEMENT = 0x0002;
    static constexpr unsigned int X_ADVANCE = 0x0004;
    static constexpr unsigned int Y_ADVANCE = 0x0008;
    static constexpr unsigned int DEVICES = 0x00F0;
    static constexpr bool OFFSETS_COUNT_FROM_PARENT = true; ///< see layoutOrigin()

    short xPlacement = 0;
    short yPlacement = 0;
    short xAdvance = 0;
    short yAdvance = 0;
    std::vector<TableAt<DeviceTable>> devices; ///< corrections of these four, in this order, as far as the format has them

    void describe(auto& fields, unsigned short valueFormat)
    {
        if (valueFormat & X_PLACEMENT)
            fields(xPlacement);
        if (valueFormat & Y_PLACEMENT)
            fields(yPlacement);
        if (valueFormat & X_ADVANCE)
            fields(xAdvance);
        if (valueFormat & Y_ADVANCE)
            fields(yAdvance);
        fields.array(devices, std::popcount(valueFormat & DEVICES));
    }
};

struct SingleAdjustmentType {
    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    unsigned short valueFormat = 0;
    unsigned short valueCount = 0;    ///< in format 2
    std::vector<ValueRecord> records; ///< in format 1 one for all glyphs; empty when valueFormat is 0

    void describe(auto& fields)
    {
        fields(format);
        if (format != 1 && format != 2)
            return;
        fields(coverage, valueFormat);
        if (format == 2)
            fields(valueCount);
        fields.array(records, format == 1 ? 1 : valueCount, valueFormat);
    }
};

/// How far to move the two glyphs of a pair.
struct PairValues {
    ValueRecord first;
    ValueRecord second;

    void describe(auto& fields, unsigned short valueFormat1, unsigned short valueFormat2)
    {
        fields.with(first, valueFormat1);
        fields.with(second, valueFormat2);
    }
};

/// All pairs that begin with the same glyph.
struct PairSet {
    struct Record {
        unsigned short secondGlyph = 0;
        PairValues values;

        void describe(auto& fields, unsigned short valueFormat1, unsigned short valueFormat2)
        {
            fields(secondGlyph);
            fields.with(values, valueFormat1, valueFormat2);
        }
    };
    static constexpr bool OFFSETS_COUNT_FROM_PARENT = true; ///< see layoutOrigin()

    std::vector<Record> records;

    void describe(auto& fields, unsigned short valueFormat1, unsigned short valueFormat2)
    {
        fields.list(records, valueFormat1, valueFormat2);
    }
};

struct PairAdjustmentType {
    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    unsigned short valueFormat1 = 0;
    unsigned short valueFormat2 = 0;
    std::vector<TableAt<PairSet>> pairSets; ///< in format 1
    // Format 2
    TableAt<ClassDefinitionTable> classDefinition1;
    TableAt<ClassDefinitionTable> classDefinition2;
    unsigned short class1Count = 0;
    unsigned short class2Count = 0;
    std::vector<PairValues>
        classRecords; ///< a row for each class of the first glyph, with all classes of the second; empty when both formats are 0

    void describe(auto& fields)
    {
        fields(format);
        if (format != 1 && format != 2)
            return;
        fields(coverage, valueFormat1, valueFormat2);
        if (format == 1) {
            fields.list(pairSets, valueFormat1, valueFormat2);
        } else {
            fields(classDefinition1, classDefinition2, class1Count, class2Count);
            fields.array(classRecords, 1ll * class1Count * class2Count, valueFormat1, valueFormat2);
        }
    }
};

/// A point of a glyph. Two glyphs are joined by putting their anchors on each other.
struct AnchorTable {
    unsigned short format = 0;
    short xCoordinate = 0;
    short yCoordinate = 0;
    unsigned short anchorPoint = 0; ///< in format 2: a point of the outline
    TableAt<DeviceTable> xDevice;   ///< in format 3
    TableAt<DeviceTable> yDevice;   ///< in format 3

    void describe(auto& fields)
    {
        fields(format);
        if (format < 1 || format > 3)
            return;
        fields(xCoordinate, yCoordinate);
        if (format == 2)
            fields(anchorPoint);
        else if (format == 3)
            fields(xDevice, yDevice);
    }
};

struct CursiveAttachmentType {
    struct Record {
        TableAt<AnchorTable> entryAnchor;
        TableAt<AnchorTable> exitAnchor;

        void describe(auto& fields) { fields(entryAnchor, exitAnchor); }
    };

    unsigned short format = 0;
    TableAt<CoverageTable> coverage;
    std::vector<Record> entryExitRecords;

    void describe(auto& fields)
    {
        fields(format, coverage);
        fields.list(entryExitRecords);
    }
};

/// The class and the anchor of each mark, such as an accent.
struct MarkArrayTable {
    struct Record {
        unsigned short markClass = 0;
        TableAt<AnchorTable> markAnchor;

        void describe(auto& fields) { fields(markClass, markAnchor); }
    };

    std::vector<Record> markRecords;

    void describe(auto& fields) { fields.list(markRecords); }
};

/// Rows of anchors. Each row has one for every class of marks.
struct AnchorMatrix {
    unsigned short rowCount = 0;
    std::vector<TableAt<AnchorTable>> anchors; ///< row by row

    void describe(auto& fields, unsigned short markClassCount)
    {
        fields(rowCount);
        fields.array(anchors, 1ll * rowCount * markClassCount);
    }
};

/// Puts marks on other glyphs, at the anchor for their class.
struct MarkToBaseAttachmentType {
    unsigned short format = 0;
    TableAt<CoverageTable> markCoverage;
    TableAt<CoverageTable> baseCoverage;
    unsigned short markClassCount = 0;
    TableAt<MarkArrayTable> markArray;
    TableAt<AnchorMatrix> baseArray; ///< a row for each base glyph

    void describe(auto& fields)
    {
        fields(format, markCoverage, baseCoverage, markClassCount, markArray);
        fields.with(baseArray, markClassCount);
    }
};

using MarkToMarkAttachmentType = MarkToBaseAttachmentType; ///< puts marks on marks

struct LigatureArray {
    std::vector<TableAt<AnchorMatrix>> ligatureAttachs; ///< each has a row for each component

    void describe(auto& fields, unsigned short markClassCount) { fields.list(ligatureAttachs, markClassCount); }
};

struct MarkToLigatureAttachmentType {
    unsigned short format = 0;
    TableAt<CoverageTable> markCoverage;
    TableAt<CoverageTable> ligatureCoverage;
    unsigned short markClassCount = 0;
    TableAt<MarkArrayTable> markArray;
    TableAt<LigatureArray> ligatureArray;

    void describe(auto& fields)
    {
        fields(format, markCoverage, ligatureCoverage, markClassCount, markArray);
        fields.with(ligatureArray, markClassCount);
    }
};

using ContextPositioningType = ContextSubtable;
using ChainContextPositioningType = ChainContextSubtable;

struct PositioningSubtable;
using ExtensionPositioningType = ExtensionSubtable<PositioningSubtable, 9>;

struct PositioningSubtable : LookupSubtable<SingleAdjustmentType, PairAdjustmentType, CursiveAttachmentType, MarkToBaseAttachmentType,
                                 MarkToLigatureAttachmentType, MarkToMarkAttachmentType, ContextPositioningType,
                                 ChainContextPositioningType, ExtensionPositioningType> { };

/// Says where glyphs stand: kerning, accents on letters, joined letters.
class TTFTableGpos : public TTFTableLayout<PositioningSubtable> {
public:
    static TTFTableGpos* New(TTFFont*, TABLEDIRECTORY);

    LAYOUT_STRUCTURE(SingleAdjustmentType, ReadSingleAdjustmentTable, WriteSingleAdjustmentTable);
    LAYOUT_STRUCTURE(PairAdjustmentType, ReadPairAdjustmentTable, WritePairAdjustmentTable);
    LAYOUT_STRUCTURE(CursiveAttachmentType, ReadCursiveAttachTable, WriteCursiveAttachTable);
    LAYOUT_STRUCTURE(MarkToBaseAttachmentType, ReadMarkToBaseAttachTable, WriteMarkToBaseAttachTable);
    LAYOUT_STRUCTURE(MarkToLigatureAttachmentType, ReadMarkToLigatureAttachTable, WriteMarkToLigatureAttachTable);
    LAYOUT_STRUCTURE(MarkToMarkAttachmentType, ReadMarkToMarkAttachTable, WriteMarkToMarkAttachTable);
    LAYOUT_STRUCTURE(ContextPositioningType, ReadContextPositioningTable, WriteContextPositioningTable);
    LAYOUT_STRUCTURE(ChainContextPositioningType, ReadChainContextPositioningTable, WriteChainContextPositioningTable);
    LAYOUT_STRUCTURE(ExtensionPositioningType, ReadExtensionPositioningTable, WriteExtensionPositioningTable);
    LAYOUT_STRUCTURE(AnchorTable, ReadAnchorTable, WriteAnchorTable);
    LAYOUT_STRUCTURE(MarkArrayTable, ReadMarkArrayTable, WriteMarkArrayTable);
    /// Returns the size of the corrections in bytes.
    unsigned int ReadDeviceTable(DeviceTable& device, unsigned int fileOffset);
    unsigned int WriteDeviceTable(DeviceTable const& device, unsigned char* buffer, unsigned int position) const
    {
        return writeLayoutStructure(*this, device, buffer, position);
    }
    // The offsets of devices count from the subtable that the record belongs to.
    void ReadValueRecord(ValueRecord&, unsigned int fileOffset, unsigned short valueFormat, unsigned int subtableFileOffset);
    unsigned int WriteValueRecord(
        ValueRecord const&, unsigned int position, unsigned short valueFormat, unsigned int subtablePosition, unsigned char* buffer) const;

protected:
    using TTFTableLayout::TTFTableLayout;
};
