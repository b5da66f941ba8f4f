/*
 * Answers font requests with strikes: first from those that the tracker has, then through the font
 * library. Fonts read from a file take another path, on which each usable cmap subtable becomes a
 * face with an id of its own, entered in the face map and the hashes.
 */
#include "font/FontTrackerTTF.h"

#include "font/FontFace.h"
#include "font/FontLibrary.h"
#include "font/FontStrike.h"
#include "font/UQFontFaceWhite.h"
#include "font/tables/TTFTableCmap.h"

namespace qel {

/// The library answers a new request without regard to the character that it requires. Asked again, it looks for a face that has it.
static FontFace* findFaceWithCharacter(FontLibrary& library, GDIFONTINFOtag const* request)
{
    unsigned short const character = request->requiredCharacter;
    FontFace* const first = library.findFontFace(request);
    if (!first || character == 0 || first->hasCharacter(character))
        return first;
    // The second search may change these two on the same face. They are kept so that the first
    // face can be returned as it was found.
    auto const type = first->getFontDiscoveryType();
    WString const name = first->getFontDiscoveryName();
    FontFace* const second = library.findFontFace(request);
    if (second && second->hasCharacter(character))
        return second;
    first->setFontDiscoveryType(type);
    first->setFontDiscoveryName(name.value());
    return first;
}

FontStrike* FontTrackerTTF::provideFontStrike(GDIFONTINFOtag const* request)
{
    FontStrike* const strike = getFontStrike(request);
    if (strike || !m_fontLibrary)
        return strike;
    return addStrikeOf(findFaceWithCharacter(*m_fontLibrary, request), request);
}

FontFace* FontTrackerTTF::takeFont(GDIFONTINFOtag* request, TTFFont* font, int cmapIndex)
{
    if (!m_fontLibrary)
        return nullptr;
    unsigned int id;
    do // faces copied from other maps have brought their ids
        id = m_fontLibrary->getNextFontId();
    while (peekFontFace(id));
    std::unique_ptr<FontFace> face(newFontFace(request, font, cmapIndex, static_cast<int>(id)));
    if (!face)
        return nullptr;
    // The unique_ptr owns the face until the map has taken it, so a put() that throws doesn't leak
    // it.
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
    // Platform 3 with encoding 1 is the Windows Unicode subtable, and ends the search. With
    // subtables (1, 0), (3, 1) and (3, 10) two faces are taken and the second is used. Without
    // such a subtable the last take decides.
    for (unsigned short i = 0; i < count; ++i) {
        if (!FontLibrary::getFontInfo(&info, font, i))
            continue;
        face = takeFont(&info, font, i);
        UQFontFaceWhite* const white = face ? face->getWhiteInterface() : nullptr;
        if (white && white->getPlatform() == 3 && white->getEncoding() == 1)
            break;
    }
    // Set after the loop, because getFontInfo() is given the same structure on each pass.
    info.size = size;
    return face ? newFontStrike(&info, face) : nullptr;
}

}
