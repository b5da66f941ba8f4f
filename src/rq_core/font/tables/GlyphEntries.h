#pragma once

#include <vector>

/// From a list with an entry for each glyph of a font, those of the given glyphs. Glyphs behind the end of the list get an empty entry.
template<typename Entry>
std::vector<Entry> entriesOfGlyphs(std::vector<unsigned short> const& glyphs, std::vector<Entry> const& entries)
{
    std::vector<Entry> kept;
    kept.reserve(glyphs.size());
    for (unsigned short const glyph : glyphs)
        kept.push_back(glyph < entries.size() ? entries[glyph] : Entry());
    return kept;
}
