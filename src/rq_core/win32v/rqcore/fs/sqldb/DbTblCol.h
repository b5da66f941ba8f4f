#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/SqlCommand.h"

namespace qel {

/// A column of a table that is to be made. Names stay names whatever they hold.
class DbTblCol : public virtual Object2 {
public:
    virtual int getColDataType() { return m_type; }
    /// How CREATE TABLE defines the column: a new text, owned by the caller; null without a name. A type that is unset becomes the default
    /// one.
    virtual String* asSqlString() = 0;

protected:
    DbTblCol() = default;
    DbTblCol(DB_DATATYPE type, String** name)
        : m_name(takeOver(name))
        , m_type(type)
    {
    }

    void initialize(DB_DATATYPE type, String** name);
    /// The name and the type; null without a name.
    std::unique_ptr<String> definition(DB_DATATYPE defaultType);

    std::unique_ptr<String> m_name;
    int m_type = DB_UNSET;
};

/// A plain column, of type TEXT by default.
class SqliteDataCol : public virtual DbTblCol {
public:
    SqliteDataCol() = default;
    SqliteDataCol(DB_DATATYPE type, String** name)
        : DbTblCol(type, name)
    {
    }
    static SqliteDataCol* New(DB_DATATYPE type, String** name) { return new SqliteDataCol(type, name); }

    String* asSqlString() override;
    virtual void setNotNull(bool notNull) { m_notNull = notNull; }
    virtual bool isNotNull() { return m_notNull; }
    /// SQL as it stands, with quotes around a text. It may hold constraints too, so nothing from outside goes in here.
    virtual void setDefaultVal(String** value);
    virtual void setDataType(DB_DATATYPE type) { m_type = type; }
    /// Starts the column anew; it stays NOT NULL if it was.
    virtual void initializeCol(DB_DATATYPE type, String** name);
    void commonInit() { m_notNull = false; }
    void clear() { initializeCol(DB_UNSET, nullptr); }

private:
    bool m_notNull = false;
    std::unique_ptr<String> m_default;
};

/// The primary key, of type TEXT by default; one that counts by itself is an INTEGER.
class SqlitePkDataCol : public virtual DbTblCol {
public:
    SqlitePkDataCol() = default;
    SqlitePkDataCol(DB_DATATYPE type, String** name)
        : DbTblCol(type, name)
    {
    }
    static SqlitePkDataCol* New(DB_DATATYPE type, String** name) { return new SqlitePkDataCol(type, name); }

    String* asSqlString() override;
    virtual void setAuto(bool isAuto) { m_isAuto = isAuto; }
    virtual bool isAuto() { return m_isAuto; }
    /// Starts the column anew; it goes on counting by itself if it did.
    void initializeCol(DB_DATATYPE type, String** name) { initialize(type, name); }
    void commonInit() { m_isAuto = false; }
    void clear() { initializeCol(DB_UNSET, nullptr); }

private:
    bool m_isAuto = false;
};

/// A column that refers to one of another table, of type INTEGER by default.
class SqliteFkDataCol : public virtual DbTblCol {
public:
    SqliteFkDataCol(DB_DATATYPE type, String** name)
        : DbTblCol(type, name)
    {
    }
    static SqliteFkDataCol* New(DB_DATATYPE type, String** name) { return new SqliteFkDataCol(type, name); }

    String* asSqlString() override;
    /// The clause that stands behind all columns: a new text, owned by the caller; null without a name or something to refer to.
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
