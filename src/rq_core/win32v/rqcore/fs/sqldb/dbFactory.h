#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"

namespace qel {

/// Makes connections of one kind; the caller owns them.
class dbAllocator {
public:
    virtual SqlDatabase* qelDbAlloc() = 0;
    virtual SqlDatabase* qelDbAlloc(String const& database) = 0;
    virtual SqlDatabase* qelDbAlloc(String const& database, String const& user, String const& password, String const& host, int port,
        String const& extra, unsigned int flags)
        = 0;
    virtual ~dbAllocator() = default;
};

template<typename Database>
class dbCreatorTemplate : public dbAllocator {
public:
    SqlDatabase* qelDbAlloc() override { return qelDbAlloc(""); }
    SqlDatabase* qelDbAlloc(String const& database) override { return qelDbAlloc(database, "", "", "localhost", 0, "", 0); }
    SqlDatabase* qelDbAlloc(String const& database, String const& user, String const& password, String const& host, int port,
        String const& extra, unsigned int flags) override
    {
        return new Database(database, user, password, host, port, extra, flags);
    }
};

/// Makes connections to databases by their type. It knows SQLite to begin with.
class dbFactory {
public:
    static constexpr unsigned int SQLITE = 1;

    dbFactory();
    dbFactory(dbFactory const&) = delete;
    dbFactory& operator=(dbFactory const&) = delete;
    ~dbFactory();

    /// Null for a type that is not registered.
    virtual SqlDatabase* createObj(unsigned int type);
    /// The allocator belongs to the factory from now on and replaces an earlier one. Returns 0, or 1 when there is no room for this type:
    /// then the allocator stays the caller's.
    virtual int registerType(unsigned int type, dbAllocator*);
    virtual SqlDatabase* createObj(unsigned int type, String const& database);
    virtual SqlDatabase* createObj(unsigned int type, String const& database, String const& user, String const& password,
        String const& host, int port, String const& extra, unsigned int flags);

private:
    dbAllocator* find(unsigned int type) const { return type < m_capacity ? m_allocators[type] : nullptr; }
    bool makeRoom(unsigned int type);

    dbAllocator** m_allocators = nullptr; ///< by type
    unsigned int m_capacity = 0;
};

}
