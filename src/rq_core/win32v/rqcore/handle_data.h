#pragma once

extern "C" {

// Any number of words that other libraries attach to a handle, each under its key. They go with the handle; what they point to stays.
// A handle's words are for one thread at a time.

/// Null when there is none.
void* Win32VGetHandleExtraData(void* handle, unsigned int key);
/// Returns the word that was there.
void* Win32VSetHandleExtraData(void* handle, unsigned int key, void* value);
}
