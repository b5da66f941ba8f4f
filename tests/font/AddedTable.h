#pragma once

#include "font/BuiltFont.h"

/// Makes the table that the font's file has under this tag, and adds it to the font. Null when that can't be done.
template<typename Table>
Table* added(TTFFont& font, std::string const& file, char const* tag)
{
    TTFTableReader entry(reinterpret_cast<unsigned char const*>(file.data()), file.size());
    entry.seek(file.find(tag));
    TABLEDIRECTORY directory = {};
    entry.read(directory.tag, directory.checkSum, directory.offset, directory.length);
    Table* const table = Table::New(&font, directory);
    font.addTable(table);
    return table;
}
