#include "font/BuiltFont.h"
#include "font/sanitiser/Sanitiser.h"
#include "font/tables/TTFTableHead.h"
#include "font/tables/TTFTableHhea.h"
#include "font/tables/TTFTableHmtx.h"
#include "font/tables/TTFTableMaxp.h"
#include "font/tables/TTFTableName.h"
#include "font/tables/TTFTableOs2.h"
#include "font/tables/TTFTablePost.h"
#include "util/ScratchDirectory.h"

#include <random>

/// Whatever strangers put into a font, it is read and subset within its bytes: the sanitised build watches.
TEST(DamagedFonts, AreReadWithinTheirBytes)
{
    BuiltFont const sound(readFile("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf"));
    FontTables tables;
    for (unsigned int const tag : {tableTag("OS/2"), tableTag("cmap"), tableTag("head"), tableTag("hhea"), tableTag("hmtx"),
             tableTag("maxp"), tableTag("name"), tableTag("post")})
        tables.emplace_back(bigEndian(tag), writtenBy(*sound->getTable(tag)));

    std::mt19937 random(1);
    auto const upTo = [&](std::size_t end) { return std::uniform_int_distribution<std::size_t>(0, end - 1)(random); };
    for (int i = 0; i < 150; ++i) {
        FontTables damaged = tables;
        for (std::size_t change = 0; change <= upTo(6); ++change) {
            std::string& table = damaged[upTo(damaged.size())].second;
            if (upTo(4) == 0)
                table.resize(upTo(table.size() + 1));
            for (std::size_t byte = 0; byte < 3 && !table.empty(); ++byte)
                table[upTo(std::min<std::size_t>(table.size(), upTo(2) ? 64 : 8192))] = static_cast<char>(upTo(2) ? 0xFF : upTo(256));
        }
        std::string const bytes = builtFont(damaged);
        qel::sanitiser::Sanitiser().validate(fontBlock(bytes), static_cast<unsigned int>(bytes.size()));

        std::unique_ptr<TTFFile> const file(TTFFile::New(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), 0));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
        if (!font)
            continue;
        if (font->m_name) {
            for (unsigned short id = 0; id < 8; ++id)
                font->m_name->GetNameSB(id);
        }
        for (unsigned short const glyph : {0, 3, 36, 2000, 65535})
            font->addSubsetGlyph(glyph);
        for (TTFTable* const table :
            std::initializer_list<TTFTable*>{font->m_maxp, font->m_head, font->m_hmtx, font->m_hhea, font->m_os2, font->m_post}) {
            if (table && table->update() == 0)
                writtenBy(*table);
        }
    }
}
