#pragma once

namespace qel {

/// The names of a table as an IntegerTrie in its stream form. All forms of a name lead to its number.
struct NameTrie {
    unsigned char const* block;
    int length;
};

// Made by print_name_tries from the lists in io/names, which say how. A test fails when a list has changed since.
extern NameTrie const CSS_AT_RULE_TRIE;
extern NameTrie const CSS_PROPERTY_TRIE;
extern NameTrie const CSS_VALUE_TRIE;
extern NameTrie const HTML_ELEMENT_TRIE;
extern NameTrie const HTML_ATTRIBUTE_TRIE;
extern NameTrie const SVG_ELEMENT_TRIE;
extern NameTrie const SVG_ATTRIBUTE_TRIE;

}
