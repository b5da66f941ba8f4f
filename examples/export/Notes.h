#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/Date.h"
#include "rq_core/util/Length.h"

/// The rain that was in the gauge on one morning.
struct Reading {
    qel::Date day;
    qel::Length rain;

    float millimetres() const { return rain.getValueAsUnits(UQLINEARUNITS_MM, 96); }
};

struct Month {
    qel::String name;
    qel::Date firstDay;
    qel::Date lastDay;
    int days = 0;
    int wetDays = 0;
    float millimetres = 0;
};

/// The notes of a rain gauge.
struct Notes {
    Reading const& wettest() const { return readings[wettestDay]; }

    qel::String title = "Rainfall";
    qel::ArrayList<Reading> readings;
    qel::ArrayList<Month> months;
    int wettestDay = 0;
};
