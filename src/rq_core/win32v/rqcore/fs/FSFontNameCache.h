#pragma once

#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// Keeps a number for each of up to 499 names.
class FSFontNameCache {
public:
    /// Returns whether the name is there. `*value` then points to its number, until you add another name; else it becomes null. `value` may
    /// be null.
    bool checkCache(unsigned short const* name, int** value) const { return m_values.get(name, value); }
    /// Does nothing when the name is there already.
    void addStringName(unsigned short const* name, int value) { m_values.add(name, &value, sizeof value); }

private:
    FSTable m_values{"Core.FSFONTNAMECACHE", 499};
};

}
