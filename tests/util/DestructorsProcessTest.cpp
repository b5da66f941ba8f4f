#include "util/HashMap.h"
#include "util/ParameterMap.h"
#include "util/StringRegistry.h"
#include "util/Thread.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>
#include <memory>

namespace {

constinit bool s_isMemoryFull = false;
/// How often memory was asked for when there was none.
constinit int s_requests = 0;

void* allocate(std::size_t count, std::size_t size)
{
    s_requests += s_isMemoryFull;
    return s_isMemoryFull ? nullptr : reallocarray(nullptr, count, size);
}

}

// These stand before the system's own for the whole program, the library included.
extern "C" {

void* malloc(std::size_t size) noexcept
{
    return allocate(1, size);
}

void* calloc(std::size_t count, std::size_t size) noexcept
{
    void* const memory = allocate(count, size);
    return memory ? std::memset(memory, 0, count * size) : nullptr;
}
}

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

    s_isMemoryFull = true;
    parameters.reset();
    places.reset();
    names.reset();
    thread.reset();
    s_isMemoryFull = false;
    EXPECT_EQ(s_requests, 0);
}
