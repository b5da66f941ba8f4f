#include "rq_core/font/FontLibrary.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/util/ErrorCodes.h"
#include "rq_core/win32v/rqcore/hash_functions.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <vector>

namespace qel {

namespace {

constexpr unsigned int ANY_ID = 0xFFFFFFFE; // for removeFont(): the first font that has one
constexpr unsigned int ERR_ID_TAKEN = 48;

unsigned int uniqueIdOf(FontFace& face)
{
    GDIFONTINFOtag info{};
    face.getFontInfo(&info);
    return info.uniqueFontId;
}

/// What a document adds to its font is its own, and goes with it.
bool isCompleted(MEMFONTINFOtag const* info)
{
    return info && info->flags == 1;
}

/// Whether another document that brings the same font can use this one.
bool isAsItCame(TTFFont const& font)
{
    return !isCompleted(font.m_info.get()) && font.subsetGlyphs().empty();
}

/// Removes the entries that `condition(key, value)` picks and returns their values.
template<typename Key, typename Value, typename Condition>
std::vector<Value> take(HashMap<Key, Value>& map, Condition condition)
{
    std::vector<Key> keys;
    std::vector<Value> values;
    map.forEach([&](Key const& key, Value& value) {
        if (condition(key, value)) {
            keys.push_back(key);
            values.push_back(value);
        }
    });
    for (Key const& key : keys)
        map.remove(key);
    return values;
}

}

unsigned int FontLibrary::addMemoryFont(HVMEM__* data, unsigned int size, unsigned int* uniqueFontId, MEMFONTINFOtag* info)
{
    if (!data || size == 0 || *uniqueFontId == ANY_ID)
        return ERR_INVALID_ARGUMENT;
    TTFFontLibrary& fonts = *tracker().m_fontCache;
    if (fonts.hasFontWithUniqueID(*uniqueFontId))
        return ERR_ID_TAKEN;
    unsigned int const id = isUniqueFontId(*uniqueFontId) ? *uniqueFontId : chooseUniqueFontId(data, size, info);
    if (fonts.hasFontWithUniqueID(id)) {
        // The same font once more.
        delete[] static_cast<unsigned char*>(SYSNativeLock(data));
        ++m_memoryFontUses[id];
        *uniqueFontId = id;
        return 0;
    }
    unsigned int result = ERR_FAILED;
    try {
        TTFFont* const font = fonts.getFont(data, size, id, 0, info);
        if (!font)
            return ERR_NOT_FOUND;
        if (addFacesFromFont(font)) {
            m_memoryFontUses[id] = 1;
            forgetAnswers(id); // others stood in for the font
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
    TTFFontLibrary const& fonts = *tracker().m_fontCache;
    auto const isFree = [&](unsigned int id) {
        if (!isUniqueFontId(id) || id == ANY_ID)
            return false;
        if (!fonts.hasFontWithUniqueID(id))
            return true;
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
        TTFFont const* const font = tracker().m_fontCache->getFontWithUniqueID();
        uniqueFontId = font ? font->m_uniqueID : 0;
    }
    if (!isUniqueFontId(uniqueFontId))
        return 0;
    auto const uses = m_memoryFontUses.find(uniqueFontId);
    if (uses != m_memoryFontUses.end() && --uses->second > 0)
        return 1;
    forgetAnswers(uniqueFontId);
    bool const hadFaces = deleteMemoryFont(uniqueFontId);
    auto const strikes = take(tracker().m_strikeMap,
        [=](unsigned int, FontStrike* strike) { return strike->fontInfo().uniqueFontId == uniqueFontId; });
    for (FontStrike* const strike : strikes)
        delete strike;
    return hadFaces || !strikes.empty();
}

void FontLibrary::forgetAnswers(unsigned int uniqueFontId)
{
    take(m_requestCache, [=](GDIFONTINFOtag const& request, FFINFO const&) { return request.uniqueFontId == uniqueFontId; });
}

bool FontLibrary::deleteMemoryFont(unsigned int id)
{
    auto const faces = take(tracker().m_faceMap, [=](unsigned int, FontFace* face) { return uniqueIdOf(*face) == id; });
    for (FontFace* const face : faces) {
        tracker().removeFaceFromHashes(face);
        delete face;
    }
    tracker().m_fontCache->removeFontWithUniqueId(id);
    m_memoryFontUses.erase(id);
    return !faces.empty();
}

unsigned int FontLibrary::JoatHash(char const* text)
{
    return SPHashCharKey(text);
}

}
