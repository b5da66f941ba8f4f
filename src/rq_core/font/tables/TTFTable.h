#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/font/tables/TTFTableBytes.h"

#include <vector>

class TTFFont;

namespace qel {
class BinaryOutputStream;
}

/// The number of a table's four characters, the first in the highest byte.
consteval unsigned int tableTag(char const (&text)[5])
{
    unsigned int tag = 0;
    for (int i = 0; i < 4; ++i)
        tag = tag << 8 | static_cast<unsigned char>(text[i]);
    return tag;
}

/// A table of a font, which owns it. Its bytes are those in the font's file until they are rebuilt; from then on the table keeps the new
/// ones, and everything that hands out bytes takes them from there: checksum, GetFontData(), write() and what the font writer compresses.
class TTFTable {
public:
    /// Null when the table needs others that the font doesn't have (yet), and for embedded bitmaps.
    static TTFTable* New(TTFFont*, TABLEDIRECTORY);

    TTFTable(TTFTable const&) = delete;
    TTFTable& operator=(TTFTable const&) = delete;
    virtual ~TTFTable() = default;

    /// Hands the table out in pieces, filled up to a multiple of 4 with zeros; returns the bytes delivered, 0 at the end.
    virtual unsigned int Read(unsigned char* buffer, unsigned int size) = 0;
    /// Makes the table fit the glyphs that the font keeps. The font does this, in the right order, when it is written. Returns 0 or a code
    /// of ErrorCodes.h.
    virtual unsigned int update() = 0;
    /// The next Read() begins at the start.
    virtual unsigned int ReadReset() = 0;
    /// Of the bytes that write() writes; the directory entry keeps it.
    virtual unsigned int CalcChecksum() = 0;
    /// Returns 9 when the file doesn't deliver the table any more.
    virtual unsigned int write(qel::BinaryOutputStream&) = 0;

    /// Copies the table from `offset` to its end, and returns the size of that; without a buffer it only tells the size. 0xFFFFFFFF when
    /// the buffer is too small or the bytes can't be had. For `size` 0 the length of the whole table.
    unsigned int GetFontData(unsigned int offset, void* buffer, unsigned int size);

    /// The table's bytes in the font's file, or a part of them, in one piece; fewer when there are no more.
    std::vector<unsigned char> readSource(unsigned int start = 0, unsigned int size = 0xFFFFFFFF) const;
    /// The same of the bytes that the table has now.
    std::vector<unsigned char> readPart(unsigned int start, unsigned int size) const;
    /// What write() writes: the kept bytes, or those of the file, read into `buffer`. Null when they can't be had.
    std::vector<unsigned char> const* currentBytes(std::vector<unsigned char>& buffer) const;
    /// False when the table isn't there up to its last byte, or can't be inflated.
    bool canBeRead() const { return m_directory.length == 0 || !readPart(m_directory.length - 1, 1).empty(); }
    bool isRebuilt() const { return !m_bytes.empty(); }
    /// The sum of their big-endian words of 32 bits; zeros complete the last one.
    static unsigned int checksumOf(std::vector<unsigned char> const& bytes);
    /// Replaces 32 bits in the kept bytes. The checksum stays.
    void patchBytes(unsigned int offset, unsigned int value);

    TABLEDIRECTORY m_directory;
    unsigned short m_dirty = 1; ///< the font writer still has to update it
    TTFFont* m_font;
    TTFFile* m_file;

protected:
    /// Takes the file from the font.
    TTFTable(TTFFont*, TABLEDIRECTORY const&);
    /// From now on the table consists of these bytes, at least one: length and checksum follow, and it is clean.
    void keepBytes(std::vector<unsigned char> bytes);

    std::vector<unsigned char> m_bytes; ///< kept ones; empty while those of the file hold

private:
    friend class TTFFont;
    std::vector<unsigned char> m_compressed; ///< of these, or of the file's, once the font writer has made it
};

/// A table that is kept as it is, and the base of those with a class of their own.
class TTFTableGeneric : public TTFTable {
public:
    static TTFTableGeneric* New(TTFFont*, TABLEDIRECTORY);

    unsigned int Read(unsigned char* buffer, unsigned int size) override;
    unsigned int update() override;
    unsigned int ReadReset() override;
    unsigned int CalcChecksum() override;
    unsigned int write(qel::BinaryOutputStream&) override;

    /// Stores a value of 2, 4 or 8 bytes as big-endian, and copies others as they are.
    static void WriteDatum(unsigned char* to, unsigned char const* from, unsigned int size);

protected:
    TTFTableGeneric(TTFFont* font, TABLEDIRECTORY const& directory)
        : TTFTable(font, directory)
    {
    }
    /// Delivers the next piece of m_played, and 0 once when there is no more.
    unsigned int playOn(unsigned char* buffer, unsigned int size);

    std::vector<unsigned char> m_played; ///< what Read() hands out
    std::size_t m_playPosition = 0;
};

/// A table with fields. A class below it says how they are read and how they are written, and what update() changes. When they only stand
/// one behind the other, LayoutFields.h helps:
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
    /// Reads the fields when that hasn't been done: whoever uses them calls it first. What the file lacks is 0. False while it can't be
    /// opened: then all are 0, and the next call tries again.
    bool InitialRead() { return m_isParsed || parse(); }
    /// Writes the table as its fields say and returns the size; without a buffer it only tells the size. The directory entry stays.
    unsigned int PlayDataToBuffer(unsigned char* buffer);

    /// After each ReadReset() it plays the kept bytes, or without any what the fields say, once.
    unsigned int Read(unsigned char* buffer, unsigned int size) override;
    /// Returns 1.
    unsigned int ReadReset() override;

protected:
    using TTFTableGeneric::TTFTableGeneric;
    virtual void readFields(TTFTableReader&) = 0;
    virtual void writeFields(TTFTableWriter&) const = 0;
    /// The fields become the table's bytes. Returns 0, or 9 when they couldn't be read. If it fails, the fields are read from the file
    /// again, so that another try doesn't take those of a subset for those of the font.
    unsigned int rebuild();
    std::vector<unsigned char> fieldBytes() const;

    unsigned short m_isParsed = 0; ///< set it in a table that is made up
    unsigned short m_isToBePlayed = 0;

private:
    bool parse();

    bool m_isCut = false; ///< the file has only a part of the table
};
