#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/DbRecSet.h"

namespace qel {

/// A connection to a database, for one thread at a time. Close it before you delete it, and delete its record sets before that.
class SqlDatabase : public virtual Object2 {
public:
    /// Returns 0, or a failure when there still are record sets. It can't be used any more in any case.
    virtual int close() = 0;
    /// Major * 1000000 + minor * 1000 + patch.
    virtual int version() = 0;
    virtual bool isReadOnly() = 0;
    virtual void saveAsFile(String const& path) = 0;
    virtual void releaseMemory() = 0;
    using Object2::equals;
    virtual bool equals(SqlDatabase const& other) const = 0;
    using Object2::toString;
    virtual String const& toString(bool) const = 0;
    /// Runs a command. The rows belong to the caller; without any the result is null and `code` 0, which may be null itself. Any other code
    /// but DB_ROW is a failure: that of the database, or 1 when the command is not complete.
    virtual DbRecSet* execCmd(SqlCommand*, int* code) = 0;
    virtual long long getLastInsertRowId() = 0;
    /// Whether it is open.
    virtual bool validDatabase() = 0;
    virtual int open() = 0;
};

}
