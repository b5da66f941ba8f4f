/*
 * Checks IntegerTrie as a map from strings to integers, with the exact bytes it writes and its
 * behaviour on damaged input. Keys pass through a KeyStringMap that turns characters into codes.
 * They share nodes as far as they have to branch, and the rest of each is kept as a tail of text.
 * Comparing stream forms is how the tests tell whether two tries are the same inside, not just in
 * their answers. After a failed read() a trie must be empty and usable.
 */
#include "rq_core/io/IntegerTrie.h"

#include "io/PiecewiseInput.h"
#include "io/RecordedOutput.h"
#include "io/WriteText.h"
#include "rq_core/io/BinaryInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "util/Throws.h"

#include <map>
#include <random>
#include <sstream>

using namespace qel;

namespace {

struct Alphabet {
    char const* name;
    // Refers to one of the library's maps, so a table entry doesn't copy it.
    KeyStringMap const& map;
};
Alphabet const ALPHABETS[] = {
    {"defaultMap", KeyStringMap::defaultMap},
    {"caseInsensitive", KeyStringMap::caseInsensitive},
    {"lettersAndNumbers", KeyStringMap::lettersAndNumbers},
    {"urnMap", KeyStringMap::urnMap},
};

std::string streamFormOf(IntegerTrie const& trie)
{
    RecordedOutput output;
    trie.write(output);
    return output.text;
}

void expectRefused(IntegerTrie& trie, std::string const& streamForm)
{
    PiecewiseInput input(streamForm);
    expectException(1029, "Invalid IntegerTrie data in stream", [&] { trie.read(input); });
    // A refused stream must leave the trie like a new one, with nothing kept of its old keys or of
    // the part already read. The comparison is with a not-found value of 0, so the trie passed in
    // has to use that too.
    EXPECT_EQ(streamFormOf(trie), streamFormOf(IntegerTrie(0, KeyStringMap::defaultMap, nullptr)));
}

/// The field at `offset` with another value.
std::string withField(std::string bytes, std::size_t offset, unsigned int value)
{
    // Fields take four bytes, the highest first. The copy passed by value is changed, so the
    // caller's stream stays good.
    storeValue(reinterpret_cast<unsigned char*>(bytes.data()) + offset, value, std::endian::big);
    return bytes;
}

/// Words that share beginnings, of letters that all alphabets have.
std::string randomWord(std::mt19937& random)
{
    std::string word;
    // Lengths run from 1 to 8. Three draws in four choose among the first four letters and the
    // rest among all twelve, so words often share a beginning and the trie has to branch deep
    // inside.
    for (unsigned long length = 1 + random() % 8; length > 0; --length)
        word += "aBAbcdeX019z"[random() % (random() % 4 ? 4 : 12)];
    return word;
}

}

TEST(IntegerTrie, FindsWholeKeysOnly)
{
    struct {
        KeyStringMap const& alphabet;
        // The position in the list gives the value. No key gets 0, which stands for not found
        // here.
        std::vector<char const*> keys; // with the values 1, 2, 3
        std::vector<std::pair<char const*, int>> found;
    } const cases[] = {
        {KeyStringMap::defaultMap, {"ab", "abc"},
            {{"ab", 1}, {"abc", 2}, {"a", 0}, {"abcd", 0}, {"abd", 0}, {"b", 0}, {"", 0}, {nullptr, 0}}},
        {KeyStringMap::defaultMap, {"\xC3\xA4", "\xC3\xB6"}, {{"\xC3\xA4", 1}, {"\xC3\xB6", 2}, {"\xC3", 0}, {"a\xE4", 0}}},
        {KeyStringMap::caseInsensitive, {"html", "HTTP"}, {{"HTML", 1}, {"hTmL", 1}, {"http", 2}, {"ht", 0}}},
        // The terminator ends keys inside the trie; in a key that is looked up it is just a wrong byte.
        {KeyStringMap::urnMap, {"urn:x:ab"}, {{"urn:x:ab", 1}, {"urn:x:ab.", 0}}},
        {KeyStringMap::urnMap, {"urn:x:ab", "urn:x:abc"}, {{"urn:x:ab", 1}, {"urn:x:ab.", 0}, {"urn:x:ab.zz", 0}, {"urn:x:abc.", 0}}},
        // Nothing is compared that the trie doesn't branch on.
        {KeyStringMap::lettersAndNumbers, {"COMT", "REGS"}, {{"COM ", 0}, {"COMT", 1}}},
        {KeyStringMap::lettersAndNumbers, {}, {{"not in the alphabet", 0}}},
    };
    for (auto const& c : cases) {
        IntegerTrie trie(0, c.alphabet, nullptr);
        int value = 0;
        for (char const* key : c.keys)
            trie.put(key, ++value);
        for (auto const& [key, expected] : c.found)
            EXPECT_EQ(trie.get(key), expected) << (key ? key : "null");
    }
}

TEST(IntegerTrie, RefusesKeysOutsideItsAlphabet)
{
    IntegerTrie trie(-1, KeyStringMap::lettersAndNumbers, nullptr);
    trie.put("COMT", 2);
    trie.put("COML", 3);
    // The stream form shows any trace that a refused put() leaves behind, even one that no lookup
    // would notice.
    std::string const before = streamFormOf(trie);
    char const* const message = "Invalid key character";
    expectException(15, message, [&] { trie.put("COM_", 1); });
    expectException(15, message, [&] { trie.put("-", 1); });
    expectException(15, message, [&] { trie.put("COMT:", 1); }); // the terminator
    // The two keys part after "COM", so the space needs a code and is refused. Where a trie
    // doesn't branch at that point, the same lookup just compares the tail and answers 0.
    expectException(15, message, [&] { trie.get("COM "); });
    // An empty or null key is not stored, and put() answers with the not-found value.
    EXPECT_EQ(trie.put("", 5), -1);
    EXPECT_EQ(trie.put(nullptr, 5), -1);
    EXPECT_EQ(streamFormOf(trie), before);
}

TEST(IntegerTrie, AgreesWithAMap)
{
    for (Alphabet const& alphabet : ALPHABETS) {
        SCOPED_TRACE(alphabet.name);
        std::mt19937 random(7);
        IntegerTrie trie(0, alphabet.map, nullptr);
        // A missing entry reads as 0, which is also the trie's not-found value, so both sides
        // agree on words that haven't been stored yet.
        std::map<std::string, int> expected;
        for (int step = 0; step < 4000; ++step) {
            std::string const word = randomWord(random);
            // The map is keyed by codes, not by characters, so that words which an alphabet treats
            // as equal, like "Ab" and "aB" without regard to case, share one entry as they do in
            // the trie.
            std::string codes;
            for (char const c : word)
                codes += static_cast<char>(alphabet.map.charToCode(c));
            int const value = static_cast<int>(random() % 4);
            ASSERT_EQ(trie.get(word.c_str()), expected[codes]) << word;
            // Like put(), std::exchange() stores the new value and returns the one before.
            ASSERT_EQ(trie.put(word.c_str(), value), std::exchange(expected[codes], value)) << word;
            if (step % 500 == 0)
                trie.validate();
        }
        trie.validate();

        std::string const streamForm = streamFormOf(trie);
        EXPECT_EQ(streamFormOf(IntegerTrie(trie)), streamForm);
        PiecewiseInput input(streamForm, 7);
        IntegerTrie loaded(0, alphabet.map, nullptr);
        loaded.read(input);
        EXPECT_EQ(streamFormOf(loaded), streamForm);

        // The loaded trie must also carry on like the original. The same new key has to go to the
        // same nodes and cells, which takes a free list and hints restored as they were.
        EXPECT_EQ(trie.put("next", 5), loaded.put("next", 5));
        EXPECT_EQ(streamFormOf(trie), streamFormOf(loaded));
        trie.clear();
        EXPECT_EQ(trie.get("next"), 0);
    }
}

// Files hold tries as they lie in memory, so every key has its one place. The checksums come from an independent implementation.
TEST(IntegerTrie, PlacesEveryNodeAsStoredTriesHaveIt)
{
    struct {
        char const* keys;
        // The length of the stream form in bytes, compared first because it tells a wrong amount
        // of storage from wrong contents.
        std::size_t size;
        unsigned int checksum;
    } const cases[] = {
        {"charset font-face import media namespace page", 1496, 0x76C0E53F},
        {"a abbr acronym address applet area article aside audio b base basefont bdi bdo bgsound big blockquote body br button canvas "
         "caption "
         "center cite code col colgroup command datalist dd del details dfn dialog dir div dl dt em embed fieldset figcaption figure font "
         "footer form frame frameset h1 h2 h3 h4 h5 h6 head header hgroup hr html i iframe image img input ins isindex kbd keygen label "
         "legend lh li link listing map mark marquee math menu meta meter nav nobr noembed noframes noscript object ol optgroup option "
         "output "
         "p param plaintext pre progress q rp rt ruby s samp script section select small source spacer span strike strong style sub "
         "summary "
         "sup super svg table tbody td textarea tfoot th thead time title tr track tt u ul var video wbr xmp",
            5204, 0x68D161CB},
    };
    for (auto const& c : cases) {
        IntegerTrie trie(0, KeyStringMap::defaultMap, nullptr);
        std::istringstream keys(c.keys);
        // Keys are added in the order listed and numbered from 1. Both are part of the checksum,
        // so the list must not be sorted or extended.
        int value = 0;
        for (std::string key; keys >> key;)
            trie.put(key.c_str(), ++value);
        std::string const streamForm = streamFormOf(trie);
        EXPECT_EQ(streamForm.size(), c.size);
        CRC32Checksum checksum;
        checksum.update(reinterpret_cast<unsigned char const*>(streamForm.data()), static_cast<int>(streamForm.size()));
        // Another choice of free nodes would still find every key, but would change this value.
        EXPECT_EQ(checksum.value32(), c.checksum);
    }
}

TEST(IntegerTrie, PrintsItsTree)
{
    IntegerTrie trie(0, KeyStringMap::urnMap, nullptr);
    RecordedOutput output;
    trie.dump(output);
    EXPECT_EQ(output.text, "");
    trie.put("ab", 5);
    trie.put("abc", 6);
    trie.put("abde", 7);
    trie.put("x", 8);
    // Removing a key leaves its node and tail in place. The dump below shows "x" still there, but
    // without a value in brackets.
    trie.remove("x");
    trie.dump(output);
    // Each line gives a node's index as its parent's base plus a code, so (38)=1+a[37]. What
    // follows is the base for its own children, or the tail in quotes and the value. The key "ab"
    // ends where "abc" goes on, so it has a node for the terminator, which is a dot in this
    // alphabet.
    EXPECT_EQ(output.text,
        "(1) ->1\n"
        "\t(38)=1+a[37] ->1\n"
        "\t\t(39)=1+b[38] ->1\n"
        "\t\t\t(40)=1+c[39] \".\" [6]\n"
        "\t\t\t(41)=1+d[40] \"e.\" [7]\n"
        "\t\t\t(66)=1+.[65] \"\" [5]\n"
        "\t(61)=1+x[60] \".\"\n");
    // The caller's output stays open after dump().
    EXPECT_EQ(output.closed, 0);
}

TEST(IntegerTrie, StoresAnEmptyTrieToo)
{
    IntegerTrie const empty(0, KeyStringMap::defaultMap, nullptr);
    empty.validate();
    std::string const streamForm = streamFormOf(empty);
    EXPECT_EQ(streamForm.size(), 60u);
    PiecewiseInput input(streamForm);
    IntegerTrie trie(0, KeyStringMap::defaultMap, nullptr);
    // Reading replaces what the trie held, even when the stream has no keys.
    trie.put("old", 1);
    trie.read(input);
    EXPECT_EQ(trie.get("old"), 0);
    EXPECT_EQ(streamFormOf(trie), streamForm);
}

TEST(IntegerTrie, RefusesDamagedStreams)
{
    IntegerTrie trie(0, KeyStringMap::defaultMap, nullptr);
    trie.put("one", 1);
    trie.put("onset", 2);
    std::string const good = streamFormOf(trie);
    std::size_t const tails = good.size() - 4 - 4 * 4 - 16; // their section: a marker, three counts and four cells

    // Tries every length below 50 and then ever larger steps, which keeps the number of reads
    // small. Whatever the cut, a stream that ends early must be refused.
    for (std::size_t size = 0; size < good.size(); size += 1 + size / 50)
        expectRefused(trie, good.substr(0, size));
    struct {
        char const* reason;
        // Counted in bytes. The nodes begin at 36 and take 12 bytes each for base, check and
        // value. Node 0 comes first, so the root's base is at 36 + 12 and the check of node 2 at
        // 36 + 12 * 2 + 4.
        std::size_t offset;
        unsigned int value;
    } const cases[] = {
        {"a marker", 0, 0xEEEE0002},
        {"more keys than nodes", 8, 0x7FFFFFFF},
        {"the format", 12, 5},
        {"another not-found value", 16, 1},
        {"a capacity that no trie of this size has", 24, 0x7FFFFFFF},
        {"more nodes than capacity", 28, 513},
        {"the first free node", 32, 1},
        {"the root's base", 36 + 12, 0x7FFFFFFF},
        {"a parent", 36 + 12 * 2 + 4, 0x80000000},
        {"more cells than the stream can fill", tails + 4, 0x7FFFFFFF},
        {"the end of the cells", tails + 8, 0x7FFFFFFF},
        {"the hint", tails + 12, 0},
        {"the last marker", good.size() - 4, 0},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.reason);
        expectRefused(trie, withField(good, c.offset, c.value));
    }

    PiecewiseInput length(withField(good, 4, 0)); // a wrong total length changes nothing
    trie.read(length);
    EXPECT_EQ(trie.get("onset"), 2);
}

// Stored tries may hold keys that put() refuses.
TEST(IntegerTrie, FindsStoredKeysWithOtherCharacters)
{
    IntegerTrie trie(0, KeyStringMap::urnMap, nullptr);
    trie.put("urn:a-b", 1);
    std::string streamForm = streamFormOf(trie);
    // The letters lie in the tail as plain text, so they can be exchanged in the bytes. The length
    // stays the same, and with it every index and count.
    streamForm.replace(streamForm.find("a-b"), 3, "a_b");
    PiecewiseInput input(streamForm);
    trie.read(input);
    EXPECT_EQ(trie.get("urn:a_b"), 1);
    // No branch is needed to compare a tail, so "/" gets no code and is simply a mismatch.
    EXPECT_EQ(trie.get("urn:a/b"), 0);
    expectException(15, "Invalid key character", [&] { trie.put("urn:a-c", 2); }); // it would have to branch there
    EXPECT_EQ(trie.get("urn:a_b"), 1);
}

TEST(IntegerTrie, IsSafeWithWhateverItAccepts)
{
    std::mt19937 random(11);
    IntegerTrie trie(0, KeyStringMap::lettersAndNumbers, nullptr);
    for (int i = 0; i < 20; ++i)
        trie.put(randomWord(random).c_str(), i);
    std::string const good = streamFormOf(trie);
    int accepted = 0;
    for (int round = 0; round < 1500; ++round) {
        // Two extremes, and small numbers of either sign that could pass for indexes or links in a
        // trie of this size.
        unsigned int const values[]
            = {0x7FFFFFFF, 0x80000000, static_cast<unsigned int>(random() % 600), static_cast<unsigned int>(-(random() % 600))};
        // Picks a whole field from offset 24 up to the last one. The product is taken after the
        // remainder, which keeps the offset a multiple of four.
        PiecewiseInput input(withField(good, 24 + random() % (good.size() / 4 - 6) * 4, values[random() % 4]));
        try {
            trie.read(input);
        } catch (IOException const&) {
            // A refusal is a good outcome. Only streams that were taken go on to the calls below.
            continue;
        }
        ++accepted;
        for (int i = 0; i < 40; ++i) {
            try {
                trie.put(randomWord(random).c_str(), static_cast<int>(random() % 3));
            } catch (Exception const& e) {
                ASSERT_STREQ(e.message().value(), "Invalid key character"); // a tail without its end
            }
            // Outside the try block, since looking up words of this alphabet must not throw,
            // whatever was read.
            trie.get(randomWord(random).c_str());
        }
        // The trie has to be consistent after the new keys too, not just after loading.
        trie.validate();
    }
    // If nearly all streams were refused, the loop would prove little about the accepted ones.
    EXPECT_GT(accepted, 100);
}

TEST(IntegerTrie, IsEmptyAfterAnyFailedRead)
{
    IntegerTrie trie(0, KeyStringMap::defaultMap, nullptr);
    trie.put("key", 1);
    std::string const good = streamFormOf(trie);

    PiecewiseInput badDisk(good);
    // The stream breaks off with an error of its own in the middle of the data. That error must
    // reach the caller unchanged, not as a complaint about invalid data.
    badDisk.failsAt = 100;
    expectException(5, "Input/output error", [&] { trie.read(badDisk); });
    EXPECT_EQ(trie.get("key"), 0);

    // In a record that is too short for it
    RecordedOutput output;
    BinaryOutputStream writer(output);
    writer.beginRecord("COMT");
    // Only the first 100 bytes go into the record, so its end stands in the way of the rest.
    writeText(writer, good.substr(0, 100));
    writer.endRecord();
    PiecewiseInput input(output.text);
    BinaryInputStream reader(input);
    reader.beginRecord();
    // The failed read above emptied the trie, so it needs a key again for the last check to mean
    // anything.
    trie.put("key", 1);
    expectException(1029, "Invalid IntegerTrie data in stream", [&] { trie.read(reader); });
    EXPECT_EQ(trie.get("key"), 0);
}
