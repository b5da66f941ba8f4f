#pragma once

struct Notes;

/// What the components of this program read. The library's own parameters have other numbers.
enum Option : unsigned int { NOTES_FILE = 0x20000000, REPORT_FOLDER, MONTHS_IN_SPACE };

/// What a format offers to the notes. Its component is called "report:" and its name, and lives in a component library.
class Report {
public:
    /// The number of this class among the interfaces between components. The library's own are in component/InterfaceNames.h.
    static constexpr unsigned int FI_REPORT = 9000;

    /// Writes the files of the report.
    virtual void write(Notes const& notes) = 0;

protected:
    ~Report() = default;
};
