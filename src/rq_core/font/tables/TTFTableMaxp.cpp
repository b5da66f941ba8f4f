/*
 * Reads maxp as soon as the table is made; update() replaces only the number of glyphs, and leaves
 * even that when no glyphs are chosen.
 */
#include "rq_core/font/tables/TTFTableMaxp.h"

#include "rq_core/font/TTFFont.h"

TTFTableMaxp* TTFTableMaxp::New(TTFFont* font, TABLEDIRECTORY entry)
{
    auto table = std::unique_ptr<TTFTableMaxp>(new TTFTableMaxp(font, entry));
    table->InitialRead();
    return table.release();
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
