#pragma once

#include "font/BuiltFont.h"

#include <memory>
#include <random>
#include <string>

/// A table in a font without other tables.
template<typename Table>
class LoneTable {
public:
    explicit LoneTable(std::string const& bytes)
        : m_font(FontTables{{"GPOS", bytes}})
        , m_table(Table::New(m_font.get(), {0, 0, START, static_cast<unsigned int>(bytes.size())}))
    {
    }
    Table* operator->() const { return m_table.get(); }
    Table& operator*() const { return *m_table; }
    TTFFont& font() const { return *m_font.get(); }

    /// Its place in the font's file: behind the directory.
    static constexpr unsigned int START = 28;

private:
    BuiltFont m_font;
    std::unique_ptr<Table> m_table;
};

/// What PlayDataToBuffer() writes.
template<typename Table>
std::string playedBy(Table& table)
{
    std::string bytes(table.PlayDataToBuffer(nullptr), '\1');
    table.PlayDataToBuffer(reinterpret_cast<unsigned char*>(bytes.data()));
    return bytes;
}

/// A table's bytes in a font file.
inline std::string tableOf(std::string const& font, std::string const& tag)
{
    TTFTableReader const reader(reinterpret_cast<unsigned char const*>(font.data()), font.size());
    std::size_t const entry = font.find(tag);
    return font.substr(reader.at<unsigned int>(entry + 8), reader.at<unsigned int>(entry + 12));
}

/// Changes some bytes of a table, most of them near its start, and sometimes cuts off its end.
inline std::string damaged(std::string table, std::mt19937& random)
{
    auto const upTo = [&](std::size_t end) { return std::uniform_int_distribution<std::size_t>(0, end - 1)(random); };
    for (std::size_t changes = upTo(8) + 1; changes > 0; --changes)
        table[upTo(upTo(table.size()) + 1)] = static_cast<char>(upTo(3) ? upTo(256) : 0);
    if (upTo(4) == 0)
        table.resize(upTo(table.size()) + 1);
    return table;
}
