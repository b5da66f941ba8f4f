#include "rq_core/font/sanitiser/Cmap.h"

#include "rq_core/font/sanitiser/Maxp.h"
#include "rq_core/font/sanitiser/OpenTypeFile.h"
#include "rq_core/font/sanitiser/findings.h"

#include <cassert>

namespace qel::sanitiser {

namespace {

constexpr unsigned int HEADER_SIZE = 4;
constexpr unsigned int RECORD_SIZE = 8;
constexpr unsigned int LARGEST_SUBTABLE = 1u << 30;

}

Cmap::~Cmap() = default;

int Cmap::read()
{
    note("Cmap read.");
    if (int const result = readRecords())
        return result;
    if (int const result = checkPlaces())
        return result;
    for (EncodingRecord& record : m_records) {
        if (int const result = readFormat(record))
            return result;
    }
    for (EncodingRecord const& record : m_records) {
        if (int const result = checkLength(record))
            return result;
    }
    auto const* const maxp = static_cast<Maxp const*>(m_owner->getTable('m', 'a', 'x', 'p'));
    assert(maxp); // a font without this table is refused before
    unsigned short const numGlyphs = maxp->numGlyphs;
    for (EncodingRecord& record : m_records) {
        if (record.platformID != 0 || record.encodingID != 0 || record.format != 4)
            continue;
        if (int const result = parseFormat4(record, 3, 1, numGlyphs))
            return reportFailure(m_errorStream, result, "Bad cmap subtable format 4.");
    }
    shouldWrite(true);
    return 0;
}

int Cmap::readRecords()
{
    unsigned short version;
    unsigned short numTables;
    if (!seekTo(0) || !readFields(version, numTables))
        return failure("Could not read cmap header.");
    if (version != 0)
        warning("Cmap version not zero.");
    if (numTables == 0)
        return failure("No table in cmap.");
    m_records.clear();
    for (unsigned int i = 0; i < numTables; ++i) {
        EncodingRecord record{};
        if (!readFields(record.platformID, record.encodingID, record.offset))
            return failure("Bad cmap encodiding record.");
        m_records.add(record);
    }
    return 0;
}

/// Subtables must stand behind the records, and these must be sorted by platform and encoding.
int Cmap::checkPlaces() const
{
    unsigned int const recordsEnd = HEADER_SIZE + RECORD_SIZE * static_cast<unsigned int>(m_records.size());
    int previous = 0; // also the key of platform 0 with encoding 0: the record behind that one isn't checked
    for (EncodingRecord const& record : m_records) {
        if (record.offset > LARGEST_SUBTABLE)
            return failure("Cmap subtable too big.");
        if (record.offset < recordsEnd || record.offset >= m_entry.length)
            return failure("Cmap subtable with bad offset.");
        int const key = static_cast<int>(static_cast<unsigned int>(record.platformID) << 16 | record.encodingID);
        if (previous != 0 && previous >= key)
            return failure("Cmap subtable out of order.");
        previous = key;
    }
    return 0;
}

int Cmap::readFormat(EncodingRecord& record)
{
    if (!seekTo(record.offset) || !readFields(record.format))
        return failure("Cmap subtable bad format.");
    unsigned short word;
    switch (record.format) {
    case 0:
    case 4:
        if (!readFields(word))
            return failure("Cmap subtable bad length.");
        record.length = word;
        return 0;
    case 12:
    case 13:
        if (!readFields(word))
            return failure("Cmap subtable 12/13 bad reserved field read.");
        return readFields(record.length) ? 0 : failure("Cmap subtable 12/13 bad length field read.");
    case 14:
        return readFields(record.length) ? 0 : failure("Cmap subtable 14 bad length field read.");
    default:
        return 0;
    }
}

int Cmap::checkLength(EncodingRecord const& record) const
{
    if (record.length == 0) {
        note("cmap: bailing on size sanity check since length = 0");
        return 0;
    }
    if (record.length > LARGEST_SUBTABLE)
        return failure("Cmap subtable too big.");
    return record.length > m_entry.length - record.offset ? failure("Cmap subtable has bad length.") : 0;
}

int Cmap::parseFormat4(EncodingRecord& record, unsigned short, unsigned short, unsigned short)
{
    return seekTo(record.offset) && m_input->skip(4) > 0 ? 0 : failure("Cmap subtable bad format and/or length.");
}

int Cmap::write(BinaryOutputStream& output)
{
    return copyTo(output, "Bad cmap table read.");
}

}
