/*
 * Keeps the extra words of a handle in a hash table that hangs off its slot, which
 * Win32VDestroyHandle() destroys along with the handle.
 */
#include "rq_core/win32v/rqcore/handle_data.h"

#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"

void* Win32VGetHandleExtraData(void* handle, unsigned int key)
{
    HandleSlot const* const slot = Win32VGetHandlePointerFunc(handle);
    void* value = nullptr;
    if (slot)
        SPHashGetByLong(slot->extraData, static_cast<int>(key), &value);
    return value;
}

void* Win32VSetHandleExtraData(void* handle, unsigned int key, void* value)
{
    HandleSlot* const slot = Win32VGetHandlePointerFunc(handle);
    if (!slot)
        return nullptr;
    void* const previous = Win32VGetHandleExtraData(handle, key);
    // The table is made at the first store, so handles without extra words cost nothing more.
    if (!slot->extraData)
        slot->extraData = SPHashCreate(SPKEY_LONG);
    SPHashAddReferenceByLong(slot->extraData, static_cast<int>(key), value);
    return previous;
}
