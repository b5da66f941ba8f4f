#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/AliasElement.h"

namespace qel {

/// Adds a row to a table. Add a value for each column of the table, in their order. Many rows are added far faster between "BEGIN" and
/// "COMMIT", which queryCreate() runs.
class SqliteInsertCmd : public virtual SqlCommand {
public:
    explicit SqliteInsertCmd(String** table)
        : m_table(takeOver(table))
    {
        m_kind = SQLCOMMAND_INSERT;
    }
    static SqliteInsertCmd* New(String** table) { return new SqliteInsertCmd(table); }

    bool doesReturnData() override { return m_returnsData; }
    String* makeSqlStr() override;
    int bindValues(void* statement) override { return bindInOrder(m_values, statement); }

    void addVal(int value) { addOwned(m_values, std::make_unique<AliasElemSqliteInt>(value)); }
    void addVal(double value) { addOwned(m_values, std::make_unique<AliasElemSqliteDbl>(value)); }
    void addVal(String** value) { addOwned(m_values, std::make_unique<AliasElemSqliteTxt>(value)); }
    void addValNull() { addOwned(m_values, std::make_unique<AliasElemSqliteNull>()); }
    unsigned int getNumOfValues() const { return static_cast<unsigned int>(m_values.size()); }

    /// Starts another row, for this table. Does nothing for null.
    void reInitialize(String** table);
    void clearMem();

private:
    OwningList<AliasElement> m_values;
    std::unique_ptr<String> m_table;
};

}
