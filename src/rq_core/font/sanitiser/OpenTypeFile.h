#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/HashMap.h"

namespace qel::sanitiser {

/// The model of a font that is checked: its directory and a Table for each entry. Results are 0 for sound and 9 for refused.
/// It borrows its streams; the input of readHeaders() must stay until readTables() and writeTables() have run.
class OpenTypeFile {
public:
    struct ParseOrderEntry {
        unsigned int tag;
        unsigned int required;
    };
    struct OffsetTable {
        unsigned int version;
        unsigned short numTables;
        unsigned short searchRange;
        unsigned short entrySelector;
        unsigned short rangeShift;
    };

    OpenTypeFile();
    explicit OpenTypeFile(PrintStream* errors);
    OpenTypeFile(OpenTypeFile const&) = delete;
    OpenTypeFile& operator=(OpenTypeFile const&) = delete;
    ~OpenTypeFile();

    /// Reads the directory from the start of the stream and makes the tables. Those of an earlier font go.
    int readHeaders(TTFInputStream&);
    /// Checks the tables of the parse order; the others are taken as they are.
    int readTables(TTFInputStream&);
    /// Writes nothing.
    int writeHeaders(BinaryOutputStream&) { return 0; }
    /// Copies all tables one after the other, without padding.
    int writeTables(BinaryOutputStream&);

    /// Throws when there is none (code 25). Of several with one tag it is the last.
    Table* getTable(char, char, char, char) const;
    /// Whether all four bytes are printable.
    static bool checkTag(unsigned int tag);

    TTFInputStream* input() const { return m_input; }
    /// For when the input goes before this does: from then on tables can't be read.
    void releaseInput();
    /// With the search fields as they should be.
    OffsetTable const& offsetTable() const { return m_offsetTable; }

    /// What is found is printed here, by the tables too; null for nowhere.
    PrintStream* errorStream = nullptr;

    /// Which tables are checked, one after the other, and which must be there. Tag 0 ends it.
    static ParseOrderEntry const m_parseOrder[13];

private:
    int failure(char const* message) const;
    void correct(unsigned short& field, unsigned short expected, char const* warning) const;
    int readEntry(TTFInputStream&, unsigned int directoryEnd);

    TTFInputStream* m_input = nullptr;
    OffsetTable m_offsetTable{};
    OwningList<Table> m_tables; // in the order of the directory
    HashMap<unsigned int, Table*> m_tablesByTag;
};

}
