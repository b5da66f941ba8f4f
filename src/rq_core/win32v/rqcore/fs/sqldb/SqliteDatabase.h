#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlDatabase.h"

struct sqlite3;

namespace qel {

/// A connection to an SQLite file:
///
///     #include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"
///     #include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"
///
///     SqliteDatabase database("fonts.db", "", "", "", 0, "", 0);
///     SqliteSelectCmd command;
///     command.addColName(NewText("name"));
///     command.addTblName(NewText("fonts"));
///     command.addWhereVal(NewText("id"), SQL_EQUAL, 7);
///     std::unique_ptr<DbRecSet> rows(database.execCmd(&command, nullptr));
///     ...
///     rows.reset();
///     database.close();
///
/// Functions that return a code return those of SQLite. While another program writes the file, commands wait for up to half a second.
class SqliteDatabase : public SqlDatabase {
public:
    /// Opens the file; ask validDatabase() whether that has worked. An empty name stands for "qel_font_metrics.db" beside this library.
    /// `flags` are those of sqlite3_open_v2(); 0 opens the file for reading only. The other arguments aren't used.
    SqliteDatabase(String const& database, String const& user, String const& password, String const& host, int port, String const& extra,
        unsigned int flags);
    SqliteDatabase(SqliteDatabase const&) = delete;
    SqliteDatabase& operator=(SqliteDatabase const&) = delete;

    int close() override;
    /// Always the number of SQLite 3.18.2, whichever version runs, since callers rely on it.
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

    /// Runs a statement without values, such as CREATE TABLE. Never pass anything that comes from outside: this could be any SQL.
    int queryCreate(String const* sql);
    int prepareStatement(sqlite3_stmt** statement, SqlCommand*);
    int bindStatement(sqlite3_stmt* statement, SqlCommand*);

private:
    sqlite3* m_handle = nullptr;
    String m_name;
    unsigned int m_flags;
};

}
