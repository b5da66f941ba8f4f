/*
 * Tests TTFFont from loading to subsetting. The fonts are built from letters() or from a few
 * tables, then parts are damaged, removed or replaced to see what TTFFont accepts, keeps and hands
 * out. BuiltFont throws for bytes that give no font, whereas TTFFont::New() returns null. A font
 * made from a TTFFile is given a pointer to it, so the tests let the file outlive the font. The
 * last test has a second thread that touches a file while it is loaded.
 */
#include "rq_core/font/TTFFont.h"

#include "font/SmallFont.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/ScratchDirectory.h"
#include "win32v/rqcore/Runtime.h"

#include <atomic>
#include <thread>

namespace {

// The pointer is valid as long as the text; a temporary lasts until the end of the expression that
// passes it.
unsigned char const* bytesOf(std::string const& text)
{
    return reinterpret_cast<unsigned char const*>(text.c_str());
}

// Four glyphs with advances from 500 to 503 and outlines of 2, 10, 20 and 30: 'A' is glyph 1, 'B'
// is 2 and U+201C is 3. As advance and outline differ, a result shows which one was measured.
FontTables letters()
{
    return smallFont({triangle(2), triangle(10), triangle(20), triangle(30)},
        cmap({{3, 1, format4({{0x41, 0x42, 1 - 0x41}, {0x201C, 0x201C, 3 - 0x201C}})}}));
}

// A missing table is reported by throwing a number. Exceptions of other types pass through, and 0
// means that nothing was thrown.
unsigned int missingTableOf(auto action)
{
    try {
        action();
    } catch (unsigned int code) {
        return code;
    }
    return 0;
}

}

TEST(TTFFont, KeepsTheTablesThatEmbeddingNeeds)
{
    FontTables tables = letters();
    for (char const* const tag : {"GSUB", "cvt ", "kern", "prep", "vmtx"})
        tables.emplace_back(tag, "1234");
    std::reverse(tables.begin(), tables.end()); // their order doesn't matter
    BuiltFont const font(tables);
    for (unsigned int const tag : {tableTag("cmap"), tableTag("glyf"), tableTag("hmtx"), tableTag("cvt "), tableTag("prep")})
        EXPECT_TRUE(font->getTable(tag));
    for (unsigned int const tag : {tableTag("GSUB"), tableTag("kern"), tableTag("vmtx")})
        EXPECT_FALSE(font->getTable(tag));
    EXPECT_TRUE(font->m_isMetricsComplete && font->m_isSubsettable && font->m_isInstallable);

    // Without loca the outlines in glyf can't be located. The font still loads, but it can't be
    // subset and reading a glyph gives 0.
    std::erase_if(tables, [](auto const& table) { return table.first == "loca"; });
    BuiltFont const withoutOutlines(tables);
    GlyfTableEntry entry;
    EXPECT_EQ(withoutOutlines->readGlyph(entry, 1), 0u);
    EXPECT_FALSE(withoutOutlines->m_isSubsettable);
}

TEST(TTFFont, RefusesADirectoryThatMakesNoSense)
{
    std::string const sound = builtFont({{"kern", "1234"}, {"name", words(0, 0, 6)}});
    // The number of tables is in the header. Offset and length are in the first entry, which
    // begins at 12 with the tag and the checksum.
    constexpr std::size_t TABLE_COUNT = 4, OFFSET = 20, LENGTH = 24;
    // The data begins at 12 + 2 * 16 = 44, so 46 isn't on a multiple of four. The huge numbers
    // wrap around when added in 32 bits: 0xFFFFFFFC + 4 is 0 and 44 + 0xFFFFFFF0 is 28, so
    // comparing that sum with the file's size would let them pass.
    struct {
        char const* what;
        std::string bytes;
    } const cases[] = {
        {"no tables", patched(sound, TABLE_COUNT, words(0))},
        {"fewer entries than it says", patched(sound, TABLE_COUNT, words(9))},
        {"a table, though it isn't needed, between two words", patched(sound, OFFSET, dwords(46))},
        {"one behind the end", patched(sound, OFFSET, dwords(0xFFFFFFFC))},
        {"one that is too long", patched(sound, LENGTH, dwords(0xFFFFFFF0))},
        {"nothing but a version", dwords(0x00010000)},
    };
    EXPECT_NO_THROW(BuiltFont{sound});
    for (auto const& c : cases)
        EXPECT_THROW(BuiltFont{c.bytes}, std::runtime_error) << c.what;
}

TEST(TTFFont, FindsItsPlaceInACollection)
{
    // Offsets count from the start of the file.
    constexpr unsigned int HEADER_SIZE = 20;
    // A font of 12 + 16 + 4 = 32 bytes. Its table's offset, at 20, is moved by the start: to 48 in
    // the first font and to 80 in the second.
    auto const member = [](std::string const& data, unsigned int start) {
        std::string font = builtFont({{"cvt ", data}});
        return patched(font, 20, dwords(start + 28));
    };
    std::string const first = member("1111", HEADER_SIZE);
    std::string const second = member("2222", HEADER_SIZE + 32);
    auto const collection
        = [&](unsigned int count) { return "ttcf" + dwords(0x00010000, count, HEADER_SIZE, HEADER_SIZE + 32) + first + second; };
    // Index 7 of two falls back to font 0, and a count of 0 gives no font. A count that is too
    // high is cut to the offsets that fit behind the first 12 bytes: (84 - 12) / 4 = 18.
    struct {
        unsigned int count, index;
        std::string table; // none: no font
        unsigned int fontCount, foundIndex;
    } const cases[] = {
        {2, 0, "1111", 2, 0}, {2, 1, "2222", 2, 1}, {2, 7, "1111", 2, 0}, {0, 0, "", 0, 0},
        {0xFFFFFFFF, 1, "2222", 18, 1}, // the file has room for 18 offsets
    };
    ScratchDirectory const directory;
    for (auto const& c : cases) {
        SCOPED_TRACE(testing::Message() << c.count << ' ' << c.index);
        std::unique_ptr<TTFFile> const file(TTFFile::New(bytesOf(directory.write("font.ttc", collection(c.count)))));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), c.index, nullptr));
        ASSERT_EQ(font != nullptr, !c.table.empty());
        if (!font)
            continue;
        EXPECT_EQ(writtenBy(*font->getTable(tableTag("cvt "))), c.table);
        EXPECT_EQ(font->m_fontCount, c.fontCount);
        EXPECT_EQ(font->m_index, c.foundIndex);
        // The key has the index that was asked for, such as 7, while m_index is the one that was
        // found.
        EXPECT_EQ(font->m_key, directory / "font.ttc" + ":" + std::to_string(c.index));
        EXPECT_EQ(font->getFontFileSize(), 84u);
    }
    // The added bytes make room for all 2000 offsets, so here it is the limit of 1024 that cuts
    // the count.
    std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("many.ttc", collection(2000) + std::string(8000, '\0'))));
    EXPECT_EQ(std::unique_ptr<TTFFont>(TTFFont::New(file.get(), 0, nullptr))->m_fontCount, 1024u);
}

TEST(TTFFont, RefusesASmallFileWithHugeTables)
{
    constexpr unsigned int HALF = 32 << 20;
    ScratchDirectory const directory;
    for (unsigned int const more : {0, 1}) {
        // Both entries point at the same 4 bytes, at 44 + 2 * 20 = 84, and claim to unpack to 32
        // MiB. Together 64 MiB are accepted and one byte more isn't. The total in the header is
        // 0xFFFFFFFF both times, so it doesn't decide.
        std::string const entries = "cvt " + dwords(84, 4, HALF, 0) + "prep" + dwords(84, 4, HALF + more, 0);
        std::string const header = "wOFF" + dwords(0x00010000, 88) + words(2, 0) + dwords(0xFFFFFFFF) + std::string(24, '\0');
        std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("font.woff", header + entries + "1234")));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
        EXPECT_EQ(font == nullptr, more > 0);
    }
}

TEST(TTFFont, HandsOutTheBytesOfATable)
{
    BuiltFont const font({{"cvt ", "123456"}, {"prep", "next"}});
    // getFontData() wants the tag with its bytes reversed; the plain one finds no table, as
    // checked below.
    unsigned int const cvt = qel::reversedBytes(tableTag("cvt "));
    // Without a buffer, or with a size of 0, the result is the number of bytes from the offset on:
    // 6 - 2 = 4. A buffer of 3 for these 4 is refused, not filled in part.
    struct {
        unsigned int offset;
        bool hasBuffer;
        unsigned int size, result;
    } const cases[] = {
        {2, false, 0, 4},
        {6, false, 0, 0},
        {7, false, 0, 0xFFFFFFFF}, // how much there is
        {0, true, 0, 6},
        {2, true, 4, 4},
        {2, true, 3, 0xFFFFFFFF},
        {6, true, 4, 0xFFFFFFFF},
    };
    for (auto const& c : cases) {
        char buffer[7] = {};
        EXPECT_EQ(font->getFontData(cvt, c.offset, c.hasBuffer ? buffer : nullptr, c.size), c.result) << c.offset << ' ' << c.size;
        EXPECT_STREQ(buffer, c.size == 4 && c.result == 4 ? "3456" : "");
    }
    EXPECT_EQ(font->getFontData(tableTag("cvt "), 0, nullptr, 0), 0xFFFFFFFF);

    TTFTable& table = *font->getTable(tableTag("cvt "));
    unsigned char piece[5];
    std::string pieces;
    // Read() goes on where it stopped and gives 0 at the end. The 6 bytes become 8: 5 in the first
    // piece and 3 in the second.
    while (unsigned int const size = table.Read(piece, sizeof piece))
        pieces += std::string(piece, piece + size) + '|';
    EXPECT_EQ(pieces, std::string("12345|6\0\0|", 10)); // filled up to a whole word
    EXPECT_EQ(table.CalcChecksum(), 0x31323334u + 0x35360000u);
}

TEST(TTFFont, ATableReplacesTheOneWithItsTag)
{
    BuiltFont const font(letters());
    // The table from the file has weight 0 and the new one 800, which shows where m_os2 leads.
    EXPECT_EQ(font->addTable(TTFTableOs2::New(font.get())), 0u);
    EXPECT_EQ(font->m_os2->usWeightClass, 800);
    // Adding the table that is already there must not destroy it, as it is read right below.
    EXPECT_EQ(font->addTable(font->m_os2), 0u);
    char made[96];
    // The new table has 96 bytes, so 92 follow offset 4; the file's table of 86 bytes would give
    // 82.
    EXPECT_EQ(font->m_os2->GetFontData(4, made, sizeof made), 92u); // not the bytes of the file
    EXPECT_EQ(std::string(made, 2), words(800));
    EXPECT_EQ(font->removeTable(font->m_os2), 0u);
    EXPECT_FALSE(font->m_os2);
    EXPECT_EQ(font->removeTable(nullptr), 1u);
}

TEST(TTFFont, MeasuresCharacters)
{
    BuiltFont const font(letters());
    short widths[3];
    // The range includes its end. 'C' has no glyph and gets the width of glyph 0.
    EXPECT_EQ(font->getCharWidths(0x41, 0x43, 3, 1, widths), 1u);
    EXPECT_EQ(std::vector<short>(widths, widths + 3), (std::vector<short>{501, 502, 500}));
    // The cmap has no 0x93. It is found as U+201C, which has this code in Windows-1252.
    EXPECT_EQ(font->getCharWidths(0x93, 0x93, 3, 1, widths), 1u); // a quotation mark of Windows
    EXPECT_EQ(widths[0], 503);
    // The range ends at the largest unsigned int, where a loop that runs while the character is at
    // most the end would wrap around and never stop.
    EXPECT_EQ(font->getCharWidths(0xFFFFFFFE, 0xFFFFFFFF, 3, 1, widths), 1u);
    EXPECT_EQ(font->getCharWidths(2, 1, 3, 1, nullptr), 1u);
    // This is the width of the outline, not the advance of 502.
    EXPECT_EQ(font->getCharWidth(0x42, 3, 1), 20);
    EXPECT_EQ(font->getCharHeight(0x41, 3, 1), 10);
    font->removeTable(font->m_cmap);
    // Without a cmap, marking a character returns an error, while measuring one throws.
    EXPECT_EQ(font->setUsedCharacter(3, 1, 0x41), 1u);
    EXPECT_EQ(missingTableOf([&] { font->getCharWidth(0x42, 3, 1); }), 25u);
    EXPECT_EQ(missingTableOf([&] { TTFFontNameIterator(font.get(), 0); }), 25u);
}

TEST(TTFFont, ListsItsNames)
{
    FontTables tables = letters();
    // The texts begin behind the header and three records: 6 + 3 * 12 = 42. The last two numbers
    // of a record are length and place: JJ is at 0, EE at 2 and M at 4.
    tableOf(tables, "name") = words(0, 3, 42, 3, 1, 0x0411, 1, 2, 0, 3, 1, 0x0409, 4, 2, 2, 1, 0, 0, 6, 1, 4) + "JJEEM";
    BuiltFont const font(tables);
    TTFFontNameIterator names(font.get(), 0);
    unsigned short length = 0;
    EXPECT_EQ(std::string(1, static_cast<char>(names.nextFontName(length)[1])), "J");
    EXPECT_EQ(length, 2);
    EXPECT_EQ(names.nextFontName(length)[0], 'E');
    EXPECT_FALSE(names.nextFontName(length)); // the third one is for Macintosh
    EXPECT_FALSE(names.hasNextFontName());
    names.reset();
    EXPECT_EQ(names.nextFontName(length)[0], 'J');
}

TEST(TTFFont, ADocumentsFontGetsTheTablesThatItLacks)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    // Tells which glyph a character has: 'A' is glyph 2 here, not 1 as in letters(). The font's
    // own cmap is taken out below, so the new one has to come from this map.
    HVHASH__* const characters = SPHashCreate(SPKEY_LONG);
    unsigned short const glyph = 2;
    SPHashAddByLong(characters, 'A', &glyph, sizeof glyph, nullptr);
    MEMFONTINFOtag info = {};
    std::fill(std::begin(info.info.faceName), std::end(info.info.faceName), u'F'); // full, so without a terminator
    info.charMap = characters;
    info.flags = 1;
    FontTables tables = letters();
    std::erase_if(tables,
        [](auto const& table) { return table.first == "OS/2" || table.first == "cmap" || table.first == "name" || table.first == "post"; });
    std::string const bytes = builtFont(tables);
    std::unique_ptr<TTFFile> const file(TTFFile::New(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), 1));
    {
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, &info));
        ASSERT_TRUE(font && font->m_isTableMissing && font->m_isSubsettable);
        EXPECT_EQ(font->m_name->GetNameSB(TTFTableName::FAMILY), std::string(64, 'F'));
        EXPECT_EQ(font->setUsedCharacter(3, 1, 'A'), 0u);
        EXPECT_EQ(font->update(), 0u);
        EXPECT_EQ(font->subsetGlyphs(), (std::vector<unsigned short>{0, 2}));
        // Glyphs are renumbered by their place in the subset: of 0 and 2, glyph 2 becomes 1.
        EXPECT_EQ(font->m_cmap->GetGlyphIdForChar('A', 3, 1), 1u);
    }
    // The font was made with this map, so the block above ends first and destroys the font.
    SPHashDestroy(characters);
}

TEST(TTFFont, NamesItsKey)
{
    unsigned char key[TTFFont::MOST_KEY_BYTES];
    EXPECT_EQ(TTFFont::makeHash(key, sizeof key, bytesOf("/f.ttf"), 4294967295u), key);
    EXPECT_STREQ(reinterpret_cast<char const*>(key), "/f.ttf:4294967295");
    // "/f.ttf:0" would fit into 17 bytes, but there must be room for the longest index: 6 + 1 + 10
    // characters and a terminator make 18.
    EXPECT_FALSE(TTFFont::makeHash(key, 17, bytesOf("/f.ttf"), 0));
    EXPECT_FALSE(TTFFont::makeHash(key, sizeof key + 1, bytesOf("/f.ttf"), 0));
    EXPECT_FALSE(TTFFont::makeHash(nullptr, 100, bytesOf("/f.ttf"), 0));
}

TEST(TTFFont, RefusesAFileThatIsStillBeingWritten)
{
    // Half of the new file and half of the old one, so that a table doesn't fit its checksum.
    std::string const mixture = patched(builtFont(letters()), 12 + 4, dwords(1));
    ScratchDirectory const directory;
    std::string const path = directory.write("font.ttf", mixture);
    auto const isLoaded = [&] {
        std::unique_ptr<TTFFile> const file(TTFFile::New(path));
        return std::unique_ptr<TTFFont>(TTFFont::New(file.get(), 0, nullptr)) != nullptr;
    };
    // On a busy machine the writer may have to wait so long that its file looks finished. Then this tries again.
    std::atomic<bool> isDone = false, hadToWait = false;
    std::atomic<int> writes = 0;
    auto last = std::chrono::steady_clock::now();
    std::thread writer([&] {
        for (; !isDone; ++writes) {
            // The file begins with a zero byte, so its content stays the same while its time of
            // change moves on. Opened for reading and writing, an fstream doesn't empty the file.
            std::fstream(path).put('\0'); // as it was
            auto const now = std::chrono::steady_clock::now();
            if (now - last > std::chrono::milliseconds(40))
                hadToWait = true;
            last = now;
        }
    });
    bool wasLoaded;
    do {
        hadToWait = false;
        wasLoaded = isLoaded();
        // The round in progress may have looked at the clock already, so its count isn't enough.
        // The second count ends a round that began after isLoaded().
        for (int const before = writes; writes < before + 2;) // until the writer knows whether it had to wait
            std::this_thread::yield();
    } while (wasLoaded && hadToWait);
    // The thread uses variables of this function, so it has to end before they do.
    isDone = true;
    writer.join();
    EXPECT_FALSE(wasLoaded);
    EXPECT_TRUE(isLoaded()); // nobody writes it any more: the checksum is just wrong
}
