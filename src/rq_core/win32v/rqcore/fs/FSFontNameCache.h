#pragma once

#include "rq_core/win32v/rqcore/fs/FSTable.h"

namespace qel {

/// What was found out about names: a number for each. It holds 499 of them.
class FSFontNameCache {
public:
    /// Whether the name is there. `value` becomes null when it isn't, and may be null itself. What it points to can go with the next name
    /// that is added.
    bool checkCache(unsigned short const* name, int** value) const { return m_values.get(name, value); }
    /// A name that is there already keeps its number.
    void addStringName(unsigned short const* name, int value) { m_values.add(name, &value, sizeof value); }

private:
    FSTable m_values{"Core.FSFONTNAMECACHE", 499};
};

}
