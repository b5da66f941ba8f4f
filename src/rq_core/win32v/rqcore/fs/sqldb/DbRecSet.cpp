/*
 * Walks the rows of an SQLite statement that has already been stepped to its first row. The
 * constructor notes the column types there, the getters read the current row through readColumn(),
 * and skipRow() steps on until a result other than DB_ROW, which m_end keeps. Calls that step,
 * reset or finalize the statement hold a NoCancellation, so that the thread isn't cancelled inside
 * SQLite.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/DbRecSet.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/win32v/rqcore/fs/sqldb/AliasElement.h"

#include <sqlite3.h>

namespace qel {

namespace {

constexpr int NO_STATEMENT = 1;
static_assert(DB_ROW == SQLITE_ROW && DB_DONE == SQLITE_DONE);

DB_DATATYPE typeOf(int storageClass)
{
    switch (storageClass) {
    case SQLITE_INTEGER:
        return DB_INTEGER;
    case SQLITE_FLOAT:
        return DB_REAL;
    case SQLITE_TEXT:
        return DB_TEXT;
    default:
        return DB_BLOB;
    }
}

template<typename Read, typename Out>
int readColumn(Read read, sqlite3_stmt* statement, unsigned int column, Out* out)
{
    // With a null `out` nothing is read, so the text getters create no object that nobody would
    // own.
    if (out)
        *out = static_cast<Out>(read(statement, static_cast<int>(column)));
    return 0;
}

}

void FinalizeStatement::operator()(sqlite3_stmt* statement) const
{
    NoCancellation const guard;
    sqlite3_finalize(statement);
}

DbSqliteRecSet::DbSqliteRecSet(sqlite3_stmt* statement)
    : m_statement(statement)
{
    // SQLite reports types for the current row, and reading a column as another type may convert
    // it, so they are taken now and kept. They still describe this first row after skipRow() or
    // repeat().
    m_types = std::make_unique<ArrayList<DB_DATATYPE>>();
    int const count = sqlite3_column_count(statement);
    for (int i = 0; i < count; ++i)
        m_types->add(typeOf(sqlite3_column_type(statement, i)));
}

DbSqliteRecSet* DbSqliteRecSet::New(sqlite3_stmt* statement)
{
    std::unique_ptr<sqlite3_stmt, FinalizeStatement> owner(statement);
    return owner ? new DbSqliteRecSet(owner.release()) : nullptr;
}

ArrayList<DB_DATATYPE>* DbSqliteRecSet::getRowSignature()
{
    auto types = std::make_unique<ArrayList<DB_DATATYPE>>();
    for (DB_DATATYPE const type : *m_types)
        types->add(type);
    return types.release();
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, int* out)
{
    return readColumn(sqlite3_column_int, m_statement.get(), column, out);
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, double* out)
{
    return readColumn(sqlite3_column_double, m_statement.get(), column, out);
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, float* out)
{
    return readColumn(sqlite3_column_double, m_statement.get(), column, out);
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, void const** out)
{
    return readColumn(sqlite3_column_blob, m_statement.get(), column, out);
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, String** out)
{
    auto const textOf
        = [](sqlite3_stmt* statement, int i) { return new String(reinterpret_cast<char const*>(sqlite3_column_text(statement, i))); };
    return readColumn(textOf, m_statement.get(), column, out);
}

int DbSqliteRecSet::getDataAtRowIndex(unsigned int column, WString** out)
{
    auto const textOf = [](sqlite3_stmt* statement, int i) {
        return new WString(static_cast<unsigned short const*>(sqlite3_column_text16(statement, i)));
    };
    return readColumn(textOf, m_statement.get(), column, out);
}

int DbSqliteRecSet::skipRow()
{
    if (!m_statement)
        return NO_STATEMENT;
    if (m_end != 0)
        return m_end;
    pthread_testcancel(); // Stopped inside SQLite, a thread would leave a lock taken.
    NoCancellation const guard;
    int const code = sqlite3_step(m_statement.get());
    // Any code but DB_ROW ends the rows, so a failure such as SQLITE_BUSY is returned again until
    // resetRecSet() clears it.
    if (code != DB_ROW)
        m_end = code;
    return code;
}

int DbSqliteRecSet::resetRecSet()
{
    m_end = 0;
    NoCancellation const guard;
    return sqlite3_reset(m_statement.get());
}

int DbSqliteRecSet::repeat(AliasElement& value)
{
    // SQLite refuses to bind while a statement is in the middle of its rows, so the reset comes
    // first. It keeps the bindings: with two placeholders, the second still has its old value.
    resetRecSet();
    int const code = value.execAliasCmd(m_statement.get(), 1);
    return code == SQLITE_OK ? skipRow() : code;
}

int DbSqliteRecSet::finalizeSet()
{
    NoCancellation const guard;
    // Releasing the pointer keeps the destructor from finalizing a second time; skipRow() then
    // returns NO_STATEMENT.
    return sqlite3_finalize(m_statement.release());
}

}
