#pragma once

#include "rq_core/util/Handles.h"

extern "C" {

/// Frees a list of font names with their aliases: a vector whose elements are copies of vector handles, one for each name. Null and the
/// pointer with all bits set are no lists.
void SYSdeleteFontAliasList(HVVECTOR__*);
}
