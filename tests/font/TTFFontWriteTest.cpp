/*
 * Loads fonts, some installed and some built in memory, marks the characters to keep, and checks
 * the bytes that a TTFFont then gives as SFNT or WOFF. The path runs from a TTFFile or built
 * tables to the font, through setUsedCharacter(), and ends in write() or read(), which put out the
 * subset. Writing changes the tables held by the font, so several tests write one font repeatedly
 * or touch it in between and expect equal bytes. Trouble with the file's data gives the result 9
 * and no output, while a missing head or OS/2 can end in a thrown unsigned int.
 */
#include "font/SmallFont.h"

#include "font/FontTools.h"
#include "rq_core/font/TTFCheckSumStream.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableLoca.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "util/ScratchDirectory.h"

#include <cstdlib>
#include <fstream>
#include <functional>

namespace {

std::string written(TTFFont& font, TTFFile::FileFormat format, unsigned int result = 0)
{
    qel::StringOutputStream bytes;
    EXPECT_EQ(font.write(bytes, format), result);
    return textOf(bytes.text());
}

// Calls read() until it gives 0, which ends the font and also lets the next call begin again at
// its start, so one font can be pulled several times in a row. The last piece may be short, hence
// only the first size bytes are taken.
std::string pulled(TTFFont& font, unsigned int pieceSize)
{
    std::string bytes;
    std::vector<unsigned char> piece(pieceSize);
    while (unsigned int const size = font.read(piece.data(), pieceSize))
        bytes.append(piece.begin(), piece.begin() + size);
    return bytes;
}

unsigned int dwordAt(std::string const& bytes, std::size_t offset)
{
    return TTFTableReader(reinterpret_cast<unsigned char const*>(bytes.data()), bytes.size()).at<unsigned int>(offset);
}

// Glyph 0 stands for missing characters. The delta of 1 - 0x41 maps 0x41 to 0x43 onto glyphs 1 to
// 3, for example 0x42 + 1 - 0x41 = 2.
FontTables letters()
{
    return smallFont({triangle(2), triangle(10), triangle(20), triangle(30)}, cmap({{3, 1, format4({{0x41, 0x43, 1 - 0x41}})}}));
}

}

TEST(TTFFontWrite, BrowsersTakeWhatItWrites)
{
    struct {
        char const* font;
        std::u16string text;
    } const cases[] = {
        {"dejavu/DejaVuSans.ttf", u"Gr\u00FC\u00DFe, \u041F\u0440\u0438\u0432\u0435\u0442"},
        {"liberation/LiberationSerif-Regular.ttf", u"\u2593 \u00C5"}, // the first one has over 2,000 points
        {"liberation/LiberationMono-Bold.ttf", u" "},                 // no outline but that of a missing glyph
    };
    ScratchDirectory const directory;
    for (auto const& c : cases) {
        std::string const path = std::string("/usr/share/fonts/truetype/") + c.font;
        for (auto const format : {TTFFile::FORMAT_SFNT, TTFFile::FORMAT_WOFF}) {
            SCOPED_TRACE(testing::Message() << c.font << ' ' << format);
            std::unique_ptr<TTFFile> const file(TTFFile::New(path));
            ASSERT_TRUE(file);
            std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
            std::string codes;
            for (char16_t const character : c.text) {
                EXPECT_EQ(font->setUsedCharacter(3, 1, character), 0u);
                codes += std::to_string(character) + ',';
            }
            std::string const bytes = written(*font, format);
            std::string const small = directory.write("small", bytes);
            EXPECT_EQ(std::system(("ots-sanitize " + small + " >/dev/null").c_str()), 0);

            if (format == TTFFile::FORMAT_SFNT) {
                // The adjustment in head is chosen so that the 32-bit sum over the whole file
                // comes to this constant, which works out only if it is computed once all other
                // bytes are final.
                qel::TTFCheckSumStream sum;
                sum.write(reinterpret_cast<unsigned char const*>(bytes.data()), static_cast<int>(bytes.size()));
                EXPECT_EQ(sum.m_checkSum, 0xB1B0AFBA); // as in every font
            }
            // Its characters are these, and look as before.
            std::string const outlines = "[list(f['glyf'][f.getBestCmap()[c]].getCoordinates(f['glyf'])[0]) for c in ";
            std::vector<std::string> const before = askFontTools(path, {"sorted({" + codes + "})", outlines + "sorted({" + codes + "})]"});
            // With checkChecksums=2 fontTools raises an error for a wrong table checksum instead
            // of only logging it, but it looks at a table only when that is read. Asking for the
            // lengths makes it read them all; the numbers themselves are not compared.
            std::vector<std::string> const after = askFontTools(small,
                {"sorted(f.getBestCmap())", outlines + "sorted(f.getBestCmap())]",
                    "[len(checked[t]) for checked in [TTFont(f.reader.file.name, checkChecksums=2).reader] for t in checked.keys()]"});
            ASSERT_EQ(after.size(), 3u);
            EXPECT_EQ(before, std::vector<std::string>(after.begin(), after.begin() + 2));
        }
    }
}

TEST(TTFFontWrite, WritesTheSameInAllForms)
{
    // Tables get smaller, and they stand in another order than in the file.
    FontTables tables = letters();
    tables.emplace_back("prep", std::string(401, 'p'));
    std::reverse(tables.begin(), tables.end());
    tables.emplace_back("kern", "dropped");
    BuiltFont const font(tables);
    font->setUsedCharacter(3, 1, 0x42);
    std::string const woff = written(*font.get(), TTFFile::FORMAT_WOFF);
    std::string const plain = written(*font.get(), TTFFile::FORMAT_SFNT);
    EXPECT_EQ(written(*font.get(), TTFFile::FORMAT_WOFF), woff);
    for (unsigned int const pieceSize : {40u, 100'000u, 40u})
        EXPECT_EQ(pulled(*font.get(), pieceSize), plain);
    EXPECT_EQ(pulled(*font.get(), 31), "");

    // The largest power of two within 11 tables is 8, so the header says 8 * 16 = 128, the
    // logarithm 3, and 11 * 16 - 128 = 48. Entries are sorted by tag, and capitals come first.
    EXPECT_EQ(plain.substr(0, 12), dwords(0x00010000) + words(11, 128, 3, 48));
    EXPECT_EQ(plain.substr(12, 4), "OS/2");
    // In a WOFF header the dword at 8 is the length of the file itself and the one at 16 the size
    // of the font once unpacked, which must agree with the SFNT form.
    EXPECT_EQ(dwordAt(woff, 8), woff.size());
    EXPECT_EQ(dwordAt(woff, 16), plain.size());

    ScratchDirectory const directory;
    std::string const path = directory.write("font.woff", woff);
    std::unique_ptr<TTFFile> const file(TTFFile::New(path));
    for (int i = 0; i < 2; ++i) { // the second one finds the file in the middle of a table
        std::unique_ptr<TTFFont> const again(TTFFont::New(file.get(), 0, nullptr));
        ASSERT_TRUE(again);
        EXPECT_EQ(writtenBy(*again->getTable(tableTag("prep"))), std::string(401, 'p'));
    }
}

TEST(TTFFontWrite, AFontThatForbidsItIsNotSubset)
{
    FontTables tables = letters();
    // Offset 8 of OS/2 is fsType, whose bit 0x0100 forbids subsetting. The font then comes out
    // byte for byte as it was, and glyph 3 keeps its number although only 0x41, glyph 1, was
    // marked.
    tableOf(tables, "OS/2").replace(8, 2, words(0x0100));
    std::string const source = builtFont(tables);
    BuiltFont const font(source);
    font->setUsedCharacter(3, 1, 0x41);
    EXPECT_EQ(written(*font.get(), TTFFile::FORMAT_SFNT), source);
    EXPECT_EQ(font->getNewGlyphID(3), 3u);
}

TEST(TTFFontWrite, TellsWhenItCantBeDone)
{
    ScratchDirectory const directory;
    FontTables tables = letters();
    tables.emplace_back("prep", std::string(100, 'p'));
    std::string const source = builtFont(tables);
    std::string const path = directory.write("font.ttf", source);
    std::unique_ptr<TTFFile> const file(TTFFile::New(path));
    auto const load = [&] { return std::unique_ptr<TTFFont>(TTFFont::New(file.get(), 0, nullptr)); };
    // All four are loaded while the file is still sound, so that write() has to notice the changes
    // and not New(). Each meets its own kind of trouble, because a failure can leave a font
    // unusable.
    std::unique_ptr<TTFFont> const gone = load(), overwritten = load(), cut = load(), incomplete = load();

    // The file goes, another one takes its place, and then the first one is back.
    auto const time = std::filesystem::last_write_time(path);
    auto const restore = [&] {
        directory.write("font.ttf", source);
        std::filesystem::last_write_time(path, time);
    };
    std::filesystem::remove(path);
    EXPECT_EQ(written(*gone, TTFFile::FORMAT_SFNT, 9), "");
    directory.write("font.ttf", builtFont(smallFont({triangle(2), triangle(4)}, cmap({{3, 1, format4({{0x41, 0x41, 1 - 0x41}})}}))));
    EXPECT_EQ(written(*gone, TTFFile::FORMAT_SFNT, 9), "");
    restore();
    EXPECT_NE(written(*gone, TTFFile::FORMAT_SFNT), "");
    {
        TTFFileOpener const opener(file.get()); // another program writes to the file while this one reads it
        // An fstream opened like this doesn't truncate, so the length stays the same and only the
        // contents turn to zeros.
        std::fstream(path) << std::string(source.size(), '\0');
        EXPECT_EQ(written(*overwritten, TTFFile::FORMAT_SFNT, 9), "");
    }
    restore();
    {
        TTFFileOpener const opener(file.get());
        std::filesystem::resize_file(path, source.size() - 150);
        EXPECT_EQ(written(*cut, TTFFile::FORMAT_WOFF, 9), "");
    }
    restore();
    EXPECT_EQ(written(*cut, TTFFile::FORMAT_SFNT, 9), ""); // some of its tables are those of a subset

    incomplete->removeTable(incomplete->m_os2);
    incomplete->m_tamselFeatures = 1; // whether it is a symbol font, OS/2 would tell
    EXPECT_EQ(incomplete->setUsedCharacter(3, 1, 0x41), 1u);
    qel::StringOutputStream bytes;
    // Here write() throws instead of returning a code, and does so before the first byte goes out;
    // the same stream can therefore take the complete font afterwards.
    EXPECT_THROW(incomplete->write(bytes, TTFFile::FORMAT_SFNT), unsigned int);
    EXPECT_EQ(bytes.text().length(), 0);
    incomplete->addTable(TTFTableOs2::New(incomplete.get()));
    EXPECT_EQ(incomplete->write(bytes, TTFFile::FORMAT_SFNT), 0u);
}

TEST(TTFFontWrite, ADamagedTableGivesNoFont)
{
    FontTables tables = smallFont(std::vector<std::string>(50, triangle(2)), cmap({{3, 1, format4({{0x41, 0x43, 1 - 0x41}})}}));
    for (auto& [tag, bytes] : tables)
        bytes += std::string(50, '\0'); // so that each gets smaller
    ScratchDirectory const directory;
    for (auto const& [damagedTag, ignored] : tables) {
        SCOPED_TRACE(damagedTag);
        // Just one table is damaged in this WOFF. New() still succeeds, so the damage has to come
        // to light during writing.
        std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("font.woff", builtWoff(tables, damagedTag))));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
        ASSERT_TRUE(font);
        font->setUsedCharacter(3, 1, 0x41);
        EXPECT_EQ(written(*font, TTFFile::FORMAT_SFNT, 9), "");
    }
}

TEST(TTFFontWrite, AFontNeedsOutlines)
{
    // Of these two tables only the first is kept.
    for (auto const& [tag, result] : {std::pair("CFF ", 0u), std::pair("CFF2", 9u)}) {
        FontTables tables = letters();
        std::erase_if(tables, [](auto const& table) { return table.first == "glyf"; });
        tables.emplace_back(tag, "outlines");
        BuiltFont const font(tables);
        EXPECT_EQ(written(*font.get(), TTFFile::FORMAT_WOFF, result).empty(), result != 0) << tag;
    }
}

TEST(TTFFontWrite, TablesMayBeTouchedInBetween)
{
    FontTables tables = letters();
    tables.emplace_back("prep", std::string(401, 'p'));
    BuiltFont const font(tables);
    font->setUsedCharacter(3, 1, 0x42);
    std::string const woff = written(*font.get(), TTFFile::FORMAT_WOFF);
    // Things a caller may do between marking characters and writing. Each runs on a new font, as
    // it changes the tables, and the result must equal that of the untouched font.
    struct {
        char const* what;
        std::function<void(TTFFont&)> touch;
    } const cases[] = {
        {"outlines are subset first", [](TTFFont& f) { f.m_glyf->update(); }},
        {"the checksum of head is made again",
            [](TTFFont& f) {
                f.update();
                f.m_head->CalcChecksum();
            }},
        {"a fresh head",
            [](TTFFont& f) {
                f.update();
                f.addTable(TTFTableHead::New(&f, f.m_head->m_directory));
            }},
        {"a fresh table with the directory entry of one that was compressed",
            [](TTFFont& f) {
                // After this the directory entry belongs to a prep that was compressed from its
                // 401 bytes; a new table made from the entry must still give the same output.
                written(f, TTFFile::FORMAT_WOFF);
                f.addTable(TTFTable::New(&f, f.getTable(tableTag("prep"))->m_directory));
            }},
    };
    for (auto const& c : cases) {
        BuiltFont const touched(tables);
        touched->setUsedCharacter(3, 1, 0x42);
        c.touch(*touched.get());
        EXPECT_EQ(written(*touched.get(), TTFFile::FORMAT_WOFF), woff) << c.what;
    }
    font->removeTable(font->m_head);
    qel::StringOutputStream bytes;
    EXPECT_THROW(font->write(bytes, TTFFile::FORMAT_SFNT), unsigned int);
}

TEST(TTFCheckSumStream, AddsWholeWords)
{
    qel::StringOutputStream bytes;
    qel::TTFCheckSumStream stream(bytes);
    stream.writeDword(0x00010002);
    stream.writeByte(9);
    EXPECT_EQ(stream.m_checkSum, 0x00010002u);
    stream.writeWord(0x0807);
    stream.writeByte(6);
    // The 9 waited for the rest of its word. Now the bytes 09 08 07 06 count as 0x09080706,
    // however the calls split them, and 0x00010002 + 0x09080706 = 0x09090708.
    EXPECT_EQ(stream.m_checkSum, 0x09090708u);
    EXPECT_EQ(bytes.text().length(), 8);
}
