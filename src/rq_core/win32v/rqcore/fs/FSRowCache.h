#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// Rows of a table of the database, by the key of the look-up that asked for them. It owns its lists, and holds 499 of them.
template<typename Record, void (*FREE)(ArrayList<Record*>*)>
class FSRowCache {
public:
    explicit FSRowCache(char const* lock)
        : m_lists(lock, 499, [](void* rows) { FREE(static_cast<ArrayList<Record*>*>(rows)); })
    {
    }

    /// Whether the key is there. `rows` becomes null when it isn't.
    bool checkCache(unsigned short const* key, ArrayList<Record*>** rows) const { return m_lists.get(key, rows); }
    /// Takes the rows and returns 0. They stay the caller's when it returns 1: the key is there already, or memory ran out.
    int addRefByString(unsigned short const* key, ArrayList<Record*>* rows) { return m_lists.add(key, rows); }

private:
    FSTable m_lists;
};

}
