#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/HashMap.h"

namespace qel::sanitiser {

/// A font that is checked: its directory, and a Table for each entry. Sanitiser uses it.
///
/// The functions return 0, or 9 when the font is refused. The stream that readHeaders() gets stays yours, and must be there until
/// readTables() and writeTables() have returned.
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

    /// Reads the directory and makes the tables. It deletes those of an earlier font.
    int readHeaders(TTFInputStream&);
    /// Checks the tables in m_parseOrder. Others may have any bytes.
    int readTables(TTFInputStream&);
    /// In spite of its name this writes nothing.
    int writeHeaders(BinaryOutputStream&) { return 0; }
    /// Copies all tables, one behind the other, without padding.
    int writeTables(BinaryOutputStream&);

    /// Throws an Exception with code 25 when there is no such table. If there are several, this is the last.
    Table* getTable(char, char, char, char) const;
    /// Whether all four characters are printable.
    static bool checkTag(unsigned int tag);

    TTFInputStream* input() const { return m_input; }
    /// Call this before you delete the stream, if this object stays: it forgets the stream.
    void releaseInput();
    /// The header of the font. Wrong search fields have been corrected.
    OffsetTable const& offsetTable() const { return m_offsetTable; }

    /// Set this before readHeaders() to have the findings printed.
    PrintStream* errorStream = nullptr;

    /// Which tables are checked, in which order, and which of them must be there. Tag 0 ends the list.
    static ParseOrderEntry const m_parseOrder[13];

private:
    int failure(char const* message) const;
    void correct(unsigned short& field, unsigned short expected, char const* warning) const;
    int readEntry(TTFInputStream&, unsigned int directoryEnd);

    TTFInputStream* m_input = nullptr;
    OffsetTable m_offsetTable{};
    OwningList<Table> m_tables; ///< in the order of the directory
    HashMap<unsigned int, Table*> m_tablesByTag;
};

}
