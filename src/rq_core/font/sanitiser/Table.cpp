#include "rq_core/font/sanitiser/Table.h"

#include "rq_core/font/sanitiser/Cmap.h"
#include "rq_core/font/sanitiser/Maxp.h"
#include "rq_core/font/sanitiser/OpenTypeFile.h"
#include "rq_core/font/sanitiser/Os2.h"
#include "rq_core/font/sanitiser/findings.h"
#include "rq_core/font/tables/TTFTable.h"

namespace qel::sanitiser {

Table::Table(OpenTypeFile* owner, TableDirectoryEntry entry)
    : m_owner(owner)
    , m_errorStream(owner ? owner->errorStream : nullptr)
    , m_input(owner ? owner->input() : nullptr)
    , m_entry(entry)
{
}

Table::~Table() = default;

Table* Table::New(OpenTypeFile* owner, TableDirectoryEntry entry)
{
    switch (entry.tag) {
    case tableTag("cmap"):
        return new Cmap(owner, entry);
    case tableTag("maxp"):
        return new Maxp(owner, entry);
    case tableTag("OS/2"):
        return new Os2(owner, entry);
    default:
        return new TableGeneric(owner, entry);
    }
}

PrintStream* Table::errorPrintStream(PrintStream* stream)
{
    if (stream)
        m_errorStream = stream;
    return m_errorStream;
}

TTFInputStream* Table::ttfInputStream(TTFInputStream* stream)
{
    if (stream)
        m_input = stream;
    return m_input;
}

bool Table::seekTo(unsigned int offset)
{
    unsigned long long const place = 0ull + m_entry.offset + offset;
    return m_input && m_input->seekFromStart(place) == place;
}

int Table::copyTo(BinaryOutputStream& output, char const* failureMessage)
{
    unsigned char buffer[4096];
    unsigned int left = m_entry.length;
    if (left > 0 && !seekTo(0))
        return failure(failureMessage);
    while (left > 0) {
        int const wanted = static_cast<int>(std::min<unsigned int>(left, sizeof buffer));
        int const count = readFully(*m_input, buffer, wanted);
        output.write(buffer, count);
        if (count < wanted)
            return failure(failureMessage);
        left -= static_cast<unsigned int>(count);
    }
    return 0;
}

int Table::failure(char const* message) const
{
    return reportFailure(m_errorStream, ERR_READ_OR_WRITE, message);
}

void Table::warning(char const* message) const
{
    reportWarning(m_errorStream, ERR_READ_OR_WRITE, message);
}

void Table::note(char const* text) const
{
    reportNote(m_errorStream, text);
}

TableGeneric::~TableGeneric() = default;

int TableGeneric::read()
{
    shouldWrite(true);
    return 0;
}

int TableGeneric::write(BinaryOutputStream& output)
{
    return copyTo(output, "Bad generic table read.");
}

}
