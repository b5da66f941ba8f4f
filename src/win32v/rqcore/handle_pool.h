#pragma once

#include "util/Handles.h"

/// What a handle names, with what stands in its user words.
enum HandleType : unsigned int {
    HANDLE_LIBRARY = 102, ///< word 0: the loader's handle
    HANDLE_SEARCH = 103,  ///< word 0: the search record
    HANDLE_MEMORY = 104,  ///< word 0: a memory block; use count: its locks
    HANDLE_VECTOR = 106,  ///< word 0: the vector record
    HANDLE_HASH = 107,    ///< word 0: the table record
    HANDLE_SET = 108,     ///< word 0: the set record
    HANDLE_THREAD = 109,  ///< word 0: the thread id
    HANDLE_OUTPUT = 201,  ///< word 0: the OutputSolution
    HANDLE_WINDOW = 202,
    HANDLE_DC = 303,
    HANDLE_FONT_BANK = 305,
    HANDLE_PALETTE = 306,
    HANDLE_REGION = 308,
    HANDLE_PRINTER = 309,
};

/// The object behind a handle.
struct HandleSlot {
    void const* functions; ///< a drawing object's table out of its output solution, else null
    unsigned int type;
    void* parent;
    unsigned int useCount;
    HVHASH__* extraData;
    void* userData[4];
};

/// 256 slots whose handles have one type.
struct HandleChunk {
    HVMEM__* block;
    unsigned int type;
    HandleSlot slots[256];
    unsigned int inUse[8]; ///< a bit a slot, the highest first
    HandleSlot* slotsAddress;
    unsigned int* inUseAddress;
    unsigned int used;
    unsigned int nextFresh; ///< the lowest slot that was never handed out
};

struct HandlePool {
    HandleChunk* chunks[65536];
    unsigned int chunkCount;
};
static_assert(sizeof(HandlePool) == 524296);
