/*
 * Checks how exceptions put their text together from code, message, file and contexts, how they
 * fetch a missing message from a host function, and that a clone has its own copy of the whole
 * chain of causes.
 */
#include "rq_core/util/Exception.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <memory>

using namespace qel;

namespace {

unsigned int textForFifteen(unsigned int code, char* buffer, unsigned int size)
{
    // Without a terminator, as a careless host may do.
    std::memset(buffer, 'x', size + 1);
    return code == 15;
}

}

TEST(Exception, PrintsWhatItKnows)
{
    EXPECT_EQ(textOf(Exception(0, "").toString()), "Exception");
    // The line number isn't printed, since there is no file.
    EXPECT_EQ(textOf(Exception(137, "out of range", nullptr, nullptr, 12).toString()), "Exception (error 137)\n\tout of range");
    Exception e(18, "", nullptr, "../../src/a", 12);
    e.addContext(nullptr);
    e.addContext("A");
    e.addContext("B");
    // The null context is skipped, and the newest comes first.
    EXPECT_EQ(textOf(e.toString()), "Exception (error 18)\n\tAt line 12 of src/a\nB\nA");
}

TEST(Exception, ShortensTheFile)
{
    struct {
        char const* file;
        // Leading steps upwards are dropped even with an empty prefix. In the prefix both kinds of
        // slash are equal.
        char const* prefix;
        char const* left;
    } const cases[] = {
        {"..\\..\\x", "", "x"},
        {"./a", "", "./a"},
        {".../a", "", ".../a"},
        {"../", "", ""},
        {"\\build\\src\\x", "/build/", "src\\x"},
        {"/other/x", "/build/", "/other/x"},
        {"/b", "/build/", "/b"},
    };
    for (auto const& c : cases) {
        Exception e(1, "m", nullptr, c.file);
        e.stripFilenamePrefix(c.prefix);
        EXPECT_STREQ(e.file().value(), c.left);
    }
}

TEST(Exception, AsksTheHostForMissingText)
{
    Throwable::setLoadErrorMessageProc(textForFifteen);
    EXPECT_EQ(IllegalArgumentException("").message().length(), 2047);
    EXPECT_EQ(IllegalStateException("").message().length(), 0);
    EXPECT_STREQ(IllegalArgumentException("own").message().value(), "own");
    // The function is shared by all exceptions, so it is removed for the other tests.
    Throwable::setLoadErrorMessageProc(nullptr);
}

TEST(Exception, CopiesItsCauses)
{
    std::unique_ptr<Throwable> copy;
    {
        UnknownException const first("first");
        IllegalStateException const second("second", &first);
        Exception third(1, "third", &second);
        copy.reset(third.clone());
    }
    // The originals are gone by now, so the causes must be copies of their own, with their types
    // kept.
    Throwable const* second = copy->cause();
    ASSERT_TRUE(dynamic_cast<IllegalStateException const*>(second));
    EXPECT_EQ(second->code(), 147u);
    EXPECT_STREQ(second->cause()->message().value(), "first");
}

TEST(Exception, TakesItsOwnMessage)
{
    Exception e(1, "a message longer than sixteen");
    // The new text lies inside the old one, so it has to be copied before the old one is released.
    e.setMessage(e.message().value() + 2);
    EXPECT_STREQ(e.message().value(), "message longer than sixteen");
    e.setMessage(nullptr);
    EXPECT_EQ(e.message().length(), 0);
}
