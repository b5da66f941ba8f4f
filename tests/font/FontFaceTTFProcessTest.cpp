/*
 * Disturbs faces, the font library, the strike tracker and single tables by short reads or lack of
 * memory, and expects right results all the same. The replaced fread() cuts off the read that a
 * counter selects, and runsOutOfMemory() limits the blocks that a piece of code gets and tells
 * whether it had to give up. Several tests raise the limit one by one until the code gets through,
 * so that the shortage comes at each place in turn. Where an undisturbed run goes first, its
 * result is the measure for the others.
 */
#include "rq_core/font/FontFaceTTF.h"

#include "font/AddedTable.h"
#include "font/InstalledFonts.h"
#include "rq_core/font/tables/TTFTableHdmx.h"
#include "rq_core/font/tables/TTFTableKern.h"
#include "rq_core/font/tables/TTFTableLtsh.h"
#include "rq_core/font/tables/TTFTableVhea.h"
#include "rq_core/font/tables/TTFTableVmtx.h"
#include "util/ScarceMemory.h"
#include "win32v/rqcore/Runtime.h"

#include <dlfcn.h>
#include <malloc.h>

/// Which read of a file, counted from now on, ends half way; 0 for none.
constinit int failingRead = 0;

// This stands before the system's own for the whole program, the library included.
extern "C" std::size_t fread(void* buffer, std::size_t size, std::size_t count, std::FILE* file)
{
    // RTLD_NEXT finds the definition behind this one. A plain call of fread() would end up here
    // again.
    static auto const original = reinterpret_cast<decltype(&fread)>(dlsym(RTLD_NEXT, "fread"));
    // The counter stops at 0, by which a test can tell that its read was reached.
    bool const fails = failingRead > 0 && --failingRead == 0;
    // Half of the items do arrive, as with a file that ends early; a count of 1 becomes 0.
    return original(buffer, size, fails ? count / 2 : count, file);
}

TEST(FontFaceTTF, MeasuresAfterAFailedRead)
{
    FontTables tables = smallFont({triangle(2), triangle(10)}, cmap({{3, 1, format4({{'A', 'A', 1 - 'A'}})}}));
    for (auto& [tag, bytes] : tables)
        bytes += std::string(50, '\0'); // so that each can be compressed
    ScratchDirectory const directory;
    for (std::string const& path : {directory.write("font.ttf", builtFont(tables)), directory.write("font.woff", builtWoff(tables))}) {
        int read = 0;
        // Each round opens the file anew, so that no table is left from the round before. It ends
        // with the first round that has fewer reads than `read`.
        for (bool hasFailed = true; hasFailed;) {
            std::unique_ptr<TTFFile> const file(TTFFile::New(path));
            std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
            qel::FontFaceTTF face(nullptr, font.get(), 0, 1);
            short width = 0;
            // Set only now, as the reads that open the font are not to fail here.
            failingRead = ++read;
            face.getCharWidths('A', 'A', &width, 1000);
            hasFailed = std::exchange(failingRead, 0) == 0;
            // The width has to be right in the very call whose read was cut off.
            EXPECT_EQ(width, 501) << path << ' ' << read;
        }
        EXPECT_GT(read, 2);
    }
}

TEST(FontFaceTTF, KeepsTheWidthsOfSomeSizesOnly)
{
    BuiltFont const font(smallFont({triangle(2), triangle(10)}, cmap({{3, 1, format4({{'A', 'A', 1 - 'A'}})}})));
    qel::FontFaceTTF face(nullptr, font.get(), 0, 1);
    unsigned short const text[] = {'A', 'A'};
    std::size_t const before = mallinfo2().uordblks;
    // Each character is rounded before the sum: at size 1001 it is (501501 + 500) / 1000 = 502,
    // and two make 1004.
    for (short size = 1000; size <= 10'000; ++size)
        EXPECT_EQ(face.getTextWidth(text, 2, size), 2 * ((501 * size + 500) / 1000));
    // The 9,001 sizes may take 1 MiB together, about 116 bytes each, so the widths of all of them
    // can't have been kept.
    EXPECT_LT(mallinfo2().uordblks, before + (1 << 20));
}

TEST(FontFaceTTF, MeasuresWithoutMemory)
{
    BuiltFont const font(smallFont({triangle(2), triangle(10)}, cmap({{3, 1, format4({{'A', 'A', 1 - 'A'}})}})));
    qel::FontFaceTTF face(nullptr, font.get(), 0, 1);
    unsigned short const text[] = {'A', 'A'};
    short widths[0x300];
    face.getCharWidths('A', 'A', widths, 12); // the font reads its tables
    for (int blocks = 0; blocks < 5; ++blocks) {
        std::fill(std::begin(widths), std::end(widths), 0);
        // A new size for each round, or widths kept from an earlier one could answer without any
        // memory.
        auto const size = static_cast<short>(1000 + 1000 * blocks);
        // Measuring must not give up for want of memory, whatever the limit; keeping the widths is
        // only a gain in speed.
        EXPECT_FALSE(runsOutOfMemory(blocks, [&] { face.getCharWidths(0, 0x2FF, widths, size); }));
        EXPECT_FALSE(runsOutOfMemory(blocks, [&] { EXPECT_EQ(face.getTextWidth(text, 2, size), 2 * widths['A']); }));
        EXPECT_EQ(widths['A'], 501 * (1 + blocks));
    }
    // Shows that memory was in fact refused, as the calls themselves don't tell.
    EXPECT_GT(refusals, 0);
}

// These let memory run out at every possible place. The next try must give the right result.

TEST(FontFaceTTF, ForgetsNothingWhenMemoryRunsOut)
{
    FontTables tables = smallFont(std::vector<std::string>(27, triangle(10)), cmap({{3, 1, format4({{'A', 'Z', 1 - 'A'}})}}));
    tables.emplace_back("prep", std::string(2000, 'p'));
    BuiltFont const whole(tables);
    for (unsigned int character = 'A'; character <= 'Z'; ++character)
        whole->setUsedCharacter(3, 1, character);
    qel::StringOutputStream woff;
    ASSERT_EQ(whole->write(woff, TTFFile::FORMAT_WOFF), 0u);
    ScratchDirectory const directory;
    std::string const path = directory.write("font.woff", textOf(woff.text()));

    // Marks, measures and writes, and puts all results into one string, so that a single
    // comparison covers them. The letter 'a' isn't in the font.
    auto const use = [](qel::FontFaceTTF& face) {
        for (unsigned int const character : {'A', 'G', 'a'})
            face.setUsedCharacter(character);
        short widths[256];
        face.getCharWidths(0, 255, widths, 1000);
        qel::StringOutputStream output;
        unsigned int const result = face.write(output, TTFFile::FORMAT_WOFF);
        return std::to_string(result) + ' ' + std::to_string(widths['G']) + ' ' + textOf(output.text());
    };
    std::string expected;
    int tries = 0;
    for (bool isShort = true; isShort; ++tries) {
        std::unique_ptr<TTFFile> const file(TTFFile::New(path));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
        qel::FontFaceTTF face(nullptr, font.get(), 0, 1);
        // The first try runs undisturbed. Try n allows n - 1 blocks, then uses the same face again
        // with all the memory it wants.
        if (tries > 0)
            isShort = runsOutOfMemory(tries - 1, [&] { use(face); });
        std::string const used = use(face);
        if (tries == 0)
            expected = used;
        EXPECT_TRUE(used == expected) << tries;
    }
    // Writing gave 0, and G, the seventh letter, has glyph 7 with a width of 507.
    EXPECT_EQ(expected.substr(0, 6), "0 507 ");
    EXPECT_GT(tries, 50);
}

TEST(FontLibraryMemory, TakesADocumentsFontInTheEnd)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    std::string const bytes = NamedFont{"Book"}.bytes();
    InstalledFonts fonts({NamedFont{"Arial"}});
    unsigned int const nameCount = fonts.map.m_nameMap.size();
    for (unsigned int const wanted : {7u, 0xFFFFFFFFu}) {
        int tries = 0;
        for (bool isShort = true; isShort; ++tries) {
            unsigned int id = wanted;
            auto const add = [&](HVMEM__* block) { // the library takes the block, even when it fails
                EXPECT_EQ(fonts->addMemoryFont(block, static_cast<unsigned int>(bytes.size()), &id, nullptr), 0u);
            };
            // Made before the limit applies, so that this allocation isn't counted. After a
            // failure the block is gone, and the next attempt needs a new one.
            HVMEM__* const block = fontBlock(bytes);
            isShort = runsOutOfMemory(tries, [&] { add(block); });
            if (isShort)
                add(fontBlock(bytes));
            // Arial and the added font; a failed attempt must not leave a face of its own.
            EXPECT_EQ(fonts.map.sizeFontFace(), 2u);
            EXPECT_FALSE(runsOutOfMemory(0, [&] { EXPECT_EQ(fonts->removeFont(id), 1); })); // a document can always be closed
            // No name of the removed font may stay behind, neither from the failed attempt nor
            // from the good one.
            EXPECT_EQ(fonts.map.m_nameMap.size(), nameCount);
        }
        EXPECT_GT(tries, 10);
    }
}

TEST(FontTracker, LosesNoStrikeThatItHasNoRoomFor)
{
    qel::FontTracker tracker;
    qel::FontFace face;
    constexpr short COUNT = 200;
    int failures = 0;
    for (short size = 0; size < COUNT; ++size) {
        GDIFONTINFOtag const request{.size = size};
        auto const add = [&] { tracker.swapFontStrike(&request, &face); };
        if (runsOutOfMemory(1, add)) { // there is memory for the strike, but not for its place in the map
            ++failures;
            add();
        }
    }
    EXPECT_GT(failures, 0);
    // One strike for each size: none was lost by a failed call, and none came in twice by the
    // repeated one.
    EXPECT_EQ(tracker.sizeFontStrike(), unsigned{COUNT});
}

TEST(SecondaryTables, FitTheSubsetAfterMemoryRanOut)
{
    // All tables are for five glyphs. A "hdmx" record has 8 bytes: two in front, five widths and a
    // zero to fill up. The 2 at the end of "vhea" says that "vmtx" has two full pairs, 900, 1 and
    // 800, 2, and then one number for each of the other three glyphs.
    std::string const file
        = builtFont({{"LTSH", words(0, 5) + "abcde"}, {"hdmx", words(0, 2) + dwords(8) + "12abcde" + '\0' + "34ABCDE" + '\0'},
            {"kern", words(0, 1, 0, 26, 1, 2, 12, 1, 0) + words(1, 2, 3, 3, 1, 4)}, {"maxp", dwords(0x00005000) + words(5)},
            {"vhea", std::string(34, '\0') + words(2)}, {"vmtx", words(900, 1, 800, 2, 3, 4, 5)}});
    std::string expected;
    int tries = 0;
    for (bool isShort = true; isShort; ++tries) {
        BuiltFont const font(file);
        auto* const ltsh = added<TTFTableLtsh>(*font.get(), file, "LTSH");
        auto* const hdmx = added<TTFTableHdmx>(*font.get(), file, "hdmx");
        auto* const kern = added<TTFTableKern>(*font.get(), file, "kern");
        auto* const vhea = added<TTFTableVhea>(*font.get(), file, "vhea");
        auto* const vmtx = added<TTFTableVmtx>(*font.get(), file, "vmtx");
        font->setSubsetGlyphs({0, 3, 1});
        // The operator | runs all four updates even when one reports an error, which || would not.
        auto const update = [&] { return ltsh->Update() | hdmx->Update() | kern->Update() | vmtx->Update(); };
        if (tries > 0)
            isShort = runsOutOfMemory(tries - 1, update);
        // Some tables may be cut to the subset already and others not. The second update must
        // finish the work without cutting any table twice.
        EXPECT_EQ(update(), 0u);
        std::string const updated = writtenBy(*ltsh) + writtenBy(*hdmx) + writtenBy(*kern) + writtenBy(*vhea) + writtenBy(*vmtx);
        if (tries == 0)
            expected = updated;
        EXPECT_EQ(updated, expected) << tries;
    }
    EXPECT_GT(tries, 10);
}
