/*
 * Keeps the faces and strikes of a font map and the indexes that requests are matched against. A
 * request is first looked up among the strikes; when none matches, the virtual findFontFace()
 * picks a face and a new strike of it is registered. Faces enter m_faceMap by id, while
 * addFaceToHashes() separately enters them by name and character set. Strikes hold plain pointers
 * to faces, so none may be used once its face is deleted.
 */
#include "rq_core/font/FontTracker.h"

#include "rq_core/font/FontFaceTTF.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/hash_functions.h"

#include <algorithm>
#include <cstring>

namespace qel {

namespace {

std::vector<FONTNAMEBUF> namesOf(FontFace& face)
{
    bool const isWide = face.hasWhiteInterface() || face.hasBlueInterface();
    std::vector<FONTNAMEBUF> names;
    unsigned short length;
    face.resetNameIter();
    while (unsigned char const* const name = face.nextFontName(length))
        names.emplace_back(isWide ? FaceName(name, length) : FaceName(reinterpret_cast<char const*>(name)));
    return names;
}

}

FONTNAMEBUF::FONTNAMEBUF(FaceName const& name)
{
    // Lowers the stored units themselves, so that hashing and comparing need no case handling:
    // "BOOK" and "Book" both become "book".
    std::transform(std::begin(name.units), std::end(name.units), units, lowerCase<unsigned short>);
}

unsigned int HashKey<FONTNAMEBUF>::hash(FONTNAMEBUF const& name)
{
    return SPHashWideKey(name.units);
}

bool HashKey<FONTNAMEBUF>::equal(FONTNAMEBUF const& a, FONTNAMEBUF const& b)
{
    return SPStringCompare(a.units, b.units) == 0;
}

FontTracker::FontTracker()
    : m_fontCache(TTFFontLibrary::New())
{
}

FontTracker::~FontTracker()
{
    m_faceMap.forEach([](unsigned int, FontFace* face) { delete face; });
    // Strikes can go after their faces because the destructor of FontStrike doesn't touch the
    // face.
    m_strikeMap.forEach([](unsigned int, FontStrike* strike) { delete strike; });
}

unsigned int FontTracker::addFontFace(FontFace* face)
{
    unsigned int const id = face->getFontId();
    if (peekFontFace(id))
        return id;
    UQFontFaceWhite* const white = face->getWhiteInterface();
    if (!white)
        return 0;
    GDIFONTINFOtag const info = face->fontInfo();
    TTFFont const* const font = white->getTTFFont();
    TTFFont* const copy = font ? m_fontCache->addFontCopy(font, font->m_uniqueID, font->m_index) : nullptr;
    // The font's file may have been updated, and the new version may have its encodings in another order.
    int const cmapIndex = copy && copy->m_cmap ? copy->m_cmap->findRecord(white->getPlatform(), white->getEncoding()) : white->cmapIndex();
    std::unique_ptr<FontFace> own(newFontFace(&info, copy, cmapIndex, static_cast<int>(id)));
    if (!own)
        return 0;
    // The map gets the face before `own` lets go of it, so the face is freed if put() throws.
    m_faceMap.put(id, own.get());
    own.release();
    return id;
}

FontFace* FontTracker::getFontFace(unsigned int id)
{
    FontFace** const face = m_faceMap.find(id);
    return face ? *face : nullptr;
}

FontFace* FontTracker::newFontFace(GDIFONTINFOtag const* info, TTFFont* font, int cmapIndex, int id)
{
    return new FontFaceTTF(info, font, cmapIndex, id);
}

void FontTracker::addFaceToHashes(GDIFONTINFOtag* info, FontFace* face)
{
    unsigned int const charset = info->charset & ~CHARSET_AS_UNICODE;
    for (FONTNAMEBUF const& name : namesOf(*face)) {
        std::vector<FONTNAMEENTRY>* const entries = m_nameMap.find(name);
        // The order of registration counts: findByStyle() takes the first entry that fits in full.
        if (entries)
            entries->push_back({charset, face});
        else
            m_nameMap.put(name, {{charset, face}});
    }
    std::vector<FontFace*>* const faces = m_charsetMap.find(charset);
    if (faces)
        faces->push_back(face);
    else
        m_charsetMap.put(charset, {face});
}

void FontTracker::removeFaceFromHashes(FontFace* face)
{
    // These strikes point to the face and would dangle once the caller deletes it.
    m_strikeMap.removeIf(
        [=](unsigned int, FontStrike* strike) { return strike->face() == face; }, [](FontStrike* strike) { delete strike; });
    // A name may be left with an empty list, for which findByName() returns null, as it does for
    // an unknown name.
    m_nameMap.forEach([=](FONTNAMEBUF const&, std::vector<FONTNAMEENTRY>& entries) {
        std::erase_if(entries, [=](FONTNAMEENTRY const& entry) { return entry.face == face; });
    });
    m_charsetMap.forEach([=](unsigned int, std::vector<FontFace*>& faces) { std::erase(faces, face); });

    unsigned int const uniqueFontId = face->fontInfo().uniqueFontId;
    if (isUniqueFontId(uniqueFontId))
        m_fontCache->removeFontWithUniqueId(uniqueFontId);
}

FontStrike* FontTracker::getFontStrike(GDIFONTINFOtag const* request)
{
    unsigned int key;
    return findStrike(*request, key);
}

FontStrike* FontTracker::findStrike(GDIFONTINFOtag const& request, unsigned int& key)
{
    key = FontStrike::MakeHash(&request);
    // Different requests may share a hash, so a taken key leads on to the next. If 5 holds another
    // request and 6 is free, the result is null and `key` is 6. After 0xFFFFFFFF the unsigned key
    // goes on at 0.
    while (FontStrike** const strike = m_strikeMap.find(key)) {
        // Compares all bytes, as the hash does, so requests that differ in any byte get strikes of
        // their own.
        if (std::memcmp(&(*strike)->fontInfo(), &request, sizeof request) == 0)
            return *strike;
        ++key;
    }
    return nullptr;
}

unsigned int FontTracker::addFontStrike(FontStrike* strike)
{
    if (!strike)
        return 0xFFFFFFFF;
    unsigned int key;
    // For a request that already has a strike, the given one isn't stored, and the key is that of
    // the strike in the map.
    if (findStrike(strike->fontInfo(), key) || peekFontStrike(key))
        return key;
    strike->setHash(key);
    m_strikeMap.put(key, strike);
    return key;
}

FontStrike* FontTracker::newFontStrike(GDIFONTINFOtag const* request, FontFace* face)
{
    return FontStrike::New(face, request);
}

FontStrike* FontTracker::provideFontStrike(GDIFONTINFOtag const* request)
{
    if (FontStrike* const strike = getFontStrike(request))
        return strike;
    // FontTracker's own findFontFace() returns null, so without an override a new request gets no
    // strike.
    return addStrikeOf(findFontFace(request), request);
}

FontStrike* FontTracker::addStrikeOf(FontFace* face, GDIFONTINFOtag const* request)
{
    std::unique_ptr<FontStrike> strike(face ? newFontStrike(request, face) : nullptr);
    addFontStrike(strike.get());
    return strike.release();
}

FontStrike* FontTracker::swapFontStrike(GDIFONTINFOtag const* request, FontFace* face)
{
    unsigned int key;
    FontStrike* const old = findStrike(*request, key);
    std::unique_ptr<FontStrike> strike(newFontStrike(request, face));
    if (strike) {
        strike->setHash(key);
        // If there was an old strike, `key` is its place and the new one takes it over; otherwise
        // it is the first free key.
        m_strikeMap.put(key, strike.get());
    } else if (old) {
        // The old strike is deleted below even when no new one could be made, so the map must not
        // keep its pointer.
        m_strikeMap.remove(key);
    }
    delete old; // not earlier, since `request` may be a part of it
    return strike.release();
}

FontTrackerIterators::FontTrackerIterators(FontTracker const& walked)
    : tracker(walked)
    , faces(walked.m_faceMap)
    , strikes(walked.m_strikeMap)
    , faceIds(walked.m_faceMap)
    , strikeHashes(walked.m_strikeMap)
{
}

HashMapSortedKeyIterator<unsigned int, FontFace*>& FontTrackerIterators::sortedFaceIds()
{
    // Later calls return this same iterator, which goes on from where it stopped.
    if (!m_sortedFaceIds)
        m_sortedFaceIds = std::make_unique<HashMapSortedKeyIterator<unsigned int, FontFace*>>(tracker.m_faceMap);
    return *m_sortedFaceIds;
}

}
