#pragma once

#include "rq_core/util/Handles.h"

class CriticalSection;

namespace qel {

/// What the caches of the font substitution are made of: values by UTF-16 key. Once the table is full, an entry goes for each that comes.
/// Adding takes the named lock, looking up takes none: whoever shares a cache between threads has a lock of their own around its use.
class FSTable {
public:
    /// `free` gets each value that goes; null leaves them alone. Throws std::bad_alloc.
    FSTable(char const* lock, unsigned int limit, void (*free)(void* value) = nullptr);
    FSTable(FSTable const&) = delete;
    FSTable& operator=(FSTable const&) = delete;
    ~FSTable();

    /// `value` points to a pointer, which becomes null when the key isn't there, or is null.
    bool get(unsigned short const* key, void* value) const;
    /// Keeps the pointer, or a copy of what it points to when there is a size. Returns 0, or 1 when nothing was added: the key is there
    /// already, or memory ran out.
    int add(unsigned short const* key, void* value, unsigned int size = 0);

private:
    void makeRoom();

    HVHASH__* m_entries;
    unsigned int m_limit;
    void (*m_free)(void*);
    ::CriticalSection* m_lock;
};

}
