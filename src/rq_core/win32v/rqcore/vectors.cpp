/*
 * Keeps growable arrays of elements behind handles, where an element either refers to its user's
 * data or owns a copy in a memory block of its own. A handle is first turned into its record;
 * growth then goes through `reserve`, and elements leave through `cut`, which frees their copies.
 * Both keep one rule: the slots from `count` up to `capacity` are empty, so a higher count exposes
 * nothing stale. Sorting works on a second array, which replaces the contents only after the
 * comparison has run through.
 */
#include "rq_core/win32v/rqcore/vectors.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace {

constexpr std::uint64_t FIRST_CAPACITY = 32;
// As an `int` this is -1, which `findElement` rejects, so the result of a failed search can be
// passed on as an index.
constexpr unsigned int NOT_FOUND = 0xFFFFFFFF;

using Compare = int (*)(void const* a, void const* b);

SPVectorRecord* findRecord(HVVECTOR__* vector)
{
    return static_cast<SPVectorRecord*>(qel::recordOf(vector, HANDLE_VECTOR));
}

// The one range check for access by index. The address holds only until the array grows, since
// `reserve` may move it.
SPVectorElement* findElement(HVVECTOR__* vector, int index)
{
    SPVectorRecord const* const record = findRecord(vector);
    return record && index >= 0 && index < record->count ? &record->elements[index] : nullptr;
}

/// Makes room for `count` elements.
bool reserve(SPVectorRecord& vector, std::uint64_t count)
{
    auto const oldCapacity = static_cast<std::uint64_t>(vector.capacity);
    if (count <= oldCapacity)
        return true;
    // Doubling keeps reallocations rare: a 33rd element makes room for 64, and a first request for
    // 100 makes room for 128.
    std::uint64_t capacity = std::max(oldCapacity, FIRST_CAPACITY);
    while (capacity < count)
        capacity *= 2;
    std::uint64_t const size = capacity * sizeof(SPVectorElement);
    // The allocator takes 32-bit sizes. The same limit keeps `capacity` within an `int`.
    if (size > 0xFFFFFFFF)
        return false;
    void* const elements = SYSNativeReAlloc(vector.elements, static_cast<unsigned int>(size));
    if (!elements)
        return false;
    vector.elements = static_cast<SPVectorElement*>(elements);
    vector.elementsBlock = SYSNativeHandle(elements);
    // New slots must be empty before they count as capacity: `SPVectorSetCount` hands them out as
    // they are.
    std::fill(vector.elements + oldCapacity, vector.elements + capacity, SPVectorElement{});
    vector.capacity = static_cast<int>(capacity);
    return true;
}

// Clears the slot before its block is freed, so the array never lists freed memory.
void empty(SPVectorElement& element)
{
    SYSNativeFree(std::exchange(element, {}).block);
}

void cut(SPVectorRecord& vector, int count)
{
    std::for_each(vector.elements + count, vector.elements + vector.count, empty);
    vector.count = count;
}

/// Brings the median of up to five elements, `step` places apart, to the first of them.
void bringMedianToFront(SPVectorElement* first, std::int64_t step, std::int64_t count, Compare compare)
{
    std::int64_t const end = count * step;
    std::int64_t const middle = count / 2 * step;
    // Selecting as far as the middle is enough: 9 2 7 4 5 becomes 2 4 5 9 7, and the last swap
    // makes it 5 4 2 9 7. Of an even number, the upper middle is taken.
    for (std::int64_t place = 0; place <= middle; place += step) {
        std::int64_t smallest = place;
        for (std::int64_t i = place + step; i < end; i += step) {
            if (compare(first[i].data, first[smallest].data) < 0)
                smallest = i;
        }
        std::swap(first[place], first[smallest]);
    }
    std::swap(first[0], first[middle]);
}

/// Sorts elements[low] to elements[high].
void sort(SPVectorElement* elements, int low, int high, Compare compare)
{
    while (low < high) {
        // The median of medians divides any input well.
        for (std::int64_t step = 1; step <= high - low; step *= 5) {
            // Each round works on the medians of the one before, five times as far apart. With 12
            // elements, step 1 treats groups of 5, 5 and 2; step 5 then compares places 0, 5 and
            // 10 and leaves its median at `low`.
            for (std::int64_t first = low; first <= high; first += 5 * step)
                bringMedianToFront(elements + first, step, std::min<std::int64_t>(5, (high - first) / step + 1), compare);
        }
        std::swap(elements[low], elements[high]);
        void const* const pivot = elements[high].data;
        int middle = low;
        for (int i = low; i < high; ++i) {
            if (compare(elements[i].data, pivot) < 0)
                std::swap(elements[i], elements[middle++]);
        }
        // Everything before `middle` is now smaller than the pivot, nothing after it is, and the
        // pivot gets its final place.
        std::swap(elements[high], elements[middle]);
        // Only the shorter part is left to another call, so the stack stays small whatever `compare` says.
        if (middle - low >= high - middle) {
            sort(elements, middle + 1, high, compare);
            high = middle - 1;
            continue;
        }
        sort(elements, low, middle - 1, compare);
        // If nothing was smaller than the pivot, whatever does not exceed it must equal it. With
        // 1000 equal elements, the loop below takes `low` past `high` in a single pass.
        bool const isSmallest = middle == low;
        low = middle + 1;
        // Move elements that equal the smallest one past in one go: one by one they would take quadratic time.
        for (int i = low; isSmallest && i <= high; ++i) {
            if (compare(pivot, elements[i].data) >= 0)
                std::swap(elements[i], elements[low++]);
        }
    }
}

}

HVVECTOR__* SPVectorCreate()
{
    return static_cast<HVVECTOR__*>(qel::createHandleFor(SPVectorRecord{}, HANDLE_VECTOR));
}

void SPVectorDestroy(HVVECTOR__* vector)
{
    SPVectorRecord* const record = findRecord(vector);
    if (!record)
        return;
    // The copies go first, while the array still lists them; the handle goes last.
    cut(*record, 0);
    SYSNativeFree(record->elements);
    SYSNativeFree(record);
    Win32VDestroyHandle(vector);
}

void* SPVectorAddElement(HVVECTOR__* vector, void const* data, unsigned int size)
{
    SPVectorRecord* const record = findRecord(vector);
    if (!record || !data || !reserve(*record, record->count + 1u))
        return nullptr;
    void* const copy = SYSNativeAlloc(size);
    if (!copy)
        return nullptr;
    // Each copy has its own block: when the array grows, only this entry moves, and the returned
    // address stays good.
    record->elements[record->count++] = {SYSNativeHandle(copy), SNCopyMemory(copy, data, size), size};
    return copy;
}

void SPVectorAddReference(HVVECTOR__* vector, void* reference)
{
    SPVectorInsertReferenceAt(vector, reference, SPVectorSize(vector));
}

void SPVectorInsertReferenceAt(HVVECTOR__* vector, void* reference, unsigned int index)
{
    SPVectorRecord* const record = findRecord(vector);
    if (!record)
        return;
    auto const count = static_cast<unsigned int>(record->count);
    // In 64 bits, since an index of 0xFFFFFFFF, "not found", may arrive here.
    std::uint64_t const newCount = std::uint64_t{std::max(count, index)} + 1;
    if (!reserve(*record, newCount))
        return;
    // With 5 elements and index 2, elements 2 to 4 move to 3 to 5. With 3 elements and index 7
    // nothing moves: places 3 to 6 are empty already, and the count becomes 8.
    if (index < count)
        std::copy_backward(record->elements + index, record->elements + count, record->elements + newCount);
    // Overwritten without being emptied, because after the shift the next slot owns the block that
    // this one still names.
    record->elements[index] = {nullptr, reference, 0};
    record->count = static_cast<int>(newCount);
}

void SPVectorSetReferenceAt(HVVECTOR__* vector, void* reference, int index)
{
    SPVectorElement* const element = findElement(vector, index);
    if (!element) {
        // A negative index becomes 0x80000000 or more here, which `reserve` refuses, so nothing is
        // inserted.
        SPVectorInsertReferenceAt(vector, reference, static_cast<unsigned int>(index));
        return;
    }
    // The new element refers to the vector's own copy of the old one: keep it, since replacing the element would free it.
    if (element->data == reference)
        return;
    empty(*element);
    element->data = reference;
}

void* SPVectorElementAt(HVVECTOR__* vector, int index)
{
    SPVectorElement const* const element = findElement(vector, index);
    return element ? element->data : nullptr;
}

void* SPVectorFirstElement(HVVECTOR__* vector)
{
    return SPVectorElementAt(vector, 0);
}

void* SPVectorLastElement(HVVECTOR__* vector)
{
    return SPVectorElementAt(vector, static_cast<int>(SPVectorSize(vector)) - 1);
}

unsigned int SPVectorDataSizeAt(HVVECTOR__* vector, int index)
{
    SPVectorElement const* const element = findElement(vector, index);
    return element ? element->size : 0;
}

// Compares addresses, not contents; null finds the first empty element.
unsigned int SPVectorIndexOf(HVVECTOR__* vector, void const* data)
{
    SPVectorRecord const* const record = findRecord(vector);
    for (int i = 0; record && i < record->count; ++i) {
        if (record->elements[i].data == data)
            return static_cast<unsigned int>(i);
    }
    return NOT_FOUND;
}

unsigned int SPVectorLastIndexOf(HVVECTOR__* vector, void const* data)
{
    SPVectorRecord const* const record = findRecord(vector);
    for (int i = record ? record->count - 1 : -1; i >= 0; --i) {
        if (record->elements[i].data == data)
            return static_cast<unsigned int>(i);
    }
    return NOT_FOUND;
}

int SPVectorIsEmpty(HVVECTOR__* vector)
{
    return SPVectorSize(vector) == 0;
}

unsigned int SPVectorSize(HVVECTOR__* vector)
{
    SPVectorRecord const* const record = findRecord(vector);
    return record ? static_cast<unsigned int>(record->count) : 0;
}

void SPVectorRemoveElementAt(HVVECTOR__* vector, int index)
{
    SPVectorElement* const element = findElement(vector, index);
    if (!element)
        return;
    SPVectorRecord& record = *findRecord(vector);
    SPVectorElement* const end = record.elements + record.count;
    // Without B, A B C D becomes A C D B, and `cut` frees B at the end. Copying the others down
    // would leave D there twice, and `cut` would free a block still in use.
    std::rotate(element, element + 1, end);
    cut(record, record.count - 1);
}

void SPVectorRemoveElement(HVVECTOR__* vector, void const* data)
{
    SPVectorRemoveElementAt(vector, static_cast<int>(SPVectorIndexOf(vector, data)));
}

void SPVectorRemoveAllElements(HVVECTOR__* vector)
{
    SPVectorSetSize(vector, 0);
}

void SPVectorSetSize(HVVECTOR__* vector, unsigned int size)
{
    SPVectorRecord* const record = findRecord(vector);
    if (!record)
        return;
    if (size < static_cast<unsigned int>(record->count))
        cut(*record, static_cast<int>(size));
    else
        reserve(*record, size);
}

void SPVectorSetCount(HVVECTOR__* vector, unsigned int count)
{
    SPVectorSetSize(vector, count);
    SPVectorRecord* const record = findRecord(vector);
    // If making room failed, the capacity is still too small and the count stays as it was.
    if (record && count <= static_cast<unsigned int>(record->capacity))
        record->count = static_cast<int>(count);
}

void SPVectorQSort(HVVECTOR__* vector, Compare compare)
{
    SPVectorRecord* const record = findRecord(vector);
    if (!record || record->count < 2)
        return;
    // Sort a copy: when `compare` bails out, the vector keeps its order.
    unsigned int const size = static_cast<unsigned int>(record->count) * sizeof(SPVectorElement);
    auto* const sorted = static_cast<SPVectorElement*>(SYSNativeAlloc(size));
    if (!sorted)
        return;
    SNCopyMemory(sorted, record->elements, size);
    // A bail-out inside `compare` arrives here as a code; 0 means that the sort ran to its end.
    unsigned int const code = qel::protectedCall([&] { sort(sorted, 0, record->count - 1, compare); });
    if (code == 0)
        SNCopyMemory(record->elements, sorted, size);
    SYSNativeFree(sorted);
    // Passed on only after the buffer is freed, which would otherwise be lost.
    if (code != 0)
        Win32VBailOut(code);
}
