#pragma once

#include "font/sanitiser/Table.h"

namespace qel::sanitiser {

/// The check of a maxp table. The fields are named as in the OpenType standard.
class Maxp : public Table {
public:
    using Table::Table;
    ~Maxp() override;

    int read() override;
    int write(BinaryOutputStream&) override;

    unsigned int version = 0;
    unsigned short numGlyphs = 0;
    unsigned short maxPoints = 0;
    unsigned short maxContours = 0;
    unsigned short maxCompositePoints = 0;
    unsigned short maxCompositeContours = 0;
    unsigned short maxZones = 0;
    unsigned short maxTwilightPoints = 0;
    unsigned short maxStorage = 0;
    unsigned short maxFunctionDefs = 0;
    unsigned short maxInstructionDefs = 0;
    unsigned short maxStackElements = 0;
    unsigned short maxSizeOfInstructions = 0;
    unsigned short maxComponentElements = 0;
    unsigned short maxComponentDepth = 0;
    bool isVersion1 = false; ///< else the fields from maxPoints on aren't there
};

}
