#pragma once

class Notes;

namespace qel {
class OutputStream;
}

/// Draws a bar for every day as a PNG picture.
void writeChart(Notes const& notes, qel::OutputStream& output);
