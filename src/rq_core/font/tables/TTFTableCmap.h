#pragma once

#include "rq_core/font/tables/NumberSet.h"
#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/util/Handles.h"

#include <map>
#include <memory>
#include <optional>

/// Says where the table has the glyphs for one platform and encoding.
struct CMAPEncodingRecord {
    unsigned short platformID;
    unsigned short encodingID;
    unsigned int offset;
};

/// The glyphs of the characters up to 0xFFFF.
class CMAPGlyphs {
public:
    static constexpr unsigned int CHARACTER_COUNT = 0x10000;

    /// Also true for a character whose glyph is 0.
    bool has(unsigned int character) const { return character < CHARACTER_COUNT && m_isMapped[character]; }
    unsigned short operator[](unsigned int character) const { return character < CHARACTER_COUNT ? m_glyphs[character] : 0; }
    void set(unsigned int character, unsigned short glyph)
    {
        m_glyphs[character] = glyph;
        m_isMapped[character] = 1;
    }
    /// The first one without a glyph from `character` on, which is below CHARACTER_COUNT; CHARACTER_COUNT when there is none.
    unsigned int nextUnmapped(unsigned int character) const;

private:
    std::vector<unsigned short> m_glyphs = std::vector<unsigned short>(CHARACTER_COUNT);
    std::vector<unsigned char> m_isMapped = std::vector<unsigned char>(CHARACTER_COUNT);
};

struct CMAPMapping {
    unsigned short character;
    unsigned short glyph;
};

/// What the font has for one platform and encoding.
struct CMAPEncodingTable {
    bool isRead = false;
    unsigned short format = 0;
    std::shared_ptr<CMAPGlyphs> glyphs;          ///< null for a format that isn't read
    std::vector<unsigned short> glyphCharacters; ///< by glyph; empty until somebody asks
    NumberSet usedCharacters;
};

/// The glyphs of a font's characters, for each platform and encoding. Formats 0, 4 and 6 are read, the others aren't there. Whoever uses a
/// character marks it; the table that is written has just these.
class TTFTableCmap : public TTFTableGeneric {
public:
    static TTFTableCmap* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it: see setFontCharMap(). Without a map, each glyph's character is its id.
    static TTFTableCmap* New(TTFFont*, HVHASH__* map);

    /// Reads the glyphs for an encoding when that hasn't been done, as everything that needs them does. False while the font's file can't
    /// be opened: then it seems to have none, and the next call tries again.
    bool InitialRead(unsigned short platform, unsigned short encoding);
    /// 0 when there is none.
    unsigned int GetGlyphIdForChar(unsigned int character, unsigned short platform, unsigned short encoding);
    /// One of the glyph's characters, or 0; the glyph itself when the font doesn't have the encoding.
    unsigned int GetCharForGlyphId(unsigned int glyph, unsigned short platform, unsigned short encoding);
    bool hasUnicode() const;
    /// Of a record; 0 when there is none.
    unsigned int GetPlatformEncoding(unsigned short index, unsigned short& platform, unsigned short& encoding) const;
    /// The index of the record for these; -1 when there is none.
    int findRecord(unsigned short platform, unsigned short encoding) const;

    /// Marks a character and its glyph. 0 when the font has it; once the font is subset, that is all it tells.
    unsigned int SetUsedCharacter(unsigned short platform, unsigned short encoding, unsigned int character);
    /// Marks the glyphs that the used characters have now: a caller's map may be newer than their marks.
    void markGlyphs() const;
    std::vector<unsigned int> const& GetUsedCharactersCodes();
    /// The highest and the lowest used character of the encodings of Windows; 0 without any.
    unsigned int GetHighLowUnicode(unsigned short* high, unsigned short* low) const;
    /// Glyph ids (unsigned short) by character that go before the font's own. The map stays the caller's until the first write. 1 for null.
    unsigned int setFontCharMap(HVHASH__* map);
    /// Makes what that map says the font's own, so that the caller may delete it. The font's file must be open.
    void keepFontCharMap();
    /// Marks what is marked in this table of another object for the same font, which has no caller's map.
    void copyMarks(TTFTableCmap const&);
    /// Marks the characters that are marked in the table of an earlier version of the font.
    void takeMarks(TTFTableCmap const&);

    /// Keeps the used characters, with the new ids of their glyphs. Returns 9 when the file doesn't deliver the table.
    unsigned int update() override;

    static int CompareEncodingRec(void const* a, void const* b);

    unsigned short version = 0;
    unsigned short numTables = 0;           ///< records
    unsigned short m_requireUnicodeMap = 0; ///< write the main encoding as Unicode for Windows
    std::vector<CMAPEncodingRecord> m_records;

private:
    struct Match {
        unsigned int character; ///< or its twin in the private area
        unsigned int glyph;     ///< 0 when the font lacks the character
    };

    using TTFTableGeneric::TTFTableGeneric;
    void ReadHeader();
    void Init(HVHASH__* map);
    std::vector<CMAPMapping> MakeUnicodeCmap(HVHASH__* map) const;
    /// What is written for the used characters, in their order.
    std::vector<CMAPMapping> keptMappings(CMAPEncodingTable const&, bool isSymbol, bool leavesPrivateArea) const;
    /// A subtable of format 4 with these, in the order of their characters. What doesn't fit into its 64 KB is left out: that takes over
    /// 32,000 characters whose glyphs are all in another order.
    static std::vector<unsigned char> FillFormat4Data(std::vector<CMAPMapping> const& mappings);
    /// By platform and encoding.
    void keepSubtables(std::map<unsigned int, std::vector<unsigned char>> const&);
    /// Null when the font doesn't have it in a format that is read.
    CMAPEncodingTable* subtable(unsigned short platform, unsigned short encoding);
    /// The same, but without glyphs then.
    CMAPEncodingTable& encodingTable(unsigned short platform, unsigned short encoding);
    void readSubtable(CMAPEncodingTable&, CMAPEncodingRecord const&) const;
    /// No value when the character isn't mapped.
    std::optional<unsigned int> glyphOf(CMAPEncodingTable const*, unsigned int character) const;
    Match match(CMAPEncodingTable const&, unsigned int character, bool isSymbol) const;
    bool isTakenAsSymbol(unsigned short platform, unsigned short encoding) const;

    std::map<unsigned int, CMAPEncodingTable> m_subtables; ///< those that were asked for, by platform and encoding
    HVHASH__* m_fontCharMap = nullptr;
    NumberSet m_usedCharacters;
};
