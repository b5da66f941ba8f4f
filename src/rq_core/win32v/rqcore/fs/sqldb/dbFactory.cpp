#include "rq_core/win32v/rqcore/fs/sqldb/dbFactory.h"

#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace qel {

dbFactory::dbFactory()
{
    auto sqlite = std::make_unique<dbCreatorTemplate<SqliteDatabase>>();
    if (registerType(SQLITE, sqlite.get()) == 0)
        sqlite.release();
}

dbFactory::~dbFactory()
{
    std::for_each(m_allocators, m_allocators + m_capacity, [](dbAllocator* allocator) { delete allocator; });
    std::free(m_allocators);
}

SqlDatabase* dbFactory::createObj(unsigned int type)
{
    dbAllocator* const allocator = find(type);
    return allocator ? allocator->qelDbAlloc() : nullptr;
}

SqlDatabase* dbFactory::createObj(unsigned int type, String const& database)
{
    dbAllocator* const allocator = find(type);
    return allocator ? allocator->qelDbAlloc(database) : nullptr;
}

SqlDatabase* dbFactory::createObj(unsigned int type, String const& database, String const& user, String const& password, String const& host,
    int port, String const& extra, unsigned int flags)
{
    dbAllocator* const allocator = find(type);
    return allocator ? allocator->qelDbAlloc(database, user, password, host, port, extra, flags) : nullptr;
}

int dbFactory::registerType(unsigned int type, dbAllocator* allocator)
{
    if (type >= m_capacity && !makeRoom(type))
        return 1;
    if (dbAllocator* const old = std::exchange(m_allocators[type], allocator); old != allocator)
        delete old;
    return 0;
}

/// Makes the table larger by thousands of entries.
bool dbFactory::makeRoom(unsigned int type)
{
    unsigned long long const capacity = (type / 1000 + 1ULL) * 1000;
    if (capacity > UINT_MAX)
        return false;
    auto* const allocators = static_cast<dbAllocator**>(std::calloc(capacity, sizeof(dbAllocator*)));
    if (!allocators)
        return false;
    std::copy_n(m_allocators, m_capacity, allocators);
    std::free(std::exchange(m_allocators, allocators));
    m_capacity = static_cast<unsigned int>(capacity);
    return true;
}

}
