#pragma once

namespace qel {
class OutputStream;
}

struct Notes;

/// Draws a bar for every day as a PNG picture.
void writeChart(Notes const& notes, qel::OutputStream& output);
