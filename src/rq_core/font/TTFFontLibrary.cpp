/*
 * Keeps fonts from paths or memory blocks under string keys and returns raw pointers to what it
 * owns. Both getFont() functions look for a finished font first and leave the rest to addFont(),
 * which builds on a file already held or on the new one. Fonts with different indexes can share a
 * file, so removeFont() drops a file only with its last font. The ids in m_uniqueIDs are stored
 * apart from the fonts, and removing by id has to deal with both.
 */
#include "rq_core/font/TTFFontLibrary.h"

#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace {

constexpr unsigned int NO_ID = 0xFFFFFFFF;

/// TTFFile::GetHash() as a string. For a font in memory that has zero bytes inside.
std::string keyOf(TTFFile& file)
{
    auto const* const text = reinterpret_cast<char const*>(file.GetHash());
    return file.GetFileType() == TTFFile::MEMORY ? std::string(text, TTFMemoryFile::KEY_SIZE) : text;
}

// Index 1 of the file a.ttc gives a.ttc:1, so the fonts of one collection have keys of their own.
std::string keyOf(std::string const& fileKey, unsigned int index)
{
    return fileKey + ':' + std::to_string(index);
}

}

template<typename Condition>
TTFFont* TTFFontLibrary::firstFont(Condition condition) const
{
    for (auto const& [key, font] : m_fonts) {
        if (condition(*font))
            return font.get();
    }
    return nullptr;
}

TTFFont* TTFFontLibrary::getFont(unsigned char const* path, unsigned int index)
{
    if (!path)
        return nullptr;
    std::string const fileKey = reinterpret_cast<char const*>(path);
    if (TTFFont* const font = findFont(fileKey, index)) {
        TTFFileOpener const opener(font->m_file); // this finds out whether the file has been updated
        return font->newest();
    }
    // The file may be held already for a font with another index. Then none is made here, and
    // addFont() finds it by its key.
    std::unique_ptr<TTFFile> file(m_files.count(fileKey) ? nullptr : TTFFile::New(path));
    return addFont(fileKey, std::move(file), index, nullptr);
}

TTFFont* TTFFontLibrary::getFont(HVMEM__* data, unsigned int size, unsigned int id, unsigned int index, MEMFONTINFOtag* info)
{
    std::unique_ptr<TTFMemoryFile> file(TTFMemoryFile::New(data, size, id));
    if (!file)
        return nullptr;
    std::string const fileKey = keyOf(*file);
    // The new block goes with `file` here, and the font stays on the block that it had.
    if (TTFFont* const font = findFont(fileKey, index))
        return font;
    TTFFont* const font = addFont(fileKey, std::move(file), index, info);
    if (!font)
        return nullptr;
    // If another index had brought in the same file before, addFont() took that one and dropped
    // the new one. So block and size are read from the font's file, not from the arguments.
    auto const& source = static_cast<TTFMemoryFile const&>(*font->m_file);
    font->m_memory = source.block();
    font->m_memorySize = source.size();
    font->m_uniqueID = id;
    if (id != NO_ID)
        m_uniqueIDs.insert(id);
    return font;
}

TTFFont* TTFFontLibrary::findFont(std::string const& fileKey, unsigned int index) const
{
    auto const found = m_fonts.find(keyOf(fileKey, index));
    return found == m_fonts.end() ? nullptr : found->second.get();
}

TTFFont* TTFFontLibrary::addFont(std::string const& fileKey, std::unique_ptr<TTFFile> file, unsigned int index, MEMFONTINFOtag* info)
{
    auto const known = m_files.find(fileKey);
    TTFFile* const source = known == m_files.end() ? file.get() : known->second.get();
    std::unique_ptr<TTFFont> font(TTFFont::New(source, index, info));
    if (!font)
        return nullptr;
    // Only once the font exists: when New() returns null, both maps stay as they were and a new
    // file goes with the parameter. The move leaves the file object where it is, so pointers to it
    // stay valid.
    if (known == m_files.end())
        m_files[fileKey] = std::move(file);
    return (m_fonts[keyOf(fileKey, index)] = std::move(font)).get();
}

TTFFont* TTFFontLibrary::addFontCopy(TTFFont const* font, unsigned int id, unsigned int index)
{
    if (!font)
        return nullptr;
    auto const* const memory = dynamic_cast<TTFMemoryFile const*>(font->m_file);
    if (!memory) {
        // This finds out whether the file has been updated. Then the original goes on with the new file, as the copy does.
        TTFFileOpener const opener(font->m_file);
        TTFFont* const copy = getFont(font->m_file->GetHash(), index);
        // If a table is gone since, another program may still be writing the file.
        return copy && (copy->m_isMetricsComplete || !font->m_isMetricsComplete) ? copy : nullptr;
    }
    if (font->m_uniqueID == id && font->m_index == index) {
        // Comparing addresses finds out whether the font is one of this library, as `font` may
        // belong to another.
        if (TTFFont* const own = firstFont([&](TTFFont const& other) { return &other == font; }))
            return own;
    }
    // getFont() takes over its block, while the other font goes on using its own, hence the copy.
    auto* const copy = new unsigned char[memory->size()];
    std::memcpy(copy, memory->data(), memory->size());
    try {
        return getFont(SYSNativeHandle(copy), memory->size(), id, index, font->m_info.get());
    } catch (unsigned int) {
        return getFontWithUniqueID(id);
    }
}

bool TTFFontLibrary::hasFontWithHash(TTFFont const* font) const
{
    return firstFont([&](TTFFont const& other) { return other.m_key == font->m_key && keyOf(*other.m_file) == keyOf(*font->m_file); });
}

TTFFont* TTFFontLibrary::getFontWithUniqueID(unsigned int id) const
{
    return firstFont([&](TTFFont const& font) { return font.m_uniqueID == id; });
}

TTFFont* TTFFontLibrary::getFontWithUniqueID() const
{
    return firstFont([](TTFFont const& font) { return font.m_uniqueID != 0 && font.m_uniqueID != NO_ID; });
}

unsigned int TTFFontLibrary::removeFontWithUniqueId(unsigned int id, HVMEM__* data, unsigned int, unsigned int, TTFFont* font)
{
    if (data && font)
        removeFont(font);
    return m_uniqueIDs.erase(id) > 0 ? 0 : 1;
}

unsigned int TTFFontLibrary::removeFontWithUniqueId(unsigned int id)
{
    TTFFont* const font = id == 0 || id == NO_ID ? nullptr : getFontWithUniqueID(id);
    return font ? removeFontWithUniqueId(id, font->m_memory, font->m_memorySize, font->m_index, font) : 0;
}

void TTFFontLibrary::removeFont(TTFFont const* font)
{
    auto const isOwner = [&](auto const& entry) { return entry.second.get() == font; };
    auto const found = std::find_if(m_fonts.begin(), m_fonts.end(), isOwner);
    if (found == m_fonts.end())
        return;
    // Read before the erase, which deletes the font. With indexes 0 and 1 of one file loaded,
    // removing index 0 leaves the file for index 1, and removing that one too deletes it.
    TTFFile const* const file = font->m_file;
    m_fonts.erase(found);
    if (!firstFont([&](TTFFont const& other) { return other.m_file == file; }))
        std::erase_if(m_files, [&](auto const& entry) { return entry.second.get() == file; });
}
