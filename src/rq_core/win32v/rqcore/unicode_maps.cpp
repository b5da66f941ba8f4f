#include "rq_core/win32v/rqcore/unicode_maps.h"

#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/code_pages.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <iterator>
#include <numeric>
#include <span>
#include <tuple>
#include <utility>

namespace {

constexpr unsigned char SIGNATURE[] = {0xFF, 'V', 'M', 'R', 0xFF};
constexpr unsigned int HEADER_SIZE = 16;
constexpr unsigned int ENTRY_SIZE = 8;
constexpr unsigned int MOST_ENTRIES = 65536;
constexpr unsigned int LARGEST_PROGRAM = 65535;

constexpr unsigned int PROBE = 1;
constexpr unsigned int FIRST_READ = 193;

constexpr unsigned int FILE_MISSING = 2304;

constexpr unsigned int CODES = 256;
/// Programs may write this far, though only the first 256 values are kept.
constexpr unsigned int WRITE_LIMIT = 512;
constexpr std::size_t NO_LIMIT = SIZE_MAX;
/// How deep maps may be built from one another.
constexpr unsigned int MOST_LEVELS = 16;

/// Tables and sorted maps that are kept.
constexpr unsigned int MOST_KEPT = 1000;

/// Where a map comes from. When two have the same id, the kind that is listed first counts.
enum class Origin {
    BUILT_IN,
    FILE,
    STAND_IN,
};

struct MapRow {
    unsigned int id;
    unsigned int useCount;
    Origin origin;
    unsigned int offset;          ///< of the program in the file
    std::size_t size;             ///< of the program; 0 when it is damaged
    unsigned char const* program; ///< null for maps of the file
    unsigned short* values;       ///< null until the map is used
};

struct SortedMap {
    unsigned int id;
    unsigned int useCount;
    CharMapPair* pairs;
};

/// A map whose program is running, and the one that asked for it. It lies on the stack, so nothing is left after a bail-out.
struct Expansion {
    unsigned int id;
    unsigned int level;
    Expansion const* outer;
};

constinit CharMapHost s_host{};
constinit CharMapStream* s_stream = nullptr;
/// Whether the maps of the file are not in the table yet.
constinit bool s_isFileUnread = false;
/// Set only while the file is read. It is no local variable, so that it can still be freed after a bail-out.
constinit unsigned char* s_directory = nullptr;

constinit MapRow* s_rows = nullptr; ///< sorted by id
constinit unsigned int s_rowCount = 0;
constinit unsigned int s_expandedCount = 0;
/// Programs from the file, one for each level.
constinit unsigned char* s_programs[MOST_LEVELS]{};

constinit SortedMap s_sortedMaps[MOST_KEPT]{};
constinit unsigned int s_sortedCount = 0;

/// Counts failed allocations and failed calls of the host. If it has changed, a map that wasn't found may be there next time.
constinit unsigned int s_failureCount = 0;

/// Passes on a result, which is false or null after a failure.
template<typename Result>
Result counted(Result result)
{
    if (!result)
        ++s_failureCount;
    return result;
}

bool openFile(unsigned int flags)
{
    CharMapStream* stream = nullptr;
    if (s_host.open(&stream, s_host.parameter, s_host.fileName, flags) == 0)
        s_stream = stream;
    return counted(s_stream);
}

void closeFile()
{
    if (CharMapStream* const stream = std::exchange(s_stream, nullptr))
        stream->operations->close(stream);
}

/// A file that ends too early is no failure.
bool readAt(unsigned int position, void* buffer, unsigned int size)
{
    unsigned int sizeRead = 0;
    CharMapStreamOperations const& file = *s_stream->operations;
    bool const isRead = file.seek(s_stream, 0, position) == 0 && file.read(s_stream, buffer, size, &sizeRead) == 0;
    return counted(isRead) && sizeRead == size;
}

template<typename Value>
Value numberAt(unsigned char const* bytes)
{
    return qel::loadValue<Value>(bytes, std::endian::big);
}

bool addFileMaps(unsigned int entryCount)
{
    // This moves the rows, so none may be in use. None is: the file is read when a map is missing, and built-in maps use only each other.
    auto* const rows = static_cast<MapRow*>(counted(SYSNativeReAlloc(s_rows, (s_rowCount + entryCount) * sizeof(MapRow))));
    if (!rows)
        return false;
    s_rows = rows;
    for (MapRow& row : std::span(s_rows, s_rowCount)) {
        if (row.values)
            row.origin = Origin::BUILT_IN; // It is in use already, so the map of the file must not replace it.
    }
    unsigned int lastEnd = 0;
    for (unsigned int i = 0; i + 2 < entryCount; ++i) {
        unsigned char const* const entry = s_directory + i * ENTRY_SIZE;
        auto const id = numberAt<unsigned int>(entry);
        auto const offset = numberAt<unsigned int>(entry + 4);
        auto const end = numberAt<unsigned int>(entry + ENTRY_SIZE + 4);
        // Maps must not share bytes: a small file could make endless work otherwise.
        if (id == 0 || offset < lastEnd || end <= offset || end - offset > LARGEST_PROGRAM)
            continue;
        s_rows[s_rowCount++] = {id, 0, Origin::FILE, offset, end - offset, nullptr, nullptr};
        lastEnd = end;
    }
    std::sort(s_rows, s_rows + s_rowCount,
        [](MapRow const& a, MapRow const& b) { return std::tie(a.id, a.origin, a.offset) < std::tie(b.id, b.origin, b.offset); });
    auto* const end = std::unique(s_rows, s_rows + s_rowCount, [](MapRow const& a, MapRow const& b) { return a.id == b.id; });
    s_rowCount = static_cast<unsigned int>(end - s_rows);
    return true;
}

bool readFileMaps()
{
    unsigned char start[HEADER_SIZE + ENTRY_SIZE];
    if (!readAt(0, start, sizeof start) || !std::equal(std::begin(SIGNATURE), std::end(SIGNATURE), start))
        return false;
    // The first map begins where the directory ends. An offset inside the header gives a huge count.
    unsigned int const entryCount = (numberAt<unsigned int>(start + HEADER_SIZE + 4) - HEADER_SIZE) / ENTRY_SIZE;
    if (entryCount < 2 || entryCount > MOST_ENTRIES)
        return false;
    SYSNativeFree(s_directory); // of an attempt that ended in a bail-out
    s_directory = static_cast<unsigned char*>(counted(SYSNativeAlloc(entryCount * ENTRY_SIZE)));
    bool const isRead = s_directory && readAt(HEADER_SIZE, s_directory, entryCount * ENTRY_SIZE) && addFileMaps(entryCount);
    SYSNativeFree(std::exchange(s_directory, nullptr));
    return isRead;
}

/// Adds the maps of the file to the table, once. Returns false when that has to be tried again.
bool readFile()
{
    if (!s_isFileUnread)
        return true;
    if (!s_stream && !openFile(FIRST_READ))
        return false;
    unsigned int const failures = s_failureCount;
    if (!readFileMaps())
        closeFile();
    s_isFileUnread = s_failureCount != failures;
    return !s_isFileUnread;
}

/// The first row with this id or a higher one.
MapRow* rowFrom(unsigned int id)
{
    return std::lower_bound(s_rows, s_rows + s_rowCount, id, [](MapRow const& row, unsigned int wanted) { return row.id < wanted; });
}

MapRow* findRow(unsigned int id)
{
    MapRow* row = rowFrom(id);
    if (row == s_rows + s_rowCount || row->id != id || (row->origin == Origin::STAND_IN && !row->values)) {
        if (!readFile())
            return nullptr;
        row = rowFrom(id);
    }
    return row != s_rows + s_rowCount && row->id == id ? row : nullptr;
}

/// Frees the tables that were expanded least often.
void dropValues()
{
    std::span const rows(s_rows, s_rowCount);
    unsigned int lowest = UINT_MAX;
    for (MapRow const& row : rows) {
        if (row.values)
            lowest = std::min(lowest, row.useCount);
    }
    for (MapRow& row : rows) {
        if (row.values && row.useCount == lowest) {
            SYSNativeFree(std::exchange(row.values, nullptr));
            --s_expandedCount;
        } else if (row.values) {
            row.useCount -= lowest;
        }
    }
}

unsigned char const* readProgram(MapRow const& row, unsigned int level)
{
    if (!s_programs[level])
        s_programs[level] = static_cast<unsigned char*>(counted(SYSNativeAlloc(LARGEST_PROGRAM)));
    return s_programs[level] && readAt(row.offset, s_programs[level], static_cast<unsigned int>(row.size)) ? s_programs[level] : nullptr;
}

bool run(unsigned char const* program, std::size_t size, unsigned short* values, Expansion const* self);

void expand(MapRow& row, Expansion const* outer)
{
    Expansion const self = {row.id, outer ? outer->level + 1 : 0, outer};
    if (row.size == 0 || self.level == MOST_LEVELS)
        return;
    for (; outer; outer = outer->outer) {
        if (outer->id == row.id)
            return;
    }
    // Only between requests: while one is under way every map is expanded at most once, whatever the maps of the file ask for.
    if (self.level == 0 && s_expandedCount > MOST_KEPT)
        dropValues();

    ++row.useCount;
    unsigned int const failures = s_failureCount;
    unsigned char const* const program = row.program ? row.program : readProgram(row, self.level);
    unsigned short values[CODES];
    bool const isExpanded = program && run(program, row.size, values, &self);
    if (s_failureCount != failures)
        return;
    if (!isExpanded) {
        row.size = 0;
        return;
    }
    row.values = static_cast<unsigned short*>(counted(SYSNativeAlloc(sizeof values)));
    if (row.values) {
        std::copy_n(values, CODES, row.values);
        ++s_expandedCount;
    }
}

unsigned short const* valuesOf(unsigned int id, Expansion const* outer)
{
    MapRow* const row = findRow(id & ~CHARSET_AS_UNICODE);
    if (!row)
        return nullptr;
    if (!row->values)
        expand(*row, outer);
    return row->values;
}

/// How many bytes follow an opcode, and how many more for each of the n in the first of them.
struct Operands {
    unsigned char size;
    unsigned char sizeOfEach;
};

constexpr Operands OPERANDS[] = {{}, {}, {}, {2}, {4}, {1}, {2}, {1, 2}, {3}, {2, 1}, {3}, {7}};
static_assert(std::size(OPERANDS) == qel::MAP_COPY_PART + 1);

/// False when the program doesn't end, writes beyond the limit or names a map that is out of reach.
bool run(unsigned char const* program, std::size_t size, unsigned short* values, Expansion const* self)
{
    unsigned int position = 1;
    auto const write = [&](unsigned int count, auto valueAt) {
        for (unsigned int i = 0; i < count; ++i, ++position) {
            if (position >= WRITE_LIMIT)
                return false;
            if (position < CODES)
                values[position] = static_cast<unsigned short>(valueAt(i));
        }
        return true;
    };

    std::fill_n(values, CODES, 0);
    unsigned int const failures = s_failureCount;
    while (size > 0 && s_failureCount == failures) {
        unsigned char const opcode = *program;
        if (opcode == qel::MAP_END)
            return true;
        Operands const operands = opcode < std::size(OPERANDS) ? OPERANDS[opcode] : Operands{};
        if (size <= operands.size)
            return false;
        unsigned char const* const in = program + 1;
        std::size_t const length = 1u + operands.size + (operands.sizeOfEach ? *in * operands.sizeOfEach : 0u);
        if (size < length)
            return false;
        program += length;
        size -= length;

        bool isWritten = true;
        switch (opcode) {
        case qel::MAP_IDENTITY:
            std::iota(values, values + CODES, 0);
            break;
        case qel::MAP_FILL:
            std::fill_n(values, CODES, numberAt<unsigned short>(in));
            break;
        case qel::MAP_COPY:
            if (unsigned short const* const from = valuesOf(numberAt<unsigned int>(in), self))
                std::copy_n(from, CODES, values);
            break;
        case qel::MAP_POSITION:
            position = *in;
            break;
        case qel::MAP_VALUE:
            isWritten = write(1, [in](unsigned int) { return numberAt<unsigned short>(in); });
            break;
        case qel::MAP_VALUES:
            isWritten = write(*in, [in](unsigned int i) { return numberAt<unsigned short>(in + 1 + 2 * i); });
            break;
        case qel::MAP_COUNT:
            isWritten = write(*in, [in](unsigned int i) { return numberAt<unsigned short>(in + 1) + i; });
            break;
        case qel::MAP_LOW_BYTES:
            isWritten = write(*in, [in](unsigned int i) { return in[1] << 8 | in[2 + i]; });
            break;
        case qel::MAP_REPEAT:
            isWritten = write(*in, [in](unsigned int) { return numberAt<unsigned short>(in + 1); });
            break;
        case qel::MAP_COPY_PART:
            if (unsigned short const* const from = valuesOf(numberAt<unsigned int>(in), self)) {
                for (unsigned int to = in[4], code = in[6]; to <= in[5]; ++to, ++code)
                    values[to] = code < CODES ? from[code] : 0;
            }
            break;
        }
        if (!isWritten)
            return false;
    }
    return false;
}

/// A place for another sorted map: a new one, or that of the least used.
SortedMap* makeRoom()
{
    if (s_sortedCount < MOST_KEPT) {
        SortedMap& place = s_sortedMaps[s_sortedCount];
        place.pairs = static_cast<CharMapPair*>(counted(SYSNativeAlloc(CODES * sizeof(CharMapPair))));
        if (!place.pairs)
            return nullptr;
        ++s_sortedCount;
        return &place;
    }
    auto const isLessUsed = [](SortedMap const& a, SortedMap const& b) { return a.useCount < b.useCount; };
    // Backwards, so that the last one is taken when several were used equally often.
    auto const least = std::min_element(std::rbegin(s_sortedMaps), std::rend(s_sortedMaps), isLessUsed);
    unsigned int const lowest = least->useCount;
    std::rotate(std::prev(least.base()), least.base(), std::end(s_sortedMaps));
    for (SortedMap& map : s_sortedMaps)
        map.useCount = std::max(map.useCount - lowest, 1u);
    return std::prev(std::end(s_sortedMaps));
}

}

namespace qel {

unsigned int startUnicodeMaps(CharMapHost const& host)
{
    endUnicodeMaps();
    s_host = host;
    s_rows = static_cast<MapRow*>(counted(SYSNativeAlloc(sizeof(MapRow) * std::size(BUILT_IN_MAPS))));
    if (!s_rows)
        return qel::ERR_FAILED;
    for (BuiltInMap const& map : BUILT_IN_MAPS) {
        Origin const origin = map.isStandIn ? Origin::STAND_IN : Origin::BUILT_IN;
        s_rows[s_rowCount++] = {map.id, 0, origin, 0, map.size, map.program, nullptr};
    }
    // When the file isn't there now, nothing looks for it again.
    s_isFileUnread = s_host.open && openFile(PROBE);
    closeFile();
    return s_isFileUnread ? 0 : FILE_MISSING;
}

void endUnicodeMaps()
{
    closeFile();
    s_host = {};
    s_isFileUnread = false;
    SYSNativeFree(std::exchange(s_directory, nullptr));
    for (MapRow const& row : std::span(s_rows, s_rowCount))
        SYSNativeFree(row.values);
    SYSNativeFree(std::exchange(s_rows, nullptr));
    s_rowCount = 0;
    s_expandedCount = 0;
    for (unsigned char*& program : s_programs)
        SYSNativeFree(std::exchange(program, nullptr));
    for (SortedMap& map : s_sortedMaps)
        SYSNativeFree(std::exchange(map, {}).pairs);
    s_sortedCount = 0;
}

unsigned short const* unicodeMap(unsigned int id)
{
    return valuesOf(id, nullptr);
}

CharMapPair const* sortedUnicodeMap(unsigned int id)
{
    id &= ~CHARSET_AS_UNICODE;
    SortedMap* const end = s_sortedMaps + s_sortedCount;
    SortedMap* const known = std::find_if(s_sortedMaps, end, [id](SortedMap const& map) { return map.id == id; });
    if (known != end) {
        ++known->useCount;
        return known->pairs;
    }
    unsigned short const* const values = unicodeMap(id);
    SortedMap* const map = values ? makeRoom() : nullptr;
    if (!map)
        return nullptr;
    for (unsigned int code = 0; code < CODES; ++code)
        map->pairs[code] = {values[code], static_cast<unsigned short>(code)};
    std::sort(map->pairs, map->pairs + CODES,
        [](CharMapPair const& a, CharMapPair const& b) { return std::tie(a.character, a.code) < std::tie(b.character, b.code); });
    map->id = id;
    map->useCount = 1;
    return map->pairs;
}

unsigned int nextUnicodeMap(unsigned int id)
{
    readFile();
    MapRow const* const row = rowFrom(id);
    return row == s_rows + s_rowCount ? 0 : row->id;
}

unsigned int unicodeMapFailures()
{
    return s_failureCount;
}

bool expandUnicodeMap(unsigned short* values, unsigned char const* program)
{
    return run(program, NO_LIMIT, values, nullptr);
}

}
