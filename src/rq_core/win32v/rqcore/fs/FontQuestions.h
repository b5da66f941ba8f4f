#pragma once

#include "rq_core/win32v/rqcore/fs/font_database.h"

namespace qel {

/// Asks the questions of font_database.h one after the other, with one command. A question that fails throws the result given here, as an
/// int: it must not pass for one without an answer.
class FontQuestions {
public:
    FontQuestions(SqlDatabase* database, FSResult failure)
        : m_database(database)
        , m_failure(failure)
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
            throw static_cast<int>(m_failure);
        return std::unique_ptr<DbRecSet>(rows);
    }

    /// All rows as `read` makes them of the first and the rest, or null.
    template<typename Key, typename Record>
    std::unique_ptr<ArrayList<Record>> askForAll(
        Question<Key> question, std::type_identity_t<Key> key, ArrayList<Record>* (*read)(DbRecSet*))
    {
        std::unique_ptr<DbRecSet> const rows = ask(question, key);
        std::unique_ptr<ArrayList<Record>> records(read(rows.get()));
        checkEnd(rows.get());
        return records;
    }

    /// For rows that were read to their end.
    void checkEnd(DbRecSet* rows) const
    {
        if (rows)
            isRow(rows->skipRow());
    }
    /// Whether a step led to a row, and not to the end.
    bool isRow(int step) const
    {
        if (step != DB_ROW && step != DB_DONE)
            throw static_cast<int>(m_failure);
        return step == DB_ROW;
    }

private:
    SqlDatabase* m_database;
    SqliteSelectCmd m_command;
    FSResult m_failure;
};

}
