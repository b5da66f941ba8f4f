/*
 * Fills containers and starts a thread, then destroys them while no memory block may be had: their
 * destructors must not allocate, and `refusals` would show an attempt.
 */
#include "rq_core/util/HashMap.h"
#include "rq_core/util/ParameterMap.h"
#include "rq_core/util/StringRegistry.h"
#include "rq_core/util/Thread.h"

#include "util/ScarceMemory.h"

#include <gtest/gtest.h>

#include <memory>

TEST(Destructors, WorkWithoutMemory)
{
    auto parameters = std::make_unique<qel::ParameterMap>();
    auto places = std::make_unique<qel::HashMap<unsigned int, int>>();
    auto names = std::make_unique<qel::StringRegistry>();
    for (int i = 0; i < 200; ++i) {
        qel::WString const text(qel::String::valueOf(i));
        parameters->set(static_cast<unsigned int>(i), text.value());
        places->put(static_cast<unsigned int>(i), i);
        names->registerString(text);
    }
    auto thread = std::make_unique<qel::Thread>();
    thread->start();

    blocksLeft = 0;
    parameters.reset();
    places.reset();
    names.reset();
    thread.reset();
    // Set back before the check, which may need memory itself.
    blocksLeft = -1;
    EXPECT_EQ(refusals, 0);
}
