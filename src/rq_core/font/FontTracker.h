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

/// A face name as the key of an index: in lower case.
struct FONTNAMEBUF : FaceName {
    FONTNAMEBUF() = default;
    explicit FONTNAMEBUF(FaceName const&);
};

template<>
struct HashKey<FONTNAMEBUF> {
    static unsigned int hash(FONTNAMEBUF const&);
    static bool equal(FONTNAMEBUF const&, FONTNAMEBUF const&);
};

struct FONTNAMEENTRY {
    unsigned int CHARSETID; ///< without CHARSET_AS_UNICODE
    FontFace* face;
};

/// Whether an id names a font that came with a document.
constexpr bool isUniqueFontId(unsigned int id)
{
    return id != 0 && id != 0xFFFFFFFF;
}

/// The registry behind a font map: it owns the faces, the strikes and the fonts, and finds faces by id, name and character set. Font
/// libraries use its members directly; they need a FontTrackerTTF. All of it is for one thread at a time.
class FontTracker : public UQFontMap {
public:
    FontTracker();
    FontTracker(FontTracker const&) = delete;
    FontTracker& operator=(FontTracker const&) = delete;

    /// Adds nothing and returns 0 when the face is no TrueType font. A copied face is found by its id only.
    unsigned int addFontFace(FontFace*) override;
    FontFace* getFontFace(unsigned int id) override;
    FontStrike* getFontStrike(GDIFONTINFOtag const*) override;
    FontStrike* swapFontStrike(GDIFONTINFOtag const*, FontFace*) override;
    /// Finds nothing: that is for the classes below.
    FontFace* findFontFace(GDIFONTINFOtag const*) override { return nullptr; }
    FontStrike* provideFontStrike(GDIFONTINFOtag const*) override;
    unsigned int sizeFontFace() override { return m_faceMap.size(); }
    unsigned int sizeFontStrike() override { return m_strikeMap.size(); }
    // Font libraries remove fonts themselves: these do nothing.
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

    /// Makes a face of m_faceMap known by its names and its character set.
    void addFaceToHashes(GDIFONTINFOtag*, FontFace*);
    /// Forgets these again, deletes the face's strikes, and its font when that has a unique id: the font's other faces can't be asked for
    /// anything that the font knows then. The face itself stays, also in m_faceMap.
    void removeFaceFromHashes(FontFace*);

    // These give a registered face and tell it how it was found, or null (FontTrackerMatch.cpp). The fonts of documents are only for
    // requests with their id. With `anyStyle` the request's weight and style don't count.

    /// By the unique font id, which must be set.
    FontFace* getUFIDMatch(GDIFONTINFOtag*);
    FontFace* getNameMatch(GDIFONTINFOtag*, short anyStyle);
    /// The face that comes closest to plain text, regular or bold, and has Latin letters where no other ones are asked for. Tries all
    /// character sets when the request is for Unicode, or for a character that its own set hasn't.
    FontFace* getCharSetMatch(GDIFONTINFOtag*, short anyStyle);
    /// Tries just that of the request.
    FontFace* getCharSetMatchHelper(GDIFONTINFOtag*, short anyStyle);

    HashMap<unsigned int, FontFace*> m_faceMap;     ///< by font id; owned
    HashMap<unsigned int, FontStrike*> m_strikeMap; ///< by FontStrike::hash(); owned
    std::unique_ptr<TTFFontLibrary> m_fontCache;
    FontLibrary* m_fontLibrary = nullptr; ///< the one that uses this; null before and after
    HashMap<FONTNAMEBUF, std::vector<FONTNAMEENTRY>> m_nameMap;
    HashMap<unsigned int, std::vector<FontFace*>> m_charsetMap; ///< without CHARSET_AS_UNICODE

protected:
    /// Registers a new strike of the face, which may be null, as the result then.
    FontStrike* addStrikeOf(FontFace*, GDIFONTINFOtag const*);

private:
    /// Null when the request has none; `key` is where it is filed, or where a new one goes.
    FontStrike* findStrike(GDIFONTINFOtag const& request, unsigned int& key);
};

/// Walks over what a tracker has. Each walk ends when its map changes.
struct FontTrackerIterators {
    explicit FontTrackerIterators(FontTracker const&);

    FontTracker const& tracker;
    HashMapValueIterator<unsigned int, FontFace*> faces;
    HashMapValueIterator<unsigned int, FontStrike*> strikes;
    HashMapKeyIterator<unsigned int, FontFace*> faceIds;
    HashMapKeyIterator<unsigned int, FontStrike*> strikeHashes;
    /// The faces' ids in ascending order, which takes a while when there are many.
    HashMapSortedKeyIterator<unsigned int, FontFace*>& sortedFaceIds();

private:
    std::unique_ptr<HashMapSortedKeyIterator<unsigned int, FontFace*>> m_sortedFaceIds;
};

}
