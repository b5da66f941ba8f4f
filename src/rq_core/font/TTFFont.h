#pragma once

#include "rq_core/font/tables/NumberSet.h"
#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/util/WString.h"

#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct GlyfTableEntry;
class TTFTableCmap;
class TTFTableGlyf;
class TTFTableHead;
class TTFTableHhea;
class TTFTableHmtx;
class TTFTableLoca;
class TTFTableMaxp;
class TTFTableName;
class TTFTableOs2;
class TTFTablePost;
class TTFTableVhea;
class TTFTableVmtx;

namespace qel {
class Deflater;
class OutputStream;
}

/// A TrueType font file, to be measured and cut down to a few characters:
///
///     #include "rq_core/font/TTFFont.h"
///
///     std::unique_ptr<TTFFile> const file(TTFFile::New("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
///     std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
///     font->setUsedCharacter(3, 1, 'A'); // 3, 1 is Unicode
///     font->write(output, TTFFile::FORMAT_WOFF); // a font that has just an A
///
/// write() changes the object: from then on it is the small font itself, and can't get other characters back. writeCopy() writes the same
/// and leaves the object as it is.
///
/// A font keeps only the tables that an embedded font needs, and reads each when it is first asked for. Functions that need a table which
/// the font lacks throw the number 25, as an `unsigned int`.
class TTFFont {
public:
    /// Null when the file is no sound font. `index` is 0, or the font's place in a collection: m_fontCount says how many there are, and
    /// behind the last it is the first font again. The file stays yours and must outlive the font. `info` is for fonts in memory, else
    /// null; its character map must live until the first write.
    static TTFFont* New(TTFFile* file, unsigned int index, MEMFONTINFOtag* info);
    /// Another font of the same collection.
    static TTFFont* New(TTFFont* other, unsigned int index);

    TTFFont(TTFFont const&) = delete;
    TTFFont& operator=(TTFFont const&) = delete;
    virtual ~TTFFont();

    /// The font as its file has it now. That is this object until it can't read something because the file has been updated; from then on
    /// it is a new one with the same characters marked, which this one owns. A font that was cut down stays as it is.
    TTFFont* newest() { return m_file->isOutdated() ? findNewest() : this; }

    // Tables, by tag: see tableTag()

    /// Null when the font doesn't have the table, or doesn't keep it.
    TTFTable* getTable(unsigned int tag);
    /// Takes the table over and deletes one that has the same tag. Returns 0, or 1 for null.
    unsigned int addTable(TTFTable*);
    /// Deletes the table. Returns 0, or 1 when the font doesn't have it.
    unsigned int removeTable(TTFTable*);

    // Characters and glyphs. Each encoding has its own characters: platform 3 with encoding 1 is Unicode.

    /// Marks a character, so that it is kept when the font is written. Returns 0 when the font has the character, else 1. After write() and
    /// update() it marks nothing more.
    unsigned int setUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character);

    // Writing gives the glyphs that are kept new ids, from 0 on. These functions serve the tables, which have to follow.

    /// The new id of a glyph; 0 when the glyph isn't kept. Before the font is cut down, ids are as they were.
    unsigned int getNewGlyphID(unsigned int glyph) const;
    /// The old ids of the used glyphs.
    std::vector<unsigned int> const& getUsedGlyphsSorted() const { return m_usedGlyphs.sorted(); }
    void useGlyph(unsigned short glyph) { m_usedGlyphs.add(glyph); }
    /// The old id of each glyph that is kept, by its new id. Empty before the font is cut down.
    std::vector<unsigned short> const& subsetGlyphs() const { return m_subsetGlyphs; }
    /// Decides which glyphs are kept, and in which order.
    void setSubsetGlyphs(std::vector<unsigned short> glyphs);
    /// Glyph ids in the font's file are below this number; 65,536 when the file doesn't say.
    unsigned int sourceGlyphCount() const { return m_sourceGlyphCount; }

    // Measuring, in units of the font

    /// Writes the advance width of each character from `first` to `last`: how far the next character stands. Returns 1, or 0 without the
    /// table hmtx.
    unsigned int getCharWidths(unsigned int first, unsigned int last, unsigned short platform, unsigned short encoding, short* widths);
    /// In spite of its name this is the width of the drawn letter, from its left to its right edge. See getCharWidths() for the advance.
    unsigned short getCharWidth(unsigned int character, unsigned short platform, unsigned short encoding);
    unsigned short getCharHeight(unsigned int character, unsigned short platform, unsigned short encoding);
    /// The advance in vertical lines; for a character without one of its own, the height of the drawn letter. getCharHeight() is the same.
    unsigned short getCharAdvanceHeight(unsigned int character, unsigned short platform, unsigned short encoding);
    /// Reads an outline. Returns 1, or 0 when that can't be done.
    unsigned int readGlyph(GlyfTableEntry&, unsigned short glyph);

    /// Calls TTFTable::GetFontData() for a table. Here the bytes of `tag` stand in memory as in a file: for "head" it begins with an "h".
    /// Returns 0xFFFFFFFF when there is no such table.
    unsigned int getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size);
    unsigned int getFontFileSize();
    /// Sets TTFTable::m_dirty of all tables.
    void dirty();
    /// Calls TTFTable::ReadReset() of all tables.
    void readResetTables();

    // Writing (TTFFontWrite.cpp)

    /// Cuts the font down to the marked characters and writes it. Returns 0, or 9 when the font's file can't be read or has no outlines:
    /// then nothing is written. Fonts whose licence forbids to cut them down, and those without the tables for it, are written with all
    /// their glyphs.
    unsigned int write(qel::OutputStream&, TTFFile::FileFormat);
    /// Writes the font of the file, cut down to the characters that are marked so far, and leaves this object as it is. Tables that you
    /// have added or changed aren't in it. If this object was cut down before, it is written itself.
    unsigned int writeCopy(qel::OutputStream&, TTFFile::FileFormat);
    /// Gives what write() writes as a plain file, piece by piece, and returns the size of the piece. That is 0 at the end, after which the
    /// next call starts again, and 0 at once when write() would fail. A buffer of less than 32 bytes gets nothing.
    unsigned int read(unsigned char* buffer, unsigned int size);
    /// Cuts the font down to the marked characters, as write() does. Later calls keep it as it is then. Returns 0, or 9 when the font's
    /// file can't be read; when that happens half way, the font is lost and all later calls return 9.
    unsigned int update();
    /// The size of the table in the file that is written: for WOFF some tables are compressed. 0 when the table can't be read.
    unsigned int UpdateCompressedTableSize(TTFTable*);
    static bool shouldCompress(unsigned int tag);
    qel::Deflater& deflater(bool reset);
    /// The checksum of the font as a plain file, with a checkSumAdjustment of 0.
    unsigned int calcCheckSum() const;

    // Keys for tables of fonts: "KEY:INDEX", KEY being TTFFile::GetHash(). Null when the buffer is too small.

    static constexpr unsigned int MOST_KEY_BYTES = 8196;
    static unsigned char* makeHash(unsigned char* key, unsigned int size, unsigned char const* fileKey, unsigned int index);
    static unsigned char* makeHash(
        unsigned char* key, unsigned int size, HVMEM__* data, unsigned int dataSize, unsigned int id, unsigned int index);

    /// The keys of a table as sorted numbers, or for `keys` 0 its values. You own the array, which comes from `new[]`; null for an empty
    /// table.
    static int* sortedArrayFromHashOfLongs(HVHASH__*, short keys);
    // For qsort(). comparePointer() compares the arguments themselves, the others what these point to.
    static int compareTag(void const* a, void const* b);
    static int compareLong(void const* a, void const* b);
    static int compareOffset(void const* a, void const* b);
    static int comparePointer(void const* a, void const* b);

    /// The Unicode values of 0x80 to 0x9F in the Western code page of Windows; 0 where it has none.
    static unsigned short const m_WinAnsiToUnicodeMap[32];
    /// In this order tables are cut down. 0 ends the list.
    static unsigned int const m_tableUpdateDependencies[];

    TTFFile* m_file;
    unsigned int m_uniqueID = 0xFFFFFFFF; ///< 0xFFFFFFFF for none
    HVMEM__* m_memory = nullptr;          ///< the block of a font in memory; the file owns it
    unsigned int m_memorySize = 0;
    std::unique_ptr<MEMFONTINFOtag> m_info; ///< of a font in memory, when it came with one
    qel::WString m_outputSinkString;        ///< a text that callers may keep here, see FontFace
    std::string m_key;
    unsigned int m_fontCount = 1; ///< in the file, at most 1,024
    unsigned int m_index;
    TTFFile::Identity m_identity;
    unsigned short m_isFromDisk = 0;
    unsigned short m_isSubsettable = 0;
    unsigned short m_isInstallable = 0;
    unsigned short m_isPreviewAndPrint = 0;
    unsigned short m_isEditable = 0;
    unsigned short m_isMetricsComplete = 0; ///< the font has the first eight tables below
    unsigned short m_tamselFeatures = 0;    ///< see UQFontFaceWhite::setTamselFeatures()
    unsigned short m_isTableMissing = 0;    ///< the font lacked a table, and load() has made one

    // Null when the font has none.
    TTFTableCmap* m_cmap = nullptr;
    TTFTableHead* m_head = nullptr;
    TTFTableHhea* m_hhea = nullptr;
    TTFTableHmtx* m_hmtx = nullptr;
    TTFTableMaxp* m_maxp = nullptr;
    TTFTableName* m_name = nullptr;
    TTFTableOs2* m_os2 = nullptr;
    TTFTablePost* m_post = nullptr;
    TTFTableGlyf* m_glyf = nullptr;
    TTFTableLoca* m_loca = nullptr;
    TTFTableVhea* m_vhea = nullptr;
    TTFTableVmtx* m_vmtx = nullptr;

private:
    TTFFont(TTFFile*, unsigned int index);
    static std::unique_ptr<TTFFont> loadFrom(TTFFile& openFile, unsigned int index, MEMFONTINFOtag const* info);
    TTFFont* findNewest();
    void loadNewest();
    bool load();
    bool isHalfWritten() const;
    bool readDirectory(std::map<unsigned int, TABLEDIRECTORY>& kept);
    unsigned int startInCollection();
    void makeTables(std::map<unsigned int, TABLEDIRECTORY>&);
    void setCoreTable(unsigned int tag, TTFTable*);
    void makeUpTables();
    bool isToBeSubset() const;
    unsigned int subset();
    // What stands in front of the tables.
    std::vector<unsigned char> plainDirectory() const;
    std::vector<unsigned char> woffDirectory() const;
    bool readCharacter(GlyfTableEntry&, unsigned int character, unsigned short platform, unsigned short encoding);

    std::map<unsigned int, std::unique_ptr<TTFTable>> m_tables; ///< in the order of the directory
    NumberSet m_usedGlyphs;
    std::vector<unsigned short> m_subsetGlyphs;
    std::vector<unsigned short> m_newGlyphIDs; ///< by old id
    unsigned int m_sourceGlyphCount = 65536;
    std::unique_ptr<qel::Deflater> m_deflater;
    TTFFile::FileFormat m_outputFormat = TTFFile::FORMAT_SFNT;
    bool m_isSubset = false;             ///< update() has cut down all tables
    bool m_isUpdateBroken = false;       ///< update() has failed half way: some tables are cut down, others aren't
    std::vector<unsigned char> m_pulled; ///< what read() delivers
    std::size_t m_pullPosition = 0;
    unsigned int m_version = 0;                      ///< the first word of the offset table
    std::unique_ptr<TTFFile> m_ownFile;              ///< m_file, when the one that New() got was outdated; else null
    std::chrono::steady_clock::time_point m_nextTry; ///< to load the updated file
    // See newest(); null until the file is updated.
    std::unique_ptr<TTFFile> m_newFile;
    std::unique_ptr<TTFFont> m_newFont;
};

/// Walks over the names of a font: family, full name and PostScript name, each in English, Chinese, Japanese and Korean.
class TTFFontNameIterator {
public:
    /// Only names for the platform and the encoding of this record of cmap are given.
    TTFFontNameIterator(TTFFont const*, unsigned short cmapIndex);

    bool hasNextFontName() const { return m_position < NAME_COUNT; }
    /// The bytes of the next name as the font has them; `length` becomes their number. Null at the end.
    unsigned char const* nextFontName(unsigned short& length);
    void reset() { m_position = 0; }
    void reset(unsigned short cmapIndex);

private:
    static constexpr int NAME_COUNT = 15;

    TTFFont const* m_font;
    int m_position = 0;
    unsigned short m_platform = 0;
    unsigned short m_encoding = 0;
};

/// The table, unless it is null: then this throws the number 25, as an `unsigned int`.
template<typename Table>
Table& requiredTable(Table* table)
{
    if (!table)
        throw qel::ERR_NOT_FOUND;
    return *table;
}
