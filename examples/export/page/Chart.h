#pragma once

namespace qel {
class OutputStream;
}

struct Notes;

/// Draws a bar for every day, and an arrow to the wettest, as an SVG picture. Title, labels and legend are boxes with text. The months can
/// stand below as columns in space.
void writeChart(Notes const& notes, bool withColumns, qel::OutputStream& output);
