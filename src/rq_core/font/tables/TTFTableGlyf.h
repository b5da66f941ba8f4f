#pragma once

#include "rq_core/font/tables/TTFTableLoca.h"

/// A glyph that is a part of another one.
struct GlyfComponent {
    unsigned short flags;
    unsigned short glyphIndex;
    unsigned int place; ///< of the index in the glyph's bytes
};

/// The outline of a glyph: contours of its own, or other glyphs.
struct GlyfTableEntry {
    /// Reads up to the end of the outline. False when it isn't all there, or isn't sound.
    bool read(TTFTableReader&);

    short numberOfContours = 0; ///< negative for a glyph that consists of others
    short xMin = 0;
    short yMin = 0;
    short xMax = 0;
    short yMax = 0;
    std::vector<unsigned short> endPtsOfContours;
    std::vector<unsigned char> instructions;
    std::vector<unsigned char> flags;       ///< one for each point
    std::vector<unsigned char> coordinates; ///< first all x, then all y, as the flags say
    std::vector<GlyfComponent> components;
    unsigned short hasData = 0;     ///< 0 for a blank
    unsigned int dataLength = 0;    ///< in the table
    unsigned int trailingCount = 0; ///< bytes behind the outline

private:
    bool readContours(TTFTableReader&);
    bool readComponents(TTFTableReader&);
};

class TTFGlyf : public GlyfTableEntry {
public:
    virtual ~TTFGlyf() = default;
};

/// The outlines of a font's glyphs.
class TTFTableGlyf : public TTFTableGeneric {
public:
    /// Null without loca.
    static TTFTableGlyf* New(TTFFont*, TABLEDIRECTORY);

    /// 1 when the glyph could be read, also for a blank.
    unsigned int ReadGlyph(GlyfTableEntry&, unsigned short glyph);
    /// Copies a glyph's bytes and returns how many there are.
    unsigned int PlayGlyfToBuffer(unsigned char* buffer, unsigned short glyph);

    /// Decides which glyphs the subset has, and in which order: those that are used, each followed by the glyphs that it consists of. All
    /// other tables go by that. Returns 9 when the file doesn't deliver a glyph.
    unsigned int update() override;
    /// Has this table and that of another object for the same font keep what they read together.
    void shareSource(TTFTableGlyf const& other) { m_source = other.m_source; }

private:
    /// The table as the font's file has it. Each block is read when something in it is first needed, and kept.
    class Source {
    public:
        /// Returns the start of the table, of which at least these bytes are there then. Null when the file doesn't deliver them.
        unsigned char const* read(TTFTable const&, unsigned int start, unsigned int size);

    private:
        std::unique_ptr<unsigned char[]> m_bytes;
        std::vector<bool> m_isRead; ///< by block
    };

    using TTFTableGeneric::TTFTableGeneric;
    bool contains(TTFTableLoca::Range const&) const;
    // The bytes stay the table's. A blank has none; no value when they can't be had.
    std::optional<TTFTableReader> bytesOf(unsigned int glyph);
    std::optional<TTFTableReader> bytesAt(TTFTableLoca::Range const&); ///< which the table contains

    std::shared_ptr<Source> m_source = std::make_shared<Source>();
};
