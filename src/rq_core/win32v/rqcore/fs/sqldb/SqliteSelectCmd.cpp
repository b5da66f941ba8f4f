#include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"

#include "rq_core/win32v/rqcore/fs/sqldb/sql_text.h"

namespace qel {

namespace {

void takeName(ArrayList<String*>& to, String** from)
{
    if (auto name = takeOver(from))
        addOwned(to, std::move(name));
}

void takeNames(ArrayList<String*>& to, ArrayList<String*>** from)
{
    auto const names = takeOver(from);
    if (!names)
        return;
    for (String* name : *names)
        takeName(to, &name);
}

void appendNames(String& sql, ArrayList<String*> const& names)
{
    char const* separator = " ";
    for (String const* name : names) {
        sql.append(separator).append(*name);
        separator = ", ";
    }
}

}

SqliteSelectCmd::SqliteSelectCmd()
    : SqlCommand(SQLCOMMAND_SELECT)
{
    commonInit();
}

SqliteSelectCmd::SqliteSelectCmd(ArrayList<String*>** columns, ArrayList<String*>** tables)
    : SqliteSelectCmd()
{
    takeNames(m_columns, columns);
    takeNames(m_tables, tables);
}

String* SqliteSelectCmd::makeSqlStr()
{
    if (m_columns.size() == 0 || m_tables.size() == 0)
        return nullptr;
    auto sql = std::make_unique<String>("SELECT");
    appendNames(*sql, m_columns);
    sql->append(" FROM");
    appendNames(*sql, m_tables);
    if (m_conditions.size() > 0)
        sql->append(" WHERE");
    for (String const* condition : m_conditions)
        sql->append(' ').append(*condition);
    return sql.release();
}

void SqliteSelectCmd::addColName(String** name)
{
    takeName(m_columns, name);
}

void SqliteSelectCmd::addTblName(String** name)
{
    takeName(m_tables, name);
}

void SqliteSelectCmd::selectAll()
{
    addOwned(m_columns, std::make_unique<String>("*"));
}

void SqliteSelectCmd::addWhereVal(String** column, SQL_OPERATOR op, int value)
{
    addCondition(column, op, std::make_unique<AliasElemSqliteInt>(value));
}

void SqliteSelectCmd::addWhereVal(String** column, SQL_OPERATOR op, double value)
{
    addCondition(column, op, std::make_unique<AliasElemSqliteDbl>(value));
}

void SqliteSelectCmd::addWhereVal(String** column, SQL_OPERATOR op, String** value)
{
    if (column && *column)
        addCondition(column, op, std::make_unique<AliasElemSqliteTxt>(value));
}

void SqliteSelectCmd::addWhereVal(String** column, SQL_OPERATOR op)
{
    addCondition(column, op, std::make_unique<AliasElemSqliteNull>());
}

void SqliteSelectCmd::addCondition(String** column, SQL_OPERATOR op, std::unique_ptr<AliasElement> value)
{
    if (!column || !*column)
        return;
    addOwned(m_values, std::move(value));
    addAndFinalizeToWhereLst(column, op);
}

void SqliteSelectCmd::addAndFinalizeToWhereLst(String** column, SQL_OPERATOR op)
{
    std::unique_ptr<String> condition = takeOver(column);
    if (!condition)
        return;
    condition->append(' ').append(SqlOperatorNames[op]).append(" ?");
    addOwned(m_conditions, std::move(condition));
}

void SqliteSelectCmd::atomicCmdBegin()
{
    addOwned(m_conditions, std::make_unique<String>("("));
}

void SqliteSelectCmd::atomicCmdEnd()
{
    addOwned(m_conditions, std::make_unique<String>(")"));
}

void SqliteSelectCmd::reInitialize()
{
    clearMem();
    commonInit();
}

void SqliteSelectCmd::reInitialize(ArrayList<String*>** columns, ArrayList<String*>** tables)
{
    reInitialize();
    takeNames(m_columns, columns);
    takeNames(m_tables, tables);
}

void SqliteSelectCmd::clearMem()
{
    deleteArrayListContents(m_tables);
    deleteArrayListContents(m_columns);
    deleteArrayListContents(m_values);
    deleteArrayListContents(m_conditions);
}

void SqliteSelectCmd::freeMem()
{
    clearMem();
    m_tables.trim();
    m_columns.trim();
    m_values.trim();
    m_conditions.trim();
}

}
