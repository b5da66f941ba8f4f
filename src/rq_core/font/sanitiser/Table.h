#pragma once

#include "rq_core/font/TTFInputStream.h"
#include "rq_core/io/BinaryOutputStream.h"
#include "rq_core/io/PrintStream.h"

namespace qel::sanitiser {

class OpenTypeFile;

/// An entry of a font's table directory.
struct TableDirectoryEntry {
    unsigned int tag;
    unsigned int checkSum; ///< never checked
    unsigned int offset;
    unsigned int length;
};

/// A table of a font that is checked. What it corrects, it corrects in its own fields: write() copies the bytes of the input.
/// It borrows its streams. Without an input, as after the one it was made for has gone, nothing can be read.
class Table {
public:
    /// Belongs to no file.
    Table() = default;
    Table(OpenTypeFile* owner, TableDirectoryEntry entry);
    virtual ~Table();

    /// Parses the table from where it lies in the input: 0 when it is sound, 9 when it is refused.
    virtual int read() = 0;
    /// Copies the table: 0, or 9 when its bytes end early.
    virtual int write(BinaryOutputStream&) = 0;

    /// A new object of the kind that checks the entry's tag; the caller owns it.
    static Table* New(OpenTypeFile* owner, TableDirectoryEntry entry);

    // These return what is set; an argument that isn't null replaces it first.

    PrintStream* errorPrintStream(PrintStream*);
    TTFInputStream* ttfInputStream(TTFInputStream*);

    /// Whether read() has accepted the table; OS/2 tables of version 0 and 1 it accepts without saying so here.
    bool shouldWrite() const { return m_shouldWrite; }
    void shouldWrite(bool shouldWrite) { m_shouldWrite = shouldWrite; }
    bool required() const { return false; }

protected:
    /// Goes to an offset in the table, which may lie behind its end. False when the input has no such place.
    bool seekTo(unsigned int offset);
    /// Reads big-endian numbers, wherever the table ends. False when the input ends first.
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

/// A table that is taken as it is.
class TableGeneric : public Table {
public:
    using Table::Table;
    ~TableGeneric() override;

    int read() override;
    int write(BinaryOutputStream&) override;
};

}
