/*
 * Reads daily rain amounts from a text file and passes them to a report, as the active component
 * of a pipeline. Attaching binds the report, the first step reads the file, and the next step has
 * the report write and ends the output. An accepted line goes into the list of readings first,
 * then into the index of the wettest day and the totals of its month.
 */
#include "Notes.h"

#include "Report.h"
#include "formatted.h"

#include "component/ComponentInfoImpl.h"
#include "component/InterfaceNames.h"
#include "io/BufferedInputStream.h"
#include "io/File.h"
#include "io/FileStreams.h"
#include "util/StringTokenizer.h"
#include "util/Utf16Literal.h"

using namespace qel;

void Notes::declare(ComponentInfoImpl& info)
{
    info.addInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT);
    info.addRequiredReference(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, Report::FI_REPORT);
    info.addRequiredParameter(NOTES_FILE, UQOPTIONTYPE_WIDE_STRING, "The notes");
}

unsigned int Notes::create()
{
    UQActiveComponent* const active = this;
    return publishInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, active);
}

unsigned int Notes::attach()
{
    return bindInterface(&m_report, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, Report::FI_REPORT);
}

unsigned int Notes::executeFirst()
{
    unsigned short const* path = nullptr;
    if (unsigned int const code = bindParameter(&path, NOTES_FILE))
        return code;
    read(File(path));
    logInfo(WString("Read ").appendInteger(m_readings.size()).append(" days from ").append(path).value());
    return 0;
}

unsigned int Notes::executeNext()
{
    m_report->write(*this);
    // One call writes the whole report, so this code ends the loop after a single step; a 0 would
    // ask for another one.
    return ERR_END_OF_OUTPUT;
}

void Notes::read(File const& file)
{
    FileInputStream input(file);
    BufferedInputStream lines(input, 4096);
    String line;
    while (lines.readLine(line, LINETERMINATOR_COMPAT, false)) {
        if (line.length() == 0 || *line.value() == '#')
            continue;
        try {
            add(line);
        } catch (Exception& e) {
            // The context names the line at fault, and the bare throw passes on the same exception
            // with its type.
            e.addContext(String("In the line '").append(line).append('\'').value());
            throw;
        }
    }
    if (m_readings.size() == 0)
        throw IllegalArgumentException("The notes have no readings");
}

void Notes::add(String const& line)
{
    StringTokenizer words(line);
    Date const day(Date::iso8601ToJulian(words.nextToken().value()));
    Reading const reading{day, Length(words.nextToken())};
    float const millimetres = reading.millimetres();
    if (reading.rain.unit() == UQLINEARUNITS_NONE || millimetres < 0 || millimetres > 2000)
        throw IllegalArgumentException("A day has from 0mm to 2000mm of rain");
    m_readings.add(reading);
    // The reading is already in the list, so wettest() has one to return even for the first line.
    // A later day with an equal amount doesn't replace the earlier one.
    if (millimetres > wettest().millimetres())
        m_wettest = m_readings.size() - 1;

    String const name = formatted(day, utf16<"MMMM yyyy">);
    // Only the last month is compared: 2026-03-31 counts for "March 2026", and 2026-04-01 then
    // opens "April 2026".
    if (m_months.size() == 0 || !m_months.last().name.equals(name)) {
        Month month;
        month.name = name;
        m_months.add(month);
    }
    Month& month = m_months.end()[-1];
    ++month.days;
    month.wetDays += millimetres > 0;
    month.millimetres += millimetres;
}
