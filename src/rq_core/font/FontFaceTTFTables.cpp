/*
 * Answers the questions that only a TrueType font can answer, by handing them to the tables of the
 * face's font. Calls that may find the file updated are wrapped in ask(), which repeats them for
 * the new font; the rest read or set a value in a table directly. Each has a fixed result for a
 * face without a font. A table that the font lacks makes requiredTable() throw, so that case
 * doesn't come back as a result.
 */
#include "rq_core/font/FontFaceTTF.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableGlyf.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/util/ByteOrder.h"

#include <utility>

namespace qel {

namespace {

// Ignores the face's own platform and encoding, so the character must be a Unicode value.
unsigned int glyphByUnicode(TTFFont& font, unsigned int character)
{
    return requiredTable(font.m_cmap).GetGlyphIdForChar(character, FontPlatform::WINDOWS, WindowsEncoding::UNICODE);
}

}

Os2Fields const* FontFaceTTF::os2Fields()
{
    return getTTFFont() ? &requiredTable(getTTFFont()->m_os2) : nullptr;
}

MaxpFields const* FontFaceTTF::maxpFields()
{
    return getTTFFont() ? &requiredTable(getTTFFont()->m_maxp) : nullptr;
}

unsigned int FontFaceTTF::getCharGlyphIndex(unsigned short character)
{
    // The lambda captures `this`, not copies of platform and encoding. If ask() runs it again, it
    // uses the values that the face has by then.
    return ask([=, this](TTFFont& font) { return requiredTable(font.m_cmap).GetGlyphIdForChar(character, m_platform, m_encoding); });
}

unsigned int FontFaceTTF::getCharForGlyphId(unsigned int glyph)
{
    return ask([=, this](TTFFont& font) { return requiredTable(font.m_cmap).GetCharForGlyphId(glyph, m_platform, m_encoding); });
}

unsigned int FontFaceTTF::setUsedCharacter(unsigned int character)
{
    bool const isLow = character < m_usedLowCharacters.size();
    // getTTFFont() comes first, so the face moves to a newer font before its bits are consulted.
    // isLow must precede the subscript, which is undefined beyond 255. Character 65 reaches the
    // font until it has been marked once; after that, the answer is 0 straight away.
    if (getTTFFont() && isLow && m_usedLowCharacters[character])
        return 0;
    unsigned int const result = ask([=, this](TTFFont& font) { return font.setUsedCharacter(m_platform, m_encoding, character); }, 1u);
    // Only success, which is 0, is remembered. After a failure the next call tries the font again.
    if (isLow && result == 0)
        m_usedLowCharacters.set(character);
    return result;
}

unsigned int FontFaceTTF::setFontCharMap(HVHASH__* map)
{
    m_usesFontCharMap = true;
    // Widths measured through the former map may belong to other glyphs.
    m_widths.clear();
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).setFontCharMap(map) : 1;
}

void FontFaceTTF::setTamselFeatures(short features)
{
    // Kept in the font, so the setting holds for all faces that share it.
    if (getTTFFont())
        getTTFFont()->m_tamselFeatures = static_cast<unsigned short>(features);
}

unsigned short FontFaceTTF::useTamselFeatures()
{
    return getTTFFont() ? getTTFFont()->m_tamselFeatures : 0;
}

unsigned int FontFaceTTF::write(OutputStream& output, TTFFile::FileFormat format)
{
    return ask([&](TTFFont& font) { return font.writeCopy(output, format); }, ERR_READ_OR_WRITE);
}

unsigned short FontFaceTTF::setRequireUnicodeMap(short required)
{
    // Sets the new value and returns the former one, so a caller can restore it later. The flag
    // belongs to the shared cmap table and thus affects the font's other faces.
    return getTTFFont() ? std::exchange(requiredTable(getTTFFont()->m_cmap).m_requireUnicodeMap, static_cast<unsigned short>(required)) : 0;
}

unsigned int FontFaceTTF::getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size)
{
    // Without a font the result is 0xFFFFFFFF, not 0.
    return ask([=](TTFFont& font) { return font.getFontData(tag, offset, buffer, size); }, 0xFFFFFFFF);
}

unsigned short FontFaceTTF::getUnicodeRange(unsigned int& range1, unsigned int& range2, unsigned int& range3, unsigned int& range4)
{
    Os2Fields const* const fields = os2Fields();
    // The four ranges are left untouched in this case, so look at the result before using them.
    if (!fields)
        return 0;
    range1 = fields->ulUnicodeRange1;
    range2 = fields->ulUnicodeRange2;
    range3 = fields->ulUnicodeRange3;
    range4 = fields->ulUnicodeRange4;
    // A result of 0 also comes from a font whose ranges are all zero.
    return (range1 | range2 | range3 | range4) != 0;
}

void FontFaceTTF::getVendID(char (&id)[4])
{
    // Big-endian order puts the highest byte first: 0x41424344 becomes A, B, C, D. There is no
    // terminator, and without a font the array is left as it was.
    if (Os2Fields const* const fields = os2Fields())
        storeValue(reinterpret_cast<unsigned char*>(id), fields->achVendID, std::endian::big);
}

unsigned short FontFaceTTF::getCodePageRange(unsigned int& range1, unsigned int& range2)
{
    Os2Fields const* const fields = os2Fields();
    if (!fields)
        return 0;
    range1 = fields->ulCodePageRange1;
    range2 = fields->ulCodePageRange2;
    return (range1 | range2) != 0;
}

unsigned char const* FontFaceTTF::getName(
    unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language)
{
    return ask([&](TTFFont& font) { return requiredTable(font.m_name).GetName(nameID, length, platform, encoding, language); });
}

char const* FontFaceTTF::getPSNameSB()
{
    return ask([](TTFFont& font) { return requiredTable(font.m_name).GetNameSB(TTFTableName::POSTSCRIPT_NAME); });
}

unsigned short FontFaceTTF::getNumCMaps()
{
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).numTables : 0;
}

unsigned short FontFaceTTF::getCMapByIndex(unsigned short index, unsigned short& platform, unsigned short& encoding)
{
    if (getTTFFont())
        return requiredTable(getTTFFont()->m_cmap).GetPlatformEncoding(index, platform, encoding) != 0;
    // Here the outputs are cleared without a font, unlike those of getUnicodeRange().
    platform = encoding = 0;
    return 0;
}

unsigned short FontFaceTTF::getWidthForGlyph(unsigned int character)
{
    // The glyph is looked up inside the question, so that after an update both glyph and width
    // come from the new font.
    return ask([=](TTFFont& font) { return requiredTable(font.m_hmtx).GetWidthForGlyph(glyphByUnicode(font, character)); });
}

short FontFaceTTF::getLSBForGlyph(unsigned int character)
{
    return ask([=](TTFFont& font) { return requiredTable(font.m_hmtx).GetLSBForGlyph(glyphByUnicode(font, character)); });
}

unsigned short FontFaceTTF::getGlyphXMinMax(unsigned short glyph, short& xMin, short& xMax)
{
    // Without a font the bounds keep their old values; a glyph that can't be read sets them to 0.
    if (!getTTFFont())
        return 0;
    GlyfTableEntry outline;
    // Only a result of 1 counts as read. With any other, the outline's contents are not used.
    bool const isRead = ask([&](TTFFont& font) { return font.readGlyph(outline, glyph); }) == 1;
    xMin = isRead ? outline.xMin : 0;
    xMax = isRead ? outline.xMax : 0;
    return isRead;
}

unsigned short FontFaceTTF::getUnitsPerEm()
{
    return ask([](TTFFont& font) {
        TTFTableHead& head = requiredTable(font.m_head);
        // Has to run before unitsPerEm is read. It is part of the question, so a repeated run
        // reads the new font's table first.
        head.InitialRead();
        return head.unitsPerEm;
    });
}

}
