#pragma once

#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// Keeps fonts, or lists of fonts, in two tables: by character set, and by a key and a character set. The first keeps all its values until
/// the cache goes, and deletes them then if `ownsValues` is set. The second forgets some when it is full, and deletes none.
class FSDbInfoCache {
public:
    /// Values are lists of QELDBINFOSETtag; without `valuesAreLists` they are single ones.
    explicit FSDbInfoCache(bool ownsValues = true, bool valuesAreLists = true);
    FSDbInfoCache(FSDbInfoCache const&) = delete;
    FSDbInfoCache& operator=(FSDbInfoCache const&) = delete;
    ~FSDbInfoCache();

    // These return whether there is a value. If so, it is put into `*value`, unless `value` is null.

    bool checkCache(int charset, void** value) const;
    bool checkCache(unsigned short const* key, int charset, void** value) const;

    // These return 0, or 1 when they add nothing: for null, when there is a value already, and without memory.

    int addByCharset(int charset, void* value);
    /// Also adds the value by the character set alone, unless there is one already.
    int addByStringCharset(unsigned short const* key, int charset, void* value);

private:
    FSTable m_byKey;
    HVHASH__* m_byCharset;
    bool m_ownsValues;
    bool m_valuesAreLists;
    ::CriticalSection* m_lock;
};

}
