/*
 * Checks how a KeyStringMap turns key bytes into small codes and back, first for the four
 * ready-made alphabets and then for maps built from tables given here. Expected codes are noted as
 * runs, which codesOf() spreads over all 256 bytes, so that bytes outside an alphabet are checked,
 * too; their code is -1. The maps built here show which byte and code become the terminator, and
 * which tables are refused.
 */
#include "rq_core/io/KeyStringMap.h"

#include "util/Throws.h"

#include <vector>

using namespace qel;

namespace {

struct CodeRun {
    int first;
    int last;
    int firstCode;
};

/// The codes of all bytes, from runs of bytes with ascending codes.
std::vector<int> codesOf(std::vector<CodeRun> const& runs)
{
    std::vector<int> codes(256, -1);
    // Later runs win. In caseInsensitive, the run from 0xE0 first gives 0xF7 the code 136 + 23 =
    // 159, which the next run replaces by 168.
    for (CodeRun const& run : runs) {
        for (int byte = run.first; byte <= run.last; ++byte)
            codes[static_cast<std::size_t>(byte)] = run.firstCode + byte - run.first;
    }
    return codes;
}

}

TEST(KeyStringMap, HasFourAlphabets)
{
    struct {
        char const* name;
        KeyStringMap const& alphabet;
        int terminator;
        int maxCode;
        std::vector<CodeRun> runs;
    } const cases[] = {
        {"defaultMap", KeyStringMap::defaultMap, 1, 255, {{1, 255, 1}}},
        {"lettersAndNumbers", KeyStringMap::lettersAndNumbers, ':', 63, {{'0', '9', 1}, {'A', 'Z', 11}, {'a', 'z', 37}, {':', ':', 63}}},
        {"urnMap", KeyStringMap::urnMap, '.', 65,
            {{'0', '9', 1}, {'A', 'Z', 11}, {'a', 'z', 37}, {'-', '-', 63}, {':', ':', 64}, {'.', '.', 65}}},
        {"caseInsensitive", KeyStringMap::caseInsensitive, 0x1F, 170,
            {{0x20, 0x5F, 1}, {0x60, 0x60, 66}, {'a', 'z', 34}, {0x7B, 0x7F, 67}, {0x80, 0xDF, 72}, {0xE0, 0xFE, 136}, {0xF7, 0xF7, 168},
                {0xFF, 0xFF, 169}, {0x1F, 0x1F, 170}}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(static_cast<unsigned char>(c.alphabet.terminator()), c.terminator);
        EXPECT_EQ(c.alphabet.minCode(), 1);
        EXPECT_EQ(c.alphabet.maxCode(), c.maxCode);
        std::vector<int> const codes = codesOf(c.runs);
        // Where char is signed, bytes from 128 on are passed as negative values and must still
        // find their entry.
        for (int byte = 0; byte < 256; ++byte)
            EXPECT_EQ(c.alphabet.charToCode(static_cast<char>(byte)), codes[static_cast<std::size_t>(byte)]) << byte;
    }
    // 'A' and 'a' share code 34 (0x41 - 0x20 + 1); the way back gives the capital letter.
    EXPECT_EQ(KeyStringMap::caseInsensitive.codeToChar(34), 'A');
    EXPECT_EQ(KeyStringMap::caseInsensitive.codeToChar(65), 0); // no byte has it
    EXPECT_EQ(KeyStringMap::defaultMap.codeToChar(255), '\xFF');
    EXPECT_EQ(KeyStringMap::defaultMap.codeToChar(-1), 0);
}

// The terminator is the first unused byte in the range, else the byte below it, else the one
// above; byte 0 is passed over. Its code is one less than the smallest in use, or one more than
// the largest if that would be 0. In the first row 'c' is the first gap and 7 the smallest code,
// so 'c' gets 6.
TEST(KeyStringMap, FindsATerminatorOutsideTheAlphabet)
{
    struct {
        char const* reason;
        std::vector<int> table;
        int first;
        int terminator;
        int terminatorCode;
        int minCode;
        int maxCode;
    } const cases[] = {
        {"the first gap", {7, 8, -1, 9, -1, 10}, 'a', 'c', 6, 6, 10},
        {"no gap: below", {5, 6, 7}, 'a', '`', 4, 4, 7},
        {"nothing below: above", {1, 2, 3}, 1, 4, 4, 1, 4},
        {"zero is no key byte, whatever the table says", {9, 2, 3}, 0, 3, 1, 1, 3},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.reason);
        int const last = c.first + static_cast<int>(c.table.size()) - 1;
        KeyStringMap const alphabet(c.table.data(), static_cast<unsigned char>(c.first), static_cast<unsigned char>(last));
        EXPECT_EQ(alphabet.terminator(), c.terminator);
        EXPECT_EQ(alphabet.minCode(), c.minCode);
        EXPECT_EQ(alphabet.maxCode(), c.maxCode);
        EXPECT_EQ(alphabet.charToCode(alphabet.terminator()), c.terminatorCode);
    }
    // Bytes 1 to 255 are all taken and 0 can't serve, so nothing is left for the terminator.
    std::vector<int> const all(255, 1);
    expectException(15, "KeyStringMap: At least one character code must be available for internal use by Trie",
        [&] { KeyStringMap(all.data(), 1, 255); });
    // A map without any key byte is refused, and so is a range that ends before it begins.
    std::vector<int> const none(255, -1);
    expectException(147, "Invalid key string map", [&] { KeyStringMap(none.data(), 1, 255); });
    expectException(147, "Invalid key string map", [&] { KeyStringMap(all.data(), 9, 8); });
}
