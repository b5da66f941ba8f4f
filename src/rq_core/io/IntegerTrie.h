#pragma once

#include "rq_core/io/IntegerTrieInternal.h"

namespace qel {

class InputStream;
class OutputStream;
class PrintStream;

/// A dictionary from texts to numbers, for names that are looked up far more often than added. It can be written to a stream and read back.
///
///     IntegerTrie colors(0, KeyStringMap::defaultMap, nullptr);
///     colors.put("red", 1);
///     colors.get("red");  // 1
///     colors.get("blue"); // 0
///
/// Any number of threads may look names up at the same time, but not while one changes the trie.
class IntegerTrie {
public:
    /// `notFoundValue` is the value of keys that are not there. The alphabet must outlive the trie. `allocator` has no effect.
    IntegerTrie(int notFoundValue, KeyStringMap const& alphabet, TrieAllocator allocator);
    IntegerTrie(IntegerTrie const&) = default;
    IntegerTrie& operator=(IntegerTrie const&) = delete;
    virtual ~IntegerTrie();

    void clear();
    /// Without removed keys.
    int keyCount() const { return m_keyCount; }

    /// A null or empty key is never there. A byte that no key may hold can throw code 15.
    int get(char const* key) const;
    /// Returns the value that the key had. The not-found value removes a key, but frees no memory. A null or empty key is not stored, and a
    /// byte that no key may hold throws code 15.
    int put(char const* key, int value);
    int remove(char const* key) { return put(key, m_nodes.notFoundValue()); }

    // The stream form is the same on all machines. A trie must be read with the not-found value and the alphabet that it was written with.
    // If read() throws, the trie is empty.

    void write(BinaryOutputStream& stream) const;
    void write(OutputStream& stream) const;
    void read(BinaryInputStream& stream);
    void read(InputStream& stream);

    /// Throws code 18 if the nodes contradict each other.
    void validate() const { m_nodes.validate(m_alphabet.maxCode(), m_tails.endIndex()); }
    /// Prints the nodes as a tree, a line each.
    void dump(OutputStream& stream) const;
    /// Prints one node and all below it. `code` is that of the node's character, and `depth` its indentation.
    void dump(PrintStream& printer, int index, int code, int depth) const;

private:
    int findNode(char const* key) const;
    bool isTailOf(char const* tail, char const* rest) const;
    int codeOf(char c) const;
    int addKey(char const* key, int value);
    int insertChild(TrieNode& parent, char const* rest, int value);
    void makeRoom(TrieNode& parent, int code);
    int splitTail(TrieNode& node, char const* tail, char const* rest, int value);
    TrieNode& relocate(TrieNode& keep, TrieNode& node, int newBase, Array<int>& codes, int count);
    void moveNode(int from, int to, int parent);
    void dumpNode(PrintStream& printer, ConstTrieNode const& node, int code) const;
    bool loadNextChild(ConstTrieNode& node, int& code) const;
    bool readSections(BinaryInputStream& stream);

    KeyStringMap const& m_alphabet;
    TrieNodeList m_nodes;
    int m_keyCount = 0;
    TrieTailStore m_tails;
    // The child codes of two nodes whose children would take the same place.
    Array<int> m_otherCodes;
    Array<int> m_ownCodes;
    // The alphabet's terminator, as a text.
    char m_terminator[2];
};

}
