#pragma once

namespace qel {
class FontLibrary;
class OutputStream;
}

struct Notes;

/// Draws a bar for every day, and an arrow to the wettest, as an SVG picture that brings its fonts. The months can stand below as columns
/// in space.
void writeChart(Notes const& notes, bool withColumns, qel::FontLibrary& fonts, qel::OutputStream& output);
