/*
 * Checks how an exception built from an errno value gets its code and its explanation, and that a
 * clone keeps its type and its fields.
 */
#include "rq_core/util/UnixSystemException.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <memory>

using namespace qel;

TEST(UnixSystemException, DerivesItsCodeFromTheErrorNumber)
{
    // Two numbers share code 15, and those without a code of their own, zero and negative ones
    // included, fall back to 18.
    struct {
        int error;
        unsigned int code;
    } const cases[]
        = {{ENOENT, 7}, {E2BIG, 15}, {EINVAL, 15}, {ENOMEM, 30}, {EFAULT, 100}, {EACCES, 18}, {ETIMEDOUT, 18}, {0, 18}, {-2, 18}};
    for (auto const& c : cases)
        EXPECT_EQ(UnixSystemException(c.error, "m").code(), c.code) << c.error;
}

TEST(UnixSystemException, TellsWhyTheSystemRefused)
{
    EXPECT_STREQ(UnixSystemException(ENOSPC, "m").context().value(), "No space left on device");
    EXPECT_STREQ(UnixSystemException(ENOSPC, String("m")).context().value(), "No space left on device");
    // Numbers that name no error give an empty context, not a text such as "Unknown error".
    for (int const nothing : {0, -2, 12345})
        EXPECT_STREQ(UnixSystemException(nothing, "m").context().value(), "");
}

TEST(UnixSystemException, StaysItselfWhenCopied)
{
    UnixSystemException const original(ENOENT, "open failed", nullptr, "a.cpp", 7);
    // The clone is taken from a temporary that is gone after this line, so it must not depend on
    // it.
    std::unique_ptr<Throwable> const copy(UnixSystemException(original).clone());
    EXPECT_TRUE(dynamic_cast<UnixSystemException*>(copy.get()));
    EXPECT_EQ(copy->code(), 7u);
    EXPECT_STREQ(copy->message().value(), "open failed");
    EXPECT_STREQ(copy->file().value(), "a.cpp");
    EXPECT_EQ(copy->line(), 7u);
}
