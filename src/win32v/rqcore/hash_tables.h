#pragma once

#include "util/Handles.h"

struct SPHashEntry;

/// A cursor over a hash table or a set, owned by the caller. It needs no clean-up and holds until the table changes.
struct SPIter {
    HVHASH__* table;
    int bucket; ///< -1 before the first step
    SPHashEntry* next;
};
