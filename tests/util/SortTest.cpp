#include "rq_core/util/Sort.h"

#include "util/Texts.h"
#include "util/Throws.h"

#include <algorithm>
#include <random>
#include <string>
#include <vector>

using namespace qel;

namespace {

struct Number : Comparable {
    int value = 0;

    int compareTo(Comparable const& other) const override
    {
        if (s_comparisonsLeft > 0 && --s_comparisonsLeft == 0)
            throw Exception(1, "compareTo");
        return value - static_cast<Number const&>(other).value;
    }
    /// The comparison that throws; 0 for none.
    inline static int s_comparisonsLeft = 0;
};

using Pointers = std::vector<Comparable const*>;

struct Algorithm {
    char const* name;
    void (*sort)(Pointers&);
} const algorithms[] = {
    {"Quicksort", [](Pointers& a) { Quicksort(a.data(), static_cast<int>(a.size())); }},
    {"Smoothsort", [](Pointers& a) { Smoothsort(a.data(), static_cast<int>(a.size())); }},
};

Pointers pointersTo(std::vector<Number> const& numbers)
{
    Pointers pointers;
    for (Number const& number : numbers)
        pointers.push_back(&number);
    return pointers;
}

std::vector<Number> numbersFrom(int count, int (*value)(int))
{
    std::vector<Number> numbers(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        numbers[static_cast<std::size_t>(i)].value = value(i);
    return numbers;
}

std::vector<std::string> contents(ArrayList<WString*> const& list)
{
    std::vector<std::string> texts;
    for (WString const* text : list)
        texts.push_back(text ? textOf(text->toString()) : "(null)");
    return texts;
}

}

TEST(Sort, SortsWhateverTheInputLooksLike)
{
    static std::mt19937 random(7);
    struct {
        char const* name;
        int (*value)(int);
    } const inputs[] = {
        {"random", [](int) { return static_cast<int>(random() % 100000); }},
        {"many equal", [](int) { return static_cast<int>(random() % 3); }},
        {"rising", [](int i) { return i; }},
        {"falling", [](int i) { return -i; }},
        {"rising, then falling", [](int i) { return i < 500 ? i : 1000 - i; }},
    };
    for (auto const& algorithm : algorithms) {
        for (auto const& input : inputs) {
            for (int count : {0, 1, 2, 3, 10, 1000}) {
                SCOPED_TRACE(testing::Message() << algorithm.name << ", " << input.name << ", " << count);
                auto const numbers = numbersFrom(count, input.value);
                Pointers sorted = pointersTo(numbers);
                algorithm.sort(sorted);
                EXPECT_TRUE(std::is_sorted(sorted.begin(), sorted.end(), [](auto a, auto b) { return a->compareTo(*b) < 0; }));
                std::sort(sorted.begin(), sorted.end());
                EXPECT_EQ(sorted, pointersTo(numbers));
            }
        }
    }
}

TEST(Sort, KeepsTheOrderOfEqualElementsFromReleaseToRelease)
{
    auto const numbers = numbersFrom(13, [](int i) -> int { return "bananabandana"[i]; });
    std::vector<std::vector<int>> const places = {
        {5, 12, 1, 7, 10, 3, 6, 0, 9, 2, 11, 4, 8},
        {12, 1, 10, 3, 5, 7, 0, 6, 9, 2, 4, 8, 11},
    };
    for (std::size_t i = 0; i < places.size(); ++i) {
        Pointers sorted = pointersTo(numbers);
        algorithms[i].sort(sorted);
        std::vector<int> found;
        for (auto const* number : sorted)
            found.push_back(static_cast<int>(static_cast<Number const*>(number) - numbers.data()));
        EXPECT_EQ(found, places[i]) << algorithms[i].name;
    }
}

TEST(Sort, LosesNothingWhenAComparisonThrows)
{
    auto const numbers = numbersFrom(40, [](int i) { return i * 17 % 23; });
    for (auto const& algorithm : algorithms) {
        int comparison = 0;
        for (bool thrown = true; thrown;) {
            Pointers sorted = pointersTo(numbers);
            Number::s_comparisonsLeft = ++comparison;
            try {
                algorithm.sort(sorted);
                thrown = false;
            } catch (Exception const&) {
            }
            Number::s_comparisonsLeft = 0;
            std::sort(sorted.begin(), sorted.end());
            ASSERT_EQ(sorted, pointersTo(numbers)) << algorithm.name << ", comparison " << comparison;
        }
        EXPECT_GT(comparison, 40);
    }
}

TEST(Sort, SortsListsByTheirOwnOrderOrAComparator)
{
    struct : Comparator<WString*> {
        int compare(WString* a, WString* b) override { return naturalOrder(b, a); }
    } descending;
    // The last one ends in U+FF41, which sorts behind every ASCII letter.
    WString b("b"), empty, ab("ab"), a("a"), wide(units(u"a\uFF41"));
    ArrayList<WString*> list;
    for (WString* text : {&b, &empty, &wide, &ab, &a})
        list.add(text);
    Smoothsort(list, nullptr);
    EXPECT_EQ(contents(list), (std::vector<std::string>{"", "a", "ab", "a?", "b"}));
    Smoothsort(list, &descending);
    EXPECT_EQ(contents(list), (std::vector<std::string>{"b", "a?", "ab", "a", ""}));
    list.put(1, nullptr);
    Smoothsort(list, nullptr);
    EXPECT_EQ(list.get(4), &b);
    list.add(&a);
    EXPECT_EQ(list.last(), &a);

    ArrayList<WString> wideTexts;
    ArrayList<String> texts;
    OwningList<String> ownTexts;
    for (char const* text : {"b", "", "\xC3\x84", "ab", "a"}) {
        wideTexts.add(text);
        texts.add(text);
        addOwned(ownTexts, std::make_unique<String>(text));
    }
    Smoothsort(wideTexts);
    Smoothsort(texts);
    Smoothsort(ownTexts);
    char const* const sorted[] = {"", "a", "ab", "b", "\xC3\x84"};
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(wideTexts[i].equals(WString(sorted[i])));
        EXPECT_TRUE(texts[i].equals(sorted[i]));
        EXPECT_TRUE(ownTexts[i]->equals(sorted[i]));
    }

    ArrayList<int> numbers;
    for (int number : {3, -1, 2})
        numbers.add(number);
    Smoothsort(numbers);
    EXPECT_EQ(std::vector<int>(numbers.begin(), numbers.end()), (std::vector<int>{-1, 2, 3}));

    struct Unordered {
        int x;
    };
    ArrayList<Unordered> unordered;
    unordered.add({1});
    unordered.add({2});
    static_assert(!NaturallyOrdered<Unordered> && !NaturallyOrdered<Unordered*>); // Smoothsort(unordered) doesn't compile
    expectException(15, "Smoothsort(): these elements need a comparator", [&] { Smoothsort(unordered, nullptr); });
}
