#pragma once

#include "rq_core/font/tables/NumberSet.h"
#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/iface/FontRecords.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/util/WString.h"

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
class BinaryOutputStream;
class Deflater;
class OutputStream;
}

/// A table that an operation can't do without. Fonts report a missing one by throwing the number 25 as an `unsigned int`.
template<typename Table>
Table& requiredTable(Table* table)
{
    if (!table)
        throw qel::ERR_NOT_FOUND;
    return *table;
}

/// A TrueType font. It keeps the tables that an embedded font needs and reads each when it is first asked for. Whoever uses characters of
/// the font marks them; then write() makes a font that has just these. That happens once: after it the object is the small font, and a
/// character that it lacks needs a new object. Where others use the object too, writeCopy() leaves it whole.
///
///     std::unique_ptr<TTFFile> const file(TTFFile::New(path));
///     std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
///     font->setUsedCharacter(3, 1, 'A'); // Unicode, as Windows has it
///     font->write(output, TTFFile::FORMAT_WOFF);
class TTFFont {
public:
    /// Null when the file is no sound font. The file stays the caller's and has to outlive the font. `info` describes a font in memory, and
    /// its character map has to live until the first write; else null.
    static TTFFont* New(TTFFile* file, unsigned int index, MEMFONTINFOtag* info);
    /// Another font of the same collection.
    static TTFFont* New(TTFFont* other, unsigned int index);

    TTFFont(TTFFont const&) = delete;
    TTFFont& operator=(TTFFont const&) = delete;
    virtual ~TTFFont();

    /// The font as its file has it now. That is this object until it can't read something because the file has been updated; from then on
    /// it is a new one with the same characters marked, which this one owns. A font that was subset stays as it is.
    TTFFont* newest() { return m_file->isOutdated() ? findNewest() : this; }

    // Tables. These return 0 when they succeed.

    /// Null when the font doesn't have or keep it.
    TTFTable* getTable(unsigned int tag);
    /// Takes the table over, in place of one with the same tag.
    unsigned int addTable(TTFTable*);
    /// Deletes the table.
    unsigned int removeTable(TTFTable*);

    // Characters and glyphs. A platform and an encoding name a subtable of cmap.

    /// 0 when the font has the character. Once the font is subset this marks nothing more.
    unsigned int setUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character);
    /// The glyph's id in the subset, 0 when it isn't kept. Before subsetting it is the same.
    unsigned int getNewGlyphID(unsigned int glyph) const;
    /// The used glyphs with their old ids.
    std::vector<unsigned int> const& getUsedGlyphsSorted() const { return m_usedGlyphs.sorted(); }
    void useGlyph(unsigned short glyph) { m_usedGlyphs.add(glyph); }
    /// The old id of each glyph of the subset, by its new one: what tables with an entry for each glyph go by. Empty before subsetting.
    std::vector<unsigned short> const& subsetGlyphs() const { return m_subsetGlyphs; }
    /// The subset has these glyphs, in this order. They count as used then.
    void setSubsetGlyphs(std::vector<unsigned short> glyphs);
    /// Glyph ids of the font's file are below this; 65,536 when it doesn't say.
    unsigned int sourceGlyphCount() const { return m_sourceGlyphCount; }

    /// The advance widths of `first` to `last`, in units of the font. 0 without the table hmtx.
    unsigned int getCharWidths(unsigned int first, unsigned int last, unsigned short platform, unsigned short encoding, short* widths);
    /// That of the outline.
    unsigned short getCharWidth(unsigned int character, unsigned short platform, unsigned short encoding);
    unsigned short getCharHeight(unsigned int character, unsigned short platform, unsigned short encoding);
    /// The same.
    unsigned short getCharAdvanceHeight(unsigned int character, unsigned short platform, unsigned short encoding);
    /// 1 when the glyph could be read.
    unsigned int readGlyph(GlyfTableEntry&, unsigned short glyph);

    /// TTFTable::GetFontData() of a table whose tag stands in memory as in a file. 0xFFFFFFFF when there is none.
    unsigned int getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size);
    unsigned int getFontFileSize();
    void dirty();
    void readResetTables();

    // Writing (TTFFontWrite.cpp)

    /// Subsets the font and writes it. Returns 0; 9 when the font's file can't be read any more. A font that is not to be subset, or has no
    /// outlines of TrueType, is written with all its glyphs.
    unsigned int write(qel::OutputStream&, TTFFile::FileFormat);
    /// Writes the font as its file has it, with the characters that are marked so far, and goes on as before: more can be marked and
    /// written. Tables that were added or changed are not in a subset, unless update() has already made this object the small font: then it
    /// is written.
    unsigned int writeCopy(qel::OutputStream&, TTFFile::FileFormat);
    /// The same font piece by piece, as a plain file. The call after the last byte returns 0, and the next one starts again. It needs room
    /// for 32 bytes.
    unsigned int read(unsigned char* buffer, unsigned int size);
    /// Makes all tables fit the used glyphs, once. Returns 9 when the file can't be read; if that comes half way, at each later call too.
    unsigned int update();
    /// The table's size in the file that is written. In WOFF files some tables are compressed; the result is kept.
    unsigned int UpdateCompressedTableSize(TTFTable*);
    static bool shouldCompress(unsigned int tag);
    qel::Deflater& deflater(bool reset);
    /// Of the whole font as a plain file, in which checkSumAdjustment counts as 0.
    unsigned int calcCheckSum() const;

    // Names for caches: "KEY:INDEX". Null when they don't fit.

    static constexpr unsigned int MOST_KEY_BYTES = 8196;
    static unsigned char* makeHash(unsigned char* key, unsigned int size, unsigned char const* fileKey, unsigned int index);
    static unsigned char* makeHash(
        unsigned char* key, unsigned int size, HVMEM__* data, unsigned int dataSize, unsigned int id, unsigned int index);

    /// The keys or the values of a table as numbers, sorted; an array for the caller to delete. Null when it is empty.
    static int* sortedArrayFromHashOfLongs(HVHASH__*, short keys);
    // For sorting: these compare what the arguments point to, and the last one the pointers.
    static int compareTag(void const* a, void const* b);
    static int compareLong(void const* a, void const* b);
    static int compareOffset(void const* a, void const* b);
    static int comparePointer(void const* a, void const* b);

    /// What Windows shows for the characters 0x80 to 0x9F.
    static unsigned short const m_WinAnsiToUnicodeMap[32];
    /// The order in which tables are subset, ended by 0.
    static unsigned int const m_tableUpdateDependencies[];

    TTFFile* m_file;
    unsigned int m_uniqueID = 0xFFFFFFFF; ///< 0xFFFFFFFF for none
    HVMEM__* m_memory = nullptr;          ///< the block of a font in memory; the file owns it
    unsigned int m_memorySize = 0;
    std::unique_ptr<MEMFONTINFOtag> m_info; ///< of a font in memory, when it came with one
    qel::WString m_outputSinkString;        ///< for whoever uses the font's faces
    std::string m_key;
    unsigned int m_fontCount = 1; ///< in the file
    unsigned int m_index;
    TTFFile::Identity m_identity;
    unsigned short m_isFromDisk = 0;
    unsigned short m_isSubsettable = 0;
    unsigned short m_isInstallable = 0;
    unsigned short m_isPreviewAndPrint = 0;
    unsigned short m_isEditable = 0;
    unsigned short m_isMetricsComplete = 0; ///< has the first eight tables below
    unsigned short m_tamselFeatures = 0;    ///< not 0: the code pages tell a symbol font, not the cmap record
    unsigned short m_isTableMissing = 0;    ///< a table had to be made up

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
    TTFFont* findNewest();
    bool load();
    bool readDirectory(std::map<unsigned int, TABLEDIRECTORY>& kept);
    unsigned int startInCollection();
    void makeTables(std::map<unsigned int, TABLEDIRECTORY>&);
    void setCoreTable(unsigned int tag, TTFTable*);
    void makeUpTables();
    bool isToBeSubset() const;
    unsigned int subset();
    // All that stands before the tables.
    std::vector<unsigned char> plainDirectory() const;
    std::vector<unsigned char> woffDirectory() const;
    unsigned int writeTables(qel::BinaryOutputStream&);
    bool readCharacter(GlyfTableEntry&, unsigned int character, unsigned short platform, unsigned short encoding);

    std::map<unsigned int, std::unique_ptr<TTFTable>> m_tables; ///< in the order of the directory
    NumberSet m_usedGlyphs;
    std::vector<unsigned short> m_subsetGlyphs;
    std::vector<unsigned short> m_newGlyphIDs; ///< by old id
    unsigned int m_sourceGlyphCount = 65536;
    std::unique_ptr<qel::Deflater> m_deflater;
    TTFFile::FileFormat m_outputFormat = TTFFile::FORMAT_SFNT;
    bool m_isSubset = false;             ///< all tables are those of the subset
    bool m_isUpdateBroken = false;       ///< some tables belong to the subset, others don't
    std::vector<unsigned char> m_pulled; ///< what read() delivers
    std::size_t m_pullPosition = 0;
    unsigned int m_version = 0; ///< the first word of the offset table
    // See newest(); null until the file is updated.
    std::unique_ptr<TTFFile> m_newFile;
    std::unique_ptr<TTFFont> m_newFont;
};

/// Walks over the names of a font: family, full name and PostScript name, each in English and the languages of East Asia.
class TTFFontNameIterator {
public:
    /// For the platform and encoding of a cmap record.
    TTFFontNameIterator(TTFFont const*, unsigned short cmapIndex);

    bool hasNextFontName() const { return m_position < NAME_COUNT; }
    /// The name's bytes as the font has them, or null at the end.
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
