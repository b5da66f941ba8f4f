#pragma once

#include "rq_core/io/IntegerTrieInternal.h"

namespace qel {

class InputStream;
class OutputStream;
class PrintStream;

/// A dictionary from texts to numbers, for names that are looked up far more often than added. It can be stored as it lies in memory.
/// Any number of threads may look up a trie that nobody changes.
class IntegerTrie {
public:
    /// `notFoundValue` stands for an absent key everywhere. The alphabet must outlive the trie.
    IntegerTrie(int notFoundValue, KeyStringMap const& alphabet, TrieAllocator allocator);
    IntegerTrie(IntegerTrie const&) = default;
    IntegerTrie& operator=(IntegerTrie const&) = delete;
    virtual ~IntegerTrie();

    void clear();
    /// Removed keys don't count.
    int keyCount() const { return m_keyCount; }

    /// The empty key is never there. Allocates nothing.
    int get(char const* key) const;
    /// Returns the key's value up to now. The not-found value removes the key, but not its place. The empty key is not stored.
    int put(char const* key, int value);
    int remove(char const* key) { return put(key, m_nodes.notFoundValue()); }

    /// The stream form, between four markers. After a failed read() the trie is empty.
    void write(BinaryOutputStream& stream) const;
    void write(OutputStream& stream) const;
    void read(BinaryInputStream& stream);
    void read(InputStream& stream);

    /// Throws at the first inconsistency.
    void validate() const { m_nodes.validate(m_alphabet.maxCode(), m_tails.endIndex()); }
    /// Prints the nodes as a tree, a line each.
    void dump(OutputStream& stream) const;
    /// The same from one node on. `code` led to it.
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
    // The child codes of the two nodes that want the same place.
    Array<int> m_otherCodes;
    Array<int> m_ownCodes;
    // Stands behind every key inside the trie.
    char m_terminator[2];
};

}
