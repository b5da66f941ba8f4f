/*
 * Checks that a MarkerToVect that has drawn its marker once draws it again without asking for more
 * memory, with a proxy that just counts the calls it gets.
 */
#include "rq_core/vector/MarkerToVect.h"

#include "rq_core/iface/UQVectProxy.h"
#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

namespace {

class Counter : public qel::UQVectProxy {
public:
    using UQVectProxy::ellipse;
    void line(int, int, int, int, qel::Pen const*, qel::TransformStack const*) override { ++calls; }
    void ellipse(int, int, int, int, qel::Pen const*, qel::Brush const*, qel::TransformStack const*) override { ++calls; }
    void polyPolygon(
        GDIPOINTtag const*, unsigned int const*, unsigned int, qel::Pen const*, qel::Brush const*, qel::TransformStack const*) override
    {
        ++calls;
    }

    int calls = 0;
};

}

TEST(MarkerToVect, NeedsMemoryForItsFirstMarkerAlone)
{
    qel::Marker const star(8 | qel::Marker::SOC_MARKER_BOXED | qel::Marker::SOC_MARKER_CIRCLED, 20);
    Counter out;
    qel::MarkerToVect renderer(star, out, nullptr);
    star.render(renderer, 0, 0);
    // Taken before the loop, as the measure for one marker. The loop adds 99'999 more, so the
    // total must be 100'000 times this, which shows that none was left out.
    int const calls = out.calls;
    EXPECT_FALSE(runsOutOfMemory(0, [&] {
        for (int i = 1; i < 100'000; ++i)
            star.render(renderer, i, i);
    }));
    EXPECT_EQ(out.calls, 100'000 * calls);
}
