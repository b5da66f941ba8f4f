#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/AliasElement.h"

namespace qel {

/// Finds rows of a table. SqliteDatabase shows how to run it.
///
///     SqliteSelectCmd command;
///     command.selectAll();
///     command.addTblName(NewText("metric_tbl"));
///     command.addWhereVal(NewText("pk"), SQL_EQUAL, 7); // SELECT * FROM metric_tbl WHERE pk = ?
///
/// It needs at least one condition. The rows come in no order: for sorted ones derive a class from SqlCommand. Names become a part of the
/// SQL as they are, so never pass a name that comes from outside: this could be any SQL. Values may come from anywhere.
class SqliteSelectCmd : public virtual SqlCommand {
public:
    SqliteSelectCmd();
    SqliteSelectCmd(ArrayList<String*>** columns, ArrayList<String*>** tables);
    static SqliteSelectCmd* New() { return new SqliteSelectCmd; }
    static SqliteSelectCmd* New(ArrayList<String*>** columns, ArrayList<String*>** tables) { return new SqliteSelectCmd(columns, tables); }

    bool doesReturnData() override { return m_returnsData; }
    String* makeSqlStr() override;
    int bindValues(void* statement) override { return bindInOrder(m_values, statement); }

    void addColName(String** name);
    void addTblName(String** name);
    void selectAll();

    // These add a condition that compares a column with a value. They do nothing for a null column.

    void addWhereVal(String** column, SQL_OPERATOR, int value);
    void addWhereVal(String** column, SQL_OPERATOR, double value);
    /// The text must not be null.
    void addWhereVal(String** column, SQL_OPERATOR, String** value);
    /// Compares with NULL, which finds no rows: in SQL nothing is equal or unequal to it.
    void addWhereVal(String** column, SQL_OPERATOR);
    /// Adds only the text of a condition. Its value must have been added before.
    void addAndFinalizeToWhereLst(String** column, SQL_OPERATOR);
    // Call one of these between two conditions.
    void andClause() { m_conditions.last()->append(" AND"); }
    void orClause() { m_conditions.last()->append(" OR"); }
    // These put brackets around the conditions between them.
    void atomicCmdBegin();
    void atomicCmdEnd();
    unsigned int getNumOfValues() const { return static_cast<unsigned int>(m_values.size()); }

    /// Empties the command for the next query.
    void reInitialize();
    void reInitialize(ArrayList<String*>** columns, ArrayList<String*>** tables);
    void commonInit() { m_returnsData = true; }
    void clearMem();
    /// Empties the command, and gives back the memory of its lists.
    void freeMem();

private:
    void addCondition(String** column, SQL_OPERATOR, std::unique_ptr<AliasElement> value);

    OwningList<AliasElement> m_values; ///< one for each "?"
    OwningList<String> m_columns;
    OwningList<String> m_tables;
    OwningList<String> m_conditions;
};

}
