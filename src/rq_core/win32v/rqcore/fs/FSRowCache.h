#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// Keeps rows of the font database by a key: up to 499 lists, which it owns.
template<typename Record, void (*FREE)(ArrayList<Record*>*)>
class FSRowCache {
public:
    explicit FSRowCache(char const* lock)
        : m_lists(lock, 499, [](void* rows) { FREE(static_cast<ArrayList<Record*>*>(rows)); })
    {
    }

    /// Returns whether the key is there. `rows` becomes null when it isn't.
    bool checkCache(unsigned short const* key, ArrayList<Record*>** rows) const { return m_lists.get(key, rows); }
    /// Takes the rows and returns 0. When the key is there already, or without memory, it returns 1 and the rows stay yours.
    int addRefByString(unsigned short const* key, ArrayList<Record*>* rows) { return m_lists.add(key, rows); }

private:
    FSTable m_lists;
};

}
