#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqlCommand.h"

namespace qel {

/// A value for a "?" in an SQL statement.
class AliasElement : public virtual Object2 {
public:
    /// Sets the value of a "?"; the first has index 1. Returns 0, a code of SQLite, or -1 when the statement or the value is null.
    virtual int execAliasCmd(void* statement, unsigned int index) = 0;
};

class AliasElemSqliteInt : public virtual AliasElement {
public:
    explicit AliasElemSqliteInt(int value)
        : m_value(value)
    {
    }
    int execAliasCmd(void* statement, unsigned int index) override;

private:
    int m_value;
};

class AliasElemSqliteDbl : public virtual AliasElement {
public:
    explicit AliasElemSqliteDbl(double value)
        : m_value(value)
    {
    }
    int execAliasCmd(void* statement, unsigned int index) override;

private:
    double m_value;
};

class AliasElemSqliteNull : public virtual AliasElement {
public:
    int execAliasCmd(void* statement, unsigned int index) override;
};

class AliasElemSqliteTxt : public virtual AliasElement {
public:
    explicit AliasElemSqliteTxt(String** text)
        : m_text(takeOver(text))
    {
    }
    int execAliasCmd(void* statement, unsigned int index) override;

    /// A copy of the text, which is yours, or null.
    String* getElem() const { return m_text ? new String(*m_text) : nullptr; }
    void setElem(String** text);

private:
    std::unique_ptr<String> m_text;
};

/// Sets the values of all "?" in their order. Returns 0, or the first code that isn't 0; 1 when there are no values.
int bindInOrder(ArrayList<AliasElement*> const& values, void* statement);

}
