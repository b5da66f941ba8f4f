#pragma once

#include "rq_core/util/Date.h"
#include "rq_core/util/WString.h"

// The texts of this program are in UTF-8.

// A number or a day in a spreadsheet format, such as "#,##0.00" or "d MMMM yyyy".
qel::String formatted(double value, unsigned short const* format);
qel::String formatted(qel::Date const& day, unsigned short const* format);

/// The text in UTF-16, as fonts and charts want it.
qel::WString decoded(qel::String const& text);
