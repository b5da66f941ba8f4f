#include "rq_core/win32v/rqcore/memory.h"

#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/bail_out.h"

#include <cstdlib>
#include <cstring>

void* SYSNativeAlloc(unsigned int size)
{
    return size ? std::malloc(size) : nullptr;
}

void* SYSNativeReAlloc(void* block, unsigned int size)
{
    if (size == 0) {
        std::free(block);
        return nullptr;
    }
    void* const resized = std::realloc(block, size);
    // The bail-out ends in this protected call, and the caller gets null. Only when too many protected calls are open already, the
    // innermost of them ends instead.
    if (!resized)
        qel::protectedCall([] { Win32VBailOut(qel::ERR_OUT_OF_MEMORY); });
    return resized;
}

int SYSNativeFree(void* block)
{
    std::free(block);
    return 0;
}

void* SYSNativeLock(HVMEM__* memory)
{
    return memory;
}

int SYSNativeUnlock(HVMEM__*)
{
    return 1;
}

HVMEM__* SYSNativeHandle(void* block)
{
    return static_cast<HVMEM__*>(block);
}

unsigned int SYSNativeSize(HVMEM__*)
{
    return 0;
}

void* SPAlloc(unsigned int size)
{
    return SYSNativeAlloc(size);
}

void* SPReAlloc(void* block, unsigned int size)
{
    return SYSNativeReAlloc(block, size);
}

int SPFree(void* block)
{
    return SYSNativeFree(block);
}

void* SPLock(HVMEM__* memory)
{
    return SYSNativeLock(memory);
}

int SPUnlock(HVMEM__* memory)
{
    SYSNativeUnlock(memory);
    return 0;
}

HVMEM__* SPHandle(void* block)
{
    return SYSNativeHandle(block);
}

unsigned int SPSize(HVMEM__* memory)
{
    return SYSNativeSize(memory);
}

void* SPGetNativeHandle(void* handle)
{
    return handle;
}

void* SNCopyMemory(void* to, void const* from, unsigned int size)
{
    return std::memcpy(to, from, size);
}

void* SNMoveMemory(void* to, void const* from, unsigned int size)
{
    return std::memmove(to, from, size);
}

int SNCompareMemory(void const* a, void const* b, unsigned int size)
{
    return std::memcmp(a, b, size);
}

void* SNFillMemory(void* to, int value, unsigned int size)
{
    return std::memset(to, value, size);
}
