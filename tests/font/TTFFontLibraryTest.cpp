/*
 * Tests which font objects a TTFFontLibrary shares and which it keeps apart. Fonts from disk are
 * looked up by path and index, fonts from memory by their id, and addFontCopy() carries a font
 * into another library. The tests compare pointers: the same pointer means that the library gave
 * its earlier object. The fonts belong to their library, so nothing here deletes them.
 */
#include "rq_core/font/TTFFontLibrary.h"

#include "font/SmallFont.h"
#include "util/ScratchDirectory.h"

namespace {

// 'A' leads to glyph 1, as 0x41 + 1 - 0x41 = 1. Having two glyphs tells this font from the later
// ones with one.
std::string const FONT = builtFont(smallFont({triangle(2), triangle(4)}, cmap({{3, 1, format4({{0x41, 0x41, 1 - 0x41}})}})));

// Each call makes a new block, so a font that comes back for the same id wasn't recognized by the
// block's address.
TTFFont* fromMemory(TTFFontLibrary& library, unsigned int id, std::string const& bytes = FONT)
{
    return library.getFont(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), id, 0, nullptr);
}

}

TEST(TTFFontLibrary, MakesEachFontOfAFileOnce)
{
    ScratchDirectory const directory;
    std::string const path = directory.write("font.ttf", FONT);
    std::unique_ptr<TTFFontLibrary> const library(TTFFontLibrary::New());
    TTFFont* const font = library->getFont(path, 0);
    ASSERT_TRUE(font);
    EXPECT_EQ(library->getFont(path, 0), font);
    // The file is no collection, yet index 1 gives a font object of its own, which shares the file
    // object.
    TTFFont* const other = library->getFont(path, 1);
    EXPECT_NE(other, font);
    EXPECT_EQ(other->m_file, font->m_file);
    EXPECT_EQ(library->addFontCopy(font, 7, 0), font);
    EXPECT_TRUE(library->hasFontWithHash(font));
    EXPECT_FALSE(library->getFontWithUniqueID());

    EXPECT_FALSE(library->getFont(nullptr, 0));
    std::string const noFont = directory.write("later.ttf", "no font");
    EXPECT_FALSE(library->getFont(noFont, 0));
    directory.write("later.ttf", FONT);
    EXPECT_TRUE(library->getFont(noFont, 0)); // the failure isn't remembered

    // The path stays but the font now has one glyph, so a stale object would still say 2. The
    // pointers from before aren't used after this.
    directory.write("font.ttf", builtFont(smallFont({triangle(2)}, cmap({{3, 1, format4({})}}))));
    TTFFont* const updated = library->getFont(path, 0);
    EXPECT_EQ(updated->sourceGlyphCount(), 1u);
    EXPECT_EQ(library->getFont(path, 0), updated);
    TTFFont* const later = library->getFont(path, 2); // loaded for the first time, after the update
    ASSERT_TRUE(later);
    EXPECT_EQ(later->sourceGlyphCount(), 1u);
}

TEST(TTFFontLibrary, DoesntCopyAFontWhoseFileHasLostATable)
{
    ScratchDirectory const directory;
    std::unique_ptr<TTFFontLibrary> const library(TTFFontLibrary::New()), documents(TTFFontLibrary::New());
    TTFFont* const font = library->getFont(directory.write("font.ttf", FONT), 0);
    ASSERT_TRUE(font);
    FontTables tables = smallFont({triangle(2)}, cmap({{3, 1, format4({})}}));
    std::erase_if(tables, [](auto const& table) { return table.first == "OS/2"; });
    // The font was loaded while its file was whole. The copy depends on what the file holds now.
    directory.write("font.ttf", builtFont(tables));
    EXPECT_FALSE(documents->addFontCopy(font, 7, 0));
}

TEST(TTFFontLibrary, DocumentsWithTheSameFontDontShareIt)
{
    std::unique_ptr<TTFFontLibrary> const library(TTFFontLibrary::New());
    TTFFont* const first = fromMemory(*library, 1);
    TTFFont* const second = fromMemory(*library, 2);
    ASSERT_TRUE(first && second);
    EXPECT_NE(first, second);
    // Equal bytes give equal keys, so it takes the id to tell the two apart.
    EXPECT_EQ(first->m_key, second->m_key);
    EXPECT_EQ(fromMemory(*library, 1), first);
    EXPECT_EQ(first->m_memorySize, FONT.size());
    EXPECT_EQ(library->getFontWithUniqueID(2), second);
    EXPECT_FALSE(fromMemory(*library, 3, "no font"));
    EXPECT_FALSE(library->hasFontWithUniqueID(3));

    EXPECT_EQ(library->removeFontWithUniqueId(1), 0u);
    EXPECT_FALSE(library->hasFontWithUniqueID(1));
    EXPECT_FALSE(library->getFontWithUniqueID(1));
    EXPECT_EQ(second->getFontFileSize(), FONT.size()); // its file is still there
    // Removing an id that no font has here gives 0 as well.
    EXPECT_EQ(library->removeFontWithUniqueId(0), 0u);
    EXPECT_EQ(library->removeFontWithUniqueId(0xFFFFFFFF), 0u);
}

TEST(TTFFontLibrary, CopiesAFontWithItsBlock)
{
    std::unique_ptr<TTFFontLibrary> const library(TTFFontLibrary::New());
    ASSERT_TRUE(fromMemory(*library, 0xFFFFFFFF));
    EXPECT_FALSE(library->hasFontWithUniqueID(0xFFFFFFFF)); // that is none
    TTFFont* const font = fromMemory(*library, 5);
    // Without an argument this finds the font with id 5, not the one added before it.
    EXPECT_EQ(library->getFontWithUniqueID(), font);
    EXPECT_EQ(library->addFontCopy(font, 5, 0), font);

    std::unique_ptr<TTFFontLibrary> const other(TTFFontLibrary::New());
    TTFFont* const copy = other->addFontCopy(font, 5, 0);
    ASSERT_TRUE(copy);
    // The original goes first, so a copy that shared its block would have nothing to read below.
    EXPECT_EQ(library->removeFontWithUniqueId(5, font->m_memory, font->m_memorySize, 0, font), 0u);
    EXPECT_EQ(copy->setUsedCharacter(3, 1, 0x41), 0u); // it has a block of its own
    EXPECT_EQ(copy->m_uniqueID, 5u);
}
