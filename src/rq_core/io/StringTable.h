#pragma once

/// A form of a name, and for whom it is there; null for everybody.
struct STRTBL_VARIANTtag {
    char const* name;
    char const* comment;
};

/// What stands behind one number of a name table: the standard form first.
struct STRTBL_ENTRYtag {
    int count;
    STRTBL_VARIANTtag const* variants;
};

namespace qel {

class IntegerTrie;
struct NameTrie;

/// What the tables of names have in common: rows of names, found by their numbers, and a trie for the way back, which the first
/// lookup loads. Any thread may come in, but none while the runtime ends.
class StringTable {
public:
    // Null for what is not there.
    static char const* toString(int id, int variant, STRTBL_ENTRYtag const* rows, int count);
    static char const* toComment(int id, int variant, STRTBL_ENTRYtag const* rows, int count);

    /// The number of a name, or 0. `deinit` will free the trie.
    static int fromString(char const* name, IntegerTrie** slot, NameTrie const& names, void (*deinit)());
    /// Does nothing when the slot is taken.
    static void buildTrie(IntegerTrie** slot, unsigned char const* block, int length);
    static void destroyTrie(IntegerTrie** slot);
};

}
