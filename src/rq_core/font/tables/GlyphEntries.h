#pragma once

#include <vector>

/// The entries of these glyphs, in their order, from a list with one for each glyph; empty ones where it ends before.
template<typename Entry>
std::vector<Entry> entriesOfGlyphs(std::vector<unsigned short> const& glyphs, std::vector<Entry> const& entries)
{
    std::vector<Entry> kept;
    kept.reserve(glyphs.size());
    for (unsigned short const glyph : glyphs)
        kept.push_back(glyph < entries.size() ? entries[glyph] : Entry());
    return kept;
}
