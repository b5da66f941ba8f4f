#pragma once

#include "Drawing.h"

struct Notes;

/// A bar for every day, with lines to measure it by and an arrow to the wettest. Days without a reading stay empty.
std::unique_ptr<qel::Glyph> makeBars(Notes const&, Drawing&);
