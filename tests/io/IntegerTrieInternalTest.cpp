/*
 * Checks the parts an integer trie is built from: the list of nodes, the cursors that walk and
 * extend it, and the store for the rest of each key. The expected numbers spell out the layout,
 * since tries are stored as they lie in memory. The steps of a test build on one another, so a
 * change to one shifts the indexes after it.
 */
#include "rq_core/io/IntegerTrieInternal.h"

#include "util/Throws.h"

#include <string>
#include <vector>

using namespace qel;

namespace {

std::vector<int> fieldsOf(TrieNodeRecord const& node)
{
    return {node.base, node.check, node.value};
}

}

TEST(TrieNodeList, LinksItsFreeNodesInOrder)
{
    // Unused nodes form a chain in ascending order, with the previous index negated in `base` and
    // the next one in `check`. Node 2 is the first and node 511 points to 512, one past the end.
    // New nodes carry the list's not-found value, here -7.
    TrieNodeList list(-7, nullptr);
    EXPECT_EQ(list.countUsedNodes(), 0);
    list.insureCapacity(1);
    EXPECT_EQ(list.capacity(), 512);
    // The count is the highest used index plus two: 3 with only the root at 1, and 100 once node
    // 98 is taken.
    EXPECT_EQ(list.countUsedNodes(), 3);
    EXPECT_EQ(fieldsOf(list.nodes()[0]), (std::vector{0, 0, 0}));
    EXPECT_EQ(fieldsOf(list.nodes()[1]), (std::vector{1, 0, -7}));
    EXPECT_EQ(fieldsOf(list.nodes()[2]), (std::vector{0, -3, -7}));
    EXPECT_EQ(fieldsOf(list.nodes()[511]), (std::vector{-510, -512, -7}));

    // A child lies at base plus code, so code 97 with base 1 needs node 98 to be free.
    EXPECT_EQ(list.findAvailableBase(97), 1);
    list.allocateNode(98, 1).base = 5;
    // Taking out node 98 joins its neighbours 97 and 99.
    EXPECT_EQ(list.nodes()[97].check, -99);
    EXPECT_EQ(list.nodes()[99].base, -97);
    EXPECT_EQ(list.findAvailableBase(97), 2);
    // One base has to suit both codes: base 1 fails as node 98 is taken, while base 2 needs 99 and
    // 97, which are free.
    EXPECT_EQ(list.findAvailableBase(97, 95), 2); // 1 would do for 95
    EXPECT_EQ(list.findAvailableBase(95), 1);
    EXPECT_EQ(list.countUsedNodes(), 100);
    expectException(18, "Child is not in the unused list", [&] { list.allocateNode(98, 1); });
    expectException(18, "Parent index must be > 0", [&] { list.allocateNode(99, 0); });
    list.freeNode(98);
    EXPECT_EQ(list.countUsedNodes(), 3);
    expectException(18, "Child is not currently in use", [&] { list.freeNode(98); });

    // Takes every node after the root. The search for an unused one then answers 512, which exists
    // only because the list has doubled.
    for (int i = 2; i < 512; ++i)
        list.allocateNode(i, 1).base = 1;
    EXPECT_EQ(list.firstFreeNode(), 512);
    EXPECT_EQ(list.firstUnusedNode(0), 512);
    EXPECT_EQ(list.capacity(), 1024);
    // The freed node goes to its place in the order, ahead of 512, whose link back changes to -40.
    list.freeNode(40);
    EXPECT_EQ(list.firstFreeNode(), 40);
    EXPECT_EQ(fieldsOf(list.nodes()[512]), (std::vector{-40, -513, -7}));

    // It also grows when a node of a full list is freed.
    TrieNodeList full(-7, nullptr);
    full.insureCapacity(1);
    for (int i = 2; i < 512; ++i)
        full.allocateNode(i, 1).base = 1;
    full.freeNode(40);
    EXPECT_EQ(full.capacity(), 1024);
    EXPECT_EQ(full.firstFreeNode(), 40);
    EXPECT_EQ(fieldsOf(full.nodes()[512]), (std::vector{-40, -513, -7}));
}

TEST(TrieNode, MustBeAttachedAgainWhenTheListHasMoved)
{
    TrieNodeList list(0, nullptr);
    TrieNode root(list, TrieNodeList::ROOT);
    TrieNode child(root);
    EXPECT_FALSE(child.loadChild(root, 97, false));
    EXPECT_TRUE(child.loadChild(root, 97, true));
    EXPECT_EQ(child.index(), 98);
    // Growing moves the array, so each cursor refuses to work until it has been attached again,
    // parent and child alike.
    list.insureCapacity(512);
    expectException(18, "Node array was reallocated", [&] { child.loadChild(root, 97, false); });
    root.reattach();
    child.reattach();
    EXPECT_TRUE(child.loadChild(root, 97, false));
    EXPECT_TRUE(child.loadParent());
    EXPECT_EQ(child.index(), TrieNodeList::ROOT);

    // There is room for a single code, so the second child added below makes findChildNodes() run
    // past the array's end, which the array reports.
    Array<int> codes(1);
    EXPECT_EQ(root.findChildNodes(codes, KeyStringMap::defaultMap), 1);
    EXPECT_EQ(codes[0], 97);
    child.loadChild(root, 5, true);
    expectException(137, "Array.set: requested index is out of range", [&] { root.findChildNodes(codes, KeyStringMap::defaultMap); });
    expectException(18, "Node is not a parent", [&] { root.loadChild(child, 1, true); });
    expectException(15, "Child index must be > 0", [&] { child.loadChild(root, 0, true); });
    expectException(15, "Node id must be > 0", [&] { child.loadNode(0, true); });

    TrieNodeList other(0, nullptr);
    // A cursor can't be assigned one that belongs to another list.
    expectException(15, "Nodes are from different tries", [&] { child = TrieNode(other, TrieNodeList::ROOT); });
}

TEST(TrieTailStore, KeepsTailsInCells)
{
    TrieTailStore store(nullptr);
    // Tails lie in cells of four bytes and take length / 4 + 1 of them: "abcdefg" fills cells 253
    // and 254. Storage grows as soon as the end reaches its size, so "x" in cell 255 doubles it to
    // 512. The last tail needs cells up to 9258 and adds a step of 4096 to 8192.
    struct {
        std::string text;
        int index;
        int end;
        int allocated;
    } const cases[] = {
        {"abc", 1, 2, 256}, {"abcd", 2, 4, 256}, // its terminator needs a cell
        {"", 4, 5, 256}, {std::string(4 * 247, 'x'), 5, 253, 256}, {"abcdefg", 253, 255, 256}, {"x", 255, 256, 512},
        {std::string(4 * 5000, 'y'), 256, 5257, 8192},   // doubles as often as it must
        {std::string(4 * 4000, 'z'), 5257, 9258, 12288}, // from here on in steps
    };
    for (auto const& c : cases) {
        EXPECT_EQ(store.addTail(c.text.c_str()), c.index);
        EXPECT_EQ(store.endIndex(), c.end);
        EXPECT_EQ(store.hint(), c.end);
        EXPECT_EQ(store.allocationCount(), c.allocated);
    }
    TrieTailStore const copy(store);
    for (auto const& c : cases)
        EXPECT_EQ(copy.tail(c.index), c.text);

    // The new text overlaps the old one in the same cells, so it has to be moved with care for the
    // order, and the bytes behind it are cleared.
    EXPECT_EQ(store.createTail(store.tail(253) + 2, 253), 253);
    EXPECT_EQ(std::string(store.tail(253), 8), std::string("cdefg\0\0\0", 8));
    // The limit is the present text, not the cells: six characters would fit into the eight bytes,
    // but "cdefg" has only five.
    expectException(15, "createTail: new tail exceeds length of original tail", [&] { store.createTail("123456", 253); });
    expectException(15, "Tail may not be NULL", [&] { store.addTail(nullptr); });
    EXPECT_EQ(store.hint(), 9258);

    // Releasing clears both cells of "abcd" and takes the hint back to the first of them, while
    // the neighbour in cell 1 stays.
    store.releaseTail(2);
    EXPECT_EQ(std::string(store.tail(1), 12), std::string("abc\0\0\0\0\0\0\0\0\0", 12));
    EXPECT_EQ(store.hint(), 2);
    expectException(15, "Tail is already released", [&] { store.releaseTail(2); });
    expectException(15, "Invalid tail index", [&] { store.releaseTail(9258); });
    EXPECT_EQ(store.addTail("new"), 9258); // the free cells might be empty tails
    EXPECT_EQ(store.hint(), 2);
}
