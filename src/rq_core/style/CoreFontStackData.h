#pragma once

namespace qel {

// Constant tables of lower-case UTF-16 names, which end with null. Every row has a symbol of its own too: CFS_STACK_0001_ALBANY,
// CFS_ALIAS_0001 and so on.

/// For each known font family the names that may stand in for it, the best first. The first is the family itself.
extern unsigned short const** CFS_STACKS[];
/// Pairs: the name that users see, and the PostScript name of that font.
extern unsigned short const** CFS_ALIASMAP[];

}
