#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"

namespace qel {

/// Makes connections to one type of database. They are yours.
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

/// Makes connections to databases of a type. SQLite is registered from the start.
class dbFactory {
public:
    static constexpr unsigned int SQLITE = 1;

    dbFactory();
    dbFactory(dbFactory const&) = delete;
    dbFactory& operator=(dbFactory const&) = delete;
    ~dbFactory();

    /// The connection is yours. Null for a type that isn't registered.
    virtual SqlDatabase* createObj(unsigned int type);
    /// Takes the allocator and returns 0. It replaces an earlier one for this type. Without memory it returns 1 and the allocator stays
    /// yours.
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
