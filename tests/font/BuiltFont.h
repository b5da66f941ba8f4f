#pragma once

#include "rq_core/font/TTFFont.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/util/Deflater.h"
#include "util/Texts.h"

#include <gtest/gtest.h>

#include <concepts>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

// Makes font files, sound and damaged ones.

/// A number as fonts have it, the highest byte first. It has as many bytes as its type.
template<std::integral Value>
std::string bigEndian(Value value)
{
    std::string bytes(sizeof value, '\0');
    for (std::size_t i = 0; i < sizeof value; ++i)
        bytes[i] = static_cast<char>(value >> 8 * (sizeof value - 1 - i));
    return bytes;
}

/// 16-bit numbers, one after the other.
template<std::integral... Values>
std::string words(Values... values)
{
    return (std::string() + ... + bigEndian(static_cast<unsigned short>(values)));
}

/// 32-bit numbers, one after the other.
template<std::integral... Values>
std::string dwords(Values... values)
{
    return (std::string() + ... + bigEndian(static_cast<unsigned int>(values)));
}

using FontTables = std::vector<std::pair<std::string, std::string>>;

/// A font file with these tables, in this order. Checksums are 0.
inline std::string builtFont(FontTables const& tables)
{
    std::size_t const count = tables.size();
    std::size_t searched = 1;
    unsigned int selector = 0;
    for (; 2 * searched <= count; searched *= 2)
        ++selector;
    std::string directory = dwords(0x00010000) + words(count, 16 * searched, selector, 16 * (count - searched));
    std::string bodies;
    for (auto const& [tag, data] : tables) {
        directory += tag + dwords(0, 12 + 16 * count + bodies.size(), data.size());
        bodies += data;
        bodies.resize((bodies.size() + 3) / 4 * 4);
    }
    return directory + bodies;
}

/// The file with other bytes from `offset` on.
inline std::string patched(std::string font, std::size_t offset, std::string const& bytes)
{
    return font.replace(offset, bytes.size(), bytes);
}

/// The text as a compressed table of a WOFF file. The result must have fewer than 1,000 bytes.
inline std::string deflated(std::string const& text)
{
    qel::Deflater deflater(qel::Deflater::DEFAULT_COMPRESSION, true);
    deflater.setInput(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
    deflater.finish();
    unsigned char bytes[1000];
    return {bytes, bytes + deflater.deflate(bytes, sizeof bytes)};
}

/// The same as a WOFF file. All tables are compressed, and must get smaller by that. One of them may be damaged.
inline std::string builtWoff(FontTables const& tables, std::string const& damagedTag = "")
{
    std::string directory, bodies;
    for (auto const& [tag, data] : tables) {
        std::string packed = deflated(data);
        if (tag == damagedTag)
            packed.back() ^= 1;
        directory += tag + dwords(44 + 20 * tables.size() + bodies.size(), packed.size(), data.size(), 0);
        bodies += packed + std::string((4 - packed.size() % 4) % 4, '\0');
    }
    return "wOFF" + dwords(0x00010000, 0) + words(tables.size(), 0) + dwords(0xFFFF) + std::string(24, '\0') + directory + bodies;
}

/// Copies a font into a block for TTFFile::New().
inline HVMEM__* fontBlock(std::string const& font)
{
    auto* const block = new unsigned char[font.size()];
    std::copy(font.begin(), font.end(), block);
    return reinterpret_cast<HVMEM__*>(block);
}

/// A font in memory, with its file.
class BuiltFont {
public:
    explicit BuiltFont(FontTables const& tables)
        : BuiltFont(builtFont(tables))
    {
    }
    explicit BuiltFont(std::string const& bytes)
        : m_file(TTFFile::New(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), 0))
        , m_font(TTFFont::New(m_file.get(), 0, nullptr))
    {
        if (!m_font)
            throw std::runtime_error("this is no font");
    }
    TTFFont* operator->() const { return m_font.get(); }
    TTFFont* get() const { return m_font.get(); }

private:
    std::unique_ptr<TTFFile> m_file;
    std::unique_ptr<TTFFont> m_font;
};

/// What the table writes.
inline std::string writtenBy(TTFTable& table)
{
    qel::StringOutputStream bytes;
    qel::BinaryOutputStream stream(bytes);
    EXPECT_EQ(table.write(stream), 0u);
    return textOf(bytes.text());
}
