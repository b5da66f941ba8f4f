#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/win32v/rqcore/unix_layer.h"

#include <sqlite3.h>

namespace qel {

namespace {

constexpr int INCOMPLETE = 1;
constexpr int PATIENCE = 500; // milliseconds

void report(int* code, int value)
{
    if (code)
        *code = value;
}

}

SqliteDatabase::SqliteDatabase(String const& database, String const&, String const&, String const&, int, String const&, unsigned int flags)
    : m_name(database)
    , m_flags(flags)
{
    open();
}

// A thread that is cancelled inside SQLite leaves a lock of the whole process taken. So threads can be cancelled before its functions, but
// not in them. A command's own functions stay outside of the guards: they may bail out, which skips destructors.

int SqliteDatabase::open()
{
    if (m_handle)
        return SQLITE_OK;
    if (m_flags == 0)
        m_flags = SQLITE_OPEN_READONLY;
    if (m_name.length() == 0)
        m_name.append(technologyDirectory()).append("qel_font_metrics.db");
    pthread_testcancel();
    NoCancellation const guard;
    int const code = sqlite3_open_v2(m_name.value(), &m_handle, static_cast<int>(m_flags), nullptr);
    if (code == SQLITE_OK)
        sqlite3_busy_timeout(m_handle, PATIENCE);
    else
        close(); // SQLite gives a handle even when it can't open the file
    return code;
}

int SqliteDatabase::close()
{
    NoCancellation const guard;
    sqlite3* const handle = std::exchange(m_handle, nullptr);
    int const code = sqlite3_close(handle);
    if (code != SQLITE_OK)
        sqlite3_close_v2(handle); // there still are record sets: the last one closes the file
    return code;
}

DbRecSet* SqliteDatabase::execCmd(SqlCommand* command, int* code)
{
    sqlite3_stmt* prepared = nullptr;
    int result = prepareStatement(&prepared, command);
    std::unique_ptr<sqlite3_stmt, FinalizeStatement> statement(prepared);
    if (result == SQLITE_OK)
        result = bindStatement(prepared, command);
    pthread_testcancel();
    NoCancellation const guard;
    if (result == SQLITE_OK)
        result = sqlite3_step(prepared);
    if (result == SQLITE_DONE)
        result = sqlite3_finalize(statement.release());
    // When a command has waited in vain for another program, the next ones don't wait, until one succeeds.
    if (m_handle)
        sqlite3_busy_timeout(m_handle, result == SQLITE_BUSY ? 0 : PATIENCE);
    report(code, result);
    return result == SQLITE_ROW ? DbSqliteRecSet::New(statement.release()) : nullptr;
}

int SqliteDatabase::prepareStatement(sqlite3_stmt** statement, SqlCommand* command)
{
    std::unique_ptr<String> const sql(command ? command->makeSqlStr() : nullptr);
    NoCancellation const guard;
    return sql ? sqlite3_prepare_v2(m_handle, sql->value(), sql->length(), statement, nullptr) : INCOMPLETE;
}

int SqliteDatabase::bindStatement(sqlite3_stmt* statement, SqlCommand* command)
{
    return statement && command ? command->bindValues(statement) : INCOMPLETE;
}

int SqliteDatabase::queryCreate(String const* sql)
{
    pthread_testcancel();
    NoCancellation const guard;
    sqlite3_stmt* statement = nullptr;
    int const code = sqlite3_prepare_v2(m_handle, sql->value(), sql->length() + 1, &statement, nullptr);
    if (code != SQLITE_OK)
        return code;
    int const result = sqlite3_step(statement);
    int const ending = sqlite3_finalize(statement);
    return result == SQLITE_DONE ? ending : result;
}

long long SqliteDatabase::getLastInsertRowId()
{
    return m_handle ? sqlite3_last_insert_rowid(m_handle) : 0;
}

}
