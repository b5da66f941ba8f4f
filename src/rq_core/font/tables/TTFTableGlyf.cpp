/*
 * Finds the bytes of glyphs through loca, parses their outlines and rebuilds the table for the
 * used glyphs. A read goes from loca's range through contains() and bytesAt() to Source, which
 * fetches the table in blocks and keeps them. update() walks from the used glyphs to their
 * components, copies sound outlines one behind another, and hands the glyph list to the font and
 * the new offsets to loca. Component ids are rewritten near the end, since new ids depend on the
 * complete list.
 */
#include "rq_core/font/tables/TTFTableGlyf.h"

#include "rq_core/font/TTFFont.h"

#include <cassert>

namespace {

// Flags of a point
constexpr unsigned int X_IS_BYTE = 0x02;
constexpr unsigned int Y_IS_BYTE = 0x04;
constexpr unsigned int REPEATED = 0x08;
// In OpenType this bit is the sign when the coordinate has one byte. So coordinateSize() looks at
// X_IS_BYTE first.
constexpr unsigned int X_IS_SAME = 0x10;
constexpr unsigned int Y_IS_SAME = 0x20;

// Flags of a component
constexpr unsigned int ARGUMENTS_ARE_WORDS = 0x0001;
constexpr unsigned int HAS_SCALE = 0x0008;
constexpr unsigned int MORE_COMPONENTS = 0x0020;
constexpr unsigned int HAS_TWO_SCALES = 0x0040;
constexpr unsigned int HAS_MATRIX = 0x0080;
constexpr unsigned int HAS_INSTRUCTIONS = 0x0100;

/// How many bytes a coordinate has.
unsigned int coordinateSize(unsigned int flags, unsigned int isByte, unsigned int isSame)
{
    return flags & isByte ? 1 : flags & isSame ? 0 : 2;
}

}

bool GlyfTableEntry::read(TTFTableReader& reader)
{
    dataLength = static_cast<unsigned int>(reader.left());
    hasData = dataLength > 0;
    reader.read(numberOfContours, xMin, yMin, xMax, yMax);
    // update() uses one entry for many glyphs, so the lists of the glyph before have to go.
    endPtsOfContours.clear();
    instructions.clear();
    flags.clear();
    coordinates.clear();
    components.clear();
    bool const isSound = numberOfContours < 0 ? readComponents(reader) : numberOfContours == 0 || readContours(reader);
    trailingCount = static_cast<unsigned int>(reader.left());
    return isSound;
}

bool GlyfTableEntry::readContours(TTFTableReader& reader)
{
    std::size_t const contourCount = static_cast<std::size_t>(numberOfContours);
    endPtsOfContours = reader.readArray<unsigned short>(contourCount);
    // The last end point sets the number of points, so the ends must not fall. back() needs at
    // least one, which holds because read() comes here just for a positive count.
    if (endPtsOfContours.size() < contourCount || !std::is_sorted(endPtsOfContours.begin(), endPtsOfContours.end())
        || endPtsOfContours.back() == 0xFFFF)
        return false;

    unsigned int const instructionCount = reader.read<unsigned short>();
    instructions = reader.readArray<unsigned char>(instructionCount);
    if (instructions.size() < instructionCount)
        return false;

    flags.resize(endPtsOfContours.back() + 1u);
    std::size_t coordinateBytes = 0;
    for (std::size_t point = 0; point < flags.size();) {
        if (reader.left() == 0)
            return false;
        unsigned char const flag = reader.read<unsigned char>();
        // The byte after a repeated flag says how many more points share it: 3 stands for 4
        // points.
        std::size_t const count = flag & REPEATED ? reader.read<unsigned char>() + 1u : 1;
        if (count > flags.size() - point)
            return false;
        for (std::size_t const end = point + count; point < end; ++point)
            flags[point] = flag;
        // Flag 0x0A with a repeat byte of 2 covers 3 points with one byte for x and two for y,
        // which adds 9.
        coordinateBytes += count * (coordinateSize(flag, X_IS_BYTE, X_IS_SAME) + coordinateSize(flag, Y_IS_BYTE, Y_IS_SAME));
    }
    coordinates = reader.readArray<unsigned char>(coordinateBytes);
    return coordinates.size() == coordinateBytes;
}

bool GlyfTableEntry::readComponents(TTFTableReader& reader)
{
    unsigned int componentFlags;
    do {
        if (reader.left() < 4)
            return false;
        componentFlags = reader.read<unsigned short>();
        // Taken before glyphIndex is read, so that it points at that field: 12 for the first
        // component, behind 10 bytes of header and 2 of flags. update() patches the new id there.
        unsigned int const place = static_cast<unsigned int>(reader.position());
        components.push_back({static_cast<unsigned short>(componentFlags), reader.read<unsigned short>(), place});
        unsigned int const size = (componentFlags & ARGUMENTS_ARE_WORDS ? 4 : 2)
            + (componentFlags & HAS_SCALE             ? 2
                    : componentFlags & HAS_TWO_SCALES ? 4
                    : componentFlags & HAS_MATRIX     ? 8
                                                      : 0);
        if (reader.left() < size)
            return false;
        reader.skip(size);
    } while (componentFlags & MORE_COMPONENTS);
    if (!(componentFlags & HAS_INSTRUCTIONS))
        return true;
    if (reader.left() < 2)
        return false;
    unsigned int const instructionCount = reader.read<unsigned short>();
    instructions = reader.readArray<unsigned char>(instructionCount);
    return instructions.size() == instructionCount;
}

TTFTableGlyf* TTFTableGlyf::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return font->m_loca ? new TTFTableGlyf(font, entry) : nullptr;
}

unsigned int TTFTableGlyf::ReadGlyph(GlyfTableEntry& entry, unsigned short glyph)
{
    entry = {};
    std::optional<TTFTableReader> bytes = bytesOf(glyph);
    if (!bytes)
        return 0;
    if (bytes->size() == 0 || entry.read(*bytes))
        return 1;
    // The failed read may have filled some fields already.
    entry = {};
    return 0;
}

unsigned int TTFTableGlyf::PlayGlyfToBuffer(unsigned char* buffer, unsigned short glyph)
{
    TTFTableReader const bytes = bytesOf(glyph).value_or(TTFTableReader());
    std::copy_n(bytes.data(), bytes.size(), buffer);
    return static_cast<unsigned int>(bytes.size());
}

std::optional<TTFTableReader> TTFTableGlyf::bytesOf(unsigned int glyph)
{
    auto const range = m_font->m_loca ? m_font->m_loca->rangeOf(glyph) : std::nullopt;
    return range && contains(*range) ? bytesAt(*range) : std::nullopt;
}

std::optional<TTFTableReader> TTFTableGlyf::bytesAt(TTFTableLoca::Range const& range)
{
    // Source::read() needs a size above 0, so a blank must not get that far.
    if (range.size == 0)
        return TTFTableReader();
    unsigned char const* const table = isRebuilt() ? m_bytes.data() : m_source->read(*this, range.start, range.size);
    return table ? std::optional(TTFTableReader(table + range.start, range.size)) : std::nullopt;
}

bool TTFTableGlyf::contains(TTFTableLoca::Range const& range) const
{
    // Subtracting avoids a sum that could wrap round. In a table of 100 bytes a start of 90 leaves
    // 10, so a size of 20 fails.
    return range.size == 0 || (range.start <= m_directory.length && range.size <= m_directory.length - range.start);
}

unsigned int TTFTableGlyf::update()
{
    if (!m_dirty || !m_font->subsetGlyphs().empty())
        return 0;
    TTFTableLoca& loca = requiredTable(m_font->m_loca);
    loca.InitialRead();

    // In a damaged font many glyphs may claim the same bytes. Together they may not get larger than the table was. Unsound outlines have
    // the same limit, since reading them takes time, too.
    unsigned int const mostBytes = std::min(m_directory.length, loca.mostOffset());
    std::size_t unsoundBytes = 0;
    std::vector<unsigned char> bytes;
    std::vector<unsigned short> glyphs;
    // Has one more entry than there are glyphs: sizes 20, 0 and 12 give 0, 20, 20, 32.
    std::vector<unsigned int> offsets = {0};
    std::vector<std::size_t> componentPlaces;
    GlyfTableEntry entry;
    std::vector<bool> isNumbered(m_font->sourceGlyphCount());
    std::vector<unsigned int> next = m_font->getUsedGlyphsSorted();
    std::reverse(next.begin(), next.end()); // the loop takes glyphs from the end
    while (!next.empty()) {
        unsigned int const glyph = next.back();
        next.pop_back();
        // Besides repeats, this stops glyphs that contain each other from going round for ever.
        if (glyph >= isNumbered.size() || isNumbered[glyph])
            continue;
        isNumbered[glyph] = true;
        glyphs.push_back(static_cast<unsigned short>(glyph));
        std::size_t const start = bytes.size();
        auto const range = loca.rangeOf(glyph);
        // bytes never gets longer than mostBytes, so the subtraction can't wrap. Once unsoundBytes
        // is over the limit, the glyphs that follow become blanks.
        bool const fits = range && contains(*range) && range->size <= mostBytes - start && unsoundBytes <= mostBytes;
        std::optional<TTFTableReader> outline = fits ? bytesAt(*range) : TTFTableReader();
        // A range that doesn't fit makes a blank, but one that fits and can't be read ends the
        // update before the font's glyph list is set.
        if (!outline)
            return qel::ERR_READ_OR_WRITE;
        // An unsound outline becomes a blank. Bytes behind an outline become zeros.
        if (outline->size() > 0 && entry.read(*outline)) {
            // The reader now stands behind the outline, so going back by position() finds its
            // start. Of 30 bytes with an outline of 27, 27 are copied and resize() adds 3 zeros.
            bytes.insert(bytes.end(), outline->data() - outline->position(), outline->data());
            bytes.resize(start + outline->size());
            // Pushed backwards, so that the first component is taken next: glyph 5 made of 8 and 9
            // gives the order 5, 8, 9 if none was numbered before.
            for (auto component = entry.components.rbegin(); component != entry.components.rend(); ++component) {
                componentPlaces.push_back(start + component->place);
                next.push_back(component->glyphIndex);
            }
        } else {
            unsoundBytes += outline->size();
        }
        offsets.push_back(static_cast<unsigned int>(bytes.size()));
    }
    // Browsers refuse an empty table.
    if (bytes.empty())
        bytes.push_back(0);

    m_font->setSubsetGlyphs(std::move(glyphs));
    TTFTableWriter writer(bytes);
    // These places still hold old ids. The new ones have two bytes as well, so the offsets stay
    // right. The patches must be done before bytes is moved away.
    for (std::size_t const place : componentPlaces) {
        unsigned int const glyph = TTFTableReader(bytes).at<unsigned short>(place);
        writer.patch(place, static_cast<unsigned short>(m_font->getNewGlyphID(glyph)));
    }
    keepBytes(std::move(bytes));
    loca.setOffsets(std::move(offsets));
    return 0;
}

unsigned char const* TTFTableGlyf::Source::read(TTFTable const& table, unsigned int start, unsigned int size)
{
    TABLEDIRECTORY const& entry = table.m_directory;
    assert(size > 0 && start < entry.length && size <= entry.length - start);
    bool const isCompressed = entry.inputCompressedLength != 0 && entry.inputCompressedLength != entry.length;
    unsigned int const blockSize = isCompressed ? entry.length : 16 * 1024; // a compressed table is inflated as a whole anyway
    // With blocks of 16384 bytes, a start of 16000 and a size of 1000 need blocks 0 and 1.
    unsigned int const lastBlock = (start + size - 1) / blockSize;
    if (lastBlock >= m_isRead.size())
        m_isRead.resize(lastBlock + 1);
    for (unsigned int block = start / blockSize; block <= lastBlock; ++block) {
        if (m_isRead[block])
            continue;
        unsigned int const blockStart = block * blockSize;
        std::vector<unsigned char> const bytes = table.readSource(blockStart, blockSize);
        // The last block may be short: in a table of 40000 bytes block 2 starts at 32768 and needs
        // 7232. A block that fails isn't marked, so a later call tries it again.
        if (bytes.size() < std::min(blockSize, entry.length - blockStart))
            return nullptr;
        // Allocated once at full length and not moved afterwards, so pointers handed out earlier
        // stay good while more blocks arrive.
        if (!m_bytes)
            m_bytes.reset(
                new unsigned char[entry.length]); // not cleared, so that the system only gives memory for the blocks that are read
        std::copy(bytes.begin(), bytes.end(), m_bytes.get() + blockStart);
        m_isRead[block] = true;
    }
    return m_bytes.get();
}
