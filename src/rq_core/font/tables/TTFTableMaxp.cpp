#include "rq_core/font/tables/TTFTableMaxp.h"

#include "rq_core/font/TTFFont.h"

namespace {

constexpr unsigned int TRUETYPE_VERSION = 0x00010000;

/// Hands all fields that the table's version has to `visit`, in the order of the file.
template<typename Table, typename Visit>
void visitFields(Table& t, Visit visit)
{
    visit(t.version, t.numGlyphs);
    if (t.version == TRUETYPE_VERSION)
        visit(t.maxPoints, t.maxContours, t.maxCompositePoints, t.maxCompositeContours, t.maxZones, t.maxTwilightPoints, t.maxStorage,
            t.maxFunctionDefs, t.maxInstructionDefs, t.maxStackElements, t.maxSizeOfInstructions, t.maxComponentElements,
            t.maxComponentDepth);
}

}

TTFTableMaxp* TTFTableMaxp::New(TTFFont* font, TABLEDIRECTORY entry)
{
    auto table = std::unique_ptr<TTFTableMaxp>(new TTFTableMaxp(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableMaxp::readFields(TTFTableReader& reader)
{
    visitFields(*this, [&](auto&... fields) { reader.read(fields...); });
}

void TTFTableMaxp::writeFields(TTFTableWriter& writer) const
{
    visitFields(*this, [&](auto... fields) { writer.write(fields...); });
}

unsigned int TTFTableMaxp::update()
{
    InitialRead();
    if (std::size_t const count = m_font->subsetGlyphs().size())
        numGlyphs = static_cast<unsigned short>(count);
    unsigned int const result = rebuild();
    m_dirty = 1;
    return result;
}
