#pragma once

#include "rq_core/util/Handles.h"

// Output solutions keep the native fonts that they have made here, so that each font is made once. Several threads may search and add.

struct GDIFONTINFOtag;

struct FontObjectEntry {
    unsigned int hash; ///< of the description
    void* object;
};
static_assert(sizeof(FontObjectEntry) == 16);

extern "C" {

/// The newest object for this description, or null.
void* SYSFCSearch(HVOUTPUT__*, GDIFONTINFOtag const* description);
/// Returns the new entry, which stays in place until any thread adds the next one. When memory runs out, it bails out with 13.
FontObjectEntry* SYSFCAdd(HVOUTPUT__*, GDIFONTINFOtag const* description, void* object);
/// Removes nothing; 1 says that there is nothing to remove.
int SYSFCRemove(HVOUTPUT__*);
/// Has the output solution delete all objects.
void SYSFCDelete(HVOUTPUT__*);
}
