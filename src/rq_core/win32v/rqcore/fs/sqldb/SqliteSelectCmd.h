#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/AliasElement.h"

namespace qel {

/// A SELECT, put together piece by piece:
///
///     command.selectAll();
///     command.addTblName(NewText("metric_tbl"));
///     command.addWhereVal(NewText("pk"), SQL_EQUAL, 7); // SELECT * FROM metric_tbl WHERE pk = ?
///
/// It runs only with at least one condition. The names become part of the SQL as they are, expressions too, so they have to be the
/// program's own: what comes from outside is a value.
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

    // A condition compares a column with a value, or with NULL when there is none. Without a column nothing is taken.

    void addWhereVal(String** column, SQL_OPERATOR, int value);
    void addWhereVal(String** column, SQL_OPERATOR, double value);
    void addWhereVal(String** column, SQL_OPERATOR, String** value);
    void addWhereVal(String** column, SQL_OPERATOR);
    /// Only the text of the condition: its value has to be there already.
    void addAndFinalizeToWhereLst(String** column, SQL_OPERATOR);
    // These go behind each condition but the last.
    void andClause() { m_conditions.last()->append(" AND"); }
    void orClause() { m_conditions.last()->append(" OR"); }
    // Brackets around several conditions.
    void atomicCmdBegin();
    void atomicCmdEnd();
    unsigned int getNumOfValues() const { return static_cast<unsigned int>(m_values.size()); }

    /// Empties the command for the next query.
    void reInitialize();
    void reInitialize(ArrayList<String*>** columns, ArrayList<String*>** tables);
    void commonInit() { m_returnsData = true; }
    void clearMem();
    /// Gives back the memory of the lists, too.
    void freeMem();

private:
    void addCondition(String** column, SQL_OPERATOR, std::unique_ptr<AliasElement> value);

    OwningList<AliasElement> m_values; ///< one for each "?"
    OwningList<String> m_columns;
    OwningList<String> m_tables;
    OwningList<String> m_conditions;
};

}
