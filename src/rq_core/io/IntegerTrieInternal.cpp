/*
 * Keeps the two arrays behind a trie, the nodes and the zero-terminated rests of keys, and the
 * cursor that edits the nodes. Free nodes form a list threaded through their own `base` and
 * `check`: taking or freeing one relinks its neighbours, and growth appends new nodes at the end.
 * A free base has to be found first; then the nodes at base plus code can be taken, and each needs
 * a base or a tail. Both arrays grow by moving to new memory, so indices stay good but pointers do
 * not. A cursor therefore remembers the node array it was attached to and throws after a move.
 */
#include "rq_core/io/IntegerTrieInternal.h"

namespace qel {

namespace {

constexpr int FIRST_CAPACITY = 512;
constexpr int FIRST_CELLS = 256;
/// The number of cells doubles up to here, then it grows by this many.
constexpr int CELL_STEP = 4096;

// Takes a long long, so that a grown size is checked before it is cast to int.
void checkCount(long long count)
{
    if (count > LARGEST_TRIE_ARRAY)
        throw std::bad_alloc();
}

}

TrieNodeList::TrieNodeList(TrieNodeList const& other)
    : m_notFoundValue(other.m_notFoundValue)
    , m_nodes(other.m_nodes ? new TrieNodeRecord[static_cast<std::size_t>(other.m_capacity)] : nullptr)
    , m_capacity(other.m_capacity)
    , m_firstFreeNode(other.m_firstFreeNode)
{
    std::copy_n(other.m_nodes.get(), m_capacity, m_nodes.get());
}

void TrieNodeList::clear()
{
    m_nodes.reset();
    m_capacity = 0;
    // The first growth sets up nodes 0 and 1 itself, so node 2 will be the first free one. Until
    // then 2 is not below the capacity of 0, which makes firstUnusedNode() grow the list.
    m_firstFreeNode = 2;
}

int TrieNodeList::countUsedNodes() const
{
    int count = m_capacity;
    // Node i = count - 1 is skipped if its free neighbours are i - 1 and i + 1. With a capacity of
    // 512, node 511 needs a base of -510 and a check of -512. The first node of the run links
    // further back, or to 0, and so is still counted: with only the root in use the result is 3.
    while (count > 0 && m_nodes[count - 1].base == 2 - count && m_nodes[count - 1].check == -count)
        --count;
    return count;
}

void TrieNodeList::validate(int span, int tailEnd) const
{
    if (char const* const fault = findFault(span, tailEnd))
        throw Exception(ERR_FAILED, fault);
}

char const* TrieNodeList::findFault(int span, int tailEnd) const
{
    if (!m_nodes)
        return nullptr;
    TrieNodeRecord const& zero = m_nodes[0];
    if (zero.base != 0 || zero.check != 0 || zero.value != 0)
        return "Zero node is corrupted - probable data underrun";
    TrieNodeRecord const& root = m_nodes[ROOT];
    if (root.check != 0 || root.value != m_notFoundValue || root.base < 1 || root.base >= m_capacity)
        return "Root node is corrupted";

    // A damaged stream may hold any int, INT_MIN too, whose negative needs a long long.
    long long previousFree = 0;
    long long nextFree = m_firstFreeNode;
    for (int i = ROOT + 1; i < m_capacity; ++i) {
        TrieNodeRecord const& node = m_nodes[i];
        // Free nodes must turn up in just the order of their links, so one ascending pass checks
        // both directions of the list.
        if (node.isFree()) {
            if (node.base > 0)
                return "Uninitialized data in an unused node";
            if (i != nextFree || node.base != -previousFree)
                return "Corruption in unused node list";
            previousFree = i;
            nextFree = -static_cast<long long>(node.check);
            continue;
        }
        // Negative values of `check` went the free way above, so after this test it is a good
        // index for the parent.
        if (node.check == 0 || node.check == i || node.check >= m_capacity)
            return "Invalid parent index";
        int const parentBase = m_nodes[node.check].base;
        // The code of a node is its index minus the parent's base, and must lie between 1 and
        // `span`. A parent base below 1 means that the parent is no branch.
        if (parentBase < 1 || parentBase >= i || i - parentBase > span)
            return "Parent corrupted or incorrect parent";
        if (node.base == 0)
            return "Invalid node base value";
        if (-static_cast<long long>(node.base) >= tailEnd)
            return "Out of range tail value";
        if (node.base >= m_capacity)
            return "Out of range base value";
    }
    return nextFree == m_capacity ? nullptr : "Corruption in unused node list";
}

int TrieNodeList::initializeNodes(int from)
{
    if (from < 1)
        m_nodes[0] = {0, 0, 0};
    if (from <= ROOT)
        m_nodes[ROOT] = {1, 0, m_notFoundValue};
    // The last old free node, or the head of the list if there was none, already holds the old
    // capacity as its next index. That is `from` after a growth, so only the link back has to be
    // made here.
    int previous = freeNodeBefore(from);
    for (int i = std::max(from, ROOT + 1); i < m_capacity; ++i) {
        m_nodes[i] = {-previous, -(i + 1), m_notFoundValue};
        previous = i;
    }
    return previous;
}

void TrieNodeList::insureCapacity(int index)
{
    if (index < m_capacity)
        return;
    long long capacity = m_nodes ? m_capacity : FIRST_CAPACITY;
    while (capacity <= index)
        capacity *= 2;
    // Throws before anything has changed, so a failed growth leaves the list as it was.
    checkCount(capacity);
    std::unique_ptr<TrieNodeRecord[]> nodes(new TrieNodeRecord[static_cast<std::size_t>(capacity)]);
    std::copy_n(m_nodes.get(), m_capacity, nodes.get());
    m_nodes = std::move(nodes);
    // The new capacity must be in place before the call, which fills up to it. The old one,
    // returned by the exchange, is where the new nodes begin.
    initializeNodes(std::exchange(m_capacity, static_cast<int>(capacity)));
}

int TrieNodeList::firstUnusedNode(int min)
{
    if (m_firstFreeNode >= m_capacity)
        insureCapacity(m_capacity + 1);
    if (!isFree(m_firstFreeNode))
        throw Exception(ERR_FAILED, "Unused hint is incorrect");
    int node = m_firstFreeNode;
    while (node < min) {
        node = -m_nodes[node].check;
        if (node <= ROOT)
            throw Exception(ERR_FAILED, "Corruption in unused linked list");
        // The end of the list is the old capacity, and growth makes just that index a free node,
        // so `node` is good without a new search.
        if (node >= m_capacity)
            insureCapacity(m_capacity + 1);
    }
    return node;
}

int TrieNodeList::findAvailableBase(int code1, int code2)
{
    int pair[] = {code1, code2};
    Array<int> codes(pair, 2);
    return findAvailableBase(codes, 2, std::abs(code1 - code2));
}

int TrieNodeList::findAvailableBase(Array<int>& codes, int count, int span)
{
    // The last code may be the smallest, so both ends are compared. For codes 3, 7 and 5 this is
    // 3, and the search starts at node 4, which keeps the base at 1 or more. Base 1 then needs
    // nodes 4, 8 and 6 to be free.
    int const lowest = std::min(codes[0], codes[count - 1]);
    auto const fits = [&](int base) {
        for (int i = 0; i < count; ++i) {
            if (!isFree(base + codes[i]))
                return false;
        }
        return true;
    };
    int node = firstUnusedNode(lowest + 1);
    for (;;) {
        // Places behind the end do not count as free, so the array must first reach past the place
        // of the highest code.
        while (node >= m_capacity - span - 1)
            insureCapacity(m_capacity + span);
        if (fits(node - lowest))
            return node - lowest;
        int const next = -m_nodes[node].check;
        if (next <= node)
            throw Exception(ERR_FAILED, "Corruption in unused node list");
        node = next;
    }
}

TrieNodeRecord& TrieNodeList::allocateNode(int i, int parent)
{
    if (parent < 1)
        throw Exception(ERR_FAILED, "Parent index must be > 0");
    if (!isFree(i))
        throw Exception(ERR_FAILED, "Child is not in the unused list");
    TrieNodeRecord& node = m_nodes[i];
    // The node's own links are read here, before the next line overwrites them. With 2, 5 and 9
    // free, taking 5 joins 2 and 9.
    link(-node.base, -node.check);
    node = {0, parent, m_notFoundValue};
    return node;
}

void TrieNodeList::freeNode(int i)
{
    if (i <= ROOT || i >= m_capacity || isFree(i))
        throw Exception(ERR_FAILED, "Child is not currently in use");
    // Must be read before link(), which can move the head of the list.
    bool const wasFull = m_firstFreeNode == m_capacity;
    int const previous = freeNodeBefore(i);
    // The next free node has to be fetched before `previous` is linked to `i`, which overwrites
    // it.
    int const next = previous ? -m_nodes[previous].check : m_firstFreeNode;
    link(previous, i);
    link(i, next);
    m_nodes[i].value = m_notFoundValue;
    if (!wasFull)
        return;
    try {
        // The free node is room enough. But the capacity is a part of stored tries, whose bytes must stay the same. Without memory the list
        // grows when it needs a node.
        insureCapacity(m_capacity);
    } catch (std::bad_alloc const&) {
    }
}

/// The last free node in front of `i`, or 0. It is searched backwards from `i`, since it is most often near.
int TrieNodeList::freeNodeBefore(int i) const
{
    for (int before = i - 1; before > ROOT; --before) {
        if (m_nodes[before].isFree())
            return before;
    }
    return 0;
}

/// Makes two free nodes neighbours. `previous` may be 0, the head of the list, and `next` the capacity, its end.
void TrieNodeList::link(int previous, int next)
{
    if (previous > 0)
        m_nodes[previous].check = -next;
    else
        m_firstFreeNode = next;
    // The capacity is only an end mark, with no node to link back from.
    if (next < m_capacity)
        m_nodes[next].base = -previous;
}

TrieTailStore::TrieTailStore(TrieTailStore const& other)
    : m_cells(other.m_cells ? allocate(other.m_allocationCount) : nullptr)
    , m_allocationCount(other.m_allocationCount)
    , m_hint(other.m_hint)
    , m_endIndex(other.m_endIndex)
{
    // Cells from the end index on are zero in the new memory already.
    if (m_cells)
        std::copy_n(other.m_cells.get(), offset(m_endIndex), m_cells.get());
}

void TrieTailStore::clear()
{
    m_cells.reset();
    m_allocationCount = 0;
    m_hint = 1;
    m_endIndex = 1;
}

int TrieTailStore::addTail(char const* text)
{
    if (!text)
        throw Exception(ERR_INVALID_ARGUMENT, "Tail may not be NULL");
    std::size_t const length = std::strlen(text);
    int const index = m_endIndex;
    // Leaves room for the terminator: 3 characters take one cell, 4 take two. The terminator
    // itself is not copied, since unused cells are zero.
    long long const end = index + static_cast<long long>((length + CELL_SIZE) / CELL_SIZE);
    // Growth frees the old cells, so `text` must not point into this store.
    insureCells(end);
    std::memcpy(m_cells.get() + offset(index), text, length);
    m_endIndex = static_cast<int>(end);
    // The hint equals the old end only while no tail has been released, and then it moves along
    // with the end.
    if (m_hint == index)
        m_hint = m_endIndex;
    return index;
}

int TrieTailStore::createTail(char const* text, int index)
{
    if (!text)
        throw Exception(ERR_INVALID_ARGUMENT, "Tail may not be NULL");
    if (index == 0)
        return addTail(text);
    char* const tail = checkedTail(index);
    std::size_t const length = std::strlen(text);
    std::size_t const oldLength = std::strlen(tail);
    if (length > oldLength)
        throw Exception(ERR_INVALID_ARGUMENT, "createTail: new tail exceeds length of original tail");
    // `text` may be an end of this same tail, so the ranges can overlap and both lengths are
    // measured beforehand. Cutting "green" to its own "en" moves 2 bytes and clears the 3 behind
    // them.
    std::memmove(tail, text, length);
    std::memset(tail + length, 0, oldLength - length);
    return index;
}

void TrieTailStore::releaseTail(int index)
{
    char* const tail = checkedTail(index);
    // An empty tail in use cannot be told from a released one, so this throws for both.
    if (!*tail)
        throw Exception(ERR_INVALID_ARGUMENT, "Tail is already released");
    std::memset(tail, 0, std::strlen(tail));
    m_hint = std::min(m_hint, index);
}

char* TrieTailStore::checkedTail(int index)
{
    if (index < 1 || index >= m_endIndex)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid tail index");
    return m_cells.get() + offset(index);
}

/// Makes the number of cells exceed `end`. New cells are zero.
void TrieTailStore::insureCells(long long end)
{
    if (end < m_allocationCount)
        return;
    long long count = m_cells ? m_allocationCount : FIRST_CELLS;
    // Adds whole steps until the count exceeds `end`: from 4096 cells, an end of 4100 gives 8192,
    // and an end of 8192 gives 12288.
    if (count >= CELL_STEP)
        count += ((end - count) / CELL_STEP + 1) * CELL_STEP;
    while (count <= end)
        count *= 2;
    checkCount(count);
    std::unique_ptr<char[]> cells = allocate(static_cast<int>(count));
    std::copy_n(m_cells.get(), m_cells ? offset(m_endIndex) : 0, cells.get());
    m_cells = std::move(cells);
    m_allocationCount = static_cast<int>(count);
}

/// Adds one cell, which stays zero, so that every tail has an end even if a damaged stream has filled all others.
std::unique_ptr<char[]> TrieTailStore::allocate(int cells)
{
    return std::make_unique<char[]>(offset(cells + 1));
}

TrieNode::TrieNode(TrieNodeList& list, int index)
    : TrieCursor(list)
{
    list.insureCapacity(1);
    m_nodes = list.nodes();
    loadNode(index, true);
}

void TrieNode::reattach()
{
    // The index outlives a move of the array. If the list was cleared meanwhile, this grows it
    // again, so the array's address is taken afterwards.
    loadNode(m_index, true);
    m_nodes = m_list.nodes();
}

int TrieNode::base() const
{
    // record() throws if the array has moved, so it must come before the direct use of `m_node`.
    if (!record().isBranch())
        throw Exception(ERR_FAILED, "Node is not a parent");
    return m_node->base;
}

void TrieNode::setBase(int base)
{
    if (base < 1)
        throw Exception(ERR_FAILED, "Node base must be > 0");
    record().base = base;
}

int TrieNode::tail() const
{
    if (!record().isTail())
        throw Exception(ERR_FAILED, "Node is not a tail");
    return -m_node->base;
}

void TrieNode::setTail(int tail)
{
    if (tail < 1)
        throw Exception(ERR_FAILED, "Node tail must be > 0");
    // The sign tells a tail from a branch: cell 5 is stored as -5. Cell 0 would be neither.
    record().base = -tail;
}

bool TrieNode::loadNode(int index, bool create)
{
    // If this moves the array, `m_nodes` keeps the old address, and this cursor too needs
    // reattach() before its next use.
    if (create)
        m_list.insureCapacity(index);
    return load(index);
}

bool TrieNode::loadChild(TrieNode const& parent, int code, bool create)
{
    checkAttached();
    parent.checkAttached();
    // Computed before the list can grow, since the parent's node pointer is stale afterwards. From
    // then on only its index is used.
    int const slot = parent.childSlot(code);
    if (isChild(slot, parent))
        return load(slot);
    if (!create)
        return false;
    m_list.insureCapacity(slot);
    if (!m_list.nodes()[slot].isFree())
        return false;
    m_list.allocateNode(slot, parent.m_index);
    return load(slot);
}

bool TrieNode::loadParent()
{
    // The root has 0 here and a free node a negative number, so for both the cursor stays where it
    // is.
    int const parent = record().check;
    return parent > 0 && load(parent);
}

int TrieNode::findChildNodes(Array<int>& codes, KeyStringMap const& alphabet) const
{
    checkAttached();
    return childCodes(codes, alphabet);
}

}
