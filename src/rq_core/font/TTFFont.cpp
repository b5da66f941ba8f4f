/*
 * Builds a font object from a TrueType, WOFF or collection file and answers questions about its
 * tables, widths and names. New() holds the file open while loadFrom() and load() read the
 * directory, check its entries and make the tables, which m_tables owns and the m_cmap, m_head and
 * similar pointers merely refer to. Marked characters and the glyph lists collected here decide
 * what is kept when the font is cut down; once m_subsetGlyphs is filled, glyph ids are translated
 * and the font no longer follows changes of its file. Until then newest() can replace an outdated
 * font with a freshly loaded one that takes over its marks. Lookups that can't do without a table
 * go through requiredTable(), which throws.
 */
#include "rq_core/font/TTFFont.h"

#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/font/tables/TTFTablePost.h"
#include "rq_core/font/tables/TTFTableVmtx.h"
#include "rq_core/util/Deflater.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <cstring>
#include <thread>

namespace {

constexpr unsigned int MOST_OFFSET = 0x7FFFFFFF; // TTFFile::Seek() takes an int
constexpr unsigned int MOST_FONTS = 1024;        // in a collection
// Limit for the sum of the uncompressed sizes in a WOFF directory, 67,108,864 bytes. It is checked
// before any table is made.
constexpr unsigned int MOST_INFLATED_BYTES = 64 << 20;

/// The font drops all other tables.
constexpr unsigned int KEPT_TABLES[] = {tableTag("cmap"), tableTag("head"), tableTag("hhea"), tableTag("hmtx"), tableTag("maxp"),
    tableTag("name"), tableTag("OS/2"), tableTag("post"), tableTag("glyf"), tableTag("cvt "), tableTag("fpgm"), tableTag("loca"),
    tableTag("prep"), tableTag("CFF "), tableTag("VORG")};

/// Fewer than `size` bytes when the file ends earlier.
std::vector<unsigned char> readBlock(TTFFile& file, unsigned int offset, unsigned int size)
{
    // The buffer is allocated in full before reading, so callers must keep the size bounded. A
    // directory asks for at most 65,535 entries.
    std::vector<unsigned char> bytes(size);
    bool const isThere = offset <= MOST_OFFSET && file.Seek(static_cast<int>(offset), TTFFile::FROM_START) == 0;
    bytes.resize(isThere ? file.ReadDirect(bytes.data(), 1, size) : 0);
    return bytes;
}

}

// Indexed by the character code minus 0x80: 0x99 is entry 25, which gives 0x2122.
unsigned short const TTFFont::m_WinAnsiToUnicodeMap[32]
    = {0x20AC, 0, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021, 0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0, 0x017D, 0, 0, 0x2018, 0x2019,
        0x201C, 0x201D, 0x2022, 0x2013, 0x2014, 0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0, 0x017E, 0x0178};

// Only takes down what the file object knows and reads no table; load() must follow before the
// font is of use.
TTFFont::TTFFont(TTFFile* file, unsigned int index)
    : m_file(file)
    , m_index(index)
    , m_identity(file->FileId())
    , m_isFromDisk(file->GetFileType() != TTFFile::MEMORY)
{
    unsigned char key[MOST_KEY_BYTES];
    // When the file's key is missing or too long, m_key stays empty. The index in it is the one
    // asked for, even if startInCollection() falls back to 0 later.
    if (makeHash(key, sizeof key, file->GetHash(), index))
        m_key = reinterpret_cast<char const*>(key);
    // Glyph 0 stands for characters that the font lacks, so it is kept even when nothing is
    // marked.
    useGlyph(0);
}

TTFFont::~TTFFont() = default;

TTFFont* TTFFont::New(TTFFile* file, unsigned int index, MEMFONTINFOtag* info)
{
    TTFFileOpener const opener(file);
    if (!opener && file && file->isOutdated()) {
        // Nothing of this font has been read yet, so it can be that of the new file.
        std::unique_ptr<TTFFile> newFile(TTFFile::New(file));
        TTFFont* const font = New(newFile.get(), index, info);
        // The nested call may itself have met an outdated file and opened a third one. Then the
        // font refers to that one and already owns it, and newFile can go.
        if (font && font->m_file == newFile.get())
            font->m_ownFile = std::move(newFile);
        return font;
    }
    std::unique_ptr<TTFFont> font(opener ? loadFrom(*file, index, info) : nullptr);
    if (font && font->isHalfWritten()) {
        // Some fonts just have wrong checksums. Another program that writes the file would go on meanwhile.
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // The second result is taken whatever its checksums are. Otherwise a font whose checksums
        // are permanently wrong could never be loaded.
        font = file->isUnchanged() ? loadFrom(*file, index, info) : nullptr;
    }
    return font.release();
}

// Expects the file to be open already. The caller's info is copied, so that the structure itself
// needn't outlive the call.
std::unique_ptr<TTFFont> TTFFont::loadFrom(TTFFile& openFile, unsigned int index, MEMFONTINFOtag const* info)
{
    if (openFile.FileId() == TTFFile::UNKNOWN)
        return nullptr;
    std::unique_ptr<TTFFont> font(new TTFFont(&openFile, index));
    if (info)
        font->m_info = std::make_unique<MEMFONTINFOtag>(*info);
    // The file is checked after loading, so that a change during the reading is noticed too and
    // the mixture is thrown away.
    return font->load() && openFile.isUnchanged() ? std::move(font) : nullptr;
}

// The new font borrows the file of the other one, unless New() has to open a newer version, so
// that file must stay alive for both. No info is passed on, hence no missing tables are made up.
TTFFont* TTFFont::New(TTFFont* other, unsigned int index)
{
    TTFFont* const font = other ? New(other->m_file, index, nullptr) : nullptr;
    if (font)
        font->m_uniqueID = other->m_uniqueID;
    return font;
}

TTFFont* TTFFont::findNewest()
{
    // Cutting down has given the glyphs new ids, which a fresh font wouldn't share; such a font
    // therefore stays as it is.
    if (!m_newFont && m_subsetGlyphs.empty())
        loadNewest();
    // The replacement may be outdated in turn, so the question is passed along the chain. Without
    // a replacement the old font goes on serving.
    return m_newFont ? m_newFont->newest() : this;
}

void TTFFont::loadNewest()
{
    // As long as the file isn't sound, every question about the font comes here.
    constexpr std::chrono::milliseconds PAUSE(20);
    if (std::chrono::steady_clock::now() < m_nextTry)
        return;
    std::unique_ptr<TTFFile> file(TTFFile::New(m_file));
    TTFFileOpener const opener(file.get()); // so that all of this comes from one version
    std::unique_ptr<TTFFont> font(opener ? New(file.get(), m_index, nullptr) : nullptr);
    m_nextTry = std::chrono::steady_clock::now() + PAUSE; // only now, since New() may take longer than that
    // An incomplete font is no replacement, and the check also guarantees the m_cmap that takes
    // over the marks below.
    if (!font || !font->m_isMetricsComplete)
        return;
    font->m_uniqueID = m_uniqueID;
    font->m_tamselFeatures = m_tamselFeatures;
    font->m_outputSinkString = m_outputSinkString;
    if (m_cmap)
        font->m_cmap->takeMarks(*m_cmap);
    // The opener was good when the font was loaded, or there would be no font here. Asking again
    // catches a file that was lost since then; old font and file then stay in use until a later
    // try.
    if (!opener)
        return;
    // Moving the pointer leaves the TTFFile where it is, so the font's m_file and the opener above
    // stay valid.
    m_newFile = std::move(file);
    m_newFont = std::move(font);
}

/// A file that is overwritten in place is a mixture for a while. Then its checksums are wrong. Some programs leave them 0.
bool TTFFont::isHalfWritten() const
{
    if (!m_file->isFresh())
        return false;
    // Only kept tables are compared, since the others never get into m_tables.
    for (auto const& [tag, table] : m_tables) {
        unsigned int const expected = table->m_directory.checkSum;
        unsigned int sum = TTFTable::checksumOf(table->readSource());
        // The directory's checksum of head is computed with this field as 0. Sums are modulo 2^32
        // and the field is one whole aligned word, so subtracting it gives the same as summing
        // with 0 there.
        if (table.get() == m_head && m_head->InitialRead())
            sum -= m_head->checkSumAdjustment; // it doesn't count
        if (expected != 0 && sum != expected)
            return true;
    }
    return false;
}

// Returns false only for a font that is to be refused. One that merely lacks tables for measuring
// is accepted, with m_isMetricsComplete left 0.
bool TTFFont::load()
{
    std::map<unsigned int, TABLEDIRECTORY> entries;
    if (!readDirectory(entries))
        return false;
    makeTables(entries);
    if (m_maxp)
        m_sourceGlyphCount = m_maxp->numGlyphs;
    bool const isCompleted = m_info && m_info->flags == 1;
    if (isCompleted && !m_isFromDisk)
        makeUpTables();
    // Must come after makeUpTables(), which may have made the cmap. A file from disk gets none
    // made up, so without a cmap this throws.
    if (isCompleted)
        requiredTable(m_cmap).setFontCharMap(m_info->charMap);

    m_isMetricsComplete = m_cmap && m_head && m_hhea && m_hmtx && m_maxp && m_name && m_os2 && m_post;
    // The permissions and m_isSubsettable stay 0 here, because the table OS/2 they are read from
    // may be null.
    if (!m_isMetricsComplete)
        return true;
    // Only outlines in glyf can be cut down; a font with CFF outlines has no such table.
    m_isSubsettable = m_glyf != nullptr;
    m_isInstallable = m_os2->fsType == 0;
    m_isPreviewAndPrint = (m_os2->fsType & TTFTableOs2::PREVIEW_AND_PRINT) != 0;
    m_isEditable = (m_os2->fsType & TTFTableOs2::EDITABLE) != 0;
    return m_isFromDisk || m_hmtx->numGlyphs > 0;
}

void TTFFont::makeUpTables()
{
    // Has to be noted first, since the steps below fill the gaps it looks for.
    m_isTableMissing = !m_name || !m_post || !m_os2 || !m_cmap;
    if (!m_name) {
        qel::WString text(m_info->info.faceName, 0, std::size(m_info->info.faceName));
        addTable(TTFTableName::New(this, text));
    }
    if (!m_post)
        addTable(TTFTablePost::New(this));
    if (!m_os2)
        addTable(TTFTableOs2::New(this));
    if (!m_cmap)
        addTable(TTFTableCmap::New(this, m_info->charMap));
}

// Plain and WOFF files differ in the sizes and the field order of header and entries. Both are
// brought to the same TABLEDIRECTORY here, so that later code needn't care. A single bad entry
// refuses the whole font, even if its table would be dropped.
bool TTFFont::readDirectory(std::map<unsigned int, TABLEDIRECTORY>& kept)
{
    bool const isWoff = m_identity == TTFFile::WOFF_FONT;
    unsigned int const headerSize = isWoff ? WoffDirectory::HEADER_SIZE : PlainDirectory::HEADER_SIZE;
    unsigned int const entrySize = isWoff ? WoffDirectory::ENTRY_SIZE : PlainDirectory::ENTRY_SIZE;
    unsigned int const fileLength = m_file->Length();
    unsigned int const start = m_identity == TTFFile::COLLECTION ? startInCollection() : 0;

    std::vector<unsigned char> const headerBytes = readBlock(*m_file, start, headerSize);
    TTFTableReader const header(headerBytes);
    // In WOFF the first word is the file's own signature; the version of the font inside follows
    // at 4, the table count at 12 and the total uncompressed size at 16.
    m_version = header.at<unsigned int>(isWoff ? 4 : 0);
    unsigned int const tableCount = header.at<unsigned short>(isWoff ? 12 : 4);
    unsigned int const totalLength = isWoff ? header.at<unsigned int>(16) : fileLength;

    std::vector<unsigned char> const entryBytes = readBlock(*m_file, start + headerSize, tableCount * entrySize);
    TTFTableReader reader(entryBytes);
    unsigned long long inflatedBytes = 0; // a small WOFF file may claim a thousand times its size
    for (unsigned int i = 0; i < tableCount; ++i) {
        TABLEDIRECTORY entry = {};
        if (isWoff)
            reader.read(entry.tag, entry.offset, entry.inputCompressedLength, entry.length, entry.checkSum);
        else
            reader.read(entry.tag, entry.checkSum, entry.offset, entry.length);
        unsigned int const storedLength = isWoff ? entry.inputCompressedLength : entry.length;
        // The 0ull makes the sums 64 bits wide. In 32 bits an offset of 16 with a stored length of
        // 0xFFFFFFF8 would wrap to 8 and seem to lie within the file. An entry with both offset
        // and length 0 is refused as well.
        if (entry.offset % 4 != 0 || entry.offset > MOST_OFFSET || 0ull + entry.offset + entry.length == 0
            || 0ull + entry.offset + storedLength > fileLength || storedLength > entry.length || entry.length > totalLength)
            return false;
        inflatedBytes += isWoff ? entry.length : 0;
        if (inflatedBytes > MOST_INFLATED_BYTES)
            return false;
        // When a tag occurs twice, the later entry replaces the earlier one.
        if (std::find(std::begin(KEPT_TABLES), std::end(KEPT_TABLES), entry.tag) != std::end(KEPT_TABLES))
            kept[entry.tag] = entry;
    }
    return tableCount > 0;
}

// Finds where the directory of font m_index begins, and sets m_fontCount on the way. Font offsets
// are 4 bytes each behind a header of 12 bytes, so the offset of font 2 stands at 20.
unsigned int TTFFont::startInCollection()
{
    constexpr unsigned int HEADER_SIZE = 12;
    std::vector<unsigned char> const header = readBlock(*m_file, 0, HEADER_SIZE);
    // A claimed count can't exceed the offsets that the file has room for: 20 bytes hold 2. The
    // max() keeps a file shorter than the header from wrapping below 0.
    unsigned int const placesForOffsets = (std::max(m_file->Length(), HEADER_SIZE) - HEADER_SIZE) / 4;
    m_fontCount = std::min({TTFTableReader(header).at<unsigned int>(8), placesForOffsets, MOST_FONTS});
    if (m_index >= m_fontCount)
        m_index = 0;
    std::vector<unsigned char> const offset = readBlock(*m_file, HEADER_SIZE + 4 * m_index, m_fontCount > 0 ? 4 : 0);
    // Without an offset the directory is sought at MOST_OFFSET. Its entries would then start
    // beyond what readBlock() accepts, so none are read.
    return offset.size() == 4 ? TTFTableReader(offset).at<unsigned int>(0) : MOST_OFFSET;
}

void TTFFont::makeTables(std::map<unsigned int, TABLEDIRECTORY>& entries)
{
    // Some tables can't be made before others: hmtx needs hhea and maxp, glyf needs loca, and that needs head and maxp. Try these again.
    for (bool isAnyNew = true; isAnyNew;) {
        // Entries are visited by ascending tag. With all tables present, hmtx and loca come before
        // maxp and wait for the second pass, glyf comes before loca and waits for the third, and
        // the fourth makes nothing and ends the loop. Tables that still can't be made are simply
        // left out.
        isAnyNew = false;
        for (auto& [tag, entry] : entries) {
            TTFTable* const table = entry.isMade ? nullptr : TTFTable::New(this, entry);
            if (table) {
                addTable(table);
                entry.isMade = 1;
                isAnyNew = true;
            }
        }
    }
}

TTFTable* TTFFont::getTable(unsigned int tag)
{
    auto const found = m_tables.find(tag);
    return found == m_tables.end() ? nullptr : found->second.get();
}

unsigned int TTFFont::addTable(TTFTable* table)
{
    if (!table)
        return 1;
    unsigned int const tag = table->m_directory.tag;
    // Adding a table that the font already owns must not store it again, since replacing the map's
    // entry would delete the very table being added.
    if (getTable(tag) != table) {
        std::unique_ptr<TTFTable> owned(table); // deletes the table if the map has no memory for it
        m_tables[tag] = std::move(owned);
    }
    // Replacing a table has just deleted the old one, so the direct pointer must be renewed at
    // once.
    setCoreTable(tag, table);
    return 0;
}

unsigned int TTFFont::removeTable(TTFTable* table)
{
    if (!table || getTable(table->m_directory.tag) != table)
        return 1;
    // The tag is copied because the table is gone after erase(); the caller's pointer is invalid
    // from then on.
    unsigned int const tag = table->m_directory.tag;
    setCoreTable(tag, nullptr);
    m_tables.erase(tag);
    return 0;
}

// The position in the list becomes the new id. For {0, 5, 9} the table by old id gets 10 places,
// with 1 at 5, 2 at 9 and 0 elsewhere.
void TTFFont::setSubsetGlyphs(std::vector<unsigned short> glyphs)
{
    NumberSet used = m_usedGlyphs;
    std::vector<unsigned short> newIDs;
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        used.add(glyphs[i]);
        if (glyphs[i] >= newIDs.size())
            newIDs.resize(glyphs[i] + 1u);
        newIDs[glyphs[i]] = static_cast<unsigned short>(i);
    }
    // All that may run out of memory has been done on local copies, so a failure above leaves the
    // font unchanged. From here on only moves follow.
    m_usedGlyphs = std::move(used);
    m_newGlyphIDs = std::move(newIDs);
    m_subsetGlyphs = std::move(glyphs);
}

unsigned int TTFFont::getNewGlyphID(unsigned int glyph) const
{
    // An empty list means that the font isn't cut down yet.
    if (m_subsetGlyphs.empty())
        return glyph;
    return glyph < m_newGlyphIDs.size() ? m_newGlyphIDs[glyph] : 0;
}

unsigned int TTFFont::setUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character)
{
    if (!m_cmap)
        return 1;
    try {
        return m_cmap->SetUsedCharacter(platform, encoding, character);
    } catch (unsigned int) { // the font lacks a table
        return 1;
    }
}

// The caller's array needs last - first + 1 places. For an empty range nothing is written, yet the
// result is 1. With hmtx but no cmap this throws.
unsigned int TTFFont::getCharWidths(unsigned int first, unsigned int last, unsigned short platform, unsigned short encoding, short* widths)
{
    if (!m_hmtx)
        return 0;
    if (first > last)
        return 1;
    TTFTableCmap& cmap = requiredTable(m_cmap);
    constexpr unsigned int FIRST_ANSI = 0x80;
    unsigned int character = first;
    // Counting in 64 bits lets the range end at 0xFFFFFFFF, where comparing the character with
    // `last` would never stop.
    for (unsigned long long left = 1ull + last - first; left > 0; --left, ++character) {
        unsigned int glyph = cmap.GetGlyphIdForChar(character, platform, encoding);
        // The subtraction is unsigned, so one comparison checks both bounds: 0x41 - 0x80 wraps to
        // 0xFFFFFFC1 and fails, while 0x80 gives 0. The second lookup helps callers who pass
        // Windows codes from 0x80 to 0x9F to a font that has only their Unicode values.
        if (glyph == 0 && character - FIRST_ANSI < std::size(m_WinAnsiToUnicodeMap))
            glyph = cmap.GetGlyphIdForChar(m_WinAnsiToUnicodeMap[character - FIRST_ANSI], platform, encoding);
        *widths++ = static_cast<short>(m_hmtx->GetWidthForGlyph(glyph));
    }
    return 1;
}

bool TTFFont::readCharacter(GlyfTableEntry& entry, unsigned int character, unsigned short platform, unsigned short encoding)
{
    unsigned int const glyph = requiredTable(m_cmap).GetGlyphIdForChar(character, platform, encoding);
    return readGlyph(entry, static_cast<unsigned short>(glyph)) == 1;
}

unsigned short TTFFont::getCharWidth(unsigned int character, unsigned short platform, unsigned short encoding)
{
    // Measures the box of the outline, so a font without glyf gives 0 here although its advance
    // widths may be known.
    GlyfTableEntry glyph;
    return readCharacter(glyph, character, platform, encoding) ? static_cast<unsigned short>(glyph.xMax - glyph.xMin) : 0;
}

unsigned short TTFFont::getCharHeight(unsigned int character, unsigned short platform, unsigned short encoding)
{
    return getCharAdvanceHeight(character, platform, encoding);
}

unsigned short TTFFont::getCharAdvanceHeight(unsigned int character, unsigned short platform, unsigned short encoding)
{
    // A height of 0 counts as none, and the outline is measured instead.
    if (m_vmtx) {
        unsigned int const id = requiredTable(m_cmap).GetGlyphIdForChar(character, platform, encoding);
        if (unsigned short const height = m_vmtx->GetHeightForGlyph(id))
            return height;
    }
    GlyfTableEntry glyph;
    return readCharacter(glyph, character, platform, encoding) ? static_cast<unsigned short>(glyph.yMax - glyph.yMin) : 0;
}

unsigned int TTFFont::readGlyph(GlyfTableEntry& entry, unsigned short glyph)
{
    return m_glyf ? m_glyf->ReadGlyph(entry, glyph) : 0;
}

unsigned int TTFFont::getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size)
{
    // Keys of m_tables have the first letter in the highest byte. On a little-endian machine the
    // bytes of "head" read as 0x64616568 and have to be turned into 0x68656164.
    if constexpr (std::endian::native == std::endian::little)
        tag = qel::reversedBytes(tag);
    TTFTable* const table = getTable(tag);
    return table ? table->GetFontData(offset, buffer, size) : 0xFFFFFFFF;
}

unsigned int TTFFont::getFontFileSize()
{
    TTFFileOpener const opener(m_file);
    return opener ? m_file->Length() : 0;
}

void TTFFont::dirty()
{
    for (auto& [tag, table] : m_tables)
        table->m_dirty = 1;
}

void TTFFont::readResetTables()
{
    for (auto& [tag, table] : m_tables)
        table->ReadReset();
}

unsigned char* TTFFont::makeHash(unsigned char* key, unsigned int size, unsigned char const* fileKey, unsigned int index)
{
    constexpr unsigned int MOST_INDEX_BYTES = 12; // ":4294967295" and the terminator
    auto const* const text = reinterpret_cast<char const*>(fileKey);
    // Room is demanded for the longest index, whatever the actual one is: a file key of 40
    // characters needs 52 bytes even for index 0. Buffers above MOST_KEY_BYTES are refused too.
    if (!key || !fileKey || size > MOST_KEY_BYTES || std::strlen(text) + MOST_INDEX_BYTES > size)
        return nullptr;
    std::snprintf(reinterpret_cast<char*>(key), size, "%s:%u", text, index);
    return key;
}

// Gives the key for a font in memory without making a TTFFont, by computing the file key from the
// data first.
unsigned char* TTFFont::makeHash(
    unsigned char* key, unsigned int size, HVMEM__* data, unsigned int dataSize, unsigned int id, unsigned int index)
{
    unsigned char fileKey[TTFMemoryFile::KEY_SIZE + 1];
    TTFMemoryFile::makeKey(fileKey, static_cast<unsigned char const*>(SYSNativeLock(data)), dataSize, id);
    return makeHash(key, size, fileKey, index);
}

// The length isn't returned; it is the size of the table, which the caller has to ask for. Equal
// values stay in the array as often as they occur.
int* TTFFont::sortedArrayFromHashOfLongs(HVHASH__* map, short keys)
{
    SPIter entries;
    if (!map || SPHashSize(map) == 0 || SPHashCreateIterator(map, &entries) != 0)
        return nullptr;
    std::unique_ptr<int[]> numbers(new int[SPHashSize(map)]);
    int* end = numbers.get();
    void* key;
    void* value;
    while (SPIterNext(&entries, &key, &value) == 0)
        *end++ = static_cast<int>(qel::handleNumber(keys ? key : value));
    std::sort(numbers.get(), end);
    return numbers.release();
}

int TTFFont::compareTag(void const* a, void const* b)
{
    auto const first = *static_cast<unsigned int const*>(a), second = *static_cast<unsigned int const*>(b);
    // Gives 1, 0 or -1 without subtracting the values, as a difference of two unsigned numbers
    // can't be negative.
    return (first > second) - (first < second);
}

int TTFFont::compareLong(void const* a, void const* b)
{
    auto const first = *static_cast<int const*>(a), second = *static_cast<int const*>(b);
    // A plain difference could overflow, as for 2147483647 and -1.
    return (first > second) - (first < second);
}

int TTFFont::compareOffset(void const* a, void const* b)
{
    return compareTag(&static_cast<TABLEDIRECTORY const*>(a)->offset, &static_cast<TABLEDIRECTORY const*>(b)->offset);
}

int TTFFont::comparePointer(void const* a, void const* b)
{
    // std::less orders even pointers into different blocks, for which the operator < promises
    // nothing. The result is 1 when a is behind b.
    return std::less<void const*>()(b, a) - std::less<void const*>()(a, b);
}

// The font isn't owned and must outlive the iterator. A null font is allowed and yields no names;
// one without a cmap makes this throw.
TTFFontNameIterator::TTFFontNameIterator(TTFFont const* font, unsigned short cmapIndex)
    : m_font(font)
{
    reset(cmapIndex);
}

void TTFFontNameIterator::reset(unsigned short cmapIndex)
{
    m_position = 0;
    if (m_font)
        requiredTable(m_font->m_cmap).GetPlatformEncoding(cmapIndex, m_platform, m_encoding);
}

// Tries all languages of one name before the next name: position 7 is the full name in Japanese,
// as 7 / 5 is 1 and 7 % 5 is 2. Combinations that the font lacks are skipped, so null may come
// even though hasNextFontName() was true just before.
unsigned char const* TTFFontNameIterator::nextFontName(unsigned short& length)
{
    static constexpr unsigned short NAMES[] = {TTFTableName::FAMILY, TTFTableName::FULL_NAME, TTFTableName::POSTSCRIPT_NAME};
    // Windows language ids, in the order English, traditional Chinese, Japanese, Korean and
    // simplified Chinese. Three names in five languages make the 15 of NAME_COUNT, which has to
    // change along with these lists.
    static constexpr unsigned short LANGUAGES[] = {0x0409, 0x0404, 0x0411, 0x0412, 0x0804};
    while (m_font && hasNextFontName()) {
        unsigned short const name = NAMES[m_position / 5];
        unsigned short const language = LANGUAGES[m_position % 5];
        // Moves on before the lookup, so that the next call continues behind this combination
        // whether or not it is found.
        ++m_position;
        if (auto const* const text = requiredTable(m_font->m_name).GetName(name, length, m_platform, m_encoding, language))
            return text;
    }
    return nullptr;
}
