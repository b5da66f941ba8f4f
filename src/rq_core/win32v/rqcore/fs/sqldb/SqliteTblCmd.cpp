#include "rq_core/win32v/rqcore/fs/sqldb/SqliteTblCmd.h"

#include "rq_core/win32v/rqcore/fs/sqldb/sql_text.h"

namespace qel {

String* SqliteTblCmd::makeSqlStr()
{
    if (!m_table)
        return nullptr;
    auto sql = std::make_unique<String>("CREATE TABLE ");
    if (m_ifNotExists)
        sql->append("IF NOT EXISTS ");
    appendTableName(*sql, *m_table);
    sql->append('(');
    char const* separator = "";
    auto const append = [&](String* text) {
        if (std::unique_ptr<String> const part{text}) {
            sql->append(separator).append(*part);
            separator = ", ";
        }
    };
    for (DbTblCol* column : m_columns)
        append(column->asSqlString());
    // SQL wants the foreign keys behind all columns.
    for (DbTblCol* column : m_columns) {
        if (auto* const reference = dynamic_cast<SqliteFkDataCol*>(column))
            append(reference->fkSqlString());
    }
    sql->append(");");
    return sql.release();
}

void SqliteTblCmd::reInitialize()
{
    clearMem();
    commonInit();
}

void SqliteTblCmd::reInitialize(String** table)
{
    reInitialize();
    m_table = takeOver(table);
}

void SqliteTblCmd::addCol(DbTblCol** column)
{
    if (auto taken = takeOver(column))
        addOwned(m_columns, std::move(taken));
}

void SqliteTblCmd::commonInit()
{
    m_kind = SQLCOMMAND_CREATE_TABLE;
    m_returnsData = false;
    m_parameterCount = 0;
    m_table.reset();
    m_ifNotExists = true;
}

void SqliteTblCmd::clearMem()
{
    deleteArrayListContents(m_columns);
    m_table.reset();
}

}
