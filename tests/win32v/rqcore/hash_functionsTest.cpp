/*
 * Compares the string, wide, number and memory hashes with fixed expected values, so that a change
 * of algorithm shows at once.
 */
#include "rq_core/win32v/rqcore/hash_functions.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

#include <vector>

TEST(HashFunctions, HashAsPublished)
{
    EXPECT_EQ(SPHashCharKey(""), 0u);
    EXPECT_EQ(SPHashCharKey("a"), 0xca2e9442);
    EXPECT_EQ(SPHashCharKey("The quick brown fox jumps over the lazy dog"), 0x519e91f5u);
    EXPECT_EQ(SPHashWideKey(units(u"The quick brown fox jumps over the lazy dog")), 0x519e91f5u);
    EXPECT_NE(SPHashWideKey(units(u"\u0141")), SPHashWideKey(units(u"A")));

    // By a transcription into another language.
    struct {
        long key;
        unsigned int hash;
    } const numbers[] = {{0, 0x6b4ed927}, {1, 0xb48681b6}, {-1, 0xfe64c182}, {0x14B00000, 0xe4467121}, {0x500000001, 0xb48681b6}};
    for (auto const& c : numbers)
        EXPECT_EQ(SPHashLongKey(reinterpret_cast<void*>(c.key)), c.hash) << c.key;
    // Entry n is the hash of the first n bytes of the data below, for lengths 0 to 25. The data
    // grows by one byte a round, after its hash was checked, so the first round hashes an empty
    // vector.
    unsigned int const blocks[] = {0xbd49d10d, 0x7e726294, 0x2e824b51, 0xc4544aa8, 0x4cbf540c, 0xb97fb79e, 0x44b99068, 0xaec6d132,
        0x8bef53f7, 0xc86cd358, 0xd0a925a1, 0xa7b75d2b, 0xc58bea83, 0xd72e1d2d, 0xbb58837d, 0x899fac36, 0x0a60c3be, 0xdc5632b3, 0x78f9c859,
        0xe840677b, 0xe470e89a, 0x70a9f134, 0xbed2ffa5, 0x3e3f1094, 0xe9683b2c, 0x35854843};
    std::vector<unsigned char> data;
    for (unsigned int const hash : blocks) {
        auto const size = static_cast<unsigned int>(data.size());
        EXPECT_EQ(SPHashMemory(data.data(), size, size), hash) << size << " bytes";
        // The bytes run 200, 237, 18 and so on: 2 * 37 + 200 = 274, which the cast wraps to 18.
        data.push_back(static_cast<unsigned char>(size * 37 + 200));
    }
}
