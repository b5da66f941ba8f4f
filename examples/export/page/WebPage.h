#pragma once

namespace qel {
class File;
}

struct Notes;

/// Writes "index.html" into the folder, with its style sheet, its fonts and a chart. The months can also be columns in space.
void writeWebPage(Notes const& notes, bool monthsInSpace, qel::File const& folder);
