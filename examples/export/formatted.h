#pragma once

#include "rq_core/util/Date.h"

/// A number or a day as a spreadsheet format says.
qel::String formatted(double value, unsigned short const* format);
qel::String formatted(qel::Date const& day, unsigned short const* format);
