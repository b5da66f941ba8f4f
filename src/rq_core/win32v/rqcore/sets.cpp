#include "rq_core/win32v/rqcore/sets.h"

#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <cstring>

namespace {

constexpr unsigned int FAILED = 1;
constexpr unsigned int NOTHING_TO_DESTROY = 2;
constexpr unsigned int NO_SET = 0xFFFFFFFF;

HVHASH__* tableOf(HVSET__* set)
{
    auto const* const record = static_cast<SPSetRecord const*>(qel::recordOf(set, HANDLE_SET));
    return record ? record->table : nullptr;
}

}

HVSET__* SPSetCreate(unsigned int keyKind)
{
    HVHASH__* const table = SPHashCreate(keyKind);
    void* const handle = table ? qel::createHandleFor(SPSetRecord{nullptr, table, keyKind}, HANDLE_SET) : nullptr;
    if (!handle)
        SPHashDestroy(table);
    return static_cast<HVSET__*>(handle);
}

unsigned int SPSetDestroy(HVSET__* set)
{
    void* const record = qel::recordOf(set, HANDLE_SET);
    if (!record)
        return NOTHING_TO_DESTROY;
    SPHashDestroy(tableOf(set));
    SYSNativeFree(record);
    Win32VDestroyHandle(set);
    return 0;
}

unsigned int SPSetAddPointer(HVSET__* set, void const* data, unsigned int size, void* out)
{
    HVHASH__* const table = tableOf(set);
    if (!table)
        return NO_SET;
    void* const element = qel::addCopyAsKey(table, data, size);
    if (!element)
        return FAILED;
    if (out)
        std::memcpy(out, &element, sizeof element);
    return 0;
}

unsigned int SPSetAddReference(HVSET__* set, void const* element)
{
    HVHASH__* const table = tableOf(set);
    if (!table)
        return NO_SET;
    void* copy = nullptr;
    SPHashGetByPointer(table, element, &copy);
    // Nothing to do when the element is the set's own copy. Replacing its entry would free it.
    return copy ? 0 : SPHashAddReferenceByPointer(table, element, nullptr);
}

unsigned int SPSetAddLong(HVSET__* set, int element)
{
    HVHASH__* const table = tableOf(set);
    return table ? SPHashAddReferenceByLong(table, element, nullptr) : NO_SET;
}

unsigned int SPSetAddString(HVSET__* set, void const* element)
{
    return SPSetAddReference(set, element);
}

unsigned int SPSetRemovePointer(HVSET__* set, void const* element)
{
    HVHASH__* const table = tableOf(set);
    return table ? SPHashRemoveByPointer(table, element) : NO_SET;
}

unsigned int SPSetRemoveLong(HVSET__* set, int element)
{
    HVHASH__* const table = tableOf(set);
    return table ? SPHashRemoveByLong(table, element) : NO_SET;
}

unsigned int SPSetRemoveString(HVSET__* set, void const* element)
{
    return SPSetRemovePointer(set, element);
}

unsigned int SPSetRemoveAll(HVSET__* set)
{
    HVHASH__* const table = tableOf(set);
    return table ? SPHashRemoveAll(table) : NO_SET;
}

unsigned int SPSetSize(HVSET__* set)
{
    return SPHashSize(tableOf(set));
}

int SPSetContainsPointer(HVSET__* set, void const* element)
{
    return SPHashContainsPointerKey(tableOf(set), element);
}

int SPSetContainsLong(HVSET__* set, int element)
{
    return SPHashContainsLongKey(tableOf(set), element);
}

int SPSetContainsString(HVSET__* set, void const* element)
{
    return SPHashContainsStringKey(tableOf(set), element);
}

unsigned int SPSetResetIterator(HVSET__* set)
{
    return SPHashResetIterator(tableOf(set));
}

int SPSetHasNext(HVSET__* set)
{
    return SPHashHasNext(tableOf(set));
}

void* SPSetNextPointer(HVSET__* set)
{
    void* element;
    SPHashNext(tableOf(set), &element, nullptr);
    return element;
}

void* SPSetNextString(HVSET__* set)
{
    return SPSetNextPointer(set);
}

int SPSetNextLong(HVSET__* set)
{
    return static_cast<int>(qel::handleNumber(SPSetNextPointer(set)));
}

unsigned int SPSetCreateIterator(HVSET__* set, SPIter* iterator)
{
    HVHASH__* const table = tableOf(set);
    return table ? SPHashCreateIterator(table, iterator) : FAILED;
}
