#pragma once

// Hashes decide about the order of a hash table, so they stay as they are.

extern "C" {

/// Of the low 32 bits of the pointer itself.
unsigned int SPHashLongKey(void const* key);
unsigned int SPHashCharKey(void const* text);
unsigned int SPHashWideKey(void const* text);
/// Of a block of memory; other seeds give other hashes.
unsigned int SPHashMemory(void const* data, unsigned int size, unsigned int seed);
}
