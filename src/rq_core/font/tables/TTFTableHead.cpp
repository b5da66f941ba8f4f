#include "rq_core/font/tables/TTFTableHead.h"

namespace {

/// Hands all fields to `visit`, in the order of the file.
template<typename Table, typename Visit>
void visitFields(Table& t, Visit visit)
{
    visit(t.version, t.fontRevision, t.checkSumAdjustment, t.magicNumber, t.flags, t.unitsPerEm, t.created, t.modified, t.xMin, t.yMin,
        t.xMax, t.yMax, t.macStyle, t.lowestRecPPEM, t.fontDirectionHint, t.indexToLocFormat, t.glyphDataFormat);
}

}

TTFTableHead* TTFTableHead::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return new TTFTableHead(font, entry);
}

void TTFTableHead::readFields(TTFTableReader& reader)
{
    visitFields(*this, [&](auto&... fields) { reader.read(fields...); });
}

void TTFTableHead::writeFields(TTFTableWriter& writer) const
{
    visitFields(*this, [&](auto... fields) { writer.write(fields...); });
}

unsigned int TTFTableHead::update()
{
    InitialRead();
    checkSumAdjustment = 0;
    return rebuild();
}
