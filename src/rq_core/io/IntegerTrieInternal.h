#pragma once

#include "rq_core/io/KeyStringMap.h"
#include "rq_core/util/Array.h"

#include <memory>

namespace qel {

class BinaryInputStream;
class BinaryOutputStream;

/// Tries take such a function and never call it: their memory comes from the C++ heap.
using TrieAllocator = void* (*)(unsigned long size, char const*, char const*, int, void*);

/// The most nodes and the most cells a trie can have: their bytes can be counted in an int.
constexpr int LARGEST_TRIE_ARRAY = 1 << 27;

/// One node. What its fields mean depends on them:
/// - In use: `check` is the index of the parent, and 0 in the root.
///   - Branch: `base` is above 0. The child for code c is node base + c.
///   - Tail node: `base` is below 0. Here a key ends: `value` is its value, and the tail at cell -base is the rest of its text.
/// - Free: `base` and `check` are minus the indices of the free nodes before and behind it. The first free node has a `base` of 0, the last
///   one has minus the capacity in `check`.
struct TrieNodeRecord {
    int base;
    int check;
    int value;

    bool isFree() const { return check < 0; }
    bool isBranch() const { return base > 0; }
    bool isTail() const { return base < 0 && !isFree(); }
};
static_assert(sizeof(TrieNodeRecord) == 12);

/// The nodes of a trie in one array. Places between the children of one node are taken by those of others. Node 0 is never used, and node 1
/// is the root. The free nodes are linked in ascending order, so that every search finds the lowest place.
class TrieNodeList {
public:
    static constexpr int ROOT = 1;

    TrieNodeList(int notFoundValue, TrieAllocator)
        : m_notFoundValue(notFoundValue)
    {
    }
    TrieNodeList(TrieNodeList const& other);
    TrieNodeList& operator=(TrieNodeList const&) = delete;
    ~TrieNodeList() = default;

    void clear();

    int notFoundValue() const { return m_notFoundValue; }
    /// Null until the first node is needed. Growth moves the array.
    TrieNodeRecord* nodes() { return m_nodes.get(); }
    TrieNodeRecord const* nodes() const { return m_nodes.get(); }
    int capacity() const { return m_capacity; }
    /// The capacity when no node is free.
    int firstFreeNode() const { return m_firstFreeNode; }
    /// The nodes in front of the last run of free ones.
    int countUsedNodes() const;
    /// Throws code 18 at the first node that contradicts the others. `span` is the highest code, `tailEnd` the end of the tail cells.
    void validate(int span, int tailEnd) const;
    /// The message with which validate() would throw, or null.
    char const* findFault(int span, int tailEnd) const;

    /// Makes all nodes from `from` on free and links them behind the others; with 0 or 1 it makes the root, too. Returns the last one.
    int initializeNodes(int from);
    /// Makes the capacity exceed `index`.
    void insureCapacity(int index);
    /// The first free node that is not below `min`; grows when there is none.
    int firstUnusedNode(int min);

    // These return the lowest base with free places for all codes, and make the list grow if there is none.

    int findAvailableBase(int code) { return firstUnusedNode(code + 1) - code; }
    int findAvailableBase(int code1, int code2);
    /// The codes ascend, but for the last one, which may be any. No two of them are further apart than `span`.
    int findAvailableBase(Array<int>& codes, int count, int span);

    /// Takes a free node into use. The caller must set its base.
    TrieNodeRecord& allocateNode(int i, int parent);
    void freeNode(int i);

    /// The bytes of the list in the stream form of a trie.
    int dataSize() const { return static_cast<int>(sizeof(TrieNodeRecord)) * (countUsedNodes() + 1); }
    void write(BinaryOutputStream& stream) const;
    /// False when the data end early or are no node list.
    bool read(BinaryInputStream& stream);

private:
    bool isFree(int i) const { return i > ROOT && i < m_capacity && m_nodes[i].isFree(); }
    int freeNodeBefore(int i) const;
    void link(int previous, int next);

    int m_notFoundValue;
    std::unique_ptr<TrieNodeRecord[]> m_nodes;
    int m_capacity = 0;
    int m_firstFreeNode = 2;
};

/// The ends of the keys: terminated texts that begin at a cell of four bytes each. Cell 0 is never used.
class TrieTailStore {
public:
    explicit TrieTailStore(TrieAllocator) { }
    TrieTailStore(TrieTailStore const& other);
    TrieTailStore& operator=(TrieTailStore const&) = delete;
    ~TrieTailStore() = default;

    void clear();

    /// Good until a tail is added.
    char const* tail(int index) const { return m_cells.get() + offset(index); }
    /// The index behind the last cell that was ever used.
    int endIndex() const { return m_endIndex; }
    int allocationCount() const { return m_allocationCount; }
    /// No cell before this one was released.
    int hint() const { return m_hint; }

    /// Appends a tail and returns its cell. Released cells are not used again: an empty tail looks like one.
    int addTail(char const* text);
    /// Replaces the tail at `index` by one that is not longer, also by an end of its own. At index 0 it adds one.
    int createTail(char const* text, int index);
    void releaseTail(int index);

    /// The bytes of the store in the stream form of a trie.
    int dataSize() const { return CELL_SIZE * (m_endIndex + 3); }
    void write(BinaryOutputStream& stream) const;
    /// False when the data end early or are no tail store.
    bool read(BinaryInputStream& stream);

private:
    static constexpr int CELL_SIZE = 4;

    static std::size_t offset(int index) { return static_cast<std::size_t>(index) * CELL_SIZE; }
    static std::unique_ptr<char[]> allocate(int cells);
    char* checkedTail(int index);
    void insureCells(long long end);

    std::unique_ptr<char[]> m_cells;
    int m_allocationCount = 0;
    int m_hint = 1;
    int m_endIndex = 1;
};

/// Stands on a node of a list and can step to others.
template<typename List, typename Record>
class TrieCursor {
public:
    /// -1 until a node is loaded.
    int index() const { return m_index; }

protected:
    explicit TrieCursor(List& list)
        : m_list(list)
    {
    }
    TrieCursor(TrieCursor const&) = default;
    TrieCursor& operator=(TrieCursor const& other);
    ~TrieCursor() = default;

    bool load(int index);
    int childSlot(int code) const;
    bool isChild(int slot, TrieCursor const& parent) const;
    int childCodes(Array<int>& codes, KeyStringMap const& alphabet) const;

    List& m_list;
    int m_index = -1;
    Record* m_node = nullptr;
};

/// A cursor that only reads. Its loads return false, and leave it where it is, when there is no such node.
class ConstTrieNode : public TrieCursor<TrieNodeList const, TrieNodeRecord const> {
public:
    ConstTrieNode(TrieNodeList const& list, int index)
        : TrieCursor(list)
    {
        loadNode(index);
    }

    TrieNodeRecord const& record() const { return *m_node; }

    bool loadNode(int index) { return load(index); }
    bool loadChild(ConstTrieNode const& parent, int code)
    {
        int const slot = parent.childSlot(code);
        return isChild(slot, parent) && load(slot);
    }
    bool loadParent() { return m_node->check > 0 && load(m_node->check); }
    /// Puts the codes of all children into `codes`, ascending, and returns their number.
    int findChildNodes(Array<int>& codes, KeyStringMap const& alphabet) const { return childCodes(codes, alphabet); }
};

/// A cursor that can change the list. After the list has grown, call reattach() on each cursor before you use it (else code 18).
class TrieNode : public TrieCursor<TrieNodeList, TrieNodeRecord> {
public:
    TrieNode(TrieNodeList& list, int index);

    /// Finds the node again after the list has grown.
    void reattach();

    TrieNodeRecord& record() const
    {
        checkAttached();
        return *m_node;
    }
    /// For a branch.
    int base() const;
    void setBase(int base);
    /// For a tail node: the cell of its tail.
    int tail() const;
    void setTail(int tail);

    /// With `create` the list grows up to the node.
    bool loadNode(int index, bool create);
    /// With `create` a free node becomes the child. False when there is none or its place belongs to another parent.
    bool loadChild(TrieNode const& parent, int code, bool create);
    bool loadParent();
    /// Puts the codes of all children into `codes`, ascending, and returns their number.
    int findChildNodes(Array<int>& codes, KeyStringMap const& alphabet) const;
    /// Frees the node.
    void reset() { m_list.freeNode(m_index); }

private:
    void checkAttached() const
    {
        if (m_nodes != m_list.nodes())
            throw Exception(ERR_FAILED, "Node array was reallocated");
    }

    TrieNodeRecord const* m_nodes;
};

template<typename List, typename Record>
TrieCursor<List, Record>& TrieCursor<List, Record>::operator=(TrieCursor const& other)
{
    if (&m_list != &other.m_list)
        throw Exception(ERR_INVALID_ARGUMENT, "Nodes are from different tries");
    m_index = other.m_index;
    m_node = other.m_node;
    return *this;
}

template<typename List, typename Record>
inline bool TrieCursor<List, Record>::load(int index)
{
    if (index < 1)
        throw Exception(ERR_INVALID_ARGUMENT, "Node id must be > 0");
    if (index >= m_list.capacity())
        return false;
    m_index = index;
    m_node = m_list.nodes() + index;
    return true;
}

template<typename List, typename Record>
inline int TrieCursor<List, Record>::childSlot(int code) const
{
    if (code < 1)
        throw Exception(ERR_INVALID_ARGUMENT, "Child index must be > 0");
    if (!m_node || !m_node->isBranch())
        throw Exception(ERR_FAILED, "Node is not a parent");
    return m_node->base + code;
}

template<typename List, typename Record>
inline bool TrieCursor<List, Record>::isChild(int slot, TrieCursor const& parent) const
{
    return slot < m_list.capacity() && m_list.nodes()[slot].check == parent.m_index;
}

template<typename List, typename Record>
int TrieCursor<List, Record>::childCodes(Array<int>& codes, KeyStringMap const& alphabet) const
{
    if (!m_node->isBranch())
        return 0;
    int count = 0;
    for (int code = alphabet.minCode(); code <= alphabet.maxCode(); ++code) {
        if (isChild(m_node->base + code, *this))
            codes.set(count++, code);
    }
    return count;
}

}
