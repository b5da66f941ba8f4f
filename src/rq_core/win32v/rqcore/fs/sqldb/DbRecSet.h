#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqlCommand.h"

struct sqlite3_stmt;

namespace qel {

class AliasElement;

/// The rows that a command has found; it stands on the first at once. Delete it before the connection is closed.
///
///     do {
///         int id;
///         rows->getDataAtRowIndex(0, &id);
///     } while (rows->skipRow() == DB_ROW);
class DbRecSet : public virtual Object2 {
public:
    /// The types of the columns, as the first row has them: a new list, owned by the caller. There are only integers, reals, texts and, for
    /// NULL too, blobs.
    virtual ArrayList<DB_DATATYPE>* getRowSignature() = 0;
    /// Null for an SQLite database.
    virtual void* getDataAtIndex(unsigned int column) = 0;

    // The value of a column of this row; the first is 0. It is converted to what is asked for. All return 0.

    virtual int getDataAtRowIndex(unsigned int column, int* out) = 0;
    virtual int getDataAtRowIndex(unsigned int column, double* out) = 0;
    virtual int getDataAtRowIndex(unsigned int column, float* out) = 0;
    /// The bytes belong to the row and go with it.
    virtual int getDataAtRowIndex(unsigned int column, void const** out) = 0;
    /// UTF-8, and empty for NULL. The caller owns the text.
    virtual int getDataAtRowIndex(unsigned int column, String** out) = 0;
    virtual int getDataAtRowIndex(unsigned int column, WString** out) = 0;

    /// Goes to the next row and returns DB_ROW, or DB_DONE behind the last; anything else is a failure. Then it stays at the end.
    virtual int skipRow() = 0;
    /// Null for an SQLite database.
    virtual void* getRow() = 0;

protected:
    std::unique_ptr<ArrayList<DB_DATATYPE>> m_types;
};

/// What running a statement leads to; other codes but 0 are failures.
enum DB_STEP : int {
    DB_ROW = 100,
    DB_DONE = 101,
};

struct FinalizeStatement {
    void operator()(sqlite3_stmt* statement) const;
};

class DbSqliteRecSet : public DbRecSet {
public:
    /// The statement has just found a row. It belongs to the record set from now on, even when this throws.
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

    /// Goes back before the first row: skipRow() gives it again.
    int resetRecSet();
    /// Runs the statement again with another value for its first "?", and goes to the first row: see skipRow(). That is much faster than
    /// another command.
    int repeat(AliasElement& value);
    /// Ends the statement early. The columns are NULL from then on.
    int finalizeSet();

private:
    std::unique_ptr<sqlite3_stmt, FinalizeStatement> m_statement;
    int m_end = 0; ///< what ended the rows: another step would start them again
};

}
