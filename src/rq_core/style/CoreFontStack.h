#pragma once

#include "rq_core/util/HashMap.h"
#include "rq_core/util/WString.h"

namespace qel {

/// Which font families may stand in for one that is not installed. ASCII letters count in any case. All results are constant tables that
/// nobody frees. Several threads may ask at once.
class CoreFontStack {
public:
    CoreFontStack();
    CoreFontStack(CoreFontStack const&) = delete;
    CoreFontStack& operator=(CoreFontStack const&) = delete;
    virtual ~CoreFontStack();

    /// The names to try, the best first, with null behind the last. Null for a family that is not known.
    unsigned short const** getStack(unsigned short const* name) const;
    /// The place of the PostScript name that belongs to a name that users see, or null.
    unsigned short const** getPSName(unsigned short const* name) const;
    /// The stacks are fixed: this adds nothing and returns true.
    bool addStack(unsigned short const* key, unsigned short const** stack);

private:
    HashMap<WString, unsigned short const**> m_stacks;
    HashMap<WString, unsigned short const**> m_aliases;
};

}
