#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/sqldb/DbTblCol.h"

namespace qel {

/// A CREATE TABLE. It owns its columns.
class SqliteTblCmd : public virtual SqlCommand {
public:
    SqliteTblCmd()
        : SqlCommand(SQLCOMMAND_CREATE_TABLE)
    {
    }
    explicit SqliteTblCmd(String** table)
        : SqlCommand(SQLCOMMAND_CREATE_TABLE)
        , m_table(takeOver(table))
    {
    }
    static SqliteTblCmd* New(String** table) { return new SqliteTblCmd(table); }

    bool doesReturnData() override { return m_returnsData; }
    /// Whether a table that exists already is left in peace, as it is by default.
    virtual void setIfNotExists(bool ifNotExists) { m_ifNotExists = ifNotExists; }
    virtual bool isIfNotExists(bool = false) { return m_ifNotExists; }
    int bindValues(void*) override { return 0; }
    String* makeSqlStr() override;
    /// Empties the command. It needs a new table then.
    virtual void reInitialize();
    virtual unsigned int getNumOfCols() { return static_cast<unsigned int>(m_columns.size()); }
    virtual void addCol(DbTblCol** column);

    void reInitialize(String** table);
    void commonInit();
    void clearMem();

private:
    OwningList<DbTblCol> m_columns;
    std::unique_ptr<String> m_table;
    bool m_ifNotExists = true;
};

}
