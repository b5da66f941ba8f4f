#pragma once

#include "rq_core/util/String.h"

#include <memory>
#include <utility>

// SQL statements as objects. SqliteSelectCmd shows one at work.
//
// Functions that take a text, a column or a list through a pointer to a pointer own it from then on, and set your pointer to null. NewText
// makes such a text on the spot. One thread at a time may use a connection and its commands.

namespace qel {

/// How the values of a column are stored.
enum DB_DATATYPE : int {
    DB_UNSET = -1,
    DB_TEXT = 0,
    DB_NUMERIC = 1,
    DB_INTEGER = 2,
    DB_REAL = 3,
    DB_BLOB = 4,
};

/// What a condition compares with.
enum SQL_OPERATOR : int {
    SQL_EQUAL = 0,
    SQL_GREATER = 1,
    SQL_GREATER_OR_EQUAL = 2,
    SQL_LESS = 3,
    SQL_LESS_OR_EQUAL = 4,
    SQL_NOT_EQUAL = 5,
};

enum SqlCommandKind : int {
    SQLCOMMAND_INSERT = 0,
    SQLCOMMAND_CREATE_TABLE = 2,
    SQLCOMMAND_SELECT = 4,
};

/// A statement for SqlDatabase::execCmd(). Its text has a "?" for each value, so that values can't change what it does.
class SqlCommand : public virtual Object2 {
public:
    virtual bool doesReturnData() = 0;
    /// The statement in SQL. The text is yours; null when the statement isn't complete.
    virtual String* makeSqlStr() = 0;
    /// Sets the values of all "?". `statement` is an sqlite3_stmt. Returns 0, also for a statement without "?", or a code of SQLite.
    virtual int bindValues(void* statement) = 0;
    /// A number that callers may keep here.
    virtual unsigned int getNumOfParam() { return m_parameterCount; }
    virtual void setNumOfParam(unsigned int count) { m_parameterCount = count; }
    /// An SqlCommandKind.
    virtual int getCmdName() { return m_kind; }

protected:
    explicit SqlCommand(int kind = SQLCOMMAND_SELECT)
        : m_kind(kind)
    {
    }

    int m_kind;
    bool m_returnsData = false;
    unsigned int m_parameterCount = 0;
};

/// Makes a text for a function that takes it over: command.addTblName(NewText("fonts"));
class NewText {
public:
    explicit NewText(String const& text)
        : m_text(new String(text))
    {
    }
    NewText(NewText const&) = delete;
    NewText& operator=(NewText const&) = delete;
    ~NewText() { delete m_text; }

    operator String**() { return &m_text; }

private:
    String* m_text;
};

/// Takes an object over and sets the caller's pointer to null.
template<typename T>
std::unique_ptr<T> takeOver(T** object)
{
    return std::unique_ptr<T>(object ? std::exchange(*object, nullptr) : nullptr);
}

}
