// Reads a rain gauge's notes and prints a report: dates, lengths with units, numbers in format codes, checksums and compression.

#include "util/ArrayList.h"
#include "util/Checksum.h"
#include "util/Date.h"
#include "util/Deflater.h"
#include "util/Length.h"
#include "util/NumberFormatter.h"
#include "util/StringTokenizer.h"
#include "util/Utf16Literal.h"

#include <cstdio>
#include <fstream>
#include <iterator>
#include <string>

using namespace qel;

namespace {

constexpr int DPI = 96;

struct Reading {
    Date day;
    Length rain;

    float millimetres() const { return rain.getValueAsUnits(UQLINEARUNITS_MM, DPI); }
};

struct Month {
    WString name;
    int days = 0;
    int wetDays = 0;
    float millimetres = 0;
};

/// A line is a date and an amount, "2026-03-01 4.5mm"; "#" begins a remark.
void readNotes(String const& text, ArrayList<Reading>& readings)
{
    StringTokenizer lines(text, "\n", false);
    while (lines.hasMoreTokens()) {
        String const line = lines.nextToken();
        if (*line.value() == '#')
            continue;
        StringTokenizer words(line);
        Date const day(Date::iso8601ToJulian(words.nextToken().value()));
        readings.add({day, Length(words.nextToken())});
    }
}

void addUp(ArrayList<Reading> const& readings, ArrayList<Month>& months)
{
    NumberFormatter formatter;
    for (Reading const& reading : readings) {
        WString name;
        formatter.formatDate(reading.day, utf16<"MMMM yyyy">, name, false);
        if (months.size() == 0 || !months.last().name.equals(name)) {
            Month month;
            month.name = name;
            months.add(month);
        }
        Month& month = months.end()[-1];
        ++month.days;
        month.wetDays += reading.millimetres() > 0;
        month.millimetres += reading.millimetres();
    }
}

String formatted(double value, unsigned short const* format)
{
    WString text;
    NumberFormatter().formatNumber(value, format, true, text);
    return text.toString();
}

void printMonths(ArrayList<Month> const& months)
{
    for (Month const& month : months) {
        std::printf("  %-12s %7s mm %7s in %5s of the days\n", month.name.toString().value(),
            formatted(month.millimetres, utf16<"#,##0.0">).value(),
            formatted(Length::convert(month.millimetres, UQLINEARUNITS_MM, UQLINEARUNITS_IN, DPI), utf16<"0.00">).value(),
            formatted(double(month.wetDays) / month.days, utf16<"0%">).value());
    }
}

void printWettestDay(ArrayList<Reading> const& readings)
{
    auto const* const wettest = std::max_element(
        readings.begin(), readings.end(), [](Reading const& a, Reading const& b) { return a.rain.compareTo(b.rain) < 0; });
    WString day;
    NumberFormatter().formatDate(wettest->day, utf16<"DDDD, d MMMM">, day, false);
    std::printf("\nThe wettest day was %s with %s.\n", day.toString().value(), wettest->rain.toString().value());
}

int deflatedSize(unsigned char const* data, int size)
{
    Deflater deflater(Deflater::DEFAULT_COMPRESSION, true);
    deflater.setInput(data, size);
    deflater.finish();
    unsigned char block[1024];
    int total = 0;
    while (!deflater.finished())
        total += deflater.deflate(block, sizeof block);
    return total;
}

void printFileFacts(String const& text)
{
    auto const* const data = reinterpret_cast<unsigned char const*>(text.value());
    MD5Checksum checksum;
    checksum.update(data, text.length());
    std::printf("The notes are %s bytes (MD5 %s) and would shrink to %s.\n", formatted(text.length(), utf16<"#,##0">).value(),
        checksum.getValue().value(), formatted(double(deflatedSize(data, text.length())) / text.length(), utf16<"0.0%">).value());
}

}

int main(int argc, char** argv)
{
    if (argc != 2) {
        std::fprintf(stderr, "usage: export NOTES\n");
        return 2;
    }
    std::ifstream file(argv[1]);
    if (!file) {
        std::fprintf(stderr, "export: can't read %s\n", argv[1]);
        return 1;
    }
    std::string const content{std::istreambuf_iterator<char>(file), {}};
    try {
        String const text(content.c_str());
        ArrayList<Reading> readings;
        readNotes(text, readings);
        ArrayList<Month> months;
        addUp(readings, months);
        printMonths(months);
        printWettestDay(readings);
        printFileFacts(text);
    } catch (Exception const& e) {
        std::fprintf(stderr, "export: %s\n", e.toString().value());
        return 1;
    }
    return 0;
}
