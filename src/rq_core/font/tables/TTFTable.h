#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/tables/TTFTableBytes.h"

#include <vector>

class TTFFont;

namespace qel {
class BinaryOutputStream;
}

/// The number that stands for a table's name: tableTag("head") has the "h" in its highest byte.
consteval unsigned int tableTag(char const (&text)[5])
{
    unsigned int tag = 0;
    for (int i = 0; i < 4; ++i)
        tag = tag << 8 | static_cast<unsigned char>(text[i]);
    return tag;
}

/// A table of a font, which owns it. At first the bytes of the table are those in the font's file. update() may replace them; from then on
/// the table keeps its new bytes, and all functions below but readSource() give these.
class TTFTable {
public:
    /// Makes the object for a table that a font loads. Null when the table needs others that the font doesn't have (yet), and for embedded
    /// bitmaps.
    static TTFTable* New(TTFFont*, TABLEDIRECTORY);

    TTFTable(TTFTable const&) = delete;
    TTFTable& operator=(TTFTable const&) = delete;
    virtual ~TTFTable() = default;

    /// Gives the next piece of the table and returns its size; 0 at the end. Zeros fill the table up to a multiple of 4 bytes.
    virtual unsigned int Read(unsigned char* buffer, unsigned int size) = 0;
    /// Cuts the table down to the glyphs that the font keeps. TTFFont::update() calls this for all tables, in the right order. Returns 0 or
    /// a code of ErrorCodes.h.
    virtual unsigned int update() = 0;
    /// The next Read() begins at the start.
    virtual unsigned int ReadReset() = 0;
    /// The checksum of the bytes that write() writes. It is also put into m_directory.
    virtual unsigned int CalcChecksum() = 0;
    /// Returns 0, or 9 when the table can't be read from the font's file.
    virtual unsigned int write(qel::BinaryOutputStream&) = 0;

    /// Copies the table from `offset` to its end and returns how many bytes that are. Without a buffer it only returns the number. `size`
    /// is that of the buffer; for 0 the result is the length of the whole table. Returns 0xFFFFFFFF when the buffer is too small or the
    /// table can't be read.
    unsigned int GetFontData(unsigned int offset, void* buffer, unsigned int size);

    /// The table, or a part of it, as the font's file has it. There are fewer bytes when the table ends earlier, none when it can't be
    /// read.
    std::vector<unsigned char> readSource(unsigned int start = 0, unsigned int size = 0xFFFFFFFF) const;
    /// Like readSource(), but with the new bytes when update() has replaced them.
    std::vector<unsigned char> readPart(unsigned int start, unsigned int size) const;
    /// What write() writes. If that comes from the font's file, it is read into `buffer`. Null when it can't be read.
    std::vector<unsigned char> const* currentBytes(std::vector<unsigned char>& buffer) const;
    /// False when the last byte of the table can't be read.
    bool canBeRead() const { return m_directory.length == 0 || !readPart(m_directory.length - 1, 1).empty(); }
    /// Whether the table keeps new bytes.
    bool isRebuilt() const { return !m_bytes.empty(); }
    /// The sum of the big-endian words of 32 bits. Zeros complete the last word.
    static unsigned int checksumOf(std::vector<unsigned char> const& bytes);
    /// Changes 32 bits of the new bytes, but not the checksum.
    void patchBytes(unsigned int offset, unsigned int value);

    TABLEDIRECTORY m_directory;
    unsigned short m_dirty = 1; ///< 1: TTFFont::update() still has to update the table
    TTFFont* m_font;
    TTFFile* m_file;

protected:
    TTFTable(TTFFont*, TABLEDIRECTORY const&);
    /// Replaces the table's bytes, sets its length and its checksum, and clears m_dirty. There must be at least one byte.
    void keepBytes(std::vector<unsigned char> bytes);

    std::vector<unsigned char> m_bytes; ///< the new bytes; empty while those in the font's file hold

private:
    friend class TTFFont;
    std::vector<unsigned char> m_compressed; ///< the table as a WOFF file has it; empty until that is needed
};

/// A table that is written as it was read, and the base class of all others.
class TTFTableGeneric : public TTFTable {
public:
    static TTFTableGeneric* New(TTFFont*, TABLEDIRECTORY);

    unsigned int Read(unsigned char* buffer, unsigned int size) override;
    unsigned int update() override;
    unsigned int ReadReset() override;
    unsigned int CalcChecksum() override;
    unsigned int write(qel::BinaryOutputStream&) override;

    /// Stores a number of 2, 4 or 8 bytes in big-endian order. Items of other sizes are copied as they are.
    static void WriteDatum(unsigned char* to, unsigned char const* from, unsigned int size);

protected:
    TTFTableGeneric(TTFFont* font, TABLEDIRECTORY const& directory)
        : TTFTable(font, directory)
    {
    }
    /// Gives the next piece of m_played and returns its size. At the end it returns 0 and clears m_played.
    unsigned int playOn(unsigned char* buffer, unsigned int size);

    std::vector<unsigned char> m_played; ///< what Read() gives, piece by piece
    std::size_t m_playPosition = 0;
};

/// A table that is read into fields. A derived class says how these are read and written, and what update() changes. Where the fields just
/// stand one behind the other, LayoutFields.h helps:
///
///     void describe(auto& fields) { fields(version, ascender, descender); }
///     void readFields(TTFTableReader& reader) override { readDescribed(*this, reader); }
///     void writeFields(TTFTableWriter& writer) const override { writeDescribed(*this, writer); }
///     unsigned int update() override
///     {
///         InitialRead();
///         ascender = 0;
///         return rebuild();
///     }
class TTFTableParsed : public TTFTableGeneric {
public:
    /// Call this before you use the fields: it reads them the first time. Fields that the file lacks become 0. Returns false when the file
    /// can't be opened: then all fields are 0, and the next call tries again.
    bool InitialRead() { return m_isParsed || parse(); }
    /// Writes the table from its fields and returns the size. Without a buffer it only returns the size.
    unsigned int PlayDataToBuffer(unsigned char* buffer);

    /// Gives nothing before the first ReadReset(), and after the end until the next one.
    unsigned int Read(unsigned char* buffer, unsigned int size) override;
    /// Returns 1.
    unsigned int ReadReset() override;

protected:
    using TTFTableGeneric::TTFTableGeneric;
    virtual void readFields(TTFTableReader&) = 0;
    virtual void writeFields(TTFTableWriter&) const = 0;
    /// Makes the table's new bytes from the fields. Returns 0, or 9 when the fields couldn't be read. After a failure, or without memory,
    /// the fields are read from the file again, since update() may have changed them already.
    unsigned int rebuild();
    std::vector<unsigned char> fieldBytes() const;

    unsigned short m_isParsed = 0; ///< the fields have been read; set it yourself for a table that isn't in the file
    unsigned short m_isToBePlayed = 0;

private:
    bool parse();

    bool m_isCut = false; ///< the file ends inside the table
};
