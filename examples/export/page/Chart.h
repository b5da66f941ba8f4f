#pragma once

namespace qel {
class OutputStream;
}

struct Notes;

/// Draws a bar for every day, and an arrow to the wettest, as an SVG picture.
void writeChart(Notes const& notes, qel::OutputStream& output);
