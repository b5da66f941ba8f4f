#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/win32v/rqcore/fs/sqldb/DbTblCol.h"

namespace qel {

/// Makes a table, through a SqliteDatabase that was opened for writing:
///
///     SqliteTblCmd command(NewText("fonts"));
///     DbTblCol* column = SqliteDataCol::New(DB_TEXT, NewText("name"));
///     command.addCol(&column);
///     std::unique_ptr<String> const sql(command.makeSqlStr());
///     database.queryCreate(sql.get());
class SqliteTblCmd : public virtual SqlCommand {
public:
    SqliteTblCmd() { m_kind = SQLCOMMAND_CREATE_TABLE; }
    explicit SqliteTblCmd(String** table)
        : SqliteTblCmd()
    {
        m_table = takeOver(table);
    }
    static SqliteTblCmd* New(String** table) { return new SqliteTblCmd(table); }

    bool doesReturnData() override { return m_returnsData; }
    /// With true, as by default, a table that exists already is no failure and stays as it is.
    virtual void setIfNotExists(bool ifNotExists) { m_ifNotExists = ifNotExists; }
    virtual bool isIfNotExists(bool = false) { return m_ifNotExists; }
    int bindValues(void*) override { return 0; }
    String* makeSqlStr() override;
    /// Empties the command, also of the table's name.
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
