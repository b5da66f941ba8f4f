#pragma once

#include "rq_core/util/Handles.h"

extern "C" {

/// Frees a list for FONTOPTIONSOStag::aliases, with its names. Null and the pointer with all bits set stand for no list.
///
/// The list is a vector of vectors. Each of these holds a name, as requests spell it, and behind it the fonts that may stand in for it:
///
///     #include "rq_core/util/Utf16Literal.h"
///     #include "rq_core/util/utf16_text.h"
///     #include "rq_core/win32v/rqcore/vectors.h"
///
///     HVVECTOR__* const list = SPVectorCreate();
///     HVVECTOR__* const names = SPVectorCreate();
///     for (unsigned short const* name : {utf16<"Helv">, utf16<"Arial">, utf16<"Liberation Sans">})
///         SPVectorAddElement(names, name, 2 * (SPStringLength(name) + 1));
///     SPVectorAddElement(list, &names, sizeof names);
void SYSdeleteFontAliasList(HVVECTOR__*);
}

namespace qel {

/// One of the vectors in such a list; null behind the last.
HVVECTOR__* fontAliasesAt(HVVECTOR__* list, int index);

}
