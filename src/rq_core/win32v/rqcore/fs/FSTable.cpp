#include "rq_core/win32v/rqcore/fs/FSTable.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/hash_tables.h"

#include <new>

namespace qel {

FSTable::FSTable(char const* lock, unsigned int limit, void (*free)(void*))
    : m_entries(SPHashCreate(SPKEY_WIDE))
    , m_limit(limit)
    , m_free(free)
    , m_lock(SPCreateCriticalSection(lock))
{
    if (!m_entries)
        throw std::bad_alloc();
}

FSTable::~FSTable()
{
    void* value;
    SPHashResetIterator(m_entries);
    while (m_free && SPHashNext(m_entries, nullptr, &value) == 0)
        m_free(value);
    SPHashDestroy(m_entries);
}

bool FSTable::get(unsigned short const* key, void* value) const
{
    return SPHashGetByString(m_entries, key, value) == 0;
}

int FSTable::add(unsigned short const* key, void* value, unsigned int size)
{
    int result = 1;
    lockedCall(m_lock, [&] {
        if (get(key, nullptr))
            return;
        makeRoom();
        result = SPHashAddByString(m_entries, key, value, size, nullptr) == 0 ? 0 : 1;
    });
    return result;
}

void FSTable::makeRoom()
{
    void* key;
    void* value;
    if (SPHashSize(m_entries) < m_limit)
        return;
    SPHashResetIterator(m_entries);
    SPHashNext(m_entries, &key, &value);
    SPHashRemoveByString(m_entries, key);
    if (m_free)
        m_free(value);
}

}
