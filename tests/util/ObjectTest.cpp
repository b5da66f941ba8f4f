/*
 * Checks the common base classes: hashing of raw bytes, identity, class names and default texts,
 * and at compile time that the interfaces can't be destroyed through.
 */
#include "rq_core/util/Object.h"

#include "rq_core/util/Lockable.h"
#include "rq_core/util/Log.h"
#include "rq_core/util/Sort.h"
#include "rq_core/util/Thread.h"
#include "rq_core/util/UQParameters.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

using qel::Object;
using qel::String;

// True when no listed type has an accessible destructor, so deleting an object through such an
// interface doesn't compile.
template<typename... Interface>
constexpr bool nobodyDeletesThrough = (!std::is_destructible_v<Interface> && ...);

static_assert(nobodyDeletesThrough<qel::Cloneable, qel::Comparable, qel::Comparator<int>, qel::Lockable, qel::Log, qel::ParametersListener,
    qel::Runnable>);

TEST(Object, HashesBytesWhereverTheyLie)
{
    char text[] = "xabcde";
    auto const hash
        = [](char const* bytes, unsigned int length) { return Object::hashdata(reinterpret_cast<unsigned char const*>(bytes), length); };
    EXPECT_EQ(hash("", 0), 0u);
    EXPECT_EQ(hash("a", 1), 0x61u);
    // Four bytes form 0x64636261, lowest first; the 0x65 left over is XORed into 0x61, giving
    // 0x04.
    EXPECT_EQ(hash("abcde", 5), 0x64636204u);
    // These bytes start at another alignment and must hash alike.
    EXPECT_EQ(hash(text + 1, 5), 0x64636204u);
}

TEST(Object, IsOnlyItself)
{
    Object const a;
    Object const b;
    EXPECT_TRUE(a.equals(a));
    EXPECT_FALSE(a.equals(b));
    EXPECT_EQ(textOf(a.toString()), "[UNKNOWN]");
    EXPECT_STREQ(a.className(String()), "N3qel6StringE");
}

TEST(Object2, BuildsItsTextAfresh)
{
    struct Fixed : qel::Object2 {
        int hashCode() const override { return 0x1A2B; }
    };
    Fixed const object;
    EXPECT_EQ(textOf(object.toString()), std::string(object.className()) + "@00001A2B");
    String const& again = object.toString();
    EXPECT_EQ(&again, &object.toString());
    Fixed const copy = object;
    // A copy must not share the text built for the original.
    EXPECT_NE(&copy.toString(), &again);
}
