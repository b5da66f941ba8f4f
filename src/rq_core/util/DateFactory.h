#pragma once

namespace qel {

/// Turns the day numbers of spreadsheets into Julian Days, once it knows where they begin:
///
///     #include "rq_core/util/Date.h"
///
///     DateFactory dates;
///     dates.m_dateBase = Date(1899, 12, 31).julian();
///     dates.m_use1900LeapYear = true;
///     Date const date(dates.dateToJulian(45000)); // 15 March 2023
///
/// For files that count from 1904 set only `m_dateBase`, to Date(1904, 1, 1).julian().
class DateFactory {
public:
    /// Noon of 1 January 1980.
    static double const DOS_DATE_BASE;
    static double const DEFAULT_DATE_BASE;

    DateFactory() = default;
    virtual ~DateFactory();

    double dateToJulian(double serial) const;

    /// The Julian Day of serial number 0.
    double m_dateBase = DEFAULT_DATE_BASE;
    /// The serial numbers count a 29 February 1900, which never was.
    bool m_use1900LeapYear = false;
};

}
