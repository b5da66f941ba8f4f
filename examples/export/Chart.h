#pragma once

#include "Report.h"

/// Draws a bar for every day as a PNG picture, "rain.png".
class Chart : public Report {
public:
    using Report::Report;

    void write(Notes const& notes) override;
};
