#pragma once

#include <cstddef>

// For libraries that are built to take their memory from here, so that leaks can be found. This library tracks nothing: memory comes from
// malloc(), and all settings and reports do nothing.

namespace qel {

class Object;
class OutputStream;

class HeapTrack {
public:
    static void* alloc(std::size_t size, char const* type, char const* file, int line, void* owner);
    static void* realloc(void* block, std::size_t size, char const* file, int line, void* owner);
    static void free(void* block);

    static void enableHeapTrack();
    static void disableHeapTrack();
    static void setObjectType(Object*);
    static void setObjectOwner(void* object, void* owner);
    static void setContext(char const*);

    /// Always 0.
    static unsigned long mark();
    static void reportLeaks(OutputStream&, int);
    static void reportUsage(OutputStream&, int, unsigned long from, unsigned long to);
    static void reportUsageByType(OutputStream&, char const* type);
    static void reportUsageByLocation(OutputStream&, char const* file, unsigned int line);
    static void enableLiveReporting(OutputStream&, unsigned long, bool);
    static void disableLiveReporting();
};

}

extern "C" {

void* TrackedAlloc(std::size_t size);
void* TrackedReAlloc(void* block, std::size_t size);
/// Returns 1.
int TrackedFree(void* block);
void* UntrackedAlloc(std::size_t size);
void UntrackedFree(void* block);

/// Always 0.
unsigned int HeapTrackMark();
void HeapTrackEnable();
void HeapTrackSetContext(char const*);
void HeapTrackReportLeaks(int);
void HeapTrackReportUsage(int, unsigned int from, unsigned int to);
void HeapTrackSetObjectTypeFunc(void (*)());
void HeapTrackSetObjectOwnerFunc(void (*)());
}
