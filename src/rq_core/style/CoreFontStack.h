#pragma once

#include "rq_core/util/HashMap.h"
#include "rq_core/util/WString.h"

namespace qel {

/// Knows which font families can replace one that is not installed. Names are found in upper and lower case. The results are PostScript
/// names in lower case, for requests to a FontLibrary; for style sheets see CSSFontStack. They are constant tables: don't free them.
/// Several threads may ask at once.
class CoreFontStack {
public:
    CoreFontStack();
    CoreFontStack(CoreFontStack const&) = delete;
    CoreFontStack& operator=(CoreFontStack const&) = delete;
    virtual ~CoreFontStack();

    /// The names to try, the best first, with null behind the last. Null for a family that is not known.
    unsigned short const** getStack(unsigned short const* name) const;
    /// The PostScript name of a font, as the first element of a table; null for a font that isn't known.
    unsigned short const** getPSName(unsigned short const* name) const;
    /// In spite of its name it adds nothing: the stacks are fixed. Returns true.
    bool addStack(unsigned short const* key, unsigned short const** stack);

private:
    HashMap<WString, unsigned short const**> m_stacks;
    HashMap<WString, unsigned short const**> m_aliases;
};

}
