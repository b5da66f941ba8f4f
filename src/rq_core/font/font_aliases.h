#pragma once

#include "rq_core/util/Handles.h"

extern "C" {

/// Frees a list of font names with their aliases: a vector of vectors, one for each name. It holds copies of their handles, or the handles
/// themselves as references. Null and the pointer with all bits set are no lists.
void SYSdeleteFontAliasList(HVVECTOR__*);
}

namespace qel {

/// One of the vectors in such a list: a name with its aliases behind it. Null past the end.
HVVECTOR__* fontAliasesAt(HVVECTOR__* list, int index);

}
