#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlCommand.h"

namespace qel {

/// A column for SqliteTblCmd. Its name may have any characters: it is quoted where that is necessary.
class DbTblCol : public virtual Object2 {
public:
    virtual int getColDataType() { return m_type; }
    /// The definition of the column in CREATE TABLE. The text is yours; null without a name. If no type was set, this sets the default
    /// type.
    virtual String* asSqlString() = 0;

protected:
    DbTblCol() = default;
    DbTblCol(DB_DATATYPE type, String** name)
        : m_name(takeOver(name))
        , m_type(type)
    {
    }

    void initialize(DB_DATATYPE type, String** name);
    /// For the constructors of columns: what they hand to this virtual base doesn't count in classes that are derived from them. If such a
    /// class has given a name itself, it stays, with its type.
    void initializeNew(DB_DATATYPE type, String** name)
    {
        if (!m_name)
            initialize(type, name);
    }
    /// The name and the type; null without a name.
    std::unique_ptr<String> definition(DB_DATATYPE defaultType);

    std::unique_ptr<String> m_name;
    int m_type = DB_UNSET;
};

/// A plain column, of type TEXT by default.
class SqliteDataCol : public virtual DbTblCol {
public:
    SqliteDataCol() = default;
    SqliteDataCol(DB_DATATYPE type, String** name) { initializeNew(type, name); }
    static SqliteDataCol* New(DB_DATATYPE type, String** name) { return new SqliteDataCol(type, name); }

    String* asSqlString() override;
    virtual void setNotNull(bool notNull) { m_notNull = notNull; }
    virtual bool isNotNull() { return m_notNull; }
    /// Sets the default value, as it stands in SQL: a text needs its quotes. Never pass anything that comes from outside: this could be any
    /// SQL.
    virtual void setDefaultVal(String** value);
    virtual void setDataType(DB_DATATYPE type) { m_type = type; }
    /// Sets type and name and removes the default value. It doesn't change isNotNull().
    virtual void initializeCol(DB_DATATYPE type, String** name);
    void commonInit() { m_notNull = false; }
    void clear() { initializeCol(DB_UNSET, nullptr); }

private:
    bool m_notNull = false;
    std::unique_ptr<String> m_default;
};

/// The primary key, of type TEXT by default. Use DB_INTEGER with setAuto(), which numbers new rows.
class SqlitePkDataCol : public virtual DbTblCol {
public:
    SqlitePkDataCol() = default;
    SqlitePkDataCol(DB_DATATYPE type, String** name) { initializeNew(type, name); }
    static SqlitePkDataCol* New(DB_DATATYPE type, String** name) { return new SqlitePkDataCol(type, name); }

    String* asSqlString() override;
    virtual void setAuto(bool isAuto) { m_isAuto = isAuto; }
    virtual bool isAuto() { return m_isAuto; }
    /// Sets type and name. It doesn't change isAuto().
    void initializeCol(DB_DATATYPE type, String** name) { initialize(type, name); }
    void commonInit() { m_isAuto = false; }
    void clear() { initializeCol(DB_UNSET, nullptr); }

private:
    bool m_isAuto = false;
};

/// A foreign key: a column that refers to one of another table. Its type is INTEGER by default. SQLite ignores it unless queryCreate() has
/// run "PRAGMA foreign_keys = ON" on the connection.
class SqliteFkDataCol : public virtual DbTblCol {
public:
    SqliteFkDataCol(DB_DATATYPE type, String** name) { initializeNew(type, name); }
    static SqliteFkDataCol* New(DB_DATATYPE type, String** name) { return new SqliteFkDataCol(type, name); }

    String* asSqlString() override;
    /// The FOREIGN KEY clause, which stands behind all columns. The text is yours; null when the column, or the one that it refers to, has
    /// no name.
    virtual String* fkSqlString();
    virtual void cascadeOnUpdate(bool cascade) { m_cascadeOnUpdate = cascade; }
    virtual void cascadeOnDelete(bool cascade) { m_cascadeOnDelete = cascade; }
    virtual bool getCascadeOnDelete() { return m_cascadeOnDelete; }
    virtual bool getCascadeOnUpdate() { return m_cascadeOnUpdate; }
    virtual void setRefTbl(String** name);
    virtual void setRefCol(String** name);
    void initializeCol(DB_DATATYPE type, String** name);
    void commonInit();
    void clear() { initializeCol(DB_UNSET, nullptr); }

private:
    bool m_cascadeOnUpdate = false;
    bool m_cascadeOnDelete = false;
    std::unique_ptr<String> m_table;
    std::unique_ptr<String> m_column;
};

}
