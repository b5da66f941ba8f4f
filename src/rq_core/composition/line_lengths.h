#pragma once

#include <vector>

namespace qel {

class GlyphPosList;

// How rows and columns share out their length when some of their glyphs hold texts. These ask the glyphs and change none.
//
// Boxes shrink by steps of a tenth, until there is room for the texts beside them. These get what is left.

/// Texts that wrap give way first. Boxes shrink where words would be broken, or where a text would be higher than the row. INT_MAX stands
/// for a height that is free.
std::vector<int> widthsInRow(GlyphPosList const& glyphs, long long room, int height);
/// With boxes so small that the texts beside them get as low as they can.
std::vector<int> widthsInLowestRow(GlyphPosList const& glyphs, long long room);
/// How narrow the glyphs can get, for Glyph::LEAST or Glyph::UNBROKEN. Boxes that are at most two lines of text high, such as the marks of
/// a legend, keep their width. They shrink only where words would be broken.
std::vector<int> leastWidthsInRow(GlyphPosList const& glyphs, int which);
std::vector<int> heightsInColumn(GlyphPosList const& glyphs, int width, long long room);

}
