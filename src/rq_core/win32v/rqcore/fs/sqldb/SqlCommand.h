#pragma once

#include "rq_core/util/String.h"

#include <memory>
#include <utility>

// SQL statements as objects, and the database that runs them. Texts, columns and lists are handed over through the address of the caller's
// pointer, which becomes null; a null address hands over nothing. All of it is for one thread at a time.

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

/// A statement for SqlDatabase::execCmd(). Values are bound to it and never become part of its text.
class SqlCommand : public virtual Object2 {
public:
    virtual bool doesReturnData() = 0;
    /// A new text, owned by the caller; null while something is missing.
    virtual String* makeSqlStr() = 0;
    /// `statement` is the compiled text, an sqlite3_stmt. Returns 0, or the first code that is none; 1 when there are no values.
    virtual int bindValues(void* statement) = 0;
    /// A number for the caller's own use.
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

/// A new text to hand over on the spot: command.addTblName(NewText("fonts")).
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

/// Takes what a caller hands over.
template<typename T>
std::unique_ptr<T> takeOver(T** object)
{
    return std::unique_ptr<T>(object ? std::exchange(*object, nullptr) : nullptr);
}

}
