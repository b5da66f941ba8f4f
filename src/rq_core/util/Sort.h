#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

#include <array>
#include <bit>
#include <cstdint>

namespace qel {

// Everything here sorts in place and in ascending order. Elements that compare equal may change places, but always do so in the same way
// for the same input. When a comparison throws, every element is still there once.
//
// Smoothsort() is never slow. Quicksort() is faster on elements that differ and stand in no order, but takes seconds for 50,000 that are
// equal.

/// An order for Smoothsort():
///
///     struct ByLength : Comparator<WString*> {
///         int compare(WString* a, WString* b) override { return a->length() - b->length(); }
///     } byLength;
///     Smoothsort(names, &byLength); // `names` is an ArrayList<WString*>
template<typename T>
class Comparator {
public:
    /// Negative when `a` sorts before `b`, positive when after it.
    virtual int compare(T a, T b) = 0;

protected:
    ~Comparator() = default;
};

/// Fastest on input that is nearly in order. Null stands for the naturalOrder() of the elements; code 15 is thrown when they have none.
/// Spare room of the list is freed.
template<typename T>
void Smoothsort(ArrayList<T>& list, std::type_identity_t<Comparator<T>>* comparator);
void Smoothsort(Comparable const** a, int n);

void Quicksort(Comparable const** a, int n);
/// Sorts a[lo] to a[hi], both included.
void Quicksort(Comparable const** a, int lo, int hi);
/// Brings what is smaller than the middle element before it, the rest behind it, and returns its new place.
int partition(Comparable const** a, int lo, int hi);

/// Unit by unit, ASCII before all others; null and empty texts come first.
template<typename Unit>
int naturalOrder(AbstractString<Unit> const* a, AbstractString<Unit> const* b);
template<typename Unit>
int naturalOrder(AbstractString<Unit> const& a, AbstractString<Unit> const& b)
{
    return naturalOrder(&a, &b);
}
inline int naturalOrder(Comparable const* a, Comparable const* b)
{
    return a->compareTo(*b);
}
inline int naturalOrder(Comparable const& a, Comparable const& b)
{
    return a.compareTo(b);
}
template<typename T>
    requires std::is_arithmetic_v<T>
int naturalOrder(T a, T b)
{
    return (b < a) - (a < b);
}

/// Numbers, texts and Comparable objects, and pointers to texts and such objects. Without a comparator only lists of these can be sorted.
template<typename T>
concept NaturallyOrdered = requires(T const& a) { naturalOrder(a, a); };

template<NaturallyOrdered T>
void Smoothsort(ArrayList<T>& list)
{
    Smoothsort(list, nullptr);
}

/// The array during a smoothsort: a row of heaps, each with its root at its right end. A heap of order k has LEONARDO[k] elements;
/// before the root stands a heap of order k - 2, and before that one of order k - 1.
///
/// `heaps` has a bit for the order of every heap in the row; bit 0 stands for the rightmost heap and its `order`.
template<typename T, typename Compare>
class SmoothsortHeaps {
public:
    SmoothsortHeaps(T* elements, Compare compare)
        : m_elements(elements)
        , m_compare(compare)
    {
    }

    void sort(int n);

private:
    static constexpr std::array<int, 44> LEONARDO = [] {
        std::array<int, 44> sizes{1, 1};
        for (std::size_t i = 2; i < sizes.size(); ++i)
            sizes[i] = sizes[i - 1] + sizes[i - 2] + 1;
        return sizes;
    }();

    /// An element on its way to its place. The destructor puts it into the array, also when a comparison throws.
    struct Traveller {
        T* elements;
        int place;
        T value;

        Traveller(T* array, int start)
            : elements(array)
            , place(start)
            , value(std::move(array[start]))
        {
        }
        ~Traveller() { elements[place] = std::move(value); }
        void takePlaceOf(int other) { elements[std::exchange(place, other)] = std::move(elements[other]); }
    };

    /// Moves a root down into its heap, whose two inner heaps are in order.
    void sift(int order, int root);
    /// Moves a root to the left until the roots of the row ascend, then down. A `trusted` root is the largest of its heap.
    void trinkle(std::uint64_t heaps, int order, int root, bool trusted);
    static int distanceToNext(std::uint64_t heaps) { return std::countr_zero(heaps & ~std::uint64_t(1)); }

    T* m_elements;
    Compare m_compare;
};

template<typename T, typename Compare>
void SmoothsortHeaps<T, Compare>::sift(int order, int root)
{
    Traveller traveller(m_elements, root);
    while (order > 1) {
        int const right = traveller.place - 1;
        int const left = right - LEONARDO[order - 2];
        if (m_compare(traveller.value, m_elements[left]) >= 0 && m_compare(traveller.value, m_elements[right]) >= 0)
            return;
        bool const toLeft = m_compare(m_elements[left], m_elements[right]) >= 0;
        traveller.takePlaceOf(toLeft ? left : right);
        order -= toLeft ? 1 : 2;
    }
}

template<typename T, typename Compare>
void SmoothsortHeaps<T, Compare>::trinkle(std::uint64_t heaps, int order, int root, bool trusted)
{
    {
        Traveller traveller(m_elements, root);
        while (heaps != 1) {
            int const next = traveller.place - LEONARDO[order];
            if (m_compare(m_elements[next], traveller.value) <= 0)
                break;
            if (!trusted && order > 1) {
                int const right = traveller.place - 1;
                int const left = right - LEONARDO[order - 2];
                if (m_compare(m_elements[right], m_elements[next]) >= 0 || m_compare(m_elements[left], m_elements[next]) >= 0)
                    break;
            }
            traveller.takePlaceOf(next);
            int const distance = distanceToNext(heaps);
            heaps >>= distance;
            order += distance;
            trusted = false;
        }
        root = traveller.place;
    }
    if (!trusted)
        sift(order, root);
}

template<typename T, typename Compare>
void SmoothsortHeaps<T, Compare>::sort(int n)
{
    if (n < 2)
        return;
    std::uint64_t heaps = 1;
    int order = 1;
    int root = 0;
    for (int const last = n - 1; root < last; ++root) {
        if ((heaps & 3) == 3) {
            // The next element joins the two rightmost heaps.
            sift(order, root);
            heaps >>= 2;
            order += 2;
        } else {
            // A heap that no later element can join takes its final place in the row.
            if (LEONARDO[order - 1] >= last - root)
                trinkle(heaps, order, root, false);
            else
                sift(order, root);
            int const distance = order == 1 ? 1 : order - 1;
            heaps <<= distance;
            order -= distance;
        }
        heaps |= 1;
    }
    trinkle(heaps, order, root, false);

    // The rightmost root is the largest element left: it stays, and the heaps before it join the row.
    for (; order != 1 || heaps != 1; --root) {
        if (order <= 1) {
            int const distance = distanceToNext(heaps);
            heaps >>= distance;
            order += distance;
        } else {
            heaps = heaps << 2 ^ 7;
            order -= 2;
            trinkle(heaps >> 1, order + 1, root - LEONARDO[order] - 1, true);
            trinkle(heaps, order, root - 1, true);
        }
    }
}

template<typename Unit>
int naturalOrder(AbstractString<Unit> const* a, AbstractString<Unit> const* b)
{
    using Number = std::make_unsigned_t<Unit>;
    Unit const* x = a ? a->value() : &AbstractString<Unit>::EMPTY_STRING_BUF;
    Unit const* y = b ? b->value() : &AbstractString<Unit>::EMPTY_STRING_BUF;
    while (*x && *x == *y) {
        ++x;
        ++y;
    }
    return static_cast<Number>(*x) - static_cast<Number>(*y);
}

template<typename T>
void Smoothsort(ArrayList<T>& list, std::type_identity_t<Comparator<T>>* comparator)
{
    if (list.size() < 2)
        return;
    auto const sort = [&](auto compare) {
        list.trim();
        SmoothsortHeaps<T, decltype(compare)>(list.begin(), compare).sort(list.size());
    };
    if (comparator)
        sort([=](T const& a, T const& b) { return comparator->compare(a, b); });
    else if constexpr (NaturallyOrdered<T>)
        sort([](T const& a, T const& b) { return naturalOrder(a, b); });
    else
        throw IllegalArgumentException("Smoothsort(): these elements need a comparator");
}

}
