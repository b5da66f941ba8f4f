#include "rq_core/font/sanitiser/OpenTypeFile.h"

#include "rq_core/font/sanitiser/findings.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTable.h"

namespace qel::sanitiser {

namespace {

constexpr unsigned int MOST_TABLES = 4095;

}

constinit OpenTypeFile::ParseOrderEntry const OpenTypeFile::m_parseOrder[13] = {
    {tableTag("maxp"), true}, // first, since the check of cmap needs it
    {tableTag("head"), true},
    {tableTag("OS/2"), true},
    {tableTag("cmap"), true},
    {tableTag("hhea"), true},
    {tableTag("hmtx"), true},
    {tableTag("name"), true},
    {tableTag("post"), true},
    {tableTag("loca"), false},
    {tableTag("glyf"), false},
    {tableTag("CFF "), false},
    {tableTag("VDMX"), false},
    {0, false},
};

OpenTypeFile::OpenTypeFile() = default;

OpenTypeFile::OpenTypeFile(PrintStream* errors)
    : errorStream(errors)
{
}

OpenTypeFile::~OpenTypeFile() = default;

int OpenTypeFile::failure(char const* message) const
{
    return reportFailure(errorStream, ERR_READ_OR_WRITE, message);
}

void OpenTypeFile::correct(unsigned short& field, unsigned short expected, char const* warning) const
{
    if (field == expected)
        return;
    reportWarning(errorStream, 0, warning);
    field = expected;
}

int OpenTypeFile::readHeaders(TTFInputStream& input)
{
    m_tablesByTag.clear();
    deleteArrayListContents(m_tables);
    m_input = &input;
    input.seekFromStart(0);
    OffsetTable& header = m_offsetTable;
    if (!input.readDword(&header.version) || !input.readWord(&header.numTables) || !input.readWord(&header.searchRange)
        || !input.readWord(&header.entrySelector) || !input.readWord(&header.rangeShift))
        return failure("Error reading file header.");
    if (header.numTables < 1 || header.numTables > MOST_TABLES)
        return failure("Bad number of tables in file header.");

    unsigned int const count = header.numTables;
    SearchFields const search(count, PlainDirectory::ENTRY_SIZE);
    correct(header.searchRange, search.searchRange, "Bad expected search range in header. Fixing.");
    correct(header.entrySelector, search.entrySelector, "Bad Entry Selector in header. Fixing.");
    correct(header.rangeShift, search.rangeShift, "Bad expected range shift in header. Fixing.");

    for (unsigned int i = 0; i < count; ++i) {
        if (int const result = readEntry(input, PlainDirectory::HEADER_SIZE + PlainDirectory::ENTRY_SIZE * count))
            return result;
    }
    unsigned long long size = 0;
    for (Table const* const table : m_tables)
        size += table->m_entry.length;
    if (size > input.length())
        return failure("Together the tables should not be larger than the file.");
    return 0;
}

int OpenTypeFile::readEntry(TTFInputStream& input, unsigned int directoryEnd)
{
    TableDirectoryEntry entry;
    if (!input.readDword(&entry.tag) || !input.readDword(&entry.checkSum) || !input.readDword(&entry.offset)
        || !input.readDword(&entry.length))
        return failure("Could not read table directory entry.");
    if (!checkTag(entry.tag))
        return failure("Table directory tag must contain printable ascii characters.");
    if (entry.offset % 4 != 0)
        return failure("Table offset must be four byte aligned.");
    unsigned long long const length = input.length();
    if (entry.offset >= length || entry.offset < directoryEnd)
        return failure("Table offset must in the file and after the directory table.");
    if (entry.length > length - entry.offset)
        return failure("Tables should not go past the end of the file.");
    Table* const table = Table::New(this, entry);
    addOwned(m_tables, std::unique_ptr<Table>(table));
    m_tablesByTag.put(entry.tag, table);
    return 0;
}

int OpenTypeFile::readTables(TTFInputStream&)
{
    for (ParseOrderEntry const& entry : m_parseOrder) {
        if (entry.tag == 0)
            break;
        if (m_tablesByTag.containsKey(entry.tag)) {
            if (int const result = m_tablesByTag.get(entry.tag)->read())
                return result;
        } else if (entry.required) {
            return failure("Required table missing.");
        }
    }
    return 0;
}

int OpenTypeFile::writeTables(BinaryOutputStream& output)
{
    for (Table* const table : m_tables) {
        if (int const result = table->write(output))
            return result;
    }
    return 0;
}

Table* OpenTypeFile::getTable(char a, char b, char c, char d) const
{
    unsigned int tag = 0;
    for (char const letter : {a, b, c, d})
        tag = tag << 8 | static_cast<unsigned char>(letter);
    return m_tablesByTag.get(tag);
}

bool OpenTypeFile::checkTag(unsigned int tag)
{
    for (int shift = 0; shift < 32; shift += 8) {
        unsigned int const letter = tag >> shift & 0xFF;
        if (letter < 32 || letter > 126)
            return false;
    }
    return true;
}

void OpenTypeFile::releaseInput()
{
    m_input = nullptr;
    for (Table* const table : m_tables)
        table->m_input = nullptr;
}

}
