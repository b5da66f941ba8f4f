#pragma once

struct Notes;

/// The parameters of this program. Their numbers must not be in component/ParameterNames.h.
enum Option : unsigned int { NOTES_FILE = 0x20000000, REPORT_FOLDER, MONTHS_IN_SPACE };

/// A format of the report. Its component publishes this interface and has the uid "report:" and the format's name.
class Report {
public:
    /// The number by which components find this interface. It must not be in component/InterfaceNames.h.
    static constexpr unsigned int FI_REPORT = 9000;

    /// Writes the files of the report.
    virtual void write(Notes const& notes) = 0;

protected:
    ~Report() = default;
};
