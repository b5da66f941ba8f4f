#include "rq_core/font/FontTrackerTTF.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTableCmap.h"

namespace qel {

/// The face for the request's name, or another one if only that has the required character.
static FontFace* findFaceWithCharacter(FontLibrary& library, GDIFONTINFOtag const& request)
{
    GDIFONTINFOtag withoutCharacter = request;
    withoutCharacter.requiredCharacter = 0;
    FontFace* const named = library.findFontFace(&withoutCharacter);
    unsigned short const character = request.requiredCharacter;
    if (!named || character == 0 || named->hasCharacter(character))
        return named;
    // The next search may find the same face in another way, and change these two.
    auto const type = named->getFontDiscoveryType();
    WString const name = named->getFontDiscoveryName();
    FontFace* const other = library.findFontFace(&request);
    if (other && other->hasCharacter(character))
        return other;
    named->setFontDiscoveryType(type);
    named->setFontDiscoveryName(name.value());
    return named;
}

FontStrike* FontTrackerTTF::provideFontStrike(GDIFONTINFOtag const* request)
{
    FontStrike* strike = getFontStrike(request);
    if (!m_fontLibrary || (strike && strike->isCurrent(m_fontLibrary->edition())))
        return strike;
    unsigned int const edition = m_fontLibrary->edition(); // before the search, which may change it
    FontFace* const face = findFaceWithCharacter(*m_fontLibrary, *request);
    if (!strike)
        strike = addStrikeOf(face, request);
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
    m_faceMap.put(face->getFontId(), face.get());
    FontFace* const registered = face.release();
    addFaceToHashes(request, registered);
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
