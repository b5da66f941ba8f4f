/*
 * Gives the database tests a writable database in memory, a command for arbitrary SQL, and helpers
 * that turn results into plain strings. The database closes itself at its end, so record sets have
 * to be deleted before it.
 */
#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"

#include <memory>
#include <string>
#include <vector>

/// A command that runs any SQL.
class PlainCommand : public virtual qel::SqlCommand {
public:
    explicit PlainCommand(std::string sql)
        : m_sql(std::move(sql))
    {
    }
    // Says true for an INSERT too; execCmd then simply finds no row.
    bool doesReturnData() override { return true; }
    qel::String* makeSqlStr() override { return new qel::String(m_sql.c_str()); }
    int bindValues(void*) override { return 0; }

private:
    std::string m_sql;
};

/// An empty database in memory, which can be written.
class TestDatabase : public qel::SqliteDatabase {
public:
    TestDatabase()
        : SqliteDatabase(":memory:", "", "", "", 0, "", 6)
    {
    }
    ~TestDatabase() override { close(); }

    /// Runs one statement.
    int run(std::string const& sql)
    {
        // The result is SQLite's code: 0 when the statement is done, DB_ROW when it found a row.
        qel::String const text(sql.c_str());
        return queryCreate(&text);
    }

    using Rows = std::vector<std::vector<std::string>>;

    /// All that a command finds, as text.
    Rows rowsOf(qel::SqlCommand& command)
    {
        Rows rows;
        std::unique_ptr<qel::DbRecSet> const found(execCmd(&command, nullptr));
        // A failed command looks the same here as one that found nothing.
        if (!found)
            return rows;
        std::unique_ptr<qel::ArrayList<qel::DB_DATATYPE>> const types(found->getRowSignature());
        // execCmd already stands on the first row, so that is read before skipRow() is asked for
        // another.
        do {
            std::vector<std::string>& row = rows.emplace_back();
            for (int i = 0; i < types->size(); ++i) {
                qel::String* value = nullptr;
                found->getDataAtRowIndex(static_cast<unsigned int>(i), &value);
                row.emplace_back(value->value());
                delete value;
            }
        } while (found->skipRow() == qel::DB_ROW);
        return rows;
    }
    Rows rowsOf(std::string const& sql)
    {
        PlainCommand command(sql);
        return rowsOf(command);
    }
};

/// Copies a text, and deletes the object.
inline std::string taken(qel::String* text)
{
    // The text is copied into the result before the owner deletes the object.
    std::unique_ptr<qel::String> const owner(text);
    return text ? text->value() : "(null)";
}
