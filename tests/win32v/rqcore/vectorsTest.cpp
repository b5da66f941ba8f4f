#include "rq_core/win32v/rqcore/vectors.h"

#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>
#include <string>
#include <vector>

namespace {

/// A vector that refers to characters of a text, so that its content can be written as one. Empty elements are dots.
class Vectors : public testing::Test {
protected:
    ~Vectors() override { SPVectorDestroy(m_vector); }

    static void* letter(char which)
    {
        static char letters[256];
        return &letters[static_cast<unsigned char>(which)];
    }
    void add(std::string const& references)
    {
        for (char const reference : references)
            SPVectorAddReference(m_vector, letter(reference));
    }
    std::string content() const
    {
        std::string text;
        for (unsigned int i = 0; i < SPVectorSize(m_vector); ++i) {
            void* const data = SPVectorElementAt(m_vector, static_cast<int>(i));
            text += data ? static_cast<char>(static_cast<char*>(data) - static_cast<char*>(letter(0))) : '.';
        }
        return text;
    }
    int capacity() const { return static_cast<SPVectorRecord*>(qel::recordOf(m_vector, HANDLE_VECTOR))->capacity; }

    Runtime m_runtime{THREADMODEL_PTHREADS};
    HVVECTOR__* m_vector = SPVectorCreate();
};

}

TEST_F(Vectors, KeepCopiesWhereTheyAre)
{
    int const number = 7;
    auto* const copy = static_cast<int*>(SPVectorAddElement(m_vector, &number, sizeof number));
    EXPECT_EQ(*copy, 7);
    EXPECT_EQ(SPVectorIndexOf(m_vector, copy), 0u);
    EXPECT_EQ(SPVectorIndexOf(m_vector, &number), 0xFFFFFFFF);
    EXPECT_EQ(SPVectorAddElement(m_vector, nullptr, 4), nullptr);
    EXPECT_EQ(SPVectorAddElement(m_vector, &number, 0), nullptr);

    SPVectorInsertReferenceAt(m_vector, letter('a'), 0);
    for (int i = 0; i < 1000; ++i)
        SPVectorAddElement(m_vector, &i, sizeof i);
    EXPECT_EQ(SPVectorElementAt(m_vector, 1), copy);
    EXPECT_EQ(SPVectorDataSizeAt(m_vector, 0), 0u);
    EXPECT_EQ(SPVectorDataSizeAt(m_vector, 1), 4u);
    EXPECT_EQ(SPVectorDataSizeAt(m_vector, 1002), 0u);
    EXPECT_EQ(*static_cast<int*>(SPVectorLastElement(m_vector)), 999);

    // The sanitiser sees whether each copy is freed once.
    SPVectorSetReferenceAt(m_vector, copy, 1);
    EXPECT_EQ(SPVectorDataSizeAt(m_vector, 1), 4u);
    EXPECT_EQ(*copy, 7);
    SPVectorSetReferenceAt(m_vector, letter('b'), 1);
    SPVectorRemoveElementAt(m_vector, 2);
    SPVectorSetSize(m_vector, 10);
    EXPECT_EQ(*static_cast<int*>(SPVectorLastElement(m_vector)), 8);
}

TEST_F(Vectors, AreChangedInPlace)
{
    struct {
        char const* what;
        void (*change)(HVVECTOR__*);
        char const* result;
    } const cases[] = {
        {"insert first", [](HVVECTOR__* v) { SPVectorInsertReferenceAt(v, letter('x'), 0); }, "xabcab"},
        {"insert last", [](HVVECTOR__* v) { SPVectorInsertReferenceAt(v, letter('x'), 5); }, "abcabx"},
        {"insert past the end", [](HVVECTOR__* v) { SPVectorInsertReferenceAt(v, letter('x'), 7); }, "abcab..x"},
        {"insert where nothing was found", [](HVVECTOR__* v) { SPVectorInsertReferenceAt(v, letter('x'), 0xFFFFFFFF); }, "abcab"},
        {"insert too far", [](HVVECTOR__* v) { SPVectorInsertReferenceAt(v, letter('x'), 0x7FFFFFFF); }, "abcab"},
        {"set", [](HVVECTOR__* v) { SPVectorSetReferenceAt(v, letter('x'), 1); }, "axcab"},
        {"set past the end", [](HVVECTOR__* v) { SPVectorSetReferenceAt(v, letter('x'), 6); }, "abcab.x"},
        {"set before the start", [](HVVECTOR__* v) { SPVectorSetReferenceAt(v, letter('x'), -1); }, "abcab"},
        {"remove by index", [](HVVECTOR__* v) { SPVectorRemoveElementAt(v, 2); }, "abab"},
        {"remove past the end", [](HVVECTOR__* v) { SPVectorRemoveElementAt(v, 5); }, "abcab"},
        {"remove by data", [](HVVECTOR__* v) { SPVectorRemoveElement(v, letter('b')); }, "acab"},
        {"remove what is not there", [](HVVECTOR__* v) { SPVectorRemoveElement(v, letter('x')); }, "abcab"},
        {"remove all", SPVectorRemoveAllElements, ""},
        {"smaller size", [](HVVECTOR__* v) { SPVectorSetSize(v, 2); }, "ab"},
        {"larger size", [](HVVECTOR__* v) { SPVectorSetSize(v, 100); }, "abcab"},
        {"smaller, then larger count",
            [](HVVECTOR__* v) {
                SPVectorSetCount(v, 2);
                SPVectorSetCount(v, 4);
            },
            "ab.."},
        {"impossible count", [](HVVECTOR__* v) { SPVectorSetCount(v, 0x10000000); }, "abcab"},
    };
    for (auto const& c : cases) {
        SPVectorRemoveAllElements(m_vector);
        add("abcab");
        c.change(m_vector);
        EXPECT_EQ(content(), c.result) << c.what;
    }
}

TEST_F(Vectors, AreSearchedFromBothEnds)
{
    EXPECT_EQ(SPVectorIsEmpty(m_vector), 1);
    EXPECT_EQ(SPVectorFirstElement(m_vector), nullptr);
    EXPECT_EQ(SPVectorLastElement(m_vector), nullptr);
    add("abcab");
    EXPECT_EQ(SPVectorIsEmpty(m_vector), 0);
    EXPECT_EQ(SPVectorIndexOf(m_vector, letter('b')), 1u);
    EXPECT_EQ(SPVectorLastIndexOf(m_vector, letter('b')), 4u);
    EXPECT_EQ(SPVectorLastIndexOf(m_vector, letter('x')), 0xFFFFFFFF);
    EXPECT_EQ(SPVectorElementAt(m_vector, -1), nullptr);
    EXPECT_EQ(SPVectorElementAt(m_vector, 5), nullptr);
}

TEST_F(Vectors, GrowByDoubling)
{
    struct {
        unsigned int size;
        int capacity;
    } const cases[] = {{1, 32}, {33, 64}, {65, 128}, {5000, 8192}, {10, 8192}};
    for (auto const& c : cases) {
        SPVectorSetCount(m_vector, c.size);
        EXPECT_EQ(capacity(), c.capacity) << "size " << c.size;
    }
}

TEST_F(Vectors, AreEmptyWithoutAHandle)
{
    SPVectorAddReference(nullptr, letter('a'));
    SPVectorSetCount(nullptr, 5);
    SPVectorQSort(nullptr, nullptr);
    SPVectorDestroy(nullptr);
    EXPECT_EQ(SPVectorAddElement(nullptr, "a", 1), nullptr);
    EXPECT_EQ(SPVectorElementAt(nullptr, 0), nullptr);
    EXPECT_EQ(SPVectorIndexOf(nullptr, nullptr), 0xFFFFFFFF);
    EXPECT_EQ(SPVectorLastIndexOf(nullptr, nullptr), 0xFFFFFFFF);
    EXPECT_EQ(SPVectorSize(nullptr), 0u);
    EXPECT_EQ(SPVectorIsEmpty(nullptr), 1);
}

namespace {

int s_comparisons = 0;

int compareNumbers(void const* a, void const* b)
{
    ++s_comparisons;
    int const x = *static_cast<int const*>(a);
    int const y = *static_cast<int const*>(b);
    return (y < x) - (x < y);
}

int giveUp(void const* a, void const* b)
{
    if (s_comparisons > 500)
        Win32VBailOut(5);
    return compareNumbers(a, b);
}

}

TEST_F(Vectors, AreSorted)
{
    constexpr int COUNT = 20000;
    std::mt19937 random(1);
    struct {
        char const* what;
        int (*value)(std::mt19937&, int place);
    } const cases[] = {
        {"random", [](std::mt19937& r, int) { return static_cast<int>(r()); }},
        {"few values", [](std::mt19937& r, int) { return static_cast<int>(r() % 5); }},
        {"one value and some larger", [](std::mt19937& r, int) { return static_cast<int>(std::max(r() % 10, 8ul)); }},
        {"all equal", [](std::mt19937&, int) { return 1; }},
        {"in order", [](std::mt19937&, int place) { return place; }},
        {"in reverse", [](std::mt19937&, int place) { return -place; }},
        {"organ pipes", [](std::mt19937&, int place) { return std::min(place, COUNT - place); }},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<int> expected;
        SPVectorRemoveAllElements(m_vector);
        for (int i = 0; i < COUNT; ++i) {
            int const value = c.value(random, i);
            expected.push_back(value);
            SPVectorAddElement(m_vector, &value, sizeof value);
        }
        std::sort(expected.begin(), expected.end());
        s_comparisons = 0;
        SPVectorQSort(m_vector, compareNumbers);
        EXPECT_LT(s_comparisons, 500 * COUNT); // nothing like COUNT * COUNT
        for (int i = 0; i < COUNT; ++i)
            ASSERT_EQ(*static_cast<int*>(SPVectorElementAt(m_vector, i)), expected[static_cast<std::size_t>(i)]) << i;
    }
}

TEST_F(Vectors, KeepTheirOrderWhenAComparisonBailsOut)
{
    for (int i = 100; i > 0; --i)
        SPVectorAddElement(m_vector, &i, sizeof i);
    s_comparisons = 0;
    EXPECT_EQ(qel::protectedCall([&] { SPVectorQSort(m_vector, giveUp); }), 5u);
    for (int i = 0; i < 100; ++i)
        EXPECT_EQ(*static_cast<int*>(SPVectorElementAt(m_vector, i)), 100 - i);
}
