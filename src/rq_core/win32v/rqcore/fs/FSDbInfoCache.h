#pragma once

#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// Fonts, or lists of them, by character set alone, which stay, and by key and character set, which go when there are too many. Of the
/// first it may be the owner; the second are always somebody else's.
class FSDbInfoCache {
public:
    /// Values are lists of QELDBINFOSETtag, or single ones.
    explicit FSDbInfoCache(bool ownsValues = true, bool valuesAreLists = true);
    FSDbInfoCache(FSDbInfoCache const&) = delete;
    FSDbInfoCache& operator=(FSDbInfoCache const&) = delete;
    ~FSDbInfoCache();

    // Whether there is a value. `value` points to a pointer that receives it, or stays as it is.

    bool checkCache(int charset, void** value) const;
    bool checkCache(unsigned short const* key, int charset, void** value) const;

    // These return 0, or 1 when nothing was added: there is a value already, or none was given, or memory ran out.

    int addByCharset(int charset, void* value);
    /// Also adds the value by its character set alone, for which the first one counts.
    int addByStringCharset(unsigned short const* key, int charset, void* value);

private:
    FSTable m_byKey;
    HVHASH__* m_byCharset;
    bool m_ownsValues;
    bool m_valuesAreLists;
    ::CriticalSection* m_lock;
};

}
