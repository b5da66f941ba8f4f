#pragma once

#include "rq_core/font/TTFFontLibrary.h"
#include "rq_core/font/face_names.h"
#include "rq_core/iface/UQFontMap.h"
#include "rq_core/util/HashMap.h"
#include "rq_core/win32v/rqcore/character_maps.h"

#include <memory>
#include <vector>

namespace qel {

class FontLibrary;

/// A face name in lower case, as a key.
struct FONTNAMEBUF : FaceName {
    FONTNAMEBUF() = default;
    explicit FONTNAMEBUF(FaceName const&);
};

template<>
struct HashKey<FONTNAMEBUF> {
    static unsigned int hash(FONTNAMEBUF const&);
    static bool equal(FONTNAMEBUF const&, FONTNAMEBUF const&);
};

/// A face that has a certain name.
struct FONTNAMEENTRY {
    unsigned int CHARSETID; ///< of the face, without CHARSET_AS_UNICODE
    FontFace* face;
};

/// Whether GDIFONTINFOtag::uniqueFontId is set, as it is for the fonts of documents. 0 and 0xFFFFFFFF stand for none.
constexpr bool isUniqueFontId(unsigned int id)
{
    return id != 0 && id != 0xFFFFFFFF;
}

/// What font maps have in common: it owns faces, strikes and fonts, and finds faces by id, name and character set. You need a
/// FontTrackerTTF, which has a font library to search. One thread at a time may use it.
class FontTracker : public UQFontMap {
public:
    FontTracker();
    FontTracker(FontTracker const&) = delete;
    FontTracker& operator=(FontTracker const&) = delete;

    /// Copies a face of another font map, and the font with it, and returns its id for getFontFace(). Requests don't find it. Faces of two
    /// font libraries may have the same id, so keep a map for each library. Returns 0 for a face that is no TrueType font.
    unsigned int addFontFace(FontFace*) override;
    FontFace* getFontFace(unsigned int id) override;
    FontStrike* getFontStrike(GDIFONTINFOtag const*) override;
    FontStrike* swapFontStrike(GDIFONTINFOtag const*, FontFace*) override;
    /// Returns null. FontLibrary::findFontFace() is what searches.
    FontFace* findFontFace(GDIFONTINFOtag const*) override { return nullptr; }
    FontStrike* provideFontStrike(GDIFONTINFOtag const*) override;
    unsigned int sizeFontFace() override { return m_faceMap.size(); }
    unsigned int sizeFontStrike() override { return m_strikeMap.size(); }
    // In spite of their names these do nothing: see FontLibrary::removeFont().
    unsigned int embedFonts() override { return 0; }
    unsigned short removeFont(unsigned int) override { return 0; }
    unsigned int deleteFontFace(FontFace*) override { return 0; }
    ~FontTracker() override;
    unsigned short peekFontFace(unsigned int id) override { return m_faceMap.containsKey(id); }
    bool needsFontEnumeration() override { return true; }
    unsigned short enumerate() override { return 1; }
    FontFace* newFontFace(GDIFONTINFOtag const*, TTFFont*, int cmapIndex, int id) override;
    FontStrike* newFontStrike(GDIFONTINFOtag const*, FontFace*) override;
    unsigned int addFontStrike(FontStrike*) override;
    unsigned short peekFontStrike(unsigned int hash) override { return m_strikeMap.containsKey(hash); }

    /// Lets requests find a face of m_faceMap by its names and its character set.
    void addFaceToHashes(GDIFONTINFOtag*, FontFace*);
    /// Requests don't find the face any more, and its strikes are deleted. So is a document's font: don't use its other faces, but delete
    /// them, too. The face itself stays, also in m_faceMap.
    void removeFaceFromHashes(FontFace*);

    // These find a face for a request, or return null (FontTrackerMatch.cpp). The face learns how it was found. Fonts of documents are only
    // found by requests with their id. With `anyStyle` the request's weight and style don't count.

    /// Goes by the unique font id, which must be set.
    FontFace* getUFIDMatch(GDIFONTINFOtag*);
    /// If all faces with the name have another style, it is the first of them.
    FontFace* getNameMatch(GDIFONTINFOtag*, short anyStyle);
    /// Like getNameMatch(), for a name that stands in for the one that was asked for: plain text gets no bold or italic face by that.
    FontFace* getStandIn(GDIFONTINFOtag*, short anyStyle);
    /// Gives the best face for plain text in the request's character set. If the request is for Unicode, or for a character that no face of
    /// its set has, all sets are searched.
    FontFace* getCharSetMatch(GDIFONTINFOtag*, short anyStyle);
    /// Like getCharSetMatch(), but searches only the request's own character set.
    FontFace* getCharSetMatchHelper(GDIFONTINFOtag*, short anyStyle);

    HashMap<unsigned int, FontFace*> m_faceMap;     ///< by font id; owned
    HashMap<unsigned int, FontStrike*> m_strikeMap; ///< by FontStrike::hash(); owned
    std::unique_ptr<TTFFontLibrary> m_fontCache;
    FontLibrary* m_fontLibrary = nullptr; ///< null when no font library uses this map
    HashMap<FONTNAMEBUF, std::vector<FONTNAMEENTRY>> m_nameMap;
    HashMap<unsigned int, std::vector<FontFace*>> m_charsetMap; ///< by character set, without CHARSET_AS_UNICODE

protected:
    /// Makes a strike of the face and registers it. Null for a null face.
    FontStrike* addStrikeOf(FontFace*, GDIFONTINFOtag const*);

private:
    /// The request's strike, or null. `key` becomes its place in m_strikeMap, or the place for a new one.
    FontStrike* findStrike(GDIFONTINFOtag const& request, unsigned int& key);
};

/// Iterators over the faces and the strikes of a font map. One can't go on when faces or strikes come or go.
struct FontTrackerIterators {
    explicit FontTrackerIterators(FontTracker const&);

    FontTracker const& tracker;
    HashMapValueIterator<unsigned int, FontFace*> faces;
    HashMapValueIterator<unsigned int, FontStrike*> strikes;
    HashMapKeyIterator<unsigned int, FontFace*> faceIds;
    HashMapKeyIterator<unsigned int, FontStrike*> strikeHashes;
    /// The ids of the faces in ascending order. The first call sorts them.
    HashMapSortedKeyIterator<unsigned int, FontFace*>& sortedFaceIds();

private:
    std::unique_ptr<HashMapSortedKeyIterator<unsigned int, FontFace*>> m_sortedFaceIds;
};

}
