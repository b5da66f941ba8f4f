/*
 * Takes in the fonts that documents bring, and removes them again by their unique ids.
 * addMemoryFont() checks or chooses the id, hands the bytes to the font cache, registers the faces
 * and then drops the answers kept for that id; when no face can be registered, deleteMemoryFont()
 * clears up. The counts in m_memoryFontUses let documents share a font, so each successful call
 * needs a removeFont() of its own, and the last of these deletes the font.
 */
#include "rq_core/font/FontLibrary.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/hash_functions.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <cassert>

namespace qel {

namespace {

constexpr unsigned int ANY_ID = 0xFFFFFFFE; // removeFont() takes any font that has an id
constexpr unsigned int ERR_ID_TAKEN = 48;

/// Whether the document adds tables or characters to its font. Other documents must not get these.
bool isCompleted(MEMFONTINFOtag const* info)
{
    return info && info->flags == 1;
}

/// Whether another document with the same font can share this one.
bool isAsItCame(TTFFont const& font)
{
    return !isCompleted(font.m_info.get()) && font.subsetGlyphs().empty();
}

}

unsigned int FontLibrary::addMemoryFont(HVMEM__* data, unsigned int size, unsigned int* uniqueFontId, MEMFONTINFOtag* info)
{
    if (!data || size == 0 || *uniqueFontId == ANY_ID)
        return ERR_INVALID_ARGUMENT;
    TTFFontLibrary& fonts = *m_tracker->m_fontCache;
    if (fonts.hasFontWithUniqueID(*uniqueFontId))
        return ERR_ID_TAKEN;
    // From here on the block is freed with delete[] on the way out, so it must come from new
    // unsigned char[]. The returns above leave it with the caller, and release() below passes it
    // on to the font cache.
    std::unique_ptr<unsigned char[]> block(static_cast<unsigned char*>(SYSNativeLock(data)));
    unsigned int const id = isUniqueFontId(*uniqueFontId) ? *uniqueFontId : chooseUniqueFontId(data, size, info);
    // Only an id from chooseUniqueFontId() can be in use here, as a taken id of the caller's has
    // returned above. The new bytes aren't needed then, and are freed on return.
    if (fonts.hasFontWithUniqueID(id)) {
        ++m_memoryFontUses[id]; // another document has brought the same font
        *uniqueFontId = id;
        return 0;
    }
    unsigned int result = ERR_FAILED;
    try {
        block.release();
        TTFFont* const font = fonts.getFont(data, size, id, 0, info);
        if (!font)
            return ERR_NOT_FOUND;
        if (addFacesFromFont(font)) {
            m_memoryFontUses[id] = 1;
            forgetAnswers(id); // until now other fonts stood in for this one
            ++m_edition;
            *uniqueFontId = id;
            return 0;
        }
    } catch (unsigned int missingTable) {
        result = missingTable;
    } catch (...) {
        deleteMemoryFont(id);
        throw;
    }
    deleteMemoryFont(id);
    return result;
}

unsigned int FontLibrary::chooseUniqueFontId(HVMEM__* data, unsigned int size, MEMFONTINFOtag const* info) const
{
    unsigned char key[TTFFont::MOST_KEY_BYTES];
    TTFFont::makeHash(key, sizeof key, data, size, 0, 0);
    auto const* const text = reinterpret_cast<char const*>(key);
    TTFFontLibrary const& fonts = *m_tracker->m_fontCache;
    auto const isFree = [&](unsigned int id) {
        // The search wraps round at the top: from 0xFFFFFFFE it passes over 0xFFFFFFFF and 0,
        // which stand for no id, and comes to 1.
        if (!isUniqueFontId(id) || id == ANY_ID)
            return false;
        if (!fonts.hasFontWithUniqueID(id))
            return true;
        // Different fonts may have the same hash, so the whole key is compared too. When it
        // differs, or when either document completes its font, the search goes on to the next id.
        TTFFont const* const font = m_memoryFontUses.count(id) > 0 ? fonts.getFontWithUniqueID(id) : nullptr;
        return font && font->m_key == text && !isCompleted(info) && isAsItCame(*font);
    };
    unsigned int id = JoatHash(text);
    while (!isFree(id))
        ++id;
    return id;
}

unsigned short FontLibrary::removeFont(unsigned int uniqueFontId)
{
    if (uniqueFontId == ANY_ID) {
        TTFFont const* const font = m_tracker->m_fontCache->getFontWithUniqueID();
        uniqueFontId = font ? font->m_uniqueID : 0;
    }
    if (!isUniqueFontId(uniqueFontId))
        return 0;
    auto const uses = m_memoryFontUses.find(uniqueFontId);
    if (uses != m_memoryFontUses.end() && --uses->second > 0)
        return 1;
    // The kept answers point to the faces, so they have to go when the faces do.
    forgetAnswers(uniqueFontId);
    bool hadAny = deleteMemoryFont(uniqueFontId);
    // Strikes can exist even when the font doesn't: a request with this id that came too early got
    // an installed face.
    m_tracker->m_strikeMap.removeIf([=](unsigned int, FontStrike* strike) { return strike->fontInfo().uniqueFontId == uniqueFontId; },
        [&](FontStrike* strike) {
            delete strike;
            hadAny = true;
        });
    return hadAny;
}

void FontLibrary::forgetAnswers(unsigned int uniqueFontId)
{
    m_requestCache.removeIf(
        [=](GDIFONTINFOtag const& request, FFINFO const&) { return request.uniqueFontId == uniqueFontId; }, [](FFINFO const&) {});
}

bool FontLibrary::deleteMemoryFont(unsigned int id)
{
    assert(isUniqueFontId(id)); // installed fonts have none
    bool hadFaces = false;
    m_tracker->m_faceMap.removeIf([=](unsigned int, FontFace* face) { return face->fontInfo().uniqueFontId == id; },
        [&](FontFace* face) {
            m_tracker->removeFaceFromHashes(face);
            delete face;
            hadFaces = true;
        });
    // Forget the names that no other font has.
    m_tracker->m_nameMap.removeIf([](auto const&, auto const& faces) { return faces.empty(); }, [](auto const&) {});
    m_tracker->m_fontCache->removeFontWithUniqueId(id);
    m_memoryFontUses.erase(id);
    return hadFaces;
}

unsigned int FontLibrary::JoatHash(char const* text)
{
    return SPHashCharKey(text);
}

}
