#pragma once

#include "util/ArrayList.h"
#include "util/Date.h"
#include "util/Length.h"
#include "util/WString.h"

namespace qel {
class File;
}

/// What the gauge held on one morning.
struct Reading {
    qel::Date day;
    qel::Length rain;

    float millimetres() const { return rain.getValueAsUnits(UQLINEARUNITS_MM, 96); }
};

struct Month {
    qel::WString name;
    int days = 0;
    int wetDays = 0;
    float millimetres = 0;
};

/// The notes of a rain gauge: a line a day, "2026-03-01 4.5mm"; "#" begins a remark.
class Notes {
public:
    /// Throws when the file can't be read or a line can't be understood.
    explicit Notes(qel::File const& file);

    qel::ArrayList<Reading> const& readings() const { return m_readings; }
    qel::ArrayList<Month> const& months() const { return m_months; }
    Reading const& wettest() const;

private:
    void add(qel::String const& line);

    qel::ArrayList<Reading> m_readings;
    qel::ArrayList<Month> m_months;
};

/// A number or a day as a spreadsheet format says.
qel::String formatted(double value, unsigned short const* format);
qel::String formatted(qel::Date const& day, unsigned short const* format);
