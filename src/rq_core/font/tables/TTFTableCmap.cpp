/*
 * Maps characters to glyphs for a font and writes a smaller map with the characters that were
 * marked as used. ReadHeader() loads the list of encodings, and encodingTable() reads a subtable
 * when it is first asked for. SetUsedCharacter() notes characters in m_subtables and tells the
 * font which glyphs they need. update() then looks these characters up again, translates the
 * glyphs to their new ids, builds subtables of format 0 or 4 and replaces the table's bytes. It
 * drops subtables that haven't been read, so markGlyphs() or another reader must have run before.
 * A map set with setFontCharMap() goes before the subtables in each lookup.
 */
#include "rq_core/font/tables/TTFTableCmap.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/win32v/rqcore/hash_tables.h"

#include <cassert>
#include <utility>

namespace {

constexpr unsigned int HEADER_SIZE = 4;
constexpr unsigned int RECORD_SIZE = 8;
constexpr unsigned int MOST_RECORDS = 64; // real fonts have fewer than ten
// The length field of the formats read here has 16 bits.
constexpr unsigned int MOST_SUBTABLE_BYTES = 0xFFFF;

constexpr unsigned int LAST_CODE_POINT = 0x10FFFF;
constexpr unsigned int CLOSING_CHARACTER = 0xFFFF; // the last segment of format 4 must be this character

constexpr unsigned int keyOf(unsigned short platform, unsigned short encoding)
{
    // The platform is in the upper half: 3 and 1 give 0x30001. So the order of keys is the order
    // by platform and then encoding, and a key written as one big-endian number gives both fields
    // of a record.
    return 0x10000u * platform + encoding;
}

constexpr unsigned int MAIN_KEY = keyOf(FontPlatform::WINDOWS, WindowsEncoding::UNICODE);
constexpr unsigned int SYMBOL_KEY = keyOf(FontPlatform::WINDOWS, WindowsEncoding::SYMBOL);

/// Whether the character may also stand at another place: A at 0xF041, in the private use area, and the other way round. In the encoding
/// for symbols that holds for all characters, in others for those that fit there.
bool hasTwin(unsigned int character, bool isSymbol)
{
    // The limit 0x0900 fits the end of the private use area: 0x08FF has its twin at 0xF8FF, the
    // last place there.
    return isSymbol || character < 0x0900 || (character >= 0xF000 && character < 0xF900);
}

bool comesFirst(CMAPMapping a, CMAPMapping b)
{
    return a.character < b.character;
}

bool fitsFormat0(std::vector<CMAPMapping> const& mappings)
{
    // Format 0 has one byte for the glyph of each of its 256 characters, so neither number may be
    // larger.
    return std::all_of(mappings.begin(), mappings.end(), [](CMAPMapping m) { return m.character < 256 && m.glyph < 256; });
}

std::vector<unsigned char> format0(std::vector<CMAPMapping> const& mappings)
{
    // Three words of header and 256 glyph bytes: 6 + 256.
    constexpr unsigned short SIZE = 262;
    std::vector<unsigned char> bytes;
    TTFTableWriter writer(bytes);
    writer.write(static_cast<unsigned short>(0), SIZE, static_cast<unsigned short>(0));
    // Characters without a mapping keep glyph 0.
    writer.writeZeros(SIZE - writer.size());
    for (CMAPMapping const mapping : mappings)
        writer.patch(6u + mapping.character, static_cast<unsigned char>(mapping.glyph));
    return bytes;
}

struct CMAPSegment {
    unsigned short start;
    unsigned short end;
    unsigned short delta;     ///< add it to a character to get the glyph
    bool listsGlyphs = false; ///< then the segment has a list of glyphs instead: one for each character, and 0 for those that are missing
};

// Start, end, delta and range offset take 2 bytes each.
constexpr std::size_t SEGMENT_SIZE = 8;
constexpr std::size_t LISTED_GLYPH_SIZE = 2;
constexpr std::size_t MOST_SEGMENT_BYTES = MOST_SUBTABLE_BYTES - 16 - SEGMENT_SIZE; // without the header and the closing segment

/// A segment for each run of characters whose glyph ids follow each other, too.
std::vector<CMAPSegment> segmentsOf(std::vector<CMAPMapping> const& mappings)
{
    // The mappings must be sorted by character, without duplicates; otherwise runs break up or
    // segments come out of order.
    std::vector<CMAPSegment> segments;
    for (auto const [character, glyph] : mappings) {
        // Wraps modulo 65536, as readers do when they add it. Character 65 with glyph 3 gives
        // 65474, and so does 66 with glyph 4, so both share a segment. 67 with glyph 9 begins a
        // new one.
        unsigned short const delta = static_cast<unsigned short>(glyph - character);
        if (!segments.empty() && character == segments.back().end + 1 && delta == segments.back().delta)
            segments.back().end = character;
        else
            segments.push_back({character, character, delta});
    }
    return segments;
}

/// Joins segments into ones that list their glyphs, wherever that takes fewer bytes. Segments at the end are left out if there still isn't
/// enough room.
std::vector<CMAPSegment> joined(std::vector<CMAPSegment> const& runs)
{
    // Goes through the runs once and notes, for the first i of them, the cheapest way to write
    // them. A run either stands alone for 8 bytes, begins a list, or extends the list that its
    // predecessor is in. The choices are then followed from the end back to the start.
    struct Step {
        std::size_t size = 0;     ///< the fewest bytes for all runs so far
        std::size_t listSize = 0; ///< the fewest bytes if the last run is in a list
        std::size_t listStart = 0;
        bool endsInList = false;
    };
    // The first step stands for no runs at all, so steps[i] covers runs 0 to i - 1.
    std::vector<Step> steps(1);
    steps.reserve(runs.size() + 1);
    for (std::size_t i = 0; i < runs.size(); ++i) {
        Step const& last = steps.back();
        Step next;
        // A list that begins with this run comes after the cheapest layout of the earlier ones.
        next.listSize = last.size + SEGMENT_SIZE + LISTED_GLYPH_SIZE * (runs[i].end - runs[i].start + 1u);
        next.listStart = i;
        // A longer list also pays 2 bytes for each character in the gap. For the runs 65 and 67,
        // each of one character, the list costs 10 + 2 * 2 = 14 bytes, less than the 16 for two
        // segments, so they are joined.
        std::size_t const longerList = i > 0 ? last.listSize + LISTED_GLYPH_SIZE * (runs[i].end - runs[i - 1].end) : next.listSize;
        if (longerList < next.listSize) {
            // The list keeps its old start, which may lie several runs back, even where the
            // cheapest layout of the earlier runs had no list.
            next.listSize = longerList;
            next.listStart = last.listStart;
        }
        next.endsInList = next.listSize < last.size + SEGMENT_SIZE;
        next.size = next.endsInList ? next.listSize : last.size + SEGMENT_SIZE;
        // Here the runs from i on are left out, so their characters get no mapping.
        if (next.size > MOST_SEGMENT_BYTES)
            break;
        steps.push_back(next);
    }
    std::vector<CMAPSegment> segments;
    // Here i is the number of runs that still need a segment. A list takes the runs from listStart
    // to i - 1 at once, a plain segment just one.
    for (std::size_t i = steps.size() - 1; i > 0;) {
        std::size_t const first = steps[i].endsInList ? steps[i].listStart : i - 1;
        segments.push_back(runs[first]);
        if (steps[i].endsInList)
            segments.back() = {runs[first].start, runs[i - 1].end, 0, true};
        i = first;
    }
    // They were collected from the back, but format 4 needs them in ascending order.
    std::reverse(segments.begin(), segments.end());
    return segments;
}

/// The reader's position is behind the language.
void readFormat4(TTFTableReader reader, unsigned int length, CMAPGlyphs& glyphs)
{
    // The field holds twice the number of segments.
    unsigned int const segmentCount = reader.read<unsigned short>() / 2;
    reader.skip(6); // the three SearchFields
    auto const ends = reader.readArray<unsigned short>(segmentCount);
    // A reserved word stands between the ends and the starts.
    reader.skip(2);
    auto const starts = reader.readArray<unsigned short>(segmentCount);
    auto const deltas = reader.readArray<unsigned short>(segmentCount);
    // This is the last of the four lists, so when the bytes run out it is the shortest. The loop
    // below goes by its size and stays inside the others.
    auto const rangeOffsets = reader.readArray<unsigned short>(segmentCount);
    // What remains of the length after 16 bytes of header and 8 for each segment: length 50 with 4
    // segments leaves one id. A length that is too small would give a negative number, hence the
    // signed arithmetic and the max().
    auto const ids
        = reader.readArray<unsigned short>(std::max(0, (static_cast<int>(length) - 16 - 8 * static_cast<int>(segmentCount)) / 2));
    // Segments may overlap, and the last one with a character wins. So begin with the last, and skip characters that are there already:
    // damaged fonts may have thousands of segments for the same ones.
    for (std::size_t i = rangeOffsets.size(); i-- > 0;) {
        // The counter is wider than the fields, or a segment that ends at 0xFFFF would never
        // finish.
        for (unsigned int c = starts[i]; c <= ends[i]; ++c) {
            if (glyphs.has(c)) {
                // Jumps over the whole mapped stretch at once. If nothing is free behind it, the
                // result is CHARACTER_COUNT.
                c = glyphs.nextUnmapped(c);
                if (c > ends[i])
                    break;
            }
            unsigned int id = c;
            if (rangeOffsets[i] != 0) {
                // An offset counts from its own place in the list of offsets, behind which the ids stand.
                std::size_t const place = rangeOffsets[i] / 2 + (c - starts[i]) + i - segmentCount;
                // With 4 segments, offset 8 in segment 1 and the third character, the place is 4 +
                // 2 + 1 - 4 = 3. An offset that points in front of the ids wraps to a huge place
                // and fails the comparison with the size, so the glyph is 0.
                id = rangeOffsets[i] != 0xFFFF && place < ids.size() ? ids[place] : 0;
            }
            // An id of 0 in a list means that there is no glyph, so the delta must not be added to
            // it.
            bool const isMissing = rangeOffsets[i] != 0 && id == 0;
            glyphs.set(c, static_cast<unsigned short>(isMissing ? 0 : id + deltas[i]));
        }
    }
}

}

unsigned int CMAPGlyphs::nextUnmapped(unsigned int character) const
{
    // The flags are single bytes, so the search for the first 0 can be left to memchr(). It must
    // begin inside the array.
    auto const* const found = static_cast<unsigned char const*>(std::memchr(&m_isMapped[character], 0, CHARACTER_COUNT - character));
    return found ? static_cast<unsigned int>(found - m_isMapped.data()) : CHARACTER_COUNT;
}

TTFTableCmap* TTFTableCmap::New(TTFFont* font, TABLEDIRECTORY entry)
{
    // Held by a unique_ptr until the header is read, so that an exception doesn't leak the table.
    // The caller owns the result.
    std::unique_ptr<TTFTableCmap> table(new TTFTableCmap(font, entry));
    table->ReadHeader();
    return table.release();
}

TTFTableCmap* TTFTableCmap::New(TTFFont* font, HVHASH__* map)
{
    // The entry has just its first member set: this table isn't in the file, and Init() makes its
    // bytes.
    std::unique_ptr<TTFTableCmap> table(new TTFTableCmap(font, {tableTag("cmap")}));
    table->Init(map);
    return table.release();
}

void TTFTableCmap::ReadHeader()
{
    // At most 4 + 64 * 8 = 516 bytes. After update() they come from the new bytes, which is why
    // keepSubtables() can call this again.
    std::vector<unsigned char> const header = readPart(0, HEADER_SIZE + MOST_RECORDS * RECORD_SIZE);
    TTFTableReader reader(header);
    reader.read(version, numTables);
    // The count from the file may promise more than there is. With 500 records claimed, 512 bytes
    // are left behind the header, and 64 records are kept.
    numTables = static_cast<unsigned short>(std::min<std::size_t>(numTables, reader.left() / RECORD_SIZE));
    m_records.resize(numTables);
    for (CMAPEncodingRecord& record : m_records)
        reader.read(record.platformID, record.encodingID, record.offset);
}

bool TTFTableCmap::InitialRead(unsigned short platform, unsigned short encoding)
{
    // True also when the font has no usable subtable for the encoding: it means that the question
    // is settled. subtable() tells whether there are glyphs.
    return encodingTable(platform, encoding).isRead;
}

CMAPEncodingTable* TTFTableCmap::subtable(unsigned short platform, unsigned short encoding)
{
    CMAPEncodingTable& table = encodingTable(platform, encoding);
    return table.glyphs ? &table : nullptr;
}

CMAPEncodingTable& TTFTableCmap::encodingTable(unsigned short platform, unsigned short encoding)
{
    // Makes an entry even for an encoding that the font lacks, so that a failed search isn't
    // repeated. update() removes such entries.
    CMAPEncodingTable& table = m_subtables[keyOf(platform, encoding)];
    if (!table.isRead) {
        // Keeps the file open while several records are tried.
        TTFFileOpener const opener(m_file);
        for (CMAPEncodingRecord const& record : m_records) {
            // If there are several records for an encoding, the first that can be read counts.
            if (!table.glyphs && record.platformID == platform && record.encodingID == encoding)
                readSubtable(table, record);
        }
        table.isRead = isRebuilt() || opener; // a file that can't be opened now may be there later
    }
    return table;
}

void TTFTableCmap::readSubtable(CMAPEncodingTable& table, CMAPEncodingRecord const& record) const
{
    // The offset counts from the start of the table. The bytes may reach into later subtables, as
    // the length isn't known yet.
    std::vector<unsigned char> const bytes = readPart(record.offset, MOST_SUBTABLE_BYTES);
    TTFTableReader reader(bytes);
    table.format = reader.read<unsigned short>();
    unsigned int const length = reader.read<unsigned short>();
    unsigned int const language = reader.read<unsigned short>();
    bool const isKnown = table.format == 0 || table.format == 4 || table.format == 6;
    // Leaves the glyphs null, so encodingTable() goes on to the next record for this encoding. For
    // the Macintosh platform a language other than 0 means a map for one language alone.
    if (bytes.empty() || !isKnown || (record.platformID == FontPlatform::MACINTOSH && language != 0))
        return;
    auto glyphs = std::make_shared<CMAPGlyphs>();
    if (table.format == 4) {
        readFormat4(reader, length, *glyphs);
    } else if (table.format == 6) {
        // Format 6 is one list of glyphs for consecutive characters, beginning with this one.
        unsigned int const first = reader.read<unsigned short>();
        auto const ids = reader.readArray<unsigned short>(reader.read<unsigned short>());
        for (unsigned int i = 0; i < ids.size() && first + i < CMAPGlyphs::CHARACTER_COUNT; ++i)
            glyphs->set(first + i, ids[i]);
    } else {
        for (unsigned int c = 0; c < 256 && reader.left() > 0; ++c)
            glyphs->set(c, reader.read<unsigned char>());
    }
    table.glyphs = std::move(glyphs);
}

// Without a result the character is unknown, while 0 means that it is known but has no glyph.
// match() relies on the difference: it tries the twin just for unknown characters.
std::optional<unsigned int> TTFTableCmap::glyphOf(CMAPEncodingTable const* table, unsigned int character) const
{
    unsigned int glyph;
    unsigned short const* id;
    if (m_fontCharMap && SPHashGetByLong(m_fontCharMap, static_cast<int>(character), &id) == 0)
        glyph = *id;
    else if (table && table->glyphs && table->glyphs->has(character))
        glyph = (*table->glyphs)[character];
    else
        return {};
    // An id that the source font doesn't have would lead outside its glyphs.
    return glyph < m_font->sourceGlyphCount() ? glyph : 0;
}

TTFTableCmap::Match TTFTableCmap::match(CMAPEncodingTable const& table, unsigned int character, bool isSymbol) const
{
    // The result names the place where the glyph was found, since keptMappings() writes that one.
    // If 0x41 is missing but 0xF041 is there, the match has 0xF041.
    if (auto const glyph = glyphOf(&table, character))
        return {character, *glyph};
    unsigned int const twin = character ^ WindowsEncoding::SYMBOL_BITS;
    if (auto const glyph = hasTwin(character, isSymbol) ? glyphOf(&table, twin) : std::nullopt)
        return {twin, *glyph};
    return {character, 0};
}

unsigned int TTFTableCmap::GetGlyphIdForChar(unsigned int character, unsigned short platform, unsigned short encoding)
{
    // Without a subtable the answer can still come from m_fontCharMap, so null is passed on.
    return glyphOf(subtable(platform, encoding), character).value_or(0);
}

unsigned int TTFTableCmap::GetCharForGlyphId(unsigned int glyph, unsigned short platform, unsigned short encoding)
{
    CMAPEncodingTable* const table = subtable(platform, encoding);
    if (!table)
        return glyph;
    std::vector<unsigned short>& characters = table->glyphCharacters;
    // The reverse map is built at the first question and kept until the glyphs change. If several
    // characters share a glyph, the highest wins, because the loop goes upwards. Glyphs without a
    // character give 0.
    if (characters.empty()) {
        characters.resize(CMAPGlyphs::CHARACTER_COUNT);
        for (unsigned int c = 0; c < CMAPGlyphs::CHARACTER_COUNT; ++c) {
            if (table->glyphs->has(c))
                characters[(*table->glyphs)[c]] = static_cast<unsigned short>(c);
        }
    }
    return glyph < characters.size() ? characters[glyph] : 0;
}

bool TTFTableCmap::hasUnicode() const
{
    return findRecord(FontPlatform::WINDOWS, WindowsEncoding::UNICODE) >= 0;
}

int TTFTableCmap::findRecord(unsigned short platform, unsigned short encoding) const
{
    auto const found = std::find_if(m_records.begin(), m_records.end(),
        [=](CMAPEncodingRecord const& record) { return record.platformID == platform && record.encodingID == encoding; });
    return found == m_records.end() ? -1 : static_cast<int>(found - m_records.begin());
}

unsigned int TTFTableCmap::GetPlatformEncoding(unsigned short index, unsigned short& platform, unsigned short& encoding) const
{
    // Past the end, platform and encoding stay as they were.
    if (index >= m_records.size())
        return 0;
    platform = m_records[index].platformID;
    encoding = m_records[index].encodingID;
    return 1;
}

bool TTFTableCmap::isTakenAsSymbol(unsigned short platform, unsigned short encoding) const
{
    // With m_tamselFeatures the OS/2 table decides alone, whatever the encoding is.
    if (m_font->m_tamselFeatures)
        return requiredTable(m_font->m_os2).hasOnlySymbols();
    return platform == FontPlatform::WINDOWS && encoding == WindowsEncoding::SYMBOL && m_font->m_isFromDisk;
}

unsigned int TTFTableCmap::SetUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character)
{
    // Used instead of subtable(), because the entry must take the mark even when the file can't be
    // read at the moment.
    CMAPEncodingTable& table = encodingTable(platform, encoding);
    bool const isMissing = table.isRead && !table.glyphs; // when the file can't be read now, markGlyphs() finds the glyph later
    if (isMissing || character > LAST_CODE_POINT)
        return 1;
    if (isTakenAsSymbol(platform, encoding))
        character |= WindowsEncoding::SYMBOL_BITS;
    unsigned int const glyph = match(table, character, keyOf(platform, encoding) == SYMBOL_KEY).glyph;
    // Once the font has its subset, the call just answers whether there is a glyph and marks
    // nothing.
    if (m_font->subsetGlyphs().empty()) {
        table.usedCharacters.add(character);
        m_font->useGlyph(static_cast<unsigned short>(glyph));
        m_dirty = 1;
    }
    // With m_fontCharMap the result is 0 even if no glyph was found.
    return glyph != 0 || m_fontCharMap ? 0 : 1;
}

bool TTFTableCmap::markGlyphs()
{
    for (auto const& [key, table] : m_subtables) {
        // The entry exists, so this adds nothing to the map during the loop. The casts take the
        // key apart again: 0x30001 gives 3 and 1.
        if (!InitialRead(static_cast<unsigned short>(key >> 16), static_cast<unsigned short>(key)))
            return false;
        for (unsigned int const character : table.usedCharacters.sorted())
            m_font->useGlyph(static_cast<unsigned short>(match(table, character, key == SYMBOL_KEY).glyph));
    }
    return true;
}

std::vector<unsigned int> const& TTFTableCmap::GetUsedCharactersCodes()
{
    // Collected anew in a member, as the result is a reference. The next call replaces its
    // content.
    m_usedCharacters = {};
    for (auto const& [key, table] : m_subtables) {
        for (unsigned int const character : table.usedCharacters.sorted())
            m_usedCharacters.add(character);
    }
    return m_usedCharacters.sorted();
}

unsigned int TTFTableCmap::GetHighLowUnicode(unsigned short* high, unsigned short* low) const
{
    *low = 32;
    *high = 0xFFFF;
    // The symbol encoding goes first, and the first one with used characters decides. If neither
    // has any, the defaults 32 and 0xFFFF stay and the result is 0.
    for (unsigned short const encoding : {WindowsEncoding::SYMBOL, WindowsEncoding::UNICODE}) {
        auto const table = m_subtables.find(keyOf(FontPlatform::WINDOWS, encoding));
        if (table == m_subtables.end() || table->second.usedCharacters.isEmpty())
            continue;
        std::vector<unsigned int> const& used = table->second.usedCharacters.sorted();
        *low = static_cast<unsigned short>(std::min(used.front(), 0xFFFFu));
        *high = static_cast<unsigned short>(std::min(used.back(), 0xFFFFu));
        return 1;
    }
    return 0;
}

unsigned int TTFTableCmap::setFontCharMap(HVHASH__* map)
{
    if (!map)
        return 1;
    // Just the handle is stored, so the map must live until update() or keepFontCharMap() lets go
    // of it.
    m_fontCharMap = map;
    return 0;
}

bool TTFTableCmap::keepFontCharMap()
{
    if (!m_fontCharMap)
        return true;
    // Writes the map into the subtables that are in memory, so that lookups no longer need the
    // handle.
    std::vector<CMAPMapping> const mappings = MakeUnicodeCmap(m_fontCharMap);
    for (CMAPEncodingRecord const& record : m_records) {
        CMAPEncodingTable& table = encodingTable(record.platformID, record.encodingID);
        // The handle is still set then, so the call can be repeated; setting the same glyphs twice
        // changes nothing.
        if (!table.isRead)
            return false;
        if (!table.glyphs)
            continue;
        for (CMAPMapping const mapping : mappings)
            table.glyphs->set(mapping.character, mapping.glyph);
        // The reverse map was built from the old glyphs.
        table.glyphCharacters.clear();
    }
    m_fontCharMap = nullptr;
    return true;
}

void TTFTableCmap::copyMarks(TTFTableCmap const& other)
{
    // The handle isn't copied, so lookups here would miss its characters. keepFontCharMap() on the
    // other table clears it.
    assert(!other.m_fontCharMap);
    // Takes the entries as they are, with glyphs already read, and marks nothing in this font.
    // takeMarks() instead looks each character up here.
    m_subtables = other.m_subtables;
    m_requireUnicodeMap = other.m_requireUnicodeMap;
}

void TTFTableCmap::takeMarks(TTFTableCmap const& other)
{
    // Must come before the loop, since SetUsedCharacter() looks in this map first.
    m_fontCharMap = other.m_fontCharMap;
    m_requireUnicodeMap = other.m_requireUnicodeMap;
    for (auto const& [key, table] : other.m_subtables) {
        for (unsigned int const character : table.usedCharacters.sorted())
            SetUsedCharacter(static_cast<unsigned short>(key >> 16), static_cast<unsigned short>(key), character);
    }
}

int TTFTableCmap::CompareEncodingRec(void const* a, void const* b)
{
    auto const& first = *static_cast<CMAPEncodingRecord const*>(a);
    auto const& second = *static_cast<CMAPEncodingRecord const*>(b);
    unsigned int const firstKey = keyOf(first.platformID, first.encodingID);
    unsigned int const secondKey = keyOf(second.platformID, second.encodingID);
    // Gives 1, 0 or -1. A plain difference of the unsigned keys could wrap to the wrong sign.
    return (firstKey > secondKey) - (firstKey < secondKey);
}

unsigned int TTFTableCmap::update()
{
    if (!m_dirty)
        return 0;
    // Asked before anything is changed, so after this error the marks are still complete.
    if (!canBeRead())
        return qel::ERR_READ_OR_WRITE;
    bool const isSymbolFont = requiredTable(m_font->m_os2).hasOnlySymbols();
    bool const hasOnlySymbols
        = std::all_of(m_records.begin(), m_records.end(), [](CMAPEncodingRecord const& record) { return record.encodingID == 0; });

    // Entries without glyphs or marks have nothing to write.
    std::erase_if(m_subtables, [](auto const& entry) { return !entry.second.glyphs || entry.second.usedCharacters.isEmpty(); });
    unsigned int mainSource = MAIN_KEY; // where the main subtable comes from
    // If a Unicode subtable is demanded and none is left, the first remaining one takes its key.
    // extract() changes the key without copying the entry, and mainSource remembers the old one,
    // because the lookup still has to follow the old encoding's rules.
    if (m_requireUnicodeMap && !m_subtables.empty() && m_subtables.count(MAIN_KEY) == 0) {
        auto main = m_subtables.extract(m_subtables.begin());
        mainSource = std::exchange(main.key(), MAIN_KEY);
        m_subtables.insert(std::move(main));
    }

    // Sorted by key, which is the order that the records must have.
    std::map<unsigned int, std::vector<unsigned char>> written;
    for (auto const& [key, table] : m_subtables) {
        unsigned int const source = key == MAIN_KEY ? mainSource : key;
        // A symbol subtable that becomes the Unicode one gives up the private use area, but just
        // if all encodings of the font have the id 0 and the OS/2 table doesn't call it a symbol
        // font.
        bool const leavesPrivateArea = source != key && hasOnlySymbols && !isSymbolFont;
        std::vector<CMAPMapping> const mappings = keptMappings(table, source == SYMBOL_KEY, leavesPrivateArea);
        // Format 0 stays if the subtable had it, keeps its key and still fits into bytes.
        // Otherwise format 4 is written.
        written[key] = table.format == 0 && source == key && fitsFormat0(mappings) ? format0(mappings) : FillFormat4Data(mappings);
    }
    // Browsers refuse a font without any encoding.
    if (written.empty())
        written[MAIN_KEY] = FillFormat4Data({});
    keepSubtables(written);
    // The next question reads the new table.
    for (auto& [key, table] : m_subtables) {
        // The marks stay, but the glyphs still have the old ids.
        table.isRead = false;
        table.glyphs.reset();
        table.glyphCharacters.clear();
    }
    // Its ids are the old ones, too, and would hide the new subtables in glyphOf().
    m_fontCharMap = nullptr;
    return 0;
}

std::vector<CMAPMapping> TTFTableCmap::keptMappings(CMAPEncodingTable const& table, bool isSymbol, bool leavesPrivateArea) const
{
    std::vector<CMAPMapping> mappings;
    for (unsigned int const used : table.usedCharacters.sorted()) {
        Match const found = match(table, used, isSymbol);
        // Turns 0xF041 back into 0x41.
        unsigned int const character = leavesPrivateArea ? found.character & ~WindowsEncoding::SYMBOL_BITS : found.character;
        unsigned int const glyph = m_font->getNewGlyphID(found.glyph);
        // Characters without a glyph need no entry, as a missing one gives glyph 0 anyway. Those
        // from 0xFFFF up either belong to the closing segment or don't fit into 16 bits.
        if (glyph != 0 && character < CLOSING_CHARACTER)
            mappings.push_back({static_cast<unsigned short>(character), static_cast<unsigned short>(glyph)});
    }
    // Two marked characters may be the same one, inside and outside the private use area.
    std::sort(mappings.begin(), mappings.end(), comesFirst);
    auto const isSame = [](CMAPMapping a, CMAPMapping b) { return a.character == b.character; };
    // unique() compares neighbours, so it depends on the sorting above. Format 4 can't hold a
    // character twice.
    mappings.erase(std::unique(mappings.begin(), mappings.end(), isSame), mappings.end());
    return mappings;
}

void TTFTableCmap::keepSubtables(std::map<unsigned int, std::vector<unsigned char>> const& subtables)
{
    std::vector<unsigned char> bytes;
    TTFTableWriter writer(bytes);
    writer.write(version, static_cast<unsigned short>(subtables.size()));
    // The first subtable follows the header and the records: with two of them at 4 + 2 * 8 = 20.
    std::size_t offset = HEADER_SIZE + RECORD_SIZE * subtables.size();
    for (auto const& [key, subtable] : subtables) {
        writer.write(key, static_cast<unsigned int>(offset)); // platform and encoding
        offset += subtable.size();
    }
    // The same order as in the loop above, or the offsets would be wrong.
    for (auto const& [key, subtable] : subtables)
        writer.writeArray(subtable);
    keepBytes(std::move(bytes));
    // Must follow keepBytes(), as readPart() gives the new bytes from then on. It brings m_records
    // in line with them.
    ReadHeader();
}

std::vector<unsigned char> TTFTableCmap::FillFormat4Data(std::vector<CMAPMapping> const& mappings)
{
    std::vector<CMAPSegment> segments = segmentsOf(mappings);
    // From 8189 segments on, plain ones no longer fit: 8189 * 8 = 65512 is above 65511. Below
    // that, lists aren't tried.
    if (SEGMENT_SIZE * segments.size() > MOST_SEGMENT_BYTES)
        segments = joined(segments);
    // Delta 1 turns 0xFFFF into 65536, which is glyph 0 in 16 bits.
    segments.push_back({CLOSING_CHARACTER, CLOSING_CHARACTER, 1});
    std::size_t const count = segments.size();
    std::vector<unsigned short> rangeOffsets(count); // counted from the place of the offset itself to the first glyph of the segment's list
    std::vector<unsigned short> glyphs;
    auto mapping = mappings.begin();
    for (std::size_t i = 0; i < count; ++i) {
        if (!segments[i].listsGlyphs)
            continue;
        // Skips the offsets from this one to the last, then the lists so far. In segment 1 of 3
        // with no list before it, that is 2 * (3 - 1 + 0) = 4. It can't be 0, which would mean
        // that there is no list.
        rangeOffsets[i] = static_cast<unsigned short>(2 * (count - i + glyphs.size()));
        std::size_t const start = glyphs.size();
        glyphs.resize(start + segments[i].end - segments[i].start + 1u);
        // The segments ascend, so the search can go on from where the last list ended.
        mapping = std::lower_bound(mapping, mappings.end(), CMAPMapping{segments[i].start, 0}, comesFirst);
        // Characters in the gaps keep the 0 from resize().
        for (; mapping != mappings.end() && mapping->character <= segments[i].end; ++mapping)
            glyphs[start + mapping->character - segments[i].start] = mapping->glyph;
    }

    std::vector<unsigned char> bytes;
    TTFTableWriter writer(bytes);
    auto const writeWord = [&](std::size_t value) { writer.write(static_cast<unsigned short>(value)); };
    SearchFields const search(count, sizeof(unsigned short));
    writeWord(4);
    // Fits into 16 bits: joined() leaves at most 65511 bytes, and the header and the closing
    // segment add 24, which makes 65535.
    writeWord(16 + SEGMENT_SIZE * count + LISTED_GLYPH_SIZE * glyphs.size());
    writeWord(0); // any language
    writeWord(2 * count);
    writer.write(search.searchRange, search.entrySelector, search.rangeShift);
    for (CMAPSegment const& segment : segments)
        writer.write(segment.end);
    // The reserved word that readFormat4() skips.
    writeWord(0);
    for (CMAPSegment const& segment : segments)
        writer.write(segment.start);
    for (CMAPSegment const& segment : segments)
        writer.write(segment.delta);
    // The ids must follow directly, because the offsets count across the end of this list.
    writer.writeArray(rangeOffsets);
    writer.writeArray(glyphs);
    return bytes;
}

void TTFTableCmap::Init(HVHASH__* map)
{
    keepSubtables({{MAIN_KEY, FillFormat4Data(MakeUnicodeCmap(map))}});
    // keepBytes() has cleared the mark, but update() still has to cut this table down.
    m_dirty = 1;
}

std::vector<CMAPMapping> TTFTableCmap::MakeUnicodeCmap(HVHASH__* map) const
{
    std::vector<CMAPMapping> mappings;
    if (map) {
        SPIter entries;
        SPHashCreateIterator(map, &entries);
        void* character;
        unsigned short const* glyph;
        while (SPIterNext(&entries, &character, &glyph) == 0) {
            // The key of the hash table is the character itself, stored in a pointer.
            if (qel::handleNumber(character) < CLOSING_CHARACTER)
                mappings.push_back({static_cast<unsigned short>(qel::handleNumber(character)), *glyph});
        }
        // A hash table has no useful order, and segmentsOf() and the binary search in
        // FillFormat4Data() need an ascending one.
        std::sort(mappings.begin(), mappings.end(), comesFirst);
    } else {
        // Without a map each glyph gets its own number as its character. Without a maxp table
        // there are no mappings at all.
        unsigned int const glyphCount = m_font->m_maxp ? m_font->m_maxp->numGlyphs : 0;
        for (unsigned int i = 0; i < glyphCount; ++i)
            mappings.push_back({static_cast<unsigned short>(i), static_cast<unsigned short>(i)});
    }
    return mappings;
}
