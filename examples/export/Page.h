#pragma once

class Notes;

namespace qel {
class OutputStream;
}

/// Writes the report as an HTML page. It wants its style sheet as "style.css" and the chart as "rain.png" beside it.
void writePage(Notes const& notes, qel::OutputStream& output);
void writeStyleSheet(qel::OutputStream& output);
