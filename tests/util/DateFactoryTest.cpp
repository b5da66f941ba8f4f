/*
 * Checks how spreadsheet day numbers become Julian Days: a base is added, and a flag allows for
 * the leap day that spreadsheets give 1900.
 */
#include "rq_core/util/DateFactory.h"

#include "rq_core/util/Date.h"

#include <gtest/gtest.h>

using namespace qel;

TEST(DateFactory, ReadsSpreadsheetDays)
{
    DateFactory factory;
    EXPECT_EQ(factory.dateToJulian(0.0), 0.0);
    factory.m_dateBase = 2415019.5;
    EXPECT_EQ(factory.dateToJulian(60), 2415079.5);

    // From 60 on, one day is taken off: 61 gives 1 March, as 60 did without the flag.
    factory.m_use1900LeapYear = true;
    Date const february28(1900, 2, 28, 0, 0, 0, 0);
    EXPECT_EQ(factory.dateToJulian(59), february28.julian());
    EXPECT_EQ(factory.dateToJulian(60), february28.julian()); // the 29 February that never was
    EXPECT_EQ(factory.dateToJulian(61), Date(1900, 3, 1, 0, 0, 0, 0).julian());
    EXPECT_EQ(factory.dateToJulian(45458.25), Date(2024, 6, 15, 6, 0, 0, 0).julian());
}
