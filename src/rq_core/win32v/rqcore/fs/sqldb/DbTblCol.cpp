#include "rq_core/win32v/rqcore/fs/sqldb/DbTblCol.h"

#include "rq_core/win32v/rqcore/fs/sqldb/sql_text.h"

namespace qel {

void DbTblCol::initialize(DB_DATATYPE type, String** name)
{
    m_name = takeOver(name);
    m_type = type;
}

std::unique_ptr<String> DbTblCol::definition(DB_DATATYPE defaultType)
{
    if (!m_name)
        return nullptr;
    if (m_type == DB_UNSET)
        m_type = defaultType;
    auto sql = std::make_unique<String>();
    appendColumnName(*sql, *m_name);
    sql->append(' ').append(DbDataTypeNames[m_type]);
    return sql;
}

String* SqliteDataCol::asSqlString()
{
    std::unique_ptr<String> sql = definition(DB_TEXT);
    if (sql && m_notNull)
        sql->append(" NOT NULL");
    if (sql && m_default)
        sql->append(" DEFAULT ").append(*m_default);
    return sql.release();
}

void SqliteDataCol::setDefaultVal(String** value)
{
    if (value)
        m_default = takeOver(value);
}

void SqliteDataCol::initializeCol(DB_DATATYPE type, String** name)
{
    initialize(type, name);
    m_default.reset();
}

String* SqlitePkDataCol::asSqlString()
{
    std::unique_ptr<String> sql = definition(DB_TEXT);
    if (sql)
        sql->append(" PRIMARY KEY ").append(m_isAuto ? "AUTOINCREMENT" : "");
    return sql.release();
}

String* SqliteFkDataCol::asSqlString()
{
    return definition(DB_INTEGER).release();
}

String* SqliteFkDataCol::fkSqlString()
{
    if (!m_name || !m_table || !m_column)
        return nullptr;
    auto sql = std::make_unique<String>("FOREIGN KEY(");
    appendColumnName(*sql, *m_name);
    sql->append(") REFERENCES ");
    appendTableName(*sql, *m_table);
    sql->append('(');
    appendColumnName(*sql, *m_column);
    sql->append(')');
    if (m_cascadeOnUpdate)
        sql->append(" ON UPDATE CASCADE");
    if (m_cascadeOnDelete)
        sql->append(" ON DELETE CASCADE");
    return sql.release();
}

void SqliteFkDataCol::setRefTbl(String** name)
{
    if (name)
        m_table = takeOver(name);
}

void SqliteFkDataCol::setRefCol(String** name)
{
    if (name)
        m_column = takeOver(name);
}

void SqliteFkDataCol::initializeCol(DB_DATATYPE type, String** name)
{
    initialize(type, name);
    commonInit();
}

void SqliteFkDataCol::commonInit()
{
    m_cascadeOnUpdate = false;
    m_cascadeOnDelete = false;
    m_table.reset();
    m_column.reset();
}

}
