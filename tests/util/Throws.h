#pragma once

#include "rq_core/util/Exception.h"

#include <gtest/gtest.h>

/// Runs `action` and expects a qel::Exception with this code and message.
template<typename Action>
void expectException(unsigned int code, char const* message, Action action)
{
    try {
        action();
        ADD_FAILURE() << "nothing was thrown instead of: " << message;
    } catch (qel::Exception const& e) {
        EXPECT_EQ(e.code(), code);
        EXPECT_STREQ(e.message().value(), message);
    }
}
