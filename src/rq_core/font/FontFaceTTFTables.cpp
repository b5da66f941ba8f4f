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
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).GetGlyphIdForChar(character, m_platform, m_encoding) : 0;
}

unsigned int FontFaceTTF::getCharForGlyphId(unsigned int glyph)
{
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).GetCharForGlyphId(glyph, m_platform, m_encoding) : 0;
}

unsigned int FontFaceTTF::setUsedCharacter(unsigned int character)
{
    if (!getTTFFont())
        return 1;
    bool const isLow = character < m_usedLowCharacters.size();
    if (isLow && m_usedLowCharacters[character])
        return 0;
    unsigned int const result = getTTFFont()->setUsedCharacter(m_platform, m_encoding, character);
    if (isLow && result == 0)
        m_usedLowCharacters.set(character);
    return result;
}

unsigned int FontFaceTTF::setFontCharMap(HVHASH__* map)
{
    m_usesFontCharMap = true;
    m_widths.clear();
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).setFontCharMap(map) : 1;
}

void FontFaceTTF::setTamselFeatures(short features)
{
    if (getTTFFont())
        getTTFFont()->m_tamselFeatures = static_cast<unsigned short>(features);
}

unsigned short FontFaceTTF::useTamselFeatures()
{
    return getTTFFont() ? getTTFFont()->m_tamselFeatures : 0;
}

unsigned int FontFaceTTF::write(OutputStream& output, TTFFile::FileFormat format)
{
    return getTTFFont() ? getTTFFont()->writeCopy(output, format) : ERR_READ_OR_WRITE;
}

unsigned short FontFaceTTF::setRequireUnicodeMap(short required)
{
    return getTTFFont() ? std::exchange(requiredTable(getTTFFont()->m_cmap).m_requireUnicodeMap, static_cast<unsigned short>(required)) : 0;
}

unsigned int FontFaceTTF::getFontData(unsigned int tag, unsigned int offset, void* buffer, unsigned int size)
{
    return getTTFFont() ? getTTFFont()->getFontData(tag, offset, buffer, size) : 0xFFFFFFFF;
}

unsigned short FontFaceTTF::getUnicodeRange(unsigned int& range1, unsigned int& range2, unsigned int& range3, unsigned int& range4)
{
    Os2Fields const* const fields = os2Fields();
    if (!fields)
        return 0;
    range1 = fields->ulUnicodeRange1;
    range2 = fields->ulUnicodeRange2;
    range3 = fields->ulUnicodeRange3;
    range4 = fields->ulUnicodeRange4;
    return (range1 | range2 | range3 | range4) != 0;
}

void FontFaceTTF::getVendID(char (&id)[4])
{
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
    return getTTFFont() ? requiredTable(getTTFFont()->m_name).GetName(nameID, length, platform, encoding, language) : nullptr;
}

char const* FontFaceTTF::getPSNameSB()
{
    return getTTFFont() ? requiredTable(getTTFFont()->m_name).GetNameSB(TTFTableName::POSTSCRIPT_NAME) : nullptr;
}

unsigned short FontFaceTTF::getNumCMaps()
{
    return getTTFFont() ? requiredTable(getTTFFont()->m_cmap).numTables : 0;
}

unsigned short FontFaceTTF::getCMapByIndex(unsigned short index, unsigned short& platform, unsigned short& encoding)
{
    if (getTTFFont())
        return requiredTable(getTTFFont()->m_cmap).GetPlatformEncoding(index, platform, encoding) != 0;
    platform = encoding = 0;
    return 0;
}

unsigned short FontFaceTTF::getWidthForGlyph(unsigned int character)
{
    TTFFont* const font = getTTFFont();
    return font ? requiredTable(font->m_hmtx).GetWidthForGlyph(glyphByUnicode(*font, character)) : 0;
}

short FontFaceTTF::getLSBForGlyph(unsigned int character)
{
    TTFFont* const font = getTTFFont();
    return font ? requiredTable(font->m_hmtx).GetLSBForGlyph(glyphByUnicode(*font, character)) : 0;
}

unsigned short FontFaceTTF::getGlyphXMinMax(unsigned short glyph, short& xMin, short& xMax)
{
    if (!getTTFFont())
        return 0;
    GlyfTableEntry outline;
    bool const isRead = getTTFFont()->readGlyph(outline, glyph) == 1;
    xMin = isRead ? outline.xMin : 0;
    xMax = isRead ? outline.xMax : 0;
    return isRead;
}

unsigned short FontFaceTTF::getUnitsPerEm()
{
    if (!getTTFFont())
        return 0;
    TTFTableHead& head = requiredTable(getTTFFont()->m_head);
    head.InitialRead();
    return head.unitsPerEm;
}

}
