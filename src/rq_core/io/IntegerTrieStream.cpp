/*
 * Saves a trie to a binary stream and loads it again. write() puts out a head, the nodes, the
 * tails and an end marker; readSections() takes them in the same order, so a change on one side
 * needs its counterpart on the other. The node list and the tail store each check their own sizes
 * and return false for what doesn't fit. read() turns such a refusal into an exception and leaves
 * the trie empty.
 */
#include "rq_core/io/BinaryInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/IOException.h"
#include "rq_core/io/IntegerTrie.h"

#include <vector>

namespace qel {

namespace {

constexpr unsigned int HEAD_MARKER = 0xEEEE0001;
constexpr unsigned int NODES_MARKER = 0xEEEE0002;
constexpr unsigned int TAILS_MARKER = 0xEEEE0003;
constexpr unsigned int END_MARKER = 0xEEEE0004;
constexpr unsigned int FORMAT = 4;
/// The bytes outside the two sections.
constexpr int FRAME_SIZE = 32;

constexpr int NODE_FIELDS = sizeof(TrieNodeRecord) / sizeof(int);

bool readConstant(BinaryInputStream& stream, unsigned int expected)
{
    unsigned int value;
    return stream.readDword(&value) && value == expected;
}

/// A trie may have more room than it uses. This refuses sizes that only a damaged stream can ask for.
bool isPlausible(int allocated, int used)
{
    // Within LARGEST_TRIE_ARRAY, 100 used elements still allow 1048576 allocated ones. Above 16384
    // used elements the factor takes over: 20000 allow 1280000. The long long keeps the product
    // from overflowing.
    constexpr long long ALWAYS_FINE = 1 << 20;
    constexpr long long MOST_TIMES = 64;
    return used <= allocated && allocated <= LARGEST_TRIE_ARRAY && allocated <= std::max(ALWAYS_FINE, MOST_TIMES * used);
}

/// Reads `count` elements in parts, so that a damaged count can't ask for much more memory than there are data. False when they end early.
template<typename Element>
bool readElements(BinaryInputStream& stream, std::vector<Element>& elements, int count)
{
    // 150000 elements arrive in parts of 65536, 65536 and 18928. A count of zero or less reads
    // nothing and succeeds.
    constexpr int MOST_AT_ONCE = 0x10000;
    while (count > 0) {
        int const part = std::min(count, MOST_AT_ONCE);
        elements.resize(elements.size() + static_cast<std::size_t>(part));
        int const bytes = part * static_cast<int>(sizeof(Element));
        if (readFully(stream, reinterpret_cast<unsigned char*>(elements.data() + elements.size() - part), bytes) < bytes)
            return false;
        count -= part;
    }
    return true;
}

}

void TrieNodeList::write(BinaryOutputStream& stream) const
{
    int const used = countUsedNodes();
    stream.writeDword(static_cast<unsigned int>(m_capacity));
    stream.writeDword(static_cast<unsigned int>(used));
    stream.writeDword(static_cast<unsigned int>(m_firstFreeNode));
    // The order is converted in a copy, since the live nodes must stay in the machine's own order.
    // Unused nodes are not stored; read() sets them up anew from the capacity.
    std::vector<TrieNodeRecord> nodes(m_nodes.get(), m_nodes.get() + used);
    convertOrder(reinterpret_cast<int*>(nodes.data()), NODE_FIELDS * used, std::endian::big);
    stream.write(reinterpret_cast<unsigned char const*>(nodes.data()), static_cast<int>(sizeof(TrieNodeRecord)) * used);
}

bool TrieNodeList::read(BinaryInputStream& stream)
{
    clear();
    int capacity;
    int used;
    int firstFree;
    if (!stream.readLong(&capacity) || !stream.readLong(&used) || !stream.readLong(&firstFree))
        return false;
    // A list without nodes is accepted only with the free index that clear() leaves.
    if (capacity == 0)
        return used == 0 && firstFree == m_firstFreeNode;
    if (capacity < 2 || used < 0 || firstFree < 2 || firstFree > capacity || !isPlausible(capacity, used))
        return false;
    // The nodes are read before the full capacity is allocated, so a stream that ends early costs
    // no more than the parts read so far.
    std::vector<TrieNodeRecord> nodes;
    if (!readElements(stream, nodes, used))
        return false;
    convertOrder(reinterpret_cast<int*>(nodes.data()), NODE_FIELDS * used, std::endian::big);
    m_nodes.reset(new TrieNodeRecord[static_cast<std::size_t>(capacity)]);
    m_capacity = capacity;
    initializeNodes(0);
    // The nodes fit, because isPlausible() has made sure that `used` is at most `capacity`.
    std::copy(nodes.begin(), nodes.end(), m_nodes.get());
    m_firstFreeNode = firstFree;
    return true;
}

void TrieTailStore::write(BinaryOutputStream& stream) const
{
    stream.writeDword(static_cast<unsigned int>(m_allocationCount));
    stream.writeDword(static_cast<unsigned int>(m_endIndex));
    stream.writeDword(static_cast<unsigned int>(m_hint));
    if (m_cells)
        stream.write(reinterpret_cast<unsigned char const*>(m_cells.get()), CELL_SIZE * m_endIndex);
    else
        stream.writeDword(0); // cell 0
}

bool TrieTailStore::read(BinaryInputStream& stream)
{
    clear();
    int count;
    int end;
    int hint;
    if (!stream.readLong(&count) || !stream.readLong(&end) || !stream.readLong(&hint))
        return false;
    // An empty store is known by the values that clear() leaves. Its bytes are still read below
    // and then dropped, so that the stream stands at the end marker.
    bool const hasNoCells = count == 0 && end == m_endIndex && hint == m_hint;
    if (!hasNoCells && (hint < 1 || hint > end || !isPlausible(count, end)))
        return false;
    std::vector<char> cells;
    if (!readElements(stream, cells, CELL_SIZE * end))
        return false;
    if (hasNoCells)
        return true;
    m_cells = allocate(count);
    std::copy(cells.begin(), cells.end(), m_cells.get());
    m_allocationCount = count;
    m_endIndex = end;
    m_hint = hint;
    return true;
}

void IntegerTrie::write(BinaryOutputStream& stream) const
{
    stream.writeDword(HEAD_MARKER);
    // The length counts the frame as well: four markers, the length itself, the key count, the
    // format and the not-found value are eight values of 4 bytes, which makes 32.
    stream.writeDword(static_cast<unsigned int>(FRAME_SIZE) + static_cast<unsigned int>(m_nodes.dataSize())
        + static_cast<unsigned int>(m_tails.dataSize()));
    stream.writeDword(static_cast<unsigned int>(m_keyCount));
    stream.writeDword(FORMAT);
    stream.writeDword(static_cast<unsigned int>(m_nodes.notFoundValue()));
    stream.writeDword(NODES_MARKER);
    m_nodes.write(stream);
    stream.writeDword(TAILS_MARKER);
    m_tails.write(stream);
    stream.writeDword(END_MARKER);
    stream.flush();
}

void IntegerTrie::write(OutputStream& stream) const
{
    BinaryOutputStream binary(stream);
    write(binary);
}

void IntegerTrie::read(BinaryInputStream& stream)
{
    // Clears the trie unless it is read whole.
    std::unique_ptr<IntegerTrie, void (*)(IntegerTrie*)> incomplete(this, [](IntegerTrie* trie) { trie->clear(); });
    try {
        clear();
        if (readSections(stream)) {
            incomplete.release();
            return;
        }
    } catch (Exception const& e) {
        // An out-of-range error during reading counts as damaged data and leads to the throw
        // below; other exceptions go on to the caller.
        if (e.code() != ERR_OUT_OF_RANGE)
            throw;
    }
    throw IOException(ERR_DAMAGED_DATA, "Invalid IntegerTrie data in stream");
}

void IntegerTrie::read(InputStream& stream)
{
    BinaryInputStream binary(stream);
    read(binary);
}

bool IntegerTrie::readSections(BinaryInputStream& stream)
{
    unsigned int totalLength;
    // The chain stops at the first value that doesn't match. The stored not-found value must equal
    // this trie's own. The key count lands in the member before it is checked, so the caller has
    // to clear the trie on false. findFault() comes last, as it needs the nodes and the end of the
    // tails.
    return readConstant(stream, HEAD_MARKER) && stream.readDword(&totalLength) && stream.readLong(&m_keyCount)
        && readConstant(stream, FORMAT) && readConstant(stream, static_cast<unsigned int>(m_nodes.notFoundValue()))
        && readConstant(stream, NODES_MARKER) && m_nodes.read(stream) && readConstant(stream, TAILS_MARKER) && m_tails.read(stream)
        && readConstant(stream, END_MARKER) && m_keyCount >= 0 && m_keyCount <= m_nodes.countUsedNodes()
        && !m_nodes.findFault(m_alphabet.maxCode(), m_tails.endIndex());
}

}
