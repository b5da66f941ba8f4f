/*
 * Builds the tables of a tiny TrueType font as strings. triangle() and composite() give glyphs,
 * format4() makes a subtable that cmap() wraps into a character map, and smallFont() joins both
 * with the other tables into a list. tableOf() then gives access to one of them, so that a test
 * can change it before the font is built.
 */
#pragma once

#include "font/BuiltFont.h"

/// The outline of a triangle that is as wide as `size`.
inline std::string triangle(int size)
{
    constexpr char SHORT_AND_POSITIVE = 0x37;
    std::string const flags(3, SHORT_AND_POSITIVE);
    // Points are stored as steps from the one before: size 10 gives 0, 5 and 10 on both axes. The
    // size has to be even to fill its box, and at most 510 for a step to fit into a byte.
    char const step = static_cast<char>(size / 2);
    return words(1, 0, 0, size, size, 2, 0) + flags + std::string{0, step, step} + std::string{0, step, step};
}

/// A glyph that consists of these glyphs.
inline std::string composite(std::vector<int> const& glyphs)
{
    constexpr int MORE_COMPONENTS = 0x20;
    std::string bytes = words(-1, 0, 0, 10, 10);
    // The missing flag on the last component ends the list. The final 0 is a pair of offsets of
    // one byte.
    for (std::size_t i = 0; i < glyphs.size(); ++i)
        bytes += words(i + 1 < glyphs.size() ? MORE_COMPONENTS : 0, glyphs[i], 0);
    return bytes;
}

struct CmapSegment {
    int start;
    int end;
    int delta;
    // With 0 the glyph is the character plus delta, modulo 65536; otherwise this leads to an entry
    // of `ids`.
    int rangeOffset = 0;
};

/// A subtable of format 4.
inline std::string format4(std::vector<CmapSegment> segments, std::string const& ids = "")
{
    // The format demands a last segment for 0xFFFF. Its delta of 1 wraps around to glyph 0.
    segments.push_back({0xFFFF, 0xFFFF, 1});
    std::string ends, starts, deltas, rangeOffsets;
    for (CmapSegment const& segment : segments) {
        ends += words(segment.end);
        starts += words(segment.start);
        deltas += words(segment.delta);
        rangeOffsets += words(segment.rangeOffset);
    }
    std::size_t const count = segments.size();
    return words(4, 16 + 8 * count + ids.size(), 0, 2 * count, 0, 0, 0) + ends + words(0) + starts + deltas + rangeOffsets + ids;
}

struct CmapSubtable {
    int platform;
    int encoding;
    std::string bytes;
};

inline std::string cmap(std::vector<CmapSubtable> const& subtables)
{
    std::string records = words(0, subtables.size());
    std::string bodies;
    for (CmapSubtable const& subtable : subtables) {
        // Offsets count from the start of the cmap table: with two subtables the first is at 4 + 2
        // * 8 = 20.
        records += words(subtable.platform, subtable.encoding) + dwords(4 + 8 * subtables.size() + bodies.size());
        bodies += subtable.bytes;
    }
    return records + bodies;
}

/// All tables of a sound font. Glyph i is 500 + i wide.
inline FontTables smallFont(std::vector<std::string> const& glyphs, std::string const& cmapTable)
{
    // loca has one entry more than there are glyphs, as glyph i reaches from entry i to entry i +
    // 1.
    std::string glyf, loca = dwords(0), hmtx;
    for (std::size_t i = 0; i < glyphs.size(); ++i) {
        glyf += glyphs[i];
        loca += dwords(glyf.size());
        hmtx += words(500 + i, 0);
    }
    std::size_t const count = glyphs.size();
    return {{"OS/2", words(1) + std::string(84, '\0')}, {"cmap", cmapTable}, {"glyf", glyf},
        {"head", dwords(0x00010000, 0, 0, 0x5F0F3CF5) + words(0, 1000) + std::string(30, '\0') + words(1, 0)},
        {"hhea", dwords(0x00010000) + std::string(30, '\0') + words(count)}, {"hmtx", hmtx}, {"loca", loca},
        {"maxp", dwords(0x00010000) + words(count) + std::string(26, '\0')}, {"name", words(0, 0, 6)},
        {"post", dwords(0x00030000) + std::string(28, '\0')}};
}

/// Finds a table in the list.
inline std::string& tableOf(FontTables& tables, std::string const& tag)
{
    for (auto& [name, bytes] : tables) {
        if (name == tag)
            return bytes;
    }
    throw std::runtime_error("no table " + tag);
}
