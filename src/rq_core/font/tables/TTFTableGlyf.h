#pragma once

#include "rq_core/font/tables/TTFTable.h"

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

private:
    using TTFTableGeneric::TTFTableGeneric;
    bool appendGlyph(unsigned int offset, unsigned int size, std::vector<unsigned char>& bytes, GlyfTableEntry& entry);
};
