#pragma once

#include "rq_core/font/tables/NumberSet.h"
#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/util/Handles.h"

#include <map>
#include <memory>
#include <optional>

/// The table has a record for each encoding. It says where the glyphs are.
struct CMAPEncodingRecord {
    unsigned short platformID;
    unsigned short encodingID;
    unsigned int offset;
};

/// The glyph of each character up to 0xFFFF.
class CMAPGlyphs {
public:
    static constexpr unsigned int CHARACTER_COUNT = 0x10000;

    /// Whether the font's file names the character, be it with glyph 0, which stands for a missing one.
    bool has(unsigned int character) const { return character < CHARACTER_COUNT && m_isMapped[character]; }
    unsigned short operator[](unsigned int character) const { return character < CHARACTER_COUNT ? m_glyphs[character] : 0; }
    void set(unsigned int character, unsigned short glyph)
    {
        m_glyphs[character] = glyph;
        m_isMapped[character] = 1;
    }
    /// The first character from here on for which has() is false; CHARACTER_COUNT when there is none. `character` must be below
    /// CHARACTER_COUNT.
    unsigned int nextUnmapped(unsigned int character) const;

private:
    std::vector<unsigned short> m_glyphs = std::vector<unsigned short>(CHARACTER_COUNT);
    std::vector<unsigned char> m_isMapped = std::vector<unsigned char>(CHARACTER_COUNT);
};

struct CMAPMapping {
    unsigned short character;
    unsigned short glyph;
};

/// The characters of one encoding.
struct CMAPEncodingTable {
    bool isRead = false;
    unsigned short format = 0;
    std::shared_ptr<CMAPGlyphs> glyphs;          ///< null when the font lacks the encoding, or has it in a format that isn't read
    std::vector<unsigned short> glyphCharacters; ///< by glyph; empty until GetCharForGlyphId() needs it
    NumberSet usedCharacters;
};

/// Leads from characters to their glyphs, in each of the font's encodings. An encoding has the numbers of a platform and an encoding there:
/// 3 and 1 is Unicode. Its characters are read in formats 0, 4 and 6; encodings in other formats count as missing.
///
/// SetUsedCharacter() marks characters. The table that is written has only these.
class TTFTableCmap : public TTFTableGeneric {
public:
    static TTFTableCmap* New(TTFFont*, TABLEDIRECTORY);
    /// Makes the table for a font that lacks it. The map is one for setFontCharMap(), or null: then the glyph of each character has its
    /// number.
    static TTFTableCmap* New(TTFFont*, HVHASH__* map);

    /// Reads the characters of an encoding. The functions below do it themselves. Returns false when the font's file can't be opened: then
    /// the encoding seems to be empty, and the next call tries again.
    bool InitialRead(unsigned short platform, unsigned short encoding);
    /// 0 when the font lacks the character.
    unsigned int GetGlyphIdForChar(unsigned int character, unsigned short platform, unsigned short encoding);
    /// One of the characters with this glyph, or 0. When the font lacks the encoding, the result is the glyph id.
    unsigned int GetCharForGlyphId(unsigned int glyph, unsigned short platform, unsigned short encoding);
    bool hasUnicode() const;
    /// Writes the two numbers of a record and returns 1, or 0 when there is no such record.
    unsigned int GetPlatformEncoding(unsigned short index, unsigned short& platform, unsigned short& encoding) const;
    /// The index of the record with these numbers; -1 when there is none.
    int findRecord(unsigned short platform, unsigned short encoding) const;

    /// Marks a character and its glyph. Returns 0 when the font has the character, else 1. When the font has been cut down it marks nothing
    /// more.
    unsigned int SetUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character);
    /// Marks the glyphs of the used characters again: setFontCharMap() may have changed them since the characters were marked, or the
    /// font's file couldn't be read then. Returns false when it still can't.
    bool markGlyphs();
    /// The used characters of all encodings.
    std::vector<unsigned int> const& GetUsedCharactersCodes();
    /// Writes the highest and the lowest used character of a symbol font or of Unicode, and returns 1. Without any they are 0xFFFF and 32,
    /// and the result is 0.
    unsigned int GetHighLowUnicode(unsigned short* high, unsigned short* low) const;
    /// Sets the glyphs of some characters, in place of those that the font has for them: a table of glyph ids (unsigned short) by
    /// character. The caller may delete it after keepFontCharMap() or update(). Returns 0, or 1 for null.
    unsigned int setFontCharMap(HVHASH__* map);
    /// Copies what that map says into the font's characters. Returns false when the font's file can't be read.
    bool keepFontCharMap();
    /// Takes the marks of another object for the same font file. That must have no map from setFontCharMap().
    void copyMarks(TTFTableCmap const&);
    /// Takes the marks of an object for an earlier version of the font file.
    void takeMarks(TTFTableCmap const&);

    /// Leaves the used characters, with the new ids of their glyphs. Returns 0, or 9 when the table can't be read.
    unsigned int update() override;

    static int CompareEncodingRec(void const* a, void const* b);

    unsigned short version = 0;
    unsigned short numTables = 0;           ///< the number of records
    unsigned short m_requireUnicodeMap = 0; ///< see UQFontFaceWhite::setRequireUnicodeMap()
    std::vector<CMAPEncodingRecord> m_records;

private:
    struct Match {
        unsigned int character; ///< as the font has it; see hasTwin()
        unsigned int glyph;     ///< 0 when the font lacks the character
    };

    using TTFTableGeneric::TTFTableGeneric;
    void ReadHeader();
    void Init(HVHASH__* map);
    std::vector<CMAPMapping> MakeUnicodeCmap(HVHASH__* map) const;
    /// The used characters with their new glyph ids, in ascending order.
    std::vector<CMAPMapping> keptMappings(CMAPEncodingTable const&, bool isSymbol, bool leavesPrivateArea) const;
    /// A subtable of format 4, which can have 64 KB. The last characters are left out if they don't fit: that only happens with more than
    /// 32,000 characters whose glyphs are all in another order.
    static std::vector<unsigned char> FillFormat4Data(std::vector<CMAPMapping> const& mappings);
    /// Puts the table together from subtables, by keyOf().
    void keepSubtables(std::map<unsigned int, std::vector<unsigned char>> const&);
    /// Null when the font lacks the encoding.
    CMAPEncodingTable* subtable(unsigned short platform, unsigned short encoding);
    /// Has no glyphs when the font lacks the encoding.
    CMAPEncodingTable& encodingTable(unsigned short platform, unsigned short encoding);
    void readSubtable(CMAPEncodingTable&, CMAPEncodingRecord const&) const;
    /// No value when the font doesn't name the character.
    std::optional<unsigned int> glyphOf(CMAPEncodingTable const*, unsigned int character) const;
    Match match(CMAPEncodingTable const&, unsigned int character, bool isSymbol) const;
    bool isTakenAsSymbol(unsigned short platform, unsigned short encoding) const;

    std::map<unsigned int, CMAPEncodingTable> m_subtables; ///< the encodings that were asked for, by keyOf()
    HVHASH__* m_fontCharMap = nullptr;
    NumberSet m_usedCharacters;
};
