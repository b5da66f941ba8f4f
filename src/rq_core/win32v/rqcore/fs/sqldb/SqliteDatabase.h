#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"

struct sqlite3;

namespace qel {

/// An SQLite file. The codes are SQLite's own. While another connection writes, commands wait for up to half a second.
class SqliteDatabase : public SqlDatabase {
public:
    /// Opens the file; validDatabase() tells whether that worked. An empty name stands for "qel_font_metrics.db" beside this library, flags
    /// of 0 for read only; other flags are those of sqlite3_open_v2(). The rest of the arguments is for other kinds of databases.
    SqliteDatabase(String const& database, String const& user, String const& password, String const& host, int port, String const& extra,
        unsigned int flags);
    SqliteDatabase(SqliteDatabase const&) = delete;
    SqliteDatabase& operator=(SqliteDatabase const&) = delete;

    int close() override;
    /// Always that of SQLite 3.18.2, whichever runs: callers go by it.
    int version() override { return 3018002; }
    bool isReadOnly() override { return m_flags == 1; }
    /// Does nothing.
    void saveAsFile(String const&) override { }
    /// Does nothing.
    void releaseMemory() override { }
    using SqlDatabase::equals;
    /// No two connections are equal.
    bool equals(SqlDatabase const&) const override { return false; }
    using SqlDatabase::toString;
    String const& toString(bool) const override { return toString(); }
    DbRecSet* execCmd(SqlCommand*, int* code) override;
    long long getLastInsertRowId() override;
    bool validDatabase() override { return m_handle; }
    int open() override;

    /// Runs one statement without values, such as CREATE TABLE. It is SQL as it stands: nothing from outside goes in here.
    int queryCreate(String const* sql);
    int prepareStatement(sqlite3_stmt** statement, SqlCommand*);
    int bindStatement(sqlite3_stmt* statement, SqlCommand*);

private:
    sqlite3* m_handle = nullptr;
    String m_name;
    unsigned int m_flags;
};

}
