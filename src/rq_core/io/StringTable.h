#pragma once

/// A form of a name, and the browsers that need it; null for the standard form.
struct STRTBL_VARIANTtag {
    char const* name;
    char const* comment;
};

/// A row of a name table: all forms of one name, the standard form first.
struct STRTBL_ENTRYtag {
    int count;
    STRTBL_VARIANTtag const* variants;
};

namespace qel {

class IntegerTrie;
struct NameTrie;

/// The lookups that CSSStrings, HTMLStrings and SVGStrings share. The number of a name is its row in the table. Names lead to their numbers
/// by a trie, which the first such lookup loads. All threads may look names up, except while the runtime ends.
class StringTable {
public:
    // Null when there is no such row or variant.
    static char const* toString(int id, int variant, STRTBL_ENTRYtag const* rows, int count);
    static char const* toComment(int id, int variant, STRTBL_ENTRYtag const* rows, int count);

    /// The number of a name, or 0. Loads the trie into the slot if need be; `deinit` must free it and is called when the runtime ends.
    static int fromString(char const* name, IntegerTrie** slot, NameTrie const& names, void (*deinit)());
    /// Does nothing when the slot has a trie already.
    static void buildTrie(IntegerTrie** slot, unsigned char const* block, int length);
    static void destroyTrie(IntegerTrie** slot);
};

}
