#pragma once

#include "rq_core/util/Handles.h"

class CriticalSection;

namespace qel {

/// The table behind each cache of the font substitution: values by UTF-16 key. When it is full, another entry goes for each new one.
///
/// add() takes the lock with this name, but get() doesn't. So if threads share a cache, take a lock of your own around every use of it.
class FSTable {
public:
    /// `free` is called for each value that goes, unless it is null. Throws std::bad_alloc.
    FSTable(char const* lock, unsigned int limit, void (*free)(void* value) = nullptr);
    FSTable(FSTable const&) = delete;
    FSTable& operator=(FSTable const&) = delete;
    ~FSTable();

    /// Returns whether the key is there. `value` is null, or points to a pointer, which becomes the value, or null when the key isn't
    /// there.
    bool get(unsigned short const* key, void* value) const;
    /// Keeps the pointer; with a size it keeps a copy of the bytes instead. Returns 0, or 1 when it adds nothing because the key is there
    /// already or there is no memory.
    int add(unsigned short const* key, void* value, unsigned int size = 0);

private:
    void makeRoom();

    HVHASH__* m_entries;
    unsigned int m_limit;
    void (*m_free)(void*);
    ::CriticalSection* m_lock;
};

}
