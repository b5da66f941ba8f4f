/*
 * Shifts a serial number by the base and, where the flag asks for it, takes a day off from 1 March
 * 1900 on.
 */
#include "rq_core/util/DateFactory.h"

#include "rq_core/util/Date.h"

namespace qel {

constinit double const DateFactory::DOS_DATE_BASE = 2444240.0;
constinit double const DateFactory::DEFAULT_DATE_BASE = 0.0;

DateFactory::~DateFactory() = default;

double DateFactory::dateToJulian(double serial) const
{
    double const julian = serial + m_dateBase;
    // With base 2415019.5, serial 61 gives 2415080.5, less 1: 1 March 1900.
    return m_use1900LeapYear && julian >= Date::JULIAN_1900_FEB_29 ? julian - 1 : julian;
}

}
