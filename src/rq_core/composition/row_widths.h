#pragma once

#include <vector>

namespace qel {

class GlyphPosList;

/// How wide the glyphs of a row are when some of them hold texts. This asks the glyphs and changes none.
///
/// Texts that wrap give way first. Then boxes shrink by steps of a tenth, until there is room for whole words beside them and no text is
/// higher than the row. INT_MAX stands for a height that is free.
std::vector<int> widthsInRow(GlyphPosList const& glyphs, long long width, int height);
/// With boxes so small that the texts beside them get as low as they can.
std::vector<int> widthsInLowestRow(GlyphPosList const& glyphs, long long width);
/// How narrow the glyphs can get, for Glyph::LEAST or Glyph::UNBROKEN. Boxes that are at most two lines of text high, such as the marks of
/// a legend, keep their width. They shrink only where words would be broken.
std::vector<int> leastWidthsInRow(GlyphPosList const& glyphs, int which);

}
