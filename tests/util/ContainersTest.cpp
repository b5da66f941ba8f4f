/*
 * Tests the containers Array and ArrayList and the small SettableValue. Long random runs compare
 * ArrayList with std::vector, and element types that count their objects or fail while being
 * copied show what the containers do with ownership and memory. The remaining tests hold the exact
 * messages for wrong indexes.
 */
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/SettableValue.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <cmath>
#include <random>
#include <vector>

using namespace qel;

namespace {

// Counts its living objects in a variable of the test, which shows whether a container deleted
// what it points to.
struct Counted {
    explicit Counted(int& count)
        : alive(count)
    {
        ++alive;
    }
    virtual ~Counted() { --alive; }
    int& alive;
};

/// Runs out of memory after so many copies.
struct Fragile {
    Fragile() { ++s_alive; }
    // The default constructor runs first, so the object is complete when the assignment throws.
    // Its destructor then runs and the count of living objects stays right.
    Fragile(Fragile const& other)
        : Fragile()
    {
        *this = other;
    }
    Fragile& operator=(Fragile const&)
    {
        // Counts down to the copy that fails. A negative number means no limit, and after a
        // failure the counter is at -1 again.
        if (s_copiesLeft-- == 0)
            throw std::bad_alloc();
        return *this;
    }
    ~Fragile() { --s_alive; }

    inline static int s_alive = 0;
    inline static int s_copiesLeft = -1;
};

template<typename T>
std::vector<T> contents(ArrayList<T> const& list)
{
    return std::vector<T>(list.begin(), list.end());
}

}

TEST(Array, ChecksItsIndexes)
{
    Array<int> array(3);
    EXPECT_EQ(array.get(2), 0);
    expectException(137, "Array.get(): requested index is out of range", [&] { array.get(3); });
    expectException(137, "Array.set: requested index is out of range", [&] { array.set(-1, 0); });
    expectException(137, "Array[]: requested index is out of range", [&] { array[3] = 0; });
    Array<int> const longer(5);
    expectException(137, "Array.copyFromArray: copy operation would exceed destination array length", [&] { array.copyFromArray(longer); });
    // 6 exceeds both arrays; the source is the one that is reported.
    expectException(137, "Array.copyFromArray: copy operation would exceed source array length", [&] { array.copyFromArray(longer, 6); });
    array.copyFromArray(longer, 2);
}

TEST(Array, EqualsByElementAndType)
{
    int borrowed[] = {1, 2};
    // Works on the caller's memory, while the copy b gets its own, so changing b leaves the
    // borrowed numbers alone.
    Array<int> const a(borrowed, 2);
    Array<int> b(a);
    EXPECT_TRUE(a.equals(b));
    b[1] = 3;
    EXPECT_FALSE(a.equals(b));
    EXPECT_EQ(borrowed[1], 2);
    EXPECT_TRUE(Array<unsigned int>(0).equals(Array<unsigned int>(0)));
    // Both hold two zeros, but the element types differ.
    EXPECT_FALSE(Array<int>(2).equals(Array<unsigned int>(2)));
    Array<double> numbers(1);
    numbers[0] = NAN;
    EXPECT_TRUE(numbers.equals(numbers)); // itself, whatever its elements say
}

TEST(Array, DeletesWhatItPointsToOnRequest)
{
    int alive = 0;
    Array<Counted*> array(3);
    array[1] = new Counted(alive);
    deleteArrayContents(array);
    EXPECT_EQ(alive, 0);
    // The places are set to null as well, so no dangling pointer stays behind.
    EXPECT_EQ(array.get(1), nullptr);
}

TEST(ArrayList, DoesWhatAVectorDoes)
{
    std::mt19937 random(3);
    ArrayList<int> list;
    ArrayList<String> texts;
    std::vector<int> expected;
    for (int step = 0; step < 20000; ++step) {
        int const value = static_cast<int>(random() % 1000);
        int const size = static_cast<int>(expected.size());
        // May equal the size, which inserts at the end; a removal is skipped for that place.
        int const place = static_cast<int>(random() % static_cast<unsigned int>(size + 1));
        // Three of five steps insert, so the lists grow over the run and place 500 exists at the
        // end.
        if (random() % 5 < 3 || size == 0) {
            list.insert(place, value);
            texts.insert(place, String::valueOf(value));
            expected.insert(expected.begin() + place, value);
        } else if (place < size) {
            EXPECT_EQ(list.remove(place), expected[static_cast<std::size_t>(place)]);
            texts.remove(place);
            expected.erase(expected.begin() + place);
        }
    }
    ASSERT_EQ(contents(list), expected);
    for (int i = 0; i < list.size(); ++i)
        EXPECT_EQ(texts.get(i).toLong(), list.get(i));
    // Values below 1000 repeat in a list this long, so the first place of the value is compared
    // and not 500.
    EXPECT_EQ(list.indexOf(expected[500]), std::find(expected.begin(), expected.end(), expected[500]) - expected.begin());
    EXPECT_EQ(list.indexOf(-1), -1);
    // No random value is negative, so -1 can't be found until it is put in here.
    list[2] = -1;
    EXPECT_EQ(list.indexOf(-1), 2);
}

TEST(ArrayList, StaysAsItWasWhenAnElementCannotBeCopied)
{
    {
        ArrayList<Fragile> list;
        for (int i = 0; i < 3; ++i)
            list.add(Fragile());
        // The list has to grow: the four places that it has are copied, and then the new element.
        for (int copies = 0; copies < 5; ++copies) {
            // Growing takes five copies, and each round lets a different one fail. The list must
            // keep its three elements each time.
            Fragile::s_copiesLeft = copies;
            EXPECT_THROW(list.add(Fragile()), std::bad_alloc);
            EXPECT_EQ(list.size(), 3);
        }
        Array<Fragile> const array(3);
        // The third copy fails, after two elements are done. These have to be destroyed again,
        // which the final count checks.
        Fragile::s_copiesLeft = 2;
        EXPECT_THROW(Array<Fragile>{array}, std::bad_alloc);
    }
    EXPECT_EQ(Fragile::s_alive, 0);
}

TEST(ArrayList, NeedsNoMemoryForWhatItHasRoomFor)
{
    for (int capacity : {1, 2, 3, 4, 7, 8, 100}) {
        SCOPED_TRACE(capacity);
        ArrayList<Fragile> list;
        // The second size makes a list that already has elements grow, so its move is covered too.
        for (int size : {capacity, 3 * capacity}) {
            // Done before the copies are counted, since moving the elements may itself need some.
            list.insureCapacity(size);
            // One copy for each element, and none for a move to larger storage.
            Fragile::s_copiesLeft = size - list.size();
            while (list.size() < size)
                list.add(Fragile());
            // At 0 the budget is used up exactly; one copy more would have thrown. -1 lifts the
            // limit for the next growth.
            EXPECT_EQ(std::exchange(Fragile::s_copiesLeft, -1), 0);
        }
    }
}

TEST(ArrayList, RefusesPlacesOutsideIt)
{
    ArrayList<int> list;
    expectException(137, "ArrayList.last(): ArrayList is empty", [&] { list.last(); });
    // Inserting at the size is allowed, even in an empty list, while place 2 is refused with one
    // element.
    list.insert(0, 7);
    expectException(137, "ArrayList.insert(): invalid parameter", [&] { list.insert(2, 1); });
    expectException(137, "ArrayList.get(): invalid parameter", [&] { list.get(1); });
    expectException(137, "ArrayList.put(): invalid parameter", [&] { list.put(-1, 1); });
    expectException(137, "ArrayList[]: invalid parameter", [&] { list[1] = 1; });
    expectException(137, "ArrayList.remove(): invalid parameter", [&] { list.remove(1); });

    ArrayListIterator<int> iterator(std::as_const(list));
    EXPECT_EQ(iterator.next(), 7);
    EXPECT_FALSE(iterator.hasNext());
    EXPECT_THROW(iterator.next(), Exception);
    iterator.reset();
    EXPECT_TRUE(iterator.hasNext());
}

TEST(ArrayList, LetsGoOfItsElementsWhenItIsCleared)
{
    ArrayList<std::shared_ptr<int>> list;
    auto const number = std::make_shared<int>(7);
    list.add(number);
    list.add(number);
    list.clear();
    // Setting the size to 0 would not be enough: the list has to give up both of its pointers, so
    // that just the test's own is left.
    EXPECT_EQ(number.use_count(), 1);
}

TEST(ArrayList, DeletesWhatItPointsToOnRequest)
{
    int alive = 0;
    ArrayList<Counted*> list;
    // Places 0, 3, 6 and 9 are null, which the deletion has to cope with.
    for (int i = 0; i < 10; ++i)
        list.add(i % 3 ? new Counted(alive) : nullptr);
    deleteArrayListContents(list);
    EXPECT_EQ(alive, 0);
    // Unlike the function for Array, which keeps the places, this one empties the list.
    EXPECT_EQ(list.size(), 0);
}

TEST(SettableValue, KnowsWhetherItWasSet)
{
    SettableValue<String> value;
    EXPECT_FALSE(value.isSet());
    value.set("x");
    EXPECT_TRUE(value.isSet());
    EXPECT_STREQ(value.value().value(), "x");
}
