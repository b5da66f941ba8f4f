#include "rq_core/win32v/rqcore/font_object_cache.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/hash_functions.h"
#include "rq_core/win32v/rqcore/memory.h"
#include "rq_core/win32v/rqcore/output_solutions.h"

#include <mutex>
#include <utility>

namespace {

constexpr unsigned int OUT_OF_MEMORY = 13;
constexpr unsigned int GROWTH = 1024;

constexpr unsigned int DESCRIPTION_SIZE = 292;
constexpr unsigned int initialValue = 0x5EED0F0C;

/// Guards the caches of all output solutions. Descriptions belong to the caller, so they are read before it is taken.
constinit std::mutex s_mutex;

unsigned int hashOf(GDIFONTINFOtag const* description)
{
    return SPHashMemory(description, DESCRIPTION_SIZE, initialValue);
}

FontObjectCache* cacheOf(HVOUTPUT__* handle)
{
    OutputSolution* const solution = Win32VSupportGetOS(handle);
    return solution ? &solution->fontObjects : nullptr;
}

bool isEmpty(FontObjectCache const& cache)
{
    std::lock_guard const guard(s_mutex);
    return cache.count == 0;
}

bool makeRoom(FontObjectCache& cache)
{
    if (cache.count < cache.capacity)
        return true;
    unsigned int const capacity = cache.capacity + GROWTH;
    void* const entries = SYSNativeReAlloc(cache.entries, capacity * static_cast<unsigned int>(sizeof(FontObjectEntry)));
    if (!entries)
        return false;
    cache.entries = static_cast<FontObjectEntry*>(entries);
    cache.capacity = capacity;
    return true;
}

}

void* SYSFCSearch(HVOUTPUT__* handle, GDIFONTINFOtag const* description)
{
    FontObjectCache const* const cache = cacheOf(handle);
    if (!cache || isEmpty(*cache))
        return nullptr;
    unsigned int const hash = hashOf(description);
    std::lock_guard const guard(s_mutex);
    for (unsigned int i = cache->count; i-- > 0;) {
        FontObjectEntry const& entry = cache->entries[i];
        // Only the hash of a description is kept: two with the same hash share their font.
        if (entry.object && entry.hash == hash)
            return entry.object;
    }
    return nullptr;
}

FontObjectEntry* SYSFCAdd(HVOUTPUT__* handle, GDIFONTINFOtag const* description, void* object)
{
    FontObjectCache* const cache = cacheOf(handle);
    if (!cache)
        return nullptr;
    unsigned int const hash = hashOf(description);
    std::unique_lock guard(s_mutex);
    if (!makeRoom(*cache)) {
        guard.unlock(); // The bail-out skips its destructor.
        Win32VBailOut(OUT_OF_MEMORY);
        return nullptr;
    }
    FontObjectEntry* const entry = &cache->entries[cache->count++];
    *entry = {hash, object};
    return entry;
}

int SYSFCRemove(HVOUTPUT__* handle)
{
    FontObjectCache const* const cache = cacheOf(handle);
    return !cache || isEmpty(*cache);
}

void SYSFCDelete(HVOUTPUT__* handle)
{
    OutputSolution* const solution = Win32VSupportGetOS(handle);
    if (!solution)
        return;
    FontObjectCache const old = std::exchange(solution->fontObjects, {});
    for (unsigned int i = 0; i < old.count; ++i) {
        if (void* const object = old.entries[i].object)
            solution->info.output.GDIDeleteObject(handle, object);
    }
    SYSNativeFree(old.entries);
}
