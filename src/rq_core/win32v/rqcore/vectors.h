#pragma once

#include "rq_core/util/Handles.h"

extern "C" {

// A vector holds references to its user's data, copies of its own, or both. It is for one thread at a time. Null is an empty vector that
// takes no elements. When memory runs out, the vector stays as it was.

HVVECTOR__* SPVectorCreate();
void SPVectorDestroy(HVVECTOR__*);

/// Adds a copy of `data` and returns it; it keeps its address for as long as it is in the vector. Null when there is nothing to copy.
void* SPVectorAddElement(HVVECTOR__*, void const* data, unsigned int size);
void SPVectorAddReference(HVVECTOR__*, void* reference);
/// Past the end, the elements in between are empty.
void SPVectorInsertReferenceAt(HVVECTOR__*, void* reference, unsigned int index);
/// Replaces the element; past the end it is inserted.
void SPVectorSetReferenceAt(HVVECTOR__*, void* reference, int index);

/// The data of an element; null when there is none.
void* SPVectorElementAt(HVVECTOR__*, int index);
void* SPVectorFirstElement(HVVECTOR__*);
void* SPVectorLastElement(HVVECTOR__*);
/// 0 for a reference.
unsigned int SPVectorDataSizeAt(HVVECTOR__*, int index);
/// The first index of an element whose data lie at this address, or 0xFFFFFFFF.
unsigned int SPVectorIndexOf(HVVECTOR__*, void const* data);
unsigned int SPVectorLastIndexOf(HVVECTOR__*, void const* data);
int SPVectorIsEmpty(HVVECTOR__*);
unsigned int SPVectorSize(HVVECTOR__*);

void SPVectorRemoveElementAt(HVVECTOR__*, int index);
/// Removes the first element whose data lie at this address.
void SPVectorRemoveElement(HVVECTOR__*, void const* data);
void SPVectorRemoveAllElements(HVVECTOR__*);
/// Cuts the vector, or makes room for so many elements without adding any.
void SPVectorSetSize(HVVECTOR__*, unsigned int size);
/// Cuts the vector, or adds empty elements.
void SPVectorSetCount(HVVECTOR__*, unsigned int count);

/// `compare` gets the data of two elements, null for an empty one; a negative result puts `a` first. Equal elements may change places.
void SPVectorQSort(HVVECTOR__*, int (*compare)(void const* a, void const* b));
}

// The records behind the handles.

struct SPVectorElement {
    HVMEM__* block; ///< the vector's own copy; null for a reference
    void* data;
    unsigned int size; ///< 0 for a reference
};

/// User word 0 of a vector's handle.
struct SPVectorRecord {
    HVMEM__* block;
    HVMEM__* elementsBlock;
    SPVectorElement* elements; ///< empty from `count` on
    int count;
    int capacity;
    unsigned int growthStep; ///< always 0: the capacity doubles
};
