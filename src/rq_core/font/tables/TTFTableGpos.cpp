/*
 * Creates the table and reads it at once. The other methods read or write one structure at a time,
 * at offsets the caller gives.
 */
#include "rq_core/font/tables/TTFTableGpos.h"

TTFTableGpos* TTFTableGpos::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableGpos> table(new TTFTableGpos(font, entry));
    table->InitialRead();
    return table.release();
}

unsigned int TTFTableGpos::ReadDeviceTable(DeviceTable& device, unsigned int fileOffset)
{
    readLayoutStructure(*this, device, fileOffset);
    // The operand of sizeof isn't evaluated, so an empty list gives 0.
    return static_cast<unsigned int>(device.deltaValues.size() * sizeof device.deltaValues[0]);
}

void TTFTableGpos::ReadValueRecord(
    ValueRecord& record, unsigned int fileOffset, unsigned short valueFormat, unsigned int subtableFileOffset)
{
    std::vector<unsigned char> const source = readSource();
    std::size_t const tableStart = m_directory.offset;
    record = {};
    // The caller's offsets count from the start of the file, the reader's from the start of the
    // table: in a table at 1000, a record at 1240 is read at 240. A failed read may have filled
    // some fields, so the record is emptied again.
    if (!LayoutReader(TTFTableReader(source)).read(record, fileOffset - tableStart, subtableFileOffset - tableStart, valueFormat))
        record = {};
}

unsigned int TTFTableGpos::WriteValueRecord(ValueRecord const& record, unsigned int position, unsigned short valueFormat,
    unsigned int subtablePosition, unsigned char* buffer) const
{
    return LayoutWriter(buffer, m_directory.length).write(record, position, subtablePosition, valueFormat);
}
