/*
 * Reads the glyph names of post and cuts them down to the kept glyphs. The font's own names lie in
 * one block of bytes, each behind its length, with a list of where they start. On update() a table
 * with names, in whichever of three versions, goes through nameIndexOf() and keepNames() and comes
 * out as version 2.
 */
#include "rq_core/font/tables/TTFTablePost.h"

#include "rq_core/font/TTFFont.h"

namespace {

constexpr unsigned int STANDARD_NAMES_IN_ORDER = 0x00010000;
constexpr unsigned int OWN_NAMES = 0x00020000;
constexpr unsigned int STANDARD_NAMES_BY_OFFSET = 0x00025000;
constexpr unsigned int NO_NAMES = 0x00030000;

/// Smaller numbers stand for the standard names, this one and larger ones for the font's own.
constexpr unsigned int STANDARD_NAME_COUNT = 258;
constexpr unsigned int NO_NAME = 0xFFFFFFFF;

}

// `i` counts from the font's first own name and must be below count(). The view points into
// `bytes`, so it holds only until they change.
std::string_view TTFTablePost::Names::operator[](unsigned int i) const
{
    unsigned char const* const name = &bytes[starts[i]];
    return {reinterpret_cast<char const*>(name + 1), *name};
}

void TTFTablePost::Names::add(std::string_view name)
{
    starts.push_back(static_cast<unsigned int>(bytes.size()));
    // The length has one byte, so a name may have at most 255.
    bytes.push_back(static_cast<unsigned char>(name.size()));
    bytes.insert(bytes.end(), name.begin(), name.end());
}

TTFTablePost* TTFTablePost::New(TTFFont* font, TABLEDIRECTORY entry)
{
    return new TTFTablePost(font, entry);
}

TTFTablePost* TTFTablePost::New(TTFFont* font)
{
    auto table = std::unique_ptr<TTFTablePost>(new TTFTablePost(font, {tableTag("post")}));
    table->Init();
    return table.release();
}

void TTFTablePost::Init()
{
    version = NO_NAMES;
    m_isParsed = 1;
    rebuild();
    m_dirty = 1;
}

void TTFTablePost::readFields(TTFTableReader& reader)
{
    readDescribed(*this, reader);
    if (version != OWN_NAMES && version != STANDARD_NAMES_BY_OFFSET)
        return;
    reader.read(numGlyphs);
    if (version == OWN_NAMES) {
        glyphNameIndex = reader.readArray<unsigned short>(numGlyphs);
        readNames(reader);
    } else {
        offset = reader.readArray<signed char>(numGlyphs);
    }
}

/// Reads the font's own names up to the last one that a glyph has. A name that is cut off is left out.
void TTFTablePost::readNames(TTFTableReader& reader)
{
    // Indices 0, 260 and 258 give an end of 261, so three names are read, even though no glyph
    // uses 259: names can only be found by stepping over those before them.
    unsigned int end = STANDARD_NAME_COUNT;
    for (unsigned int const index : glyphNameIndex)
        end = std::max(end, index + 1);
    m_names.bytes = reader.readArray<unsigned char>(reader.left());
    m_names.starts.clear();
    // Each name takes at least its length byte, so a huge index in a short table can't reserve
    // more than the table could hold.
    m_names.starts.reserve(std::min<std::size_t>(end - STANDARD_NAME_COUNT, m_names.bytes.size()));
    std::size_t place = 0;
    for (unsigned int index = STANDARD_NAME_COUNT; index < end && place < m_names.bytes.size(); ++index) {
        std::size_t const next = place + 1 + m_names.bytes[place];
        if (next > m_names.bytes.size())
            break;
        m_names.starts.push_back(static_cast<unsigned int>(place));
        place = next;
    }
    // Cuts off what follows the last whole name, since writeFields() writes these bytes as they
    // are.
    m_names.bytes.resize(place);
}

void TTFTablePost::writeFields(TTFTableWriter& writer) const
{
    writeDescribed(*this, writer);
    if (version == OWN_NAMES) {
        writer.write(static_cast<unsigned short>(glyphNameIndex.size()));
        writer.writeArray(glyphNameIndex);
        writer.writeArray(m_names.bytes);
    } else if (version == STANDARD_NAMES_BY_OFFSET) {
        writer.write(static_cast<unsigned short>(offset.size()));
        writer.writeArray(offset);
    }
}

/// The number of the glyph's name, as version 2 has it, or NO_NAME.
unsigned int TTFTablePost::nameIndexOf(unsigned int glyph) const
{
    if (version == OWN_NAMES)
        return glyph < glyphNameIndex.size() ? glyphNameIndex[glyph] : NO_NAME;
    // A negative offset works through wrapping: glyph 40 with -3 gives 37. Glyph 0 with -1 gives
    // 0xFFFFFFFF, which the check below turns into NO_NAME.
    if (version == STANDARD_NAMES_BY_OFFSET)
        glyph = glyph < offset.size() ? glyph + static_cast<unsigned int>(offset[glyph]) : NO_NAME;
    return glyph < STANDARD_NAME_COUNT ? glyph : NO_NAME;
}

unsigned int TTFTablePost::update()
{
    InitialRead();
    std::vector<unsigned short> const& glyphs = m_font->subsetGlyphs();
    bool const hasNames = version == STANDARD_NAMES_IN_ORDER || version == OWN_NAMES || version == STANDARD_NAMES_BY_OFFSET;
    // After a rebuild the names are in the order of the kept glyphs, so the old glyph ids would
    // pick wrong ones.
    if (hasNames && !glyphs.empty() && !isRebuilt())
        keepNames(glyphs);
    return rebuild();
}

void TTFTablePost::keepNames(std::vector<unsigned short> const& glyphs)
{
    std::vector<unsigned short> indices;
    indices.reserve(glyphs.size());
    Names names;
    for (unsigned int const glyph : glyphs) {
        unsigned int index = nameIndexOf(glyph);
        // NO_NAME gets in here, too. Its `own` lies far beyond the names, so the glyph gets a
        // made-up name.
        if (index >= STANDARD_NAME_COUNT) {
            unsigned int const own = index - STANDARD_NAME_COUNT;
            // Own names are numbered anew in the order they are added, from 258 on. Two glyphs
            // that shared a name get a copy each.
            index = STANDARD_NAME_COUNT + names.count();
            if (own < m_names.count())
                names.add(m_names[own]);
            else
                names.add("glyph#" + std::to_string(indices.size()));
        }
        indices.push_back(static_cast<unsigned short>(index));
    }
    // The fields change only after the loop, because nameIndexOf() and m_names must still give the
    // old names in it.
    version = OWN_NAMES;
    numGlyphs = static_cast<unsigned short>(indices.size());
    glyphNameIndex = std::move(indices);
    offset.clear();
    m_names = std::move(names);
}
