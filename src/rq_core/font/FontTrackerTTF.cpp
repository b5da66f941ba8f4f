/*
 * Answers font requests with strikes from the map and searches the font library when the map has
 * none, or has one that isn't current for the library's edition. Faces come in through takeFont(),
 * which enters them in the id map and the hashes; getStrikeFromFile() calls it for one cmap record
 * after another.
 */
#include "rq_core/font/FontTrackerTTF.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTableCmap.h"

namespace qel {

FontStrike* FontTrackerTTF::provideFontStrike(GDIFONTINFOtag const* request)
{
    FontStrike* strike = getFontStrike(request);
    if (!m_fontLibrary || (strike && strike->isCurrent(m_fontLibrary->edition())))
        return strike;
    unsigned int const edition = m_fontLibrary->edition(); // before the search, which may change it
    FontFace* const face = m_fontLibrary->findFontFace(request);
    if (!strike)
        strike = addStrikeOf(face, request);
    // If the search finds no face, setFace() isn't called, so the new edition isn't passed to the
    // strike here.
    if (strike && face)
        strike->setFace(face, edition);
    return strike;
}

FontFace* FontTrackerTTF::takeFont(GDIFONTINFOtag* request, TTFFont* font, int cmapIndex)
{
    if (!m_fontLibrary)
        return nullptr;
    unsigned int id = m_fontLibrary->getNextFontId();
    while (peekFontFace(id)) // a face that was copied from another map keeps its id
        id = m_fontLibrary->getNextFontId();
    std::unique_ptr<FontFace> face(newFontFace(request, font, cmapIndex, static_cast<int>(id)));
    if (!face)
        return nullptr;
    // The unique_ptr keeps the face until put() has returned, so an exception there doesn't leak
    // it.
    m_faceMap.put(face->getFontId(), face.get());
    FontFace* const registered = face.release();
    addFaceToHashes(request, registered);
    if (!isUniqueFontId(registered->fontInfo().uniqueFontId))
        m_fontLibrary->m_missingCharacters.reset(); // the face may have them
    return registered;
}

FontStrike* FontTrackerTTF::getStrikeFromFile(unsigned char const* path, short size)
{
    TTFFont* const font = m_fontLibrary ? m_fontCache->getFont(path, 0) : nullptr;
    if (!font)
        return nullptr;
    GDIFONTINFOtag info;
    FontFace* face = nullptr;
    unsigned short const count = requiredTable(font->m_cmap).numTables;
    // Without a Windows Unicode record the loop runs to its end: if getFontInfo() accepts records
    // 0 and 1 but not 2, face is that of record 1.
    for (unsigned short i = 0; i < count; ++i) {
        if (!FontLibrary::getFontInfo(&info, font, i))
            continue;
        face = takeFont(&info, font, i);
        UQFontFaceWhite* const white = face ? face->getWhiteInterface() : nullptr;
        if (white && white->getPlatform() == FontPlatform::WINDOWS && white->getEncoding() == WindowsEncoding::UNICODE)
            break;
    }
    info.size = size;
    return face ? newFontStrike(&info, face) : nullptr;
}

}
