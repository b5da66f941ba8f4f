#pragma once

#include "Report.h"

/// Writes an HTML page, "index.html", and its style sheet. It shows the chart.
class Page : public Report {
public:
    using Report::Report;

    void write(Notes const& notes) override;
};
