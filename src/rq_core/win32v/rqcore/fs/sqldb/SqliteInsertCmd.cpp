#include "rq_core/win32v/rqcore/fs/sqldb/SqliteInsertCmd.h"

#include "rq_core/win32v/rqcore/fs/sqldb/sql_text.h"

namespace qel {

String* SqliteInsertCmd::makeSqlStr()
{
    if (!m_table)
        return nullptr;
    auto sql = std::make_unique<String>("INSERT INTO ");
    appendTableName(*sql, *m_table);
    sql->append(" VALUES ");
    for (int i = 0; i < m_values.size(); ++i)
        sql->append(i == 0 ? "(?" : ",?");
    sql->append(')');
    return sql.release();
}

void SqliteInsertCmd::reInitialize(String** table)
{
    if (!table)
        return;
    clearMem();
    m_table = takeOver(table);
}

void SqliteInsertCmd::clearMem()
{
    m_table.reset();
    deleteArrayListContents(m_values);
}

}
