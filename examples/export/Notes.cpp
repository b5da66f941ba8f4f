#include "Notes.h"

#include "io/BufferedInputStream.h"
#include "io/FileStreams.h"
#include "util/NumberFormatter.h"
#include "util/StringTokenizer.h"
#include "util/Utf16Literal.h"

#include <algorithm>

using namespace qel;

Notes::Notes(File const& file)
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

    WString const name(formatted(day, utf16<"MMMM yyyy">));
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

Reading const& Notes::wettest() const
{
    return *std::max_element(
        m_readings.begin(), m_readings.end(), [](Reading const& a, Reading const& b) { return a.rain.compareTo(b.rain) < 0; });
}

String formatted(double value, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatNumber(value, format, true, text);
    return text.toString();
}

String formatted(Date const& day, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatDate(day, format, text, false);
    return text.toString();
}
