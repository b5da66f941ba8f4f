#pragma once

namespace qel {

/// Turns the day numbers of spreadsheets into Julian Days.
class DateFactory {
public:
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
