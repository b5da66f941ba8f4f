#pragma once

#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

/// Asks the questions of font_database.h, and throws when one fails: FS_UNREADABLE, or FS_UNEXPECTED_COLUMNS when the file is another kind
/// of database, as an int.
class FontQuestions {
public:
    explicit FontQuestions(SqlDatabase* database)
        : m_database(database)
    {
    }

    template<typename Key>
    using Question = DbRecSet* (*)(SqliteSelectCmd*, Key, SqlDatabase*, DbRecSet**, int*);

    /// Null when there are no rows.
    template<typename Key>
    std::unique_ptr<DbRecSet> ask(Question<Key> question, std::type_identity_t<Key> key)
    {
        m_command.reInitialize();
        DbRecSet* rows = nullptr;
        int code = 0;
        question(&m_command, key, m_database, &rows, &code);
        if (!rows && code != 0)
            fail(code);
        return std::unique_ptr<DbRecSet>(rows);
    }

    /// Asks and reads all rows with `read`, such as fsProcessOneIntRows(). Null when there are no rows.
    template<typename Key, typename Record>
    std::unique_ptr<ArrayList<Record>> askForAll(
        Question<Key> question, std::type_identity_t<Key> key, ArrayList<Record>* (*read)(DbRecSet*))
    {
        std::unique_ptr<DbRecSet> const rows = ask(question, key);
        std::unique_ptr<ArrayList<Record>> records(read(rows.get()));
        checkEnd(rows.get());
        return records;
    }

    /// Call this when you have read all rows: it throws if they ended because of a failure.
    void checkEnd(DbRecSet* rows) const
    {
        if (rows)
            isRow(rows->skipRow());
    }
    /// Pass the result of skipRow(): true for a row, false for the end.
    bool isRow(int step) const
    {
        if (step != DB_ROW && step != DB_DONE)
            fail(step);
        return step == DB_ROW;
    }

private:
    [[noreturn]] static void fail(int code)
    {
        constexpr int NO_SUCH_TABLE = 1, CORRUPT = 11, NO_DATABASE = 26;
        bool const isForGood = code == NO_SUCH_TABLE || code == CORRUPT || code == NO_DATABASE;
        throw static_cast<int>(isForGood ? FS_UNEXPECTED_COLUMNS : FS_UNREADABLE);
    }

    SqlDatabase* m_database;
    SqliteSelectCmd m_command;
};

}
