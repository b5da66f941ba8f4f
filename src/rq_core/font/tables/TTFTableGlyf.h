#pragma once

#include "rq_core/font/tables/TTFTableLoca.h"

/// A glyph that is used as a part of another one.
struct GlyfComponent {
    unsigned short flags;
    unsigned short glyphIndex;
    unsigned int place; ///< where glyphIndex stands in the bytes of the whole glyph
};

/// The outline of a glyph. It has contours, or it consists of other glyphs.
struct GlyfTableEntry {
    /// Leaves the reader behind the outline. Returns false when the outline is cut off or unsound.
    bool read(TTFTableReader&);

    short numberOfContours = 0; ///< negative for a glyph that consists of others
    short xMin = 0;
    short yMin = 0;
    short xMax = 0;
    short yMax = 0;
    std::vector<unsigned short> endPtsOfContours;
    std::vector<unsigned char> instructions;
    std::vector<unsigned char> flags;       ///< of each point
    std::vector<unsigned char> coordinates; ///< first all x, then all y; the flags say how many bytes each has
    std::vector<GlyfComponent> components;
    unsigned short hasData = 0;     ///< 0 for a blank
    unsigned int dataLength = 0;    ///< the bytes of the glyph in the table
    unsigned int trailingCount = 0; ///< how many of these stand behind the outline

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

    /// Returns 1, or 0 when the glyph can't be read. A blank can be read.
    unsigned int ReadGlyph(GlyfTableEntry&, unsigned short glyph);
    /// Copies a glyph's bytes and returns how many there are.
    unsigned int PlayGlyfToBuffer(unsigned char* buffer, unsigned short glyph);

    /// Decides which glyphs are kept, and in which order: the used ones, each followed by the glyphs that it consists of. All other tables
    /// go by that. Returns 0, or 9 when a glyph can't be read.
    unsigned int update() override;
    /// Shares the bytes that are read with the table of another object for the same font file, so that they are read once.
    void shareSource(TTFTableGlyf const& other) { m_source = other.m_source; }

private:
    /// The table as the font's file has it. It is read in blocks, each when it is first needed.
    class Source {
    public:
        /// Returns the start of the table. Only the bytes that were asked for are sure to be there. Null when they can't be read.
        unsigned char const* read(TTFTable const&, unsigned int start, unsigned int size);

    private:
        std::unique_ptr<unsigned char[]> m_bytes;
        std::vector<bool> m_isRead; ///< for each block
    };

    using TTFTableGeneric::TTFTableGeneric;
    bool contains(TTFTableLoca::Range const&) const;
    // The bytes of a glyph, none for a blank. No value when they can't be read.
    std::optional<TTFTableReader> bytesOf(unsigned int glyph);
    std::optional<TTFTableReader> bytesAt(TTFTableLoca::Range const&); ///< the range must lie in the table

    std::shared_ptr<Source> m_source = std::make_shared<Source>();
};
