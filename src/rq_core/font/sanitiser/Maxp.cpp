#include "rq_core/font/sanitiser/Maxp.h"

namespace qel::sanitiser {

Maxp::~Maxp() = default;

int Maxp::read()
{
    note("Maxp read.");
    if (!seekTo(0) || !readFields(version, numGlyphs))
        return failure("Could not read maxp header.");
    unsigned int const majorVersion = version >> 16;
    if (majorVersion > 1)
        return failure("Bad maxp version.");
    if (numGlyphs == 0)
        return failure("maxp numGlyphs is zero.");
    isVersion1 = majorVersion == 1;
    if (isVersion1
        && !readFields(maxPoints, maxContours, maxCompositePoints, maxCompositeContours, maxZones, maxTwilightPoints, maxStorage,
            maxFunctionDefs, maxInstructionDefs, maxStackElements, maxSizeOfInstructions, maxComponentElements, maxComponentDepth))
        return failure("maxp error reading version 1 data.");
    shouldWrite(true);
    return 0;
}

int Maxp::write(BinaryOutputStream& output)
{
    return copyTo(output, "Bad maxp table read.");
}

}
