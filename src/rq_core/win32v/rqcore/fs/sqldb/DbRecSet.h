#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqlCommand.h"

struct sqlite3_stmt;

namespace qel {

class AliasElement;

/// The rows that a command has found. You begin with the first row. Delete the object before you close the connection.
///
///     do {
///         int id;
///         rows->getDataAtRowIndex(0, &id);
///     } while (rows->skipRow() == DB_ROW);
class DbRecSet : public virtual Object2 {
public:
    /// The types of the columns in the first row, as a new list, which is yours: DB_INTEGER, DB_REAL, DB_TEXT, or DB_BLOB, which also
    /// stands for NULL.
    virtual ArrayList<DB_DATATYPE>* getRowSignature() = 0;
    /// Null for an SQLite database.
    virtual void* getDataAtIndex(unsigned int column) = 0;

    // These give the value of a column in the current row, converted to the type of `out`. The first column is 0. They return 0.

    /// Gives the low 32 bits of a number that doesn't fit: read such numbers as a double.
    virtual int getDataAtRowIndex(unsigned int column, int* out) = 0;
    virtual int getDataAtRowIndex(unsigned int column, double* out) = 0;
    virtual int getDataAtRowIndex(unsigned int column, float* out) = 0;
    /// The bytes are good until the next row, or until the column is read as a WString.
    virtual int getDataAtRowIndex(unsigned int column, void const** out) = 0;
    /// Makes a text in UTF-8, which is yours. It is empty for NULL.
    virtual int getDataAtRowIndex(unsigned int column, String** out) = 0;
    /// Makes a text in UTF-16, which is yours. It is empty for NULL.
    virtual int getDataAtRowIndex(unsigned int column, WString** out) = 0;

    /// Goes to the next row. Returns DB_ROW, or DB_DONE when there is none; other results are failures, after which there are no more rows.
    virtual int skipRow() = 0;
    /// Null for an SQLite database.
    virtual void* getRow() = 0;

protected:
    std::unique_ptr<ArrayList<DB_DATATYPE>> m_types;
};

/// Results of DbRecSet::skipRow()
enum DB_STEP : int {
    DB_ROW = 100,
    DB_DONE = 101,
};

struct FinalizeStatement {
    void operator()(sqlite3_stmt* statement) const;
};

class DbSqliteRecSet : public DbRecSet {
public:
    /// Takes the statement, even when it throws. The statement must have found its first row.
    explicit DbSqliteRecSet(sqlite3_stmt* statement);
    /// Null for null.
    static DbSqliteRecSet* New(sqlite3_stmt* statement);

    ArrayList<DB_DATATYPE>* getRowSignature() override;
    void* getDataAtIndex(unsigned int) override { return nullptr; }
    int getDataAtRowIndex(unsigned int column, int* out) override;
    int getDataAtRowIndex(unsigned int column, double* out) override;
    int getDataAtRowIndex(unsigned int column, float* out) override;
    int getDataAtRowIndex(unsigned int column, void const** out) override;
    int getDataAtRowIndex(unsigned int column, String** out) override;
    int getDataAtRowIndex(unsigned int column, WString** out) override;
    int skipRow() override;
    void* getRow() override { return nullptr; }

    /// The next skipRow() goes to the first row again.
    int resetRecSet();
    /// Runs the statement again with another value for its first "?", and goes to the first row. Returns the same as skipRow(). This is
    /// much faster than a new command.
    int repeat(AliasElement& value);
    /// Ends the statement. From then on all columns are NULL.
    int finalizeSet();

private:
    std::unique_ptr<sqlite3_stmt, FinalizeStatement> m_statement;
    int m_end = 0; ///< the result that has ended the rows, else 0; another step would start from the first row
};

}
