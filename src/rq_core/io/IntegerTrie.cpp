#include "rq_core/io/IntegerTrie.h"

#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/PrintStream.h"

namespace qel {

namespace {

constexpr int NO_NODE = 0;

}

IntegerTrie::IntegerTrie(int notFoundValue, KeyStringMap const& alphabet, TrieAllocator allocator)
    : m_alphabet(alphabet)
    , m_nodes(notFoundValue, allocator)
    , m_tails(allocator)
    , m_otherCodes(alphabet.maxCode() - alphabet.minCode() + 1)
    , m_ownCodes(m_otherCodes.length() + 1)
    , m_terminator{alphabet.terminator()}
{
}

IntegerTrie::~IntegerTrie() = default;

void IntegerTrie::clear()
{
    m_nodes.clear();
    m_tails.clear();
    m_keyCount = 0;
}

int IntegerTrie::codeOf(char c) const
{
    int const code = m_alphabet.charToCode(c);
    if (code == -1)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid key character");
    return code;
}

int IntegerTrie::get(char const* key) const
{
    if (m_keyCount == 0 || !key || !*key)
        return m_nodes.notFoundValue();
    int const node = findNode(key);
    return node == NO_NODE ? m_nodes.notFoundValue() : m_nodes.nodes()[node].value;
}

/// The node where the key ends, or NO_NODE. A removed key still has its node.
int IntegerTrie::findNode(char const* key) const
{
    TrieNodeRecord const* const nodes = m_nodes.nodes();
    int const capacity = m_nodes.capacity();
    char const terminator = m_terminator[0];
    int node = TrieNodeList::ROOT;
    while (node < capacity && *key != terminator) {
        int const base = nodes[node].base;
        if (base < 0)
            return isTailOf(m_tails.tail(-base), key) ? node : NO_NODE;
        int const child = base + codeOf(*key ? *key : terminator);
        if (child >= capacity || nodes[child].check != node)
            break;
        if (!*key++)
            return child;
        node = child;
    }
    return NO_NODE;
}

/// Whether `rest`, the part of a key behind a tail node, equals the node's tail. Tails end with the alphabet's terminator, keys don't.
bool IntegerTrie::isTailOf(char const* tail, char const* rest) const
{
    if (!*rest && *tail++ != m_terminator[0])
        return false;
    for (; *rest; ++rest, ++tail) {
        if (*rest == m_terminator[0])
            return false;
        if (*tail != *rest && (m_alphabet.charToCode(*tail) == -1 || m_alphabet.charToCode(*tail) != m_alphabet.charToCode(*rest)))
            return false;
    }
    return !*tail || (*tail == m_terminator[0] && !tail[1]);
}

int IntegerTrie::put(char const* key, int value)
{
    int const notFound = m_nodes.notFoundValue();
    if (!key || !*key)
        return notFound;
    for (char const* c = key; *c; ++c) {
        if (m_alphabet.charToCode(*c) == -1 || *c == m_terminator[0])
            throw Exception(ERR_INVALID_ARGUMENT, "Invalid key character");
    }
    int const node = findNode(key);
    int const previous = node == NO_NODE ? addKey(key, value) : std::exchange(m_nodes.nodes()[node].value, value);
    m_keyCount += (value != notFound) - (previous != notFound);
    return previous;
}

int IntegerTrie::addKey(char const* key, int value)
{
    String workingKey(key);
    workingKey.append(m_terminator);
    TrieNode node(m_nodes, TrieNodeList::ROOT);
    for (char const* rest = workingKey.value();; ++rest) {
        TrieNode child(node);
        if (!child.loadChild(node, codeOf(*rest), false))
            return insertChild(node, rest, value);
        if (child.record().isTail())
            return splitTail(child, m_tails.tail(child.tail()), rest + 1, value);
        node = child;
    }
}

int IntegerTrie::insertChild(TrieNode& parent, char const* rest, int value)
{
    int const code = codeOf(*rest);
    if (!parent.record().isBranch())
        throw Exception(ERR_FAILED, "Tail nodes do not have children");
    int const tail = m_tails.addTail(rest + 1);
    TrieNode child(parent);
    if (!child.loadChild(parent, code, true)) {
        makeRoom(parent, code);
        child = parent;
        child.loadChild(parent, code, true);
    }
    child.reattach();
    child.setTail(tail);
    return std::exchange(child.record().value, value);
}

/// Frees the place of the child of `parent` for `code`, which a child of another node has taken. Either that node's children or those of
/// `parent` move to a new base, whichever are fewer.
void IntegerTrie::makeRoom(TrieNode& parent, int code)
{
    TrieNode other(m_nodes, parent.base() + code);
    if (!other.loadParent())
        throw Exception(ERR_FAILED, "Node does not have a parent");
    int const ownCount = parent.findChildNodes(m_ownCodes, m_alphabet);
    int const otherCount = other.findChildNodes(m_otherCodes, m_alphabet);
    if (ownCount + 1 < otherCount) {
        m_ownCodes.set(ownCount, code);
        int const base = m_nodes.findAvailableBase(m_ownCodes, ownCount + 1, m_alphabet.maxCode());
        parent.reattach();
        relocate(parent, parent, base, m_ownCodes, ownCount);
    } else {
        int const base = m_nodes.findAvailableBase(m_otherCodes, otherCount, m_alphabet.maxCode());
        other.reattach();
        relocate(parent, other, base, m_otherCodes, otherCount);
    }
}

/// Moves the children of `node` to a new base. If `keep` stands on one of them it moves along.
TrieNode& IntegerTrie::relocate(TrieNode& keep, TrieNode& node, int newBase, Array<int>& codes, int count)
{
    int const oldBase = node.base();
    node.setBase(newBase);
    for (int i = 0; i < count; ++i) {
        int const from = oldBase + codes[i];
        int const to = newBase + codes[i];
        moveNode(from, to, node.index());
        if (keep.index() == from)
            keep.loadNode(to, false);
    }
    keep.reattach();
    return keep;
}

void IntegerTrie::moveNode(int from, int to, int parent)
{
    if (from < 1)
        throw Exception(ERR_INVALID_ARGUMENT, "Node id must be > 0");
    if (from >= m_nodes.capacity() || m_nodes.nodes()[from].isFree())
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid value for oldNode");
    TrieNodeRecord const old = m_nodes.nodes()[from];
    TrieNodeRecord& moved = m_nodes.allocateNode(to, parent);
    moved.base = old.base;
    moved.value = old.value;
    if (old.isBranch()) {
        TrieNodeRecord* const nodes = m_nodes.nodes();
        int const end = std::min(old.base + m_alphabet.maxCode() + 1, m_nodes.capacity());
        for (int child = old.base + m_alphabet.minCode(); child < end; ++child) {
            if (nodes[child].check == from)
                nodes[child].check = to;
        }
    }
    m_nodes.freeNode(from);
}

/// Adds a key that begins like another one, up to this tail node at least. The characters that both share become nodes; behind them each
/// key gets a tail node of its own.
int IntegerTrie::splitTail(TrieNode& node, char const* tail, char const* rest, int value)
{
    int const oldTail = node.tail();
    // Before anything changes, this finds where the texts differ. It throws if a tail from a damaged stream lacks its terminator.
    int common = 0;
    while (codeOf(tail[common]) == codeOf(rest[common]))
        ++common;
    int const oldCode = codeOf(tail[common]);
    int const newCode = codeOf(rest[common]);
    int const newTail = m_tails.addTail(rest + common + 1);

    auto const addChild = [](TrieNode const& parent, int code) {
        TrieNode child(parent);
        child.loadChild(parent, code, true);
        return child;
    };
    int const top = node.index();
    int base;
    try {
        for (int i = 0; i < common; ++i) {
            int const code = codeOf(rest[i]);
            base = m_nodes.findAvailableBase(code);
            node.reattach();
            node.setBase(base);
            node = addChild(node, code);
        }
        base = m_nodes.findAvailableBase(oldCode, newCode);
    } catch (...) {
        // There is no memory for more nodes: the old key gets its tail node back.
        for (int i = node.index(); i != top;)
            m_nodes.freeNode(std::exchange(i, m_nodes.nodes()[i].check));
        m_nodes.nodes()[top].base = -oldTail;
        throw;
    }
    node.reattach();
    node.setBase(base);
    TrieNode oldChild = addChild(node, oldCode);
    oldChild.setTail(m_tails.createTail(m_tails.tail(oldTail) + common + 1, oldTail));
    oldChild.record().value = std::exchange(m_nodes.nodes()[top].value, m_nodes.notFoundValue());
    TrieNode newChild = addChild(node, newCode);
    newChild.setTail(newTail);
    return std::exchange(newChild.record().value, value);
}

void IntegerTrie::dump(OutputStream& stream) const
{
    // ~PrintStream() closes its target. Closing `target` only flushes it and leaves `stream` open.
    BinaryOutputStream target(stream);
    PrintStream printer(target);
    dump(printer, TrieNodeList::ROOT, 0, 0);
    printer.flush();
}

void IntegerTrie::dump(PrintStream& printer, int index, int code, int depth) const
{
    ConstTrieNode node(m_nodes, index);
    if (node.index() != index)
        return;
    // No recursion: a trie is as deep as its longest key.
    int const top = depth;
    for (;;) {
        printer.printIndent(depth, '\t');
        dumpNode(printer, node, code);
        code = m_alphabet.minCode();
        while (!loadNextChild(node, code)) {
            if (depth == top)
                return;
            // Back to the parent, to go on with its next child.
            int const child = node.index();
            node.loadParent();
            code = child - node.record().base + 1;
            --depth;
        }
        ++depth;
    }
}

/// Steps down to the first child whose code is not below `code`, which becomes the child's.
bool IntegerTrie::loadNextChild(ConstTrieNode& node, int& code) const
{
    if (!node.record().isBranch())
        return false;
    while (code <= m_alphabet.maxCode() && !node.loadChild(node, code))
        ++code;
    return code <= m_alphabet.maxCode();
}

void IntegerTrie::dumpNode(PrintStream& printer, ConstTrieNode const& node, int code) const
{
    auto const print = [&](auto... parts) { (printer.print(parts), ...); };
    print("(", node.index(), ")");
    ConstTrieNode parent(node);
    char const c = m_alphabet.codeToChar(code);
    if (c && parent.loadParent())
        print("=", parent.record().base, "+", c, "[", code, "]");
    TrieNodeRecord const& record = node.record();
    if (record.isBranch())
        print(" ->", record.base);
    else if (record.isTail())
        print(" \"", m_tails.tail(-record.base), "\"");
    if (record.value != m_nodes.notFoundValue())
        print(" [", record.value, "]");
    printer.println();
}

}
