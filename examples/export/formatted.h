#pragma once

#include "rq_core/util/Date.h"

// A number or a day in a spreadsheet format, such as "#,##0.00" or "d MMMM yyyy". The text is in UTF-8.

qel::String formatted(double value, unsigned short const* format);
qel::String formatted(qel::Date const& day, unsigned short const* format);
