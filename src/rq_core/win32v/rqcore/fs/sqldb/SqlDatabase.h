#pragma once

#include "rq_core/win32v/rqcore/fs/sqldb/DbRecSet.h"

namespace qel {

/// A connection to a database; SqliteDatabase is the one that there is. Delete its record sets first, then call close(), then delete it.
/// One thread at a time may use it.
class SqlDatabase : public virtual Object2 {
public:
    /// Returns 0, or something else when there still are record sets. The connection is closed in both cases.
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
    /// Runs a command and returns the rows, which are yours; null when there are none. `code` may be null. It becomes DB_ROW when there are
    /// rows, 0 when there are none, and something else when the command has failed: 1 when it isn't complete, or a code of the database.
    virtual DbRecSet* execCmd(SqlCommand*, int* code) = 0;
    virtual long long getLastInsertRowId() = 0;
    /// Whether it is open.
    virtual bool validDatabase() = 0;
    virtual int open() = 0;
};

}
