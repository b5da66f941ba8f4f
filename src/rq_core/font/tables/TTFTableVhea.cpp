#include "rq_core/font/tables/TTFTableVhea.h"

namespace {

/// Hands all fields to `visit`, in the order of the file.
template<typename Table, typename Visit>
void visitFields(Table& t, Visit visit)
{
    visit(t.version, t.ascent, t.descent, t.lineGap, t.advanceHeightMax, t.minTopSideBearing, t.minBottomSideBearing, t.yMaxExtent,
        t.caretSlopeRise, t.caretSlopeRun, t.caretOffset, t.reserved1, t.reserved2, t.reserved3, t.reserved4, t.metricDataFormat,
        t.numOfLongVerMetrics);
}

}

TTFTableVhea* TTFTableVhea::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableVhea> table(new TTFTableVhea(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableVhea::readFields(TTFTableReader& reader)
{
    visitFields(*this, [&](auto&... fields) { reader.read(fields...); });
}

void TTFTableVhea::writeFields(TTFTableWriter& writer) const
{
    visitFields(*this, [&](auto... fields) { writer.write(fields...); });
}
