#pragma once

#include "Drawing.h"

struct Notes;

/// A lit column in space for every month, with its millimetres above and its name below.
std::unique_ptr<qel::Glyph> makeColumns(Notes const&, Drawing&);
