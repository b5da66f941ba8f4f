/*
 * Exercises the cache of font objects in an output solution, which is reached through the user
 * data of an output handle. The test adds objects under font descriptions, searches for them, and
 * lets SYSFCDelete hand them to the solution's GDIDeleteObject, which records them. The handle
 * must carry the solution before the first cache call. A second part fills the same cache from
 * four threads.
 */
#include "rq_core/win32v/rqcore/font_object_cache.h"

#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "util/InThreads.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <atomic>
#include <memory>
#include <vector>

namespace {

std::vector<void*> s_deleted;

/// The description of the font with this number.
GDIFONTINFOtag const* font(unsigned char number)
{
    // The descriptions differ in their last byte alone, so a comparison that stops short of 292
    // bytes would mix the fonts up.
    static unsigned char s_descriptions[256][292];
    s_descriptions[number][291] = number;
    return reinterpret_cast<GDIFONTINFOtag const*>(s_descriptions[number]);
}

}

TEST(FontObjectCache, FindsTheNewestObject)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    auto const solution = std::make_unique<OutputSolution>();
    solution->info.output.GDIDeleteObject = [](HVOUTPUT__*, void* object) {
        s_deleted.push_back(object);
        return 1;
    };
    auto* const output = static_cast<HVOUTPUT__*>(Win32VCreateHandle(nullptr, HANDLE_OUTPUT));
    Win32VSetHandleUserData(output, 0, solution.get());
    EXPECT_EQ(SYSFCRemove(output), 1);
    EXPECT_EQ(SYSFCSearch(output, font(0)), nullptr);

    char objects[1025];
    SYSFCAdd(output, font(0), &objects[0]);
    EXPECT_EQ(SYSFCAdd(output, font(0), &objects[1])->object, &objects[1]);
    SYSFCAdd(output, font(0), nullptr);
    SYSFCAdd(output, font(1), &objects[2]);
    // The null object was added later but is passed over.
    EXPECT_EQ(SYSFCSearch(output, font(0)), &objects[1]);
    EXPECT_EQ(SYSFCSearch(output, font(1)), &objects[2]);
    EXPECT_EQ(SYSFCSearch(output, font(2)), nullptr);
    EXPECT_EQ(SYSFCRemove(output), 0);

    // Index 3 stays unused. With the null one this makes 4 + 1021 = 1025 additions, one more than
    // 1024, and the capacity is 2048.
    for (std::size_t i = 4; i < std::size(objects); ++i)
        SYSFCAdd(output, font(2), &objects[i]);
    EXPECT_EQ(solution->fontObjects.capacity, 2048u);
    EXPECT_EQ(SYSFCSearch(output, font(0)), &objects[1]);

    SYSFCDelete(output);
    // These are 1024 objects: the null one isn't handed to GDIDeleteObject.
    EXPECT_EQ(s_deleted.size(), std::size(objects) - 1);
    EXPECT_EQ(s_deleted[1], &objects[1]);
    EXPECT_EQ(SYSFCSearch(output, font(0)), nullptr);
    SYSFCDelete(output);
    EXPECT_EQ(s_deleted.size(), std::size(objects) - 1);

    // All threads share the output solution.
    s_deleted.clear();
    std::atomic<unsigned char> threads = 0;
    inThreads(4, [&] {
        // Each thread takes a font of its own, 1 to 4, so no other thread can add a newer object
        // for it.
        auto const* const own = font(++threads);
        for (char& object : objects) {
            SYSFCAdd(output, own, &object);
            ASSERT_EQ(SYSFCSearch(output, own), &object);
        }
    });
    SYSFCDelete(output);
    EXPECT_EQ(s_deleted.size(), 4 * std::size(objects));
}
