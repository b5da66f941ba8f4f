/*
 * Refuses one allocation later at each round while a bank is made, and expects an error and an
 * empty list until a round gets through.
 */
#include "rq_core/font/DUFontStuff.h"

#include "font/DocumentBanks.h"
#include "win32v/rqcore/FailingAllocation.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

TEST(DUFontStuff, MakesNoHalfBank)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    DUFS_CONTEXTINFO const context{7, 5};
    DocumentBanks banks;
    int failures = 0;
    for (;; ++failures) {
        unsigned int error = 0;
        allocationsToFailure = failures;
        qel::DUFontStuff::DUCreateEmbeddedFontBankEx(&context, &banks, nullptr, 0, &error);
        // A counter below zero tells that the refusal took place; otherwise there was memory
        // enough.
        bool const hasFailed = allocationsToFailure < 0;
        allocationsToFailure = -1;
        if (!hasFailed)
            break;
        EXPECT_EQ(error, failures == 0 ? 30u : 2819u) << failures;
        EXPECT_EQ(banks.count, 0u);
    }
    EXPECT_GT(failures, 5);
    EXPECT_EQ(banks.count, 1u);
}
