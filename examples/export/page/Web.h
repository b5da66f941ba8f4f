#pragma once

namespace qel {
class OutputStream;
}

struct Notes;

/// Says in words and in a table how much it rained, and shows "rain.svg". The page looks as "style.css" says.
void writePage(Notes const& notes, qel::OutputStream& output);
void writeStyleSheet(qel::OutputStream& output);
