#pragma once

#include "rq_core/win32v/rqcore/output_solutions.h"
#include "standins/os_test.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <optional>

/// A started runtime with an output solution that draws in memory. Declare it first in a test, which fails when at its end an object of the
/// device is left or a call was wrong.
class TestDevice {
public:
    /// The pixels of 1 can be reached directly, those of 2 only as copies.
    explicit TestDevice(unsigned int id = 1)
        : m_runtime(std::in_place, THREADMODEL_PTHREADS)
        , m_output(Win32VLoadOSEx(OUTPUTKIND_1_OR_4, 0, id))
    {
    }
    TestDevice(TestDevice const&) = delete;
    TestDevice& operator=(TestDevice const&) = delete;
    ~TestDevice()
    {
        m_runtime.reset();
        EXPECT_EQ(device::takeMisuses(), std::vector<std::string>());
    }

    HVOUTPUT__* output() const { return m_output; }
    /// A white surface. It belongs to the device.
    HVDC__* createSurface(int width, int height) const { return device::createSurface(m_output, width, height); }

private:
    std::optional<StartedRuntime> m_runtime;
    HVOUTPUT__* m_output;
};
