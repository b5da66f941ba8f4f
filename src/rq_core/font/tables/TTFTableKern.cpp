/*
 * Reads kerning subtables into memory, cuts them down to the glyphs of a subset and writes them
 * again. Subtables with pairs are taken apart pair by pair; the others are carried along as raw
 * bytes. Update() renumbers and sorts the pairs before the rebuild, and the lengths and search
 * fields are worked out anew on writing.
 */
#include "rq_core/font/tables/TTFTableKern.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/StandardFields.h"

#include <bit>
#include <tuple>

namespace {

constexpr unsigned int HEADER_SIZE = 6;       // of every subtable
constexpr unsigned int PAIRS_HEADER_SIZE = 8; // follows in a subtable with pairs
constexpr unsigned int PAIR_SIZE = 6;

}

TTFTableKern* TTFTableKern::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableKern> table(new TTFTableKern(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableKern::readFields(TTFTableReader& reader)
{
    unsigned short count;
    reader.read(version, count);
    subtables.clear();
    while (subtables.size() < count && reader.left() >= HEADER_SIZE) {
        std::size_t const start = reader.position();
        unsigned short length;
        Subtable& subtable = subtables.emplace_back();
        reader.read(subtable.version, length, subtable.coverage);
        if (subtable.hasPairs()) {
            unsigned short const pairCount = reader.read<unsigned short>();
            // Skips the three search fields behind the pair count, which writeFields() calculates
            // again.
            reader.seek(start + HEADER_SIZE + PAIRS_HEADER_SIZE);
            // The count may promise more pairs than the table has bytes for, so only whole pairs
            // that are left are read.
            subtable.pairs.resize(std::min<std::size_t>(pairCount, reader.left() / PAIR_SIZE));
            for (Pair& pair : subtable.pairs)
                reader.read(pair.left, pair.right, pair.value);
        } else {
            // The last subtable ends with the table: it may be too long for its 16-bit length.
            std::size_t const end = subtables.size() == count ? reader.size() : start + length;
            // A length below the header size would put the end before the reader; the maximum
            // makes that zero bytes.
            subtable.rest = reader.readArray<unsigned char>(std::max(end, reader.position()) - reader.position());
        }
        // The length can be too small for the pairs: 11000 of them take 6 + 8 + 66000 = 66014
        // bytes, which is 478 in 16 bits. The reader must not go back into pairs it has read.
        reader.seek(std::max(start + length, reader.position()));
    }
}

void TTFTableKern::writeFields(TTFTableWriter& writer) const
{
    auto const writeWord = [&](std::size_t value) { writer.write(static_cast<unsigned short>(value)); };
    writer.write(version);
    writeWord(subtables.size());
    for (Subtable const& subtable : subtables) {
        std::size_t const count = subtable.pairs.size();
        writer.write(subtable.version);
        // The length counts the header too, and writeWord keeps only its low 16 bits. For pairs,
        // readFields() relies on the pair count instead.
        writeWord(HEADER_SIZE + (subtable.hasPairs() ? PAIRS_HEADER_SIZE + PAIR_SIZE * count : subtable.rest.size()));
        writer.write(subtable.coverage);
        if (subtable.hasPairs()) {
            SearchFields const search(count, PAIR_SIZE);
            writeWord(count);
            writer.write(search.searchRange, search.entrySelector, search.rangeShift);
            for (Pair const& pair : subtable.pairs)
                writer.write(pair.left, pair.right, pair.value);
        } else {
            writer.writeArray(subtable.rest);
        }
    }
}

unsigned int TTFTableKern::Update()
{
    if (!InitialRead())
        return qel::ERR_READ_OR_WRITE;
    // Once rebuilt, the pairs hold new glyph numbers, which must not be mapped a second time.
    if (subtables.empty() || m_font->subsetGlyphs().empty() || isRebuilt()) {
        CalcChecksum();
        return update();
    }
    // A new number of 0 means that the glyph is left out, except for glyph 0 itself, which stays
    // 0.
    auto const isKept = [&](unsigned short glyph) { return glyph == 0 || m_font->getNewGlyphID(glyph) != 0; };
    for (Subtable& subtable : subtables) {
        // A pair needs both its glyphs. This must come before the renumbering, as isKept takes old
        // numbers.
        std::erase_if(subtable.pairs, [&](Pair const& pair) { return !isKept(pair.left) || !isKept(pair.right); });
        for (Pair& pair : subtable.pairs) {
            pair.left = static_cast<unsigned short>(m_font->getNewGlyphID(pair.left));
            pair.right = static_cast<unsigned short>(m_font->getNewGlyphID(pair.right));
        }
        // Pairs must be sorted: readers find them by binary search.
        std::stable_sort(subtable.pairs.begin(), subtable.pairs.end(),
            [](Pair const& a, Pair const& b) { return std::tie(a.left, a.right) < std::tie(b.left, b.right); });
    }
    return rebuild();
}

unsigned short TTFTableKern::LP2LE(unsigned short number)
{
    // The largest power of two that isn't above the number: 10 gives 8. Zero is raised to 1, so
    // the result is never 0.
    return std::bit_floor(std::max<unsigned short>(number, 1));
}

unsigned short TTFTableKern::Log2LP2LE(unsigned short power)
{
    // The position of the highest set bit: 8 is four bits wide and gives 3. Zero has no such bit
    // and would give -1, so it is handled apart.
    return power == 0 ? 0 : static_cast<unsigned short>(std::bit_width(power) - 1);
}
