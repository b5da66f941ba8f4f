/*
 * Writes the tables of an installed font after a subset was chosen, damages copies of them at
 * random and sends each resulting file through the validator and the font classes. No result is
 * checked, since any answer will do as long as the reads and writes stay within their bytes.
 */
#include "font/BuiltFont.h"
#include "rq_core/font/sanitiser/Sanitiser.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "util/ScratchDirectory.h"

#include <random>

/// Damaged fonts must not be read or written outside their bytes. The build with sanitisers would notice.
TEST(DamagedFonts, AreReadWithinTheirBytes)
{
    BuiltFont const sound(readFile("/usr/share/fonts/truetype/dejavu/DejaVuSansMono.ttf"));
    for (unsigned int c = 0x20; c < 0x180; ++c)
        sound->setUsedCharacter(3, 1, c);
    ASSERT_EQ(sound->update(), 0u);
    FontTables tables;
    // The reader turns the four letters into the number under which the font keeps the table.
    for (char const* const tag : {"OS/2", "cmap", "glyf", "head", "hhea", "hmtx", "loca", "maxp", "name", "post"})
        tables.emplace_back(
            tag, writtenBy(*sound->getTable(TTFTableReader(reinterpret_cast<unsigned char const*>(tag), 4).read<unsigned int>())));

    // The seed is fixed, so that a failure comes again at the next run.
    std::mt19937 random(1);
    auto const upTo = [&](std::size_t end) { return std::uniform_int_distribution<std::size_t>(0, end - 1)(random); };
    for (int i = 0; i < 150; ++i) {
        FontTables damaged = tables;
        // The limit is drawn anew at each turn, from 0 to 5, which gives one to six changes.
        for (std::size_t change = 0; change <= upTo(6); ++change) {
            std::string& table = damaged[upTo(damaged.size())].second;
            if (upTo(4) == 0)
                table.resize(upTo(table.size() + 1));
            // Half of the changes hit the first 64 bytes, where tables have their counts and
            // offsets. An empty table is left out because upTo() needs an end above 0.
            for (std::size_t byte = 0; byte < 3 && !table.empty(); ++byte)
                table[upTo(std::min<std::size_t>(table.size(), upTo(2) ? 64 : 8192))] = static_cast<char>(upTo(2) ? 0xFF : upTo(256));
        }
        std::string const bytes = builtFont(damaged);
        qel::sanitiser::Sanitiser().validate(fontBlock(bytes), static_cast<unsigned int>(bytes.size()));

        std::unique_ptr<TTFFile> const file(TTFFile::New(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), 0));
        std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
        // A refusal is a proper outcome for a damaged file.
        if (!font)
            continue;
        for (unsigned short id = 0; id < 8; ++id)
            font->m_name->GetNameSB(id);
        for (unsigned short glyph = 0; glyph < 400; glyph += 7) {
            GlyfTableEntry entry;
            font->readGlyph(entry, glyph);
            font->m_cmap->GetCharForGlyphId(glyph, 3, 1);
        }
        for (unsigned int c = 0x20; c < 0x180; ++c)
            font->setUsedCharacter(3, 1, c);
        for (auto const format : {TTFFile::FORMAT_WOFF, TTFFile::FORMAT_SFNT}) {
            qel::StringOutputStream small;
            font->write(small, format);
        }
    }
}
