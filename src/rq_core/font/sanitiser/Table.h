#pragma once

#include "rq_core/font/TTFInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/PrintStream.h"

namespace qel::sanitiser {

class OpenTypeFile;

/// An entry of a font's table directory.
struct TableDirectoryEntry {
    unsigned int tag;
    unsigned int checkSum; ///< isn't checked
    unsigned int offset;
    unsigned int length;
};

/// A table of a font that is checked. Wrong fields are corrected in this object only: write() copies the table as it is in the font. The
/// streams stay yours.
class Table {
public:
    /// A table without a font: it can't be read.
    Table() = default;
    Table(OpenTypeFile* owner, TableDirectoryEntry entry);
    virtual ~Table();

    /// Reads and checks the table. Returns 0 when it is sound, and 9 when it is refused.
    virtual int read() = 0;
    /// Copies the table. Returns 0, or 9 when the font ends too early.
    virtual int write(BinaryOutputStream&) = 0;

    /// Makes the object that checks the table with this tag. You own it.
    static Table* New(OpenTypeFile* owner, TableDirectoryEntry entry);

    // These return the stream. If you pass one that isn't null, it replaces the stream first.

    PrintStream* errorPrintStream(PrintStream*);
    TTFInputStream* ttfInputStream(TTFInputStream*);

    /// Whether read() has accepted the table. For OS/2 tables of version 0 and 1 this stays false, though they are accepted, too.
    bool shouldWrite() const { return m_shouldWrite; }
    void shouldWrite(bool shouldWrite) { m_shouldWrite = shouldWrite; }
    bool required() const { return false; }

protected:
    /// Goes to an offset in the table, also behind its end. Returns false when the font has no such place.
    bool seekTo(unsigned int offset);
    /// Reads big-endian numbers, also behind the end of the table. Returns false when the font ends first.
    template<typename... Fields>
    bool readFields(Fields&... fields)
    {
        return m_input && (readField(fields) && ...);
    }
    int copyTo(BinaryOutputStream&, char const* failureMessage);

    int failure(char const* message) const;
    void warning(char const* message) const;
    void note(char const* text) const;

    OpenTypeFile* m_owner = nullptr;
    PrintStream* m_errorStream = nullptr;
    TTFInputStream* m_input = nullptr;
    bool m_shouldWrite = false;
    TableDirectoryEntry m_entry{};

private:
    friend class OpenTypeFile;

    bool readField(unsigned short& field) { return m_input->readWord(&field); }
    bool readField(short& field) { return m_input->readShort(&field); }
    bool readField(unsigned int& field) { return m_input->readDword(&field); }
};

/// A table that may have any bytes.
class TableGeneric : public Table {
public:
    using Table::Table;
    ~TableGeneric() override;

    int read() override;
    int write(BinaryOutputStream&) override;
};

}
