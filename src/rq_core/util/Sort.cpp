#include "rq_core/util/Sort.h"

namespace qel {

int partition(Comparable const** a, int lo, int hi)
{
    std::swap(a[lo + (hi - lo) / 2], a[hi]);
    Comparable const* const pivot = a[hi];
    int store = lo;
    for (int i = lo; i < hi; ++i) {
        if (a[i]->compareTo(*pivot) < 0)
            std::swap(a[i], a[store++]);
    }
    std::swap(a[hi], a[store]);
    return store;
}

void Quicksort(Comparable const** a, int lo, int hi)
{
    while (lo < hi) {
        int const middle = partition(a, lo, hi);
        // Only the shorter part is left to another call, so the stack stays small on any input.
        if (middle - lo < hi - middle) {
            Quicksort(a, lo, middle - 1);
            lo = middle + 1;
        } else {
            Quicksort(a, middle + 1, hi);
            hi = middle - 1;
        }
    }
}

void Quicksort(Comparable const** a, int n)
{
    Quicksort(a, 0, n - 1);
}

void Smoothsort(Comparable const** a, int n)
{
    auto const compare = [](Comparable const* x, Comparable const* y) { return x->compareTo(*y); };
    SmoothsortHeaps<Comparable const*, decltype(compare)>(a, compare).sort(n);
}

}
