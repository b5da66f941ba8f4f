/*
 * Loads character maps, which give a Unicode character for each of 256 codes, and converts
 * characters through them. A map is built in or is expanded from a small program in the host's map
 * file; a MapFile plays that host and is made before the CharMaps that start the library. A
 * Conversion then takes a character from its source set to Unicode and on to the first target that
 * has it. Many tests damage the file or let the host fault, and check that other maps still load
 * and no lock stays taken.
 */
#include "win32v/rqcore/MapFile.h"
#include "win32v/rqcore/Runtime.h"

#include <gtest/gtest.h>

#include <iconv.h>

#include <algorithm>
#include <numeric>
#include <string>

namespace {

// The low byte is free for a lead byte: SHIFT_JIS | 0x82 names the page of the characters that
// begin with 0x82.
constexpr unsigned int SHIFT_JIS = 0x13A40000;
constexpr unsigned int CODE_PAGE_437 = 0x11B50100;
constexpr unsigned int CODE_PAGE_1252 = 0x14E40100;
constexpr unsigned int EBCDIC = 0x40250100;
constexpr unsigned int MACINTOSH_ROMAN = 0x80000100;

/// The maps between start and end, with or without a MapFile.
class CharMaps {
public:
    // The maps need the locks and bail-out points of m_runtime, so they start in the body, after
    // it is built. The destructor ends them before m_runtime goes. A MapFile must already exist
    // here, or the start yields 2304 for a missing file.
    CharMaps()
        : m_runtime(THREADMODEL_PTHREADS)
    {
        CharMapHost const host = MapFile::host();
        startResult = Win32VCharMapInit(&host);
    }
    CharMaps(CharMaps const&) = delete;
    CharMaps& operator=(CharMaps const&) = delete;
    ~CharMaps() { Win32VCharMapDeInit(); }

    unsigned int startResult;

private:
    Runtime m_runtime;
};

// The map is indexed by code and holds characters. The last argument 0 asks for this order; 1
// would give pairs sorted by character. A map that can't be had must leave the pointer null and
// return 18, which is checked at every load.
unsigned short const* loadMap(unsigned int id)
{
    void const* map = nullptr;
    unsigned int const result = Win32VCMLoadUnicodeMap(id, &map, 0);
    EXPECT_EQ(result, map ? 0u : 18u);
    return static_cast<unsigned short const*>(map);
}

/// Text for messages: target and code.
std::string textOf(CharMapResult const& result)
{
    return std::to_string(result.target) + ":" + std::to_string(result.code);
}

// Holds one state from Win32VCreateMap to Win32VReleaseMap. It can't be copied, as two copies
// would release the same state. The position of a set in targets is the number that comes back as
// the result's target.
class Conversion {
public:
    Conversion(unsigned int source, std::vector<unsigned int> const& targets, unsigned short unmappable = 0)
    {
        CharMapRequest request{0, unmappable, static_cast<unsigned short>(targets.size()), 0, 0, source, {}};
        std::copy(targets.begin(), targets.end(), request.targets);
        EXPECT_EQ(Win32VCreateMap(&m_state, &request), 0u);
    }
    Conversion(Conversion const&) = delete;
    Conversion& operator=(Conversion const&) = delete;
    ~Conversion() { Win32VReleaseMap(&m_state); }

    std::string operator()(unsigned int character)
    {
        // Values that no case expects, so a call that leaves the result alone is noticed.
        CharMapResult result{0xFFFF, 0xFFFF};
        Win32VMapCharRtn(&m_state, character, &result);
        return textOf(result);
    }

private:
    CharMapState m_state;
};

/// What the C library makes of one character, or nothing.
std::u16string decoded(iconv_t converter, std::string bytes)
{
    char16_t units[2];
    char* in = bytes.data();
    std::size_t inSize = bytes.size();
    char* out = reinterpret_cast<char*>(units);
    std::size_t outSize = sizeof units;
    // Forgets what an earlier, failed character may have left in the converter.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    // Anything but 0 is an error or an inexact conversion, and both count as no character. A lead
    // byte without its second byte ends here too.
    if (iconv(converter, &in, &inSize, &out, &outSize) != 0)
        return {};
    // outSize is what is left of the 4 bytes: one unit leaves 2, and (4 - 2) / 2 is 1.
    return {units, (sizeof units - outSize) / 2};
}

/// Shift-JIS as a map file has it: a map for the single bytes, and one for each lead byte.
std::vector<MapFile::Map> shiftJisMaps()
{
    std::vector<MapFile::Map> maps;
    iconv_t const converter = iconv_open("UTF-16LE", "CP932");
    for (unsigned int lead = 0; lead < 256; ++lead) {
        // The program sets the place to 0 and announces a list of 255 values. The count is a
        // single byte, so the list ends at code 254.
        Bytes program{5, 0, 7, 255};
        bool hasCharacters = false;
        for (unsigned int low = 0; low < 255; ++low) {
            std::string const bytes
                = lead ? std::string{static_cast<char>(lead), static_cast<char>(low)} : std::string{static_cast<char>(low)};
            std::u16string const units = decoded(converter, bytes);
            // A byte that is no lead byte decodes together with the next one as two characters.
            // Such pairs count as nothing, or each ordinary letter would seem to have a page.
            char16_t const unit = units.size() == 1 ? units[0] : u'\0';
            hasCharacters = hasCharacters || unit;
            program.insert(program.end(), {static_cast<unsigned char>(unit >> 8), static_cast<unsigned char>(unit)});
        }
        program.push_back(1);
        // Without this check each of the 256 bytes would get a page, and the conversions could not
        // meet a missing one.
        if (hasCharacters)
            maps.push_back({SHIFT_JIS | lead, program});
    }
    iconv_close(converter);
    return maps;
}

}

TEST(CharacterMaps, BuiltInOnesAreThoseOfTheCLibrary)
{
    CharMaps const maps;
    EXPECT_EQ(maps.startResult, 2304u); // no map file
    struct {
        unsigned int id;
        char const* name;
        std::u16string others; ///< characters for which the C library has another choice
    } const cases[] = {
        {0x10000100, "ISO-8859-1", u""},
        {CODE_PAGE_437, "CP437", u""},
        {0x13520100, "CP850", u""},
        {CODE_PAGE_1252, "CP1252", u"\u0081\u008D\u008F\u0090\u009D"},
        {EBCDIC, "CP037", u""},
        {MACINTOSH_ROMAN, "MACINTOSH", u"\u2206\uF8FF"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.name);
        unsigned short const* const map = loadMap(c.id);
        ASSERT_NE(map, nullptr);
        iconv_t const converter = iconv_open("UTF-16LE", c.name);
        std::u16string others;
        for (unsigned int code = 0; code < 256; ++code) {
            // A code that the C library can't decode gives an empty text and differs as well. That
            // is how 0x81 and four more codes of CP1252, which the built-in map passes on
            // unchanged, come to be listed.
            if (decoded(converter, {static_cast<char>(code)}) != std::u16string{map[code]})
                others += map[code];
        }
        iconv_close(converter);
        EXPECT_EQ(others, c.others);
    }
    // With CHARSET_AS_UNICODE these sets have a map in which the code is the character.
    for (unsigned int const id : {0x00080101u, 0x00080109u, 0x201A0100u}) {
        unsigned short const* const map = loadMap(id | CHARSET_AS_UNICODE);
        EXPECT_EQ(map[1], 1);
        EXPECT_EQ(map[255], 255);
    }
    EXPECT_EQ(loadMap(0), nullptr);
    EXPECT_EQ(loadMap(SHIFT_JIS), nullptr);
}

TEST(CharacterMaps, ComeSortedByCharacterToo)
{
    CharMaps const maps;
    void const* map = nullptr;
    ASSERT_EQ(Win32VCMLoadUnicodeMap(CODE_PAGE_437, &map, 1), 0u);
    auto const* const pairs = static_cast<CharMapPair const*>(map);
    EXPECT_TRUE(std::is_sorted(pairs, pairs + 256, [](CharMapPair const& a, CharMapPair const& b) { return a.character < b.character; }));
    // U+25A0 is the highest character of the code page, so its code 0xFE comes last here instead
    // of 0xFF.
    EXPECT_EQ(pairs[255].character, 0x25A0);
    EXPECT_EQ(pairs[255].code, 0xFE);
}

TEST(CharacterMaps, AreExpandedFromPrograms)
{
    CharMaps const maps;
    // A program starts at place 1, and each value moves the place on by one. Opcode 5 sets the
    // place, 6 is followed by one value with its high byte first, 7 by a count and values, 8 by a
    // count and the first of consecutive values, 9 by a count, a shared high byte and low bytes,
    // 10 by a count and a value to repeat. 11 copies part of another map: the codes 10 to 11 get
    // what CODE_PAGE_437 has from 0x80 on. 4 takes a whole map, and 1 ends the program.
    struct {
        char const* what;
        Bytes program;
        std::vector<std::pair<int, int>> values; ///< those that aren't 0
    } const cases[] = {
        {"a place", {5, 65, 6, 0, 0x41, 1}, {{65, 0x41}}},
        {"opcodes that do nothing", {6, 1, 2, 0, 12, 200, 6, 3, 4, 1}, {{1, 0x102}, {2, 0x304}}},
        {"lists and counts", {7, 2, 1, 2, 3, 4, 8, 2, 0, 0xFF, 1}, {{1, 0x102}, {2, 0x304}, {3, 0xFF}, {4, 0x100}}},
        {"low bytes and repeats", {9, 2, 0x21, 5, 6, 10, 2, 7, 8, 1}, {{1, 0x2105}, {2, 0x2106}, {3, 0x708}, {4, 0x708}}},
        {"beyond the last code", {5, 255, 10, 3, 0, 7, 1}, {{255, 7}}},
        {"a part, which leaves the place", {11, 0x11, 0xB5, 1, 0, 10, 11, 0x80, 6, 0, 9, 1}, {{1, 9}, {10, 0xC7}, {11, 0xFC}}},
        {"a part beyond the end", {11, 0x11, 0xB5, 1, 0, 10, 12, 0xFE, 1}, {{10, 0x25A0}, {11, 0xA0}}},
        {"a part that ends before it begins", {11, 0x11, 0xB5, 1, 0, 12, 10, 0x80, 1}, {}},
        {"a map that doesn't exist", {6, 0, 5, 4, 0x12, 0x34, 0x56, 0x78, 1}, {{1, 5}}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        unsigned short values[256];
        // The call has to clear the codes that a program doesn't set; any left over would show up
        // as 0xAAAA.
        std::fill_n(values, 256, 0xAAAA);
        EXPECT_EQ(Win32VCMUncompressMap(values, c.program.data()), 1u);
        std::vector<std::pair<int, int>> set;
        for (int i = 0; i < 256; ++i) {
            if (values[i])
                set.emplace_back(i, values[i]);
        }
        EXPECT_EQ(set, c.values);
    }

    Bytes const tooFar{10, 255, 0, 1, 10, 255, 0, 1, 10, 2, 0, 1, 1};
    unsigned short values[256];
    // The runs of 255, 255 and 2 would move the place from 1 to 513. Going a little past 255 is
    // accepted, as with the three repeats from 255 above, but this bails out, and the lock must be
    // free afterwards.
    EXPECT_EQ(qel::protectedCall([&] { Win32VCMUncompressMap(values, tooFar.data()); }), 18u);
    EXPECT_EQ(SPCreateCriticalSection("Data.CharMap")->LockCount(), 0);
}

TEST(CharacterMaps, ComeFromTheHostsFile)
{
    // The first two name each other, the third itself. Two have damaged programs, one of them names a good map first.
    MapFile file({
        {0x00080109, {3, 0, 1, 1}},
        {0x20300100, {6, 0, 1, 4, 0x20, 0x31, 1, 0, 5, 1, 6, 0, 2, 1}},
        {0x20310100, {3, 0, 7, 11, 0x20, 0x30, 1, 0, 3, 3, 1, 1}},
        {0x20320100, {3, 0, 8, 4, 0x20, 0x32, 1, 0, 1}},
        {0x20330100, {2}},
        {0x20340100, {4, 0x20, 0x32, 1, 0, 6}},
        {0x20350100, {4, 0x20, 0x32, 1, 0, 5, 2, 6, 0, 9, 1}},
        {0x80000100, {3, 0, 1, 1}},
    });
    {
        CharMaps const maps;
        EXPECT_EQ(maps.startResult, 0u);
        // The map is first filled from the one it names, which gives 7 at code 255, and then code
        // 1 is set to 2.
        EXPECT_EQ(loadMap(0x20300100)[1], 2);
        EXPECT_EQ(loadMap(0x20300100)[255], 7);
        // The program asks for code 1 of the first map here, which is 2. As the two name each
        // other, that part is left out and the 7 from the fill stays.
        EXPECT_EQ(loadMap(0x20310100)[3], 7);
        EXPECT_EQ(loadMap(0x20320100)[9], 8);
        EXPECT_EQ(loadMap(0x20330100), nullptr);
        // The map that it names is good, but the program breaks off after opcode 6. Nothing of a
        // damaged map may be handed out, not even the good part.
        EXPECT_EQ(loadMap(0x20340100), nullptr);
        // Code 2 is set after the other map was taken over, and its neighbour still has that map's
        // 8.
        EXPECT_EQ(loadMap(0x20350100)[2], 9);
        EXPECT_EQ(loadMap(0x20350100)[3], 8);
        // A built-in map is better than one of the file, unless nothing is known of its set.
        EXPECT_EQ(loadMap(MACINTOSH_ROMAN)[65], 65);
        // For this id the file wins: it fills the map with 1, where a built-in one with code as
        // character would have 65.
        EXPECT_EQ(loadMap(0x00080109)[65], 1);
        EXPECT_EQ(file.timesOpened, 2);
    }
    // Read after the maps have ended, so that each opening must have its closing by now.
    EXPECT_EQ(file.timesClosed, 2);
}

TEST(CharacterMaps, MayBeMoreThanAreKept)
{
    std::vector<MapFile::Map> fileMaps;
    // Each map is filled with its own number, split into two bytes: 300 is 1 and 44.
    for (unsigned int i = 0; i < 1100; ++i)
        fileMaps.push_back({0x20300100 + (i << 16), {3, static_cast<unsigned char>(i >> 8), static_cast<unsigned char>(i), 1}});
    MapFile const file(fileMaps);
    CharMaps const maps;
    for (unsigned int i = 0; i < 3300; ++i) {
        // 7 and 1100 have no common divisor, so the steps reach each map once before any comes
        // again, three times in all. A map that was dropped in between must be built anew with the
        // same values.
        MapFile::Map const& map = fileMaps[i * 7 % fileMaps.size()];
        int const value = map.program[1] << 8 | map.program[2];
        ASSERT_EQ(loadMap(map.id)[255], value);
        void const* sorted = nullptr;
        ASSERT_EQ(Win32VCMLoadUnicodeMap(map.id, &sorted, 1), 0u);
        // All 256 pairs have the same character, so the last one is as good as any.
        ASSERT_EQ(static_cast<CharMapPair const*>(sorted)[255].character, value);
    }
}

TEST(CharacterMaps, ShareNoBytes)
{
    // Or a small file could hold thousands of large maps that name one another.
    Bytes bytes = MapFile::bytesOf({{0x20300100, {3, 0, 1, 1}}, {0x20310100, {1}}, {0x20320100, {1}}, {0x20330100, {3, 0, 4, 1}}});
    unsigned int const first = qel::loadValue<unsigned int>(&bytes[20], std::endian::big);
    // Moves the boundary at offset 36 back to where the directory says the first map's bytes
    // start. The second and the third map, which meet at that boundary, are refused, while the
    // first and the fourth still load.
    qel::storeValue(&bytes[36], first, std::endian::big);
    MapFile const file(bytes);
    CharMaps const maps;
    EXPECT_EQ(loadMap(0x20300100)[1], 1);
    EXPECT_EQ(loadMap(0x20310100), nullptr);
    EXPECT_EQ(loadMap(0x20320100), nullptr);
    EXPECT_EQ(loadMap(0x20330100)[1], 4);
}

TEST(CharacterMaps, GoOnAfterABailOutInTheHost)
{
    MapFile file({{0x20300100, {4, 0x20, 0x31, 1, 0, 1}}, {0x20310100, {3, 0, 7, 1}}, {0x20320100, {3, 0, 8, 1}}});
    CharMaps const maps;
    // One map is loaded while the host still works, so the faults below hit a file that is already
    // in use.
    EXPECT_EQ(loadMap(0x20320100)[1], 8);
    file.faultyFrom = 0;
    EXPECT_EQ(loadMap(0x20300100), nullptr);
    // The source map can't be loaded, yet the conversion is created and gives the replacement for
    // everything.
    EXPECT_EQ(Conversion(0x20310100, {CODE_PAGE_437}, '?')(1), textOf({0, '?'}));
    EXPECT_EQ(SPCreateCriticalSection("Data.CharMap")->LockCount(), 0);
    file.faultyFrom = SIZE_MAX;
    // The failure must not be remembered: as soon as the host can read again, the same id loads.
    EXPECT_EQ(loadMap(0x20300100)[1], 7);

    // Behind the header, in the directory.
    file.faultyFrom = 16;
    // Starts the maps anew inside the first start, so the directory has to be read again and meets
    // the fault. Built-in maps don't depend on it.
    CharMaps const others;
    EXPECT_EQ(loadMap(0x20300100), nullptr);
    EXPECT_EQ(loadMap(CODE_PAGE_437)[0x80], 0xC7);
    file.faultyFrom = SIZE_MAX;
    EXPECT_EQ(loadMap(0x20300100)[1], 7);
}

TEST(CharacterMaps, LookForAMissingFileOnce)
{
    // Static, because a lambda that captures something could not become the host's function
    // pointer.
    static int s_calls = 0;
    CharMapHost const host = {[](CharMapStream**, unsigned int, char const*, unsigned int) {
                                  ++s_calls;
                                  return 2u;
                              },
        0, "missing"};
    CharMaps const maps;
    // Replaces the host that CharMaps has set. The start and the nine conversions after it may
    // together ask for the file only once.
    EXPECT_EQ(Win32VCharMapInit(&host), 2304u);
    Conversion convert(0x20300100, {CODE_PAGE_437}, '?');
    for (unsigned int code = 1; code < 10; ++code)
        EXPECT_EQ(convert(code), textOf({0, '?'}));
    EXPECT_EQ(s_calls, 1);
}

TEST(CharacterMaps, SurviveDamagedFiles)
{
    Bytes const good = MapFile::bytesOf({{0x20300100, {3, 0, 1, 1}}, {0x20310100, {3, 0, 2, 1}}});
    struct {
        char const* what;
        std::size_t offset;
        unsigned int value;
        bool hasFirst;
        bool hasSecond;
    } const cases[] = {
        {"intact", 0, 0xFF564D52, true, true},
        {"another signature", 0, 0xFF564D53, false, false},
        {"a directory inside the header", 20, 15, false, false},
        {"a directory of one entry", 20, 31, false, false},
        {"a directory beyond the end", 20, 0x70000, false, false},
        {"a huge directory", 20, 0xFFFFFFF0, false, false},
        {"a map that ends before it begins", 28, 40, false, true},
        {"a map that is too large", 36, 0x20000, true, false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        Bytes bytes = good;
        // Overwrites one big-endian word of a good file. Damage to the header or directory costs
        // both maps, damage to one map's entry only that map, and the built-in ones load in any
        // case.
        qel::storeValue(&bytes[c.offset], c.value, std::endian::big);
        MapFile const file(bytes);
        CharMaps const maps;
        EXPECT_EQ(loadMap(0x20300100) != nullptr, c.hasFirst);
        EXPECT_EQ(loadMap(0x20310100) != nullptr, c.hasSecond);
        EXPECT_EQ(loadMap(CODE_PAGE_437)[0x80], 0xC7);
    }
}

TEST(CharacterMaps, ConvertToTheFirstTargetThatHasTheCharacter)
{
    std::vector<MapFile::Map> fileMaps = shiftJisMaps();
    // Page 0xA4 has U+3042 at code 0xA2. A set with 7 bits in each byte drops the top bits, so the
    // conversion to JIS gives 0x2422.
    fileMaps.insert(fileMaps.begin(), {0x0F0500A4, {5, 0xA2, 6, 0x30, 0x42, 1}});
    MapFile const file(fileMaps);
    CharMaps const maps;
    constexpr unsigned int JIS = 0x0F050000; // 7 bits in each byte
    // In CP1252, 0xE9 is é, which CODE_PAGE_437 has at 0x82. 0xD8 is Ø, which only the second
    // target has, hence number 1. An unknown target is passed over but keeps its number. Curly
    // quotes fall back to straight ones before the replacement is used. A target with
    // CHARSET_AS_UNICODE yields the character instead of its code. Code 0 stays 0, although a 0 in
    // a map otherwise means that there is no character.
    struct {
        unsigned int source;
        std::vector<unsigned int> targets;
        unsigned int character;
        CharMapResult result;
    } const cases[] = {
        {CODE_PAGE_1252, {CODE_PAGE_437, 0x13520100}, 0xE9, {0, 0x82}},
        {CODE_PAGE_1252, {CODE_PAGE_437, 0x13520100}, 0xD8, {1, 0x9D}},
        {CODE_PAGE_1252, {CODE_PAGE_437 | CHARSET_AS_UNICODE}, 0xE9, {0, 0xE9}},
        {CODE_PAGE_1252, {CODE_PAGE_1252 | CHARSET_AS_UNICODE}, 0x80, {0, 0x20AC}},
        {CODE_PAGE_1252, {CHARSET_UNICODE}, 0x80, {0, 0x20AC}},
        {CODE_PAGE_1252, {CODE_PAGE_437}, 0x92, {0, '\''}},
        {CODE_PAGE_1252, {CODE_PAGE_437}, 0x93, {0, '"'}},
        {CODE_PAGE_1252, {EBCDIC}, 0x92, {0, 0x7D}},
        {CODE_PAGE_1252, {EBCDIC}, 0x93, {0, 0x7F}},
        {CODE_PAGE_1252, {EBCDIC | CHARSET_AS_UNICODE}, 0x93, {0, '"'}},
        {CODE_PAGE_1252, {CODE_PAGE_437}, 0x80, {0, '?'}},
        {CODE_PAGE_1252, {0x77770100, CODE_PAGE_437}, 0xE9, {1, 0x82}}, // no such set
        {CHARSET_UNICODE, {CODE_PAGE_437, SHIFT_JIS}, 0xE9, {0, 0x82}},
        {CHARSET_UNICODE, {CODE_PAGE_437, SHIFT_JIS}, 0x3042, {1, 0x82A0}},
        {CHARSET_UNICODE, {CODE_PAGE_437, SHIFT_JIS}, 0x0E01, {0, '?'}},
        {CHARSET_UNICODE, {SHIFT_JIS | CHARSET_AS_UNICODE}, 0x3042, {0, 0x3042}},
        {CHARSET_UNICODE, {CHARSET_UNICODE}, 0x0E01, {0, 0x0E01}},
        {CHARSET_UNICODE, {CHARSET_UNICODE | CHARSET_AS_UNICODE}, 0x0E01, {0, 0x0E01}},
        {CHARSET_UNICODE, {0x14B10000}, 0x0E01, {0, 0x0E01}},
        {CHARSET_UNICODE, {JIS}, 0x3042, {0, 0x2422}},
        {SHIFT_JIS, {CHARSET_UNICODE}, 0x82A0, {0, 0x3042}},
        {SHIFT_JIS, {JIS, CODE_PAGE_437}, 0x82A0, {0, 0x2422}},
        {SHIFT_JIS, {SHIFT_JIS}, 0x82A0, {0, 0x82A0}},
        {SHIFT_JIS, {CODE_PAGE_437}, 0x0541, {0, '?'}}, // no such page
        {SHIFT_JIS, {CODE_PAGE_437}, 0x81, {0, '?'}},   // no such code
        {SHIFT_JIS, {CHARSET_UNICODE}, 0x81, {0, '?'}},
        {SHIFT_JIS, {CODE_PAGE_437}, 0, {0, 0}},
        {SHIFT_JIS, {CHARSET_UNICODE}, 0, {0, 0}},
        {SHIFT_JIS | 0x82, {SHIFT_JIS}, 0xA0, {0, 0x82A0}},
        {0x10100, {CODE_PAGE_1252}, 0x80, {0, 0x80}},
        {MACINTOSH_ROMAN, {0x20100}, 0x80, {0, 0x80}},
        {0x20000100, {0x20000100}, 0xF041, {0, 0x41}}, // a symbol font
        {0x201B0100, {CODE_PAGE_437}, 0xF041, {0, 0xF041}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.source << " " << c.character);
        Conversion convert(c.source, c.targets, '?');
        EXPECT_EQ(convert(c.character), textOf(c.result));
        // More pages than a state has at hand, and one of them again.
        for (unsigned int const page : {0x2500u, 0x8200u, 0x0000u})
            convert(page);
        // The answer must be the same when the page has to be fetched again.
        EXPECT_EQ(convert(c.character), textOf(c.result));
    }
}

TEST(CharacterMaps, ReplaceCharactersThatNoTargetHas)
{
    CharMaps const maps;
    // The replacement is itself a Unicode character that is looked up in the targets: 0xD8 is
    // found in the second as 0x9D. If no target has it, as with 0x3042, a space is used and not
    // the global one. The global character counts only when the request has 0.
    struct {
        unsigned short unmappable;
        unsigned short global;
        CharMapResult result;
    } const cases[] = {
        {0, 0, {0, 0}},
        {0, '?', {0, '?'}},
        {0xD8, '?', {1, 0x9D}}, // only the second target has it
        {0x3042, '?', {0, ' '}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << c.unmappable << " " << c.global);
        Win32VCMSetGlobalUnMappableChar(c.global);
        EXPECT_EQ(Win32VCMGetGlobalUnMappableChar(), c.global);
        EXPECT_EQ(Conversion(CHARSET_UNICODE, {CODE_PAGE_437, 0x13520100}, c.unmappable)(0x0E01), textOf(c.result));
    }

    // Without a conversion the process's own character is all there is.
    CharMapState state;
    // A count of 17 targets is refused. The state must still be usable: it maps even 'a' to the
    // global '?', left from the last case, and can be released.
    CharMapRequest request{0, 0, 17, 0, 0, CHARSET_UNICODE, {}};
    EXPECT_EQ(Win32VCreateMap(&state, &request), 18u);
    CharMapResult result;
    Win32VMapCharRtn(&state, 'a', &result);
    EXPECT_EQ(textOf(result), textOf({0, '?'}));
    EXPECT_EQ(Win32VReleaseMap(&state), 0u);
    // The character belongs to the whole process and would otherwise change the results of later
    // tests.
    Win32VCMSetGlobalUnMappableChar(0);
}

TEST(CharacterMaps, HaveNumbersInTheFontInterfaceOfWindows)
{
    // The results are character set numbers of Windows fonts: 0 is ANSI, 1 the default, 2 symbols
    // and 128 Shift-JIS. The fallback comes back for an id without a number, such as 0x20240100,
    // and for CP1252 in mode 2. In mode 3 CP1252 keeps a fallback of 2 but turns 5 into 0.
    struct {
        unsigned int id;
        unsigned int fallback;
        unsigned int mode;
        unsigned int number;
    } const cases[] = {
        {CODE_PAGE_1252, 2, 3, 2},
        {CODE_PAGE_1252, 5, 3, 0},
        {CODE_PAGE_1252, 5, 2, 5},
        {CODE_PAGE_1252 | CHARSET_AS_UNICODE, 5, 1, 3},
        {CODE_PAGE_1252 | CHARSET_AS_UNICODE, 5, 3, 0},
        {0, 5, 1, 1},
        {SHIFT_JIS, 5, 1, 128},
        {0x201D0100, 5, 1, 2},
        {0x20240100, 5, 1, 5},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << c.id << " " << c.mode);
        EXPECT_EQ(Win32VMapDUCharSetToWin(c.id, c.fallback, c.mode), c.number);
    }
}
