#include "rq_core/font/tables/TTFTableHhea.h"

namespace {

/// Hands all fields to `visit`, in the order of the file.
template<typename Table, typename Visit>
void visitFields(Table& t, Visit visit)
{
    visit(t.version, t.ascender, t.descender, t.lineGap, t.advanceWidthMax, t.minLeftSideBearing, t.minRightSideBearing, t.xMaxExtent,
        t.caretSlopeRise, t.caretSlopeRun, t.caretOffset, t.reserved1, t.reserved2, t.reserved3, t.reserved4, t.metricDataFormat,
        t.numberOfHMetrics);
}

}

TTFTableHhea* TTFTableHhea::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return new TTFTableHhea(font, entry);
}

void TTFTableHhea::readFields(TTFTableReader& reader)
{
    visitFields(*this, [&](auto&... fields) { reader.read(fields...); });
}

void TTFTableHhea::writeFields(TTFTableWriter& writer) const
{
    visitFields(*this, [&](auto... fields) { writer.write(fields...); });
}

unsigned int TTFTableHhea::update()
{
    InitialRead();
    return rebuild();
}
