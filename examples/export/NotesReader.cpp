/*
 * Fills a fresh Notes from a text file and lends it to the bound report. The pipeline's calls must
 * come in order: attach() finds the report, executeFirst() creates and fills the notes, and
 * executeNext() uses both. On the way in, add() refuses amounts out of range and days out of
 * order, so the drawing code can take the first and last readings as the ends of the time span.
 */
#include "NotesReader.h"

#include "Report.h"
#include "formatted.h"

#include "rq_core/component/ComponentInfoImpl.h"
#include "rq_core/component/InterfaceNames.h"
#include "rq_core/io/BufferedInputStream.h"
#include "rq_core/io/File.h"
#include "rq_core/io/FileStreams.h"
#include "rq_core/util/StringTokenizer.h"
#include "rq_core/util/Utf16Literal.h"

#include <string_view>

using namespace qel;

void NotesReader::declare(ComponentInfoImpl& info)
{
    info.addInterface(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT);
    info.addRequiredReference(UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, Report::FI_REPORT);
    info.addRequiredParameter(NOTES_FILE, UQOPTIONTYPE_WIDE_STRING, "The notes");
}

unsigned int NotesReader::create()
{
    // The explicit type converts `this` to its interface base, whose address can differ from that
    // of the component, as the class has two bases.
    return publishInterface<UQActiveComponent>(UQCOMPONENTPORT_PIPELINE, UQPROTOCOL_IFACE, FI_UQACTIVECOMPONENT, this);
}

unsigned int NotesReader::attach()
{
    return bindInterface(&m_report, UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, Report::FI_REPORT);
}

unsigned int NotesReader::executeFirst()
{
    unsigned short const* path = nullptr;
    if (unsigned int const code = bindParameter(&path, NOTES_FILE))
        return code;
    m_notes.emplace(); // executeFirst() may be called again
    // Needs the emplace() before it, because read() and add() write through the optional without a
    // test. The new Notes also keeps the days of an earlier run out of this one.
    read(File(path));
    logInfo(WString("Read ").appendInteger(m_notes->readings.size()).append(" days from ").append(path).value());
    return 0;
}

unsigned int NotesReader::executeNext()
{
    m_report->write(*m_notes);
    return ERR_END_OF_OUTPUT;
}

void NotesReader::read(File const& file)
{
    constexpr std::string_view TITLE = "title ";
    FileInputStream input(file);
    BufferedInputStream lines(input, 4096);
    String line;
    while (lines.readLine(line, LINETERMINATOR_COMPAT, false)) {
        if (line.length() == 0 || *line.value() == '#')
            continue;
        // Has to come before add(), which would take the word "title" for a date. "title Rain in
        // Oslo" loses its first 6 characters and leaves "Rain in Oslo"; a second title replaces
        // the first, and without one the default stays.
        if (std::string_view(line.value()).starts_with(TITLE)) {
            m_notes->title = String(line, static_cast<int>(TITLE.size()));
            continue;
        }
        try {
            add(line);
        } catch (Exception& e) {
            e.addContext(String("In the line '").append(line).append('\'').value());
            throw;
        }
    }
    if (m_notes->readings.size() == 0)
        throw IllegalArgumentException("The notes have no readings");
}

void NotesReader::add(String const& line)
{
    // Only the first two words count; whatever follows them on the line is ignored.
    StringTokenizer words(line);
    Date const day(Date::iso8601ToJulian(words.nextToken().value()));
    Reading const reading{day, Length(words.nextToken())};
    float const millimetres = reading.millimetres();
    if (reading.rain.unit() == UQLINEARUNITS_NONE || millimetres < 0 || millimetres > 2000)
        throw IllegalArgumentException("A day has from 0mm to 2000mm of rain");
    // The same day twice is refused, too. Rising days also keep the readings of a month together,
    // so that each month gets one entry.
    if (m_notes->readings.size() > 0 && day.julian() <= m_notes->readings.last().day.julian())
        throw IllegalArgumentException("Each day comes after the one before");
    m_notes->readings.add(reading);
    if (millimetres > m_notes->wettest().millimetres())
        m_notes->wettestDay = m_notes->readings.size() - 1;

    String const name = formatted(day, utf16<"MMMM yyyy">);
    if (m_notes->months.size() == 0 || !m_notes->months.last().name.equals(name)) {
        Month month;
        month.name = name;
        // The first day with a reading, which needn't be the first of the month; lastDay moves on
        // with each reading.
        month.firstDay = day;
        m_notes->months.add(month);
    }
    Month& month = m_notes->months.end()[-1];
    month.lastDay = day;
    ++month.days;
    // Adds 1 or 0: a day with 0mm counts in days but not in wetDays.
    month.wetDays += millimetres > 0;
    month.millimetres += millimetres;
}
