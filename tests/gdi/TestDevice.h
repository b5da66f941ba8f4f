#pragma once

#include "standins/os_test.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/output_solutions.h"

#include <gtest/gtest.h>

#include <optional>

/// A started runtime with an output solution that draws in memory. Declare it first in a test: at its end everything that was made with it
/// must be gone, and nobody may have misused it.
class TestDevice {
public:
    explicit TestDevice(unsigned int id = 1)
        : m_runtime(std::in_place, THREADMODEL_PTHREADS)
        , output(Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, id))
    {
    }
    TestDevice(TestDevice const&) = delete;
    TestDevice& operator=(TestDevice const&) = delete;
    ~TestDevice()
    {
        m_runtime.reset();
        EXPECT_EQ(device::takeMisuses(), std::vector<std::string>());
    }

private:
    std::optional<StartedRuntime> m_runtime;

public:
    HVOUTPUT__* const output;
};
