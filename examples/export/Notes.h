#pragma once

#include "component/ComponentImpl.h"
#include "iface/UQActiveComponent.h"
#include "util/Date.h"
#include "util/Length.h"

namespace qel {
class ComponentInfoImpl;
class File;
}

class Report;

/// What the gauge held on one morning.
struct Reading {
    qel::Date day;
    qel::Length rain;

    float millimetres() const { return rain.getValueAsUnits(UQLINEARUNITS_MM, 96); }
};

struct Month {
    qel::String name;
    int days = 0;
    int wetDays = 0;
    float millimetres = 0;
};

/// The notes of a rain gauge: a line a day, "2026-03-01 4.5mm"; "#" begins a remark. This component does the work: it reads them and has
/// the report written.
class Notes : public qel::ComponentImpl, public UQActiveComponent {
public:
    static void declare(qel::ComponentInfoImpl& info);

    using ComponentImpl::ComponentImpl;

    unsigned int create() override;
    unsigned int attach() override;
    unsigned int executeFirst() override;
    unsigned int executeNext() override;
    unsigned int abortFileHandle() override { return 0; }

    qel::ArrayList<Reading> const& readings() const { return m_readings; }
    qel::ArrayList<Month> const& months() const { return m_months; }
    Reading const& wettest() const { return m_readings[m_wettest]; }

private:
    /// Throws when the file can't be read or a line can't be understood.
    void read(qel::File const& file);
    void add(qel::String const& line);

    qel::ArrayList<Reading> m_readings;
    qel::ArrayList<Month> m_months;
    int m_wettest = 0;
    Report* m_report = nullptr;
};
