/*
 * Hands requests for memory straight to the C heap and drops the type, file, line and owner that
 * come with them. The class and the plain functions keep no state and end in the same malloc(),
 * realloc() and free(), so a block from one may be released through the other.
 */
#include "rq_core/util/HeapTrack.h"

#include <cstdlib>

namespace qel {

void* HeapTrack::alloc(std::size_t size, char const*, char const*, int, void*)
{
    return std::malloc(size);
}

void* HeapTrack::realloc(void* block, std::size_t size, char const*, int, void*)
{
    // If this returns null for a nonzero size, the old block is still allocated and still the
    // caller's to free.
    return std::realloc(block, size);
}

void HeapTrack::free(void* block)
{
    std::free(block);
}

void HeapTrack::enableHeapTrack() { }

void HeapTrack::disableHeapTrack() { }

void HeapTrack::setObjectType(Object*) { }

void HeapTrack::setObjectOwner(void*, void*) { }

void HeapTrack::setContext(char const*) { }

unsigned long HeapTrack::mark()
{
    return 0;
}

void HeapTrack::reportLeaks(OutputStream&, int) { }

void HeapTrack::reportUsage(OutputStream&, int, unsigned long, unsigned long) { }

void HeapTrack::reportUsageByType(OutputStream&, char const*) { }

void HeapTrack::reportUsageByLocation(OutputStream&, char const*, unsigned int) { }

void HeapTrack::enableLiveReporting(OutputStream&, unsigned long, bool) { }

void HeapTrack::disableLiveReporting() { }

}

// C linkage comes from the declaration in the header; with other parameters this would become a
// separate C++ function.
void* TrackedAlloc(std::size_t size)
{
    return std::malloc(size);
}

void* TrackedReAlloc(void* block, std::size_t size)
{
    return std::realloc(block, size);
}

int TrackedFree(void* block)
{
    std::free(block);
    // Also for a null block, which free() ignores.
    return 1;
}

void* UntrackedAlloc(std::size_t size)
{
    return std::malloc(size);
}

void UntrackedFree(void* block)
{
    std::free(block);
}

unsigned int HeapTrackMark()
{
    return 0;
}

void HeapTrackEnable() { }

void HeapTrackSetContext(char const*) { }

void HeapTrackReportLeaks(int) { }

void HeapTrackReportUsage(int, unsigned int, unsigned int) { }

void HeapTrackSetObjectTypeFunc(void (*)()) { }

void HeapTrackSetObjectOwnerFunc(void (*)()) { }
