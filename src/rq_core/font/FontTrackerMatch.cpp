#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/font/tables/TTFTablePost.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace qel {

namespace {

/// The style that a request asks for. With `any` it doesn't matter.
struct WantedStyle {
    WantedStyle(GDIFONTINFOtag const& request, bool any)
        : isAny(any)
        , isBold(!any && request.weight >= 600)
        , isItalic(!any && request.style != ANY_STYLE && request.style & 1)
    {
    }
    bool fits(FontFace& face) const { return isAny || (face.isBold() == isBold && face.isItalic() == isItalic); }

    static constexpr unsigned int ANY_STYLE = 0xFFFFFFFF;
    bool isAny;
    bool isBold;
    bool isItalic;
};

bool hasRequiredCharacter(FontFace& face, GDIFONTINFOtag const& request)
{
    return request.requiredCharacter == 0 || face.hasCharacter(request.requiredCharacter);
}

/// False for a document's font, unless the request has its id.
bool isFor(GDIFONTINFOtag const& request, FontFace& face)
{
    unsigned int const id = face.fontInfo().uniqueFontId;
    return !isUniqueFontId(id) || id == request.uniqueFontId;
}

struct Found {
    FontFace* face = nullptr;
    UQFontFace::FontDiscoveryType type = UQFontFace::NOT_CHOSEN;
};

/// Chooses from the faces with the right name: the first that has the right style and the required character. When no character is
/// required, a face in another style will do. But if it is bold or italic and the request isn't for that, it must have the requested name,
/// not one that stands in for it: whoever asks for "Book Bold" may have left out the style.
Found findByStyle(std::vector<FONTNAMEENTRY> const& entries, GDIFONTINFOtag const& request, WantedStyle const& wanted, bool isStandIn)
{
    unsigned int const charset = request.charset & ~CHARSET_AS_UNICODE;
    bool const hasId = isUniqueFontId(request.uniqueFontId);
    FontFace* withId = nullptr;
    FontFace* similar = nullptr;
    FontFace* regular = nullptr;
    FontFace* other = nullptr;
    for (auto const& [entryCharset, face] : entries) {
        if (hasId ? face->fontInfo().uniqueFontId != request.uniqueFontId : !isFor(request, *face))
            continue;
        if (hasId)
            withId = face;
        if (request.charset != CHARSET_UNICODE && entryCharset != charset)
            continue;
        if (wanted.fits(*face) && hasRequiredCharacter(*face, request))
            return {face, hasId ? UQFontFace::UNIQUE_FONT_ID : wanted.isAny ? UQFontFace::NAME_IN_OTHER_STYLE : UQFontFace::EXACT_NAME};
        if (request.requiredCharacter != 0)
            continue;
        bool const isBold = face->isBold();
        bool const isItalic = face->isItalic();
        if ((isBold && wanted.isBold) || (isItalic && wanted.isItalic))
            similar = face;
        else if (!isBold && !isItalic)
            regular = regular ? regular : face;
        else
            other = other ? other : face;
    }
    if (withId)
        return {withId, UQFontFace::UNIQUE_FONT_ID};
    if (similar || regular)
        return {similar ? similar : regular, UQFontFace::NAME_IN_OTHER_STYLE};
    return {isStandIn ? nullptr : other, UQFontFace::NAME_IN_OTHER_STYLE};
}

FontFace* findByName(FontTracker& tracker, GDIFONTINFOtag const& request, short anyStyle, bool isStandIn)
{
    auto const* const entries = tracker.m_nameMap.find(FONTNAMEBUF(FaceName(request.faceName)));
    if (!entries)
        return nullptr;
    auto const [face, type] = findByStyle(*entries, request, WantedStyle(request, anyStyle != 0), isStandIn);
    if (face) {
        face->setFontDiscoveryType(type);
        face->setFontDiscoveryName(FaceName(request.faceName));
    }
    return face;
}

/// A face with another name than the request's.
struct Candidate {
    Found found;
    int distance = INT_MAX; ///< 0 for a face that is just right
};

constexpr int NO_TEXT = 10000;

/// A letter that is likely to be in the text that the face is for. 0 when the request doesn't tell.
unsigned short likelyLetter(GDIFONTINFOtag const& request)
{
    return request.requiredCharacter < 256 ? FontLibrary::letterOf(request.charset) : request.requiredCharacter;
}

/// Whether the font is made for Chinese, Japanese or Korean. Its letters of other scripts are often as wide as those.
bool isEastAsian(UQFontFaceWhite& face)
{
    constexpr unsigned int EAST_ASIAN_CODE_PAGES = 0x003E0000;
    unsigned int codePages = 0, others;
    return face.getCodePageRange(codePages, others) && codePages & EAST_ASIAN_CODE_PAGES;
}

/// How much it counts when all characters are equally wide.
int monospacedDistance(UQFontFaceWhite& face)
{
    constexpr int NO_FIT = 1, MONOSPACED = 9; // PANOSE digits
    int const proportion = face.getPanProportion();
    if (proportion > NO_FIT)
        return proportion == MONOSPACED ? 1000 : 0;
    // PANOSE says nothing, but the table post may. This is less than for East Asian fonts: their Cyrillic letters are even wider.
    TTFFont const* const font = face.getTTFFont();
    TTFTablePost* const post = font ? font->m_post : nullptr;
    return post && post->InitialRead() && post->isFixedPitch ? 550 : 0;
}

/// How unfit the face is for plain text in the wanted weight.
int distanceOf(FontFace& face, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    constexpr unsigned short FIRST_EAST_ASIAN_LETTER = 0x1100;
    constexpr int USUAL_WIDTH = 5;
    constexpr int REGULAR = 400, BOLD = 700, NEARLY_BOLD = 100;
    UQFontFaceWhite* const white = face.getWhiteInterface();
    if (!white)
        return 0;
    // Fonts for formulas have very high lines, for their large brackets.
    int const lineHeight = white->getWinAscent() + white->getWinDescent();
    int const textHeight = white->getTypoAscender() - white->getTypoDescender();
    int distance = face.isSymbolEncoding() || lineHeight > 2 * textHeight ? NO_TEXT : 0;
    distance += monospacedDistance(*white);
    if (likelyLetter(request) < FIRST_EAST_ASIAN_LETTER && isEastAsian(*white))
        distance += 600; // more than any weight
    distance += 100 * std::abs(white->getWidthClass() - USUAL_WIDTH);
    if (wanted.isAny)
        return distance;
    int const weight = white->getWeightClass();
    // The bold faces of some families weigh only 600. They count as bold, so that regular and bold text come from one family.
    return distance + (wanted.isBold ? std::max(0, std::abs(weight - BOLD) - NEARLY_BOLD) : std::abs(weight - REGULAR));
}

/// Whether the face has no letters for the text. Many fonts say that they serve a script although they don't: those for Bengali have only
/// the punctuation of Devanagari.
bool lacksLetters(FontFace& face, GDIFONTINFOtag const& request)
{
    unsigned short const letter = likelyLetter(request);
    UQFontFaceWhite* const white = letter ? face.getWhiteInterface() : nullptr;
    if (!white)
        return false;
    // `letter` is Unicode. In a face with another encoding only ASCII letters can be looked up.
    bool const isUnicode = white->getPlatform() == FontPlatform::WINDOWS && white->getEncoding() == WindowsEncoding::UNICODE;
    return (isUnicode || letter < 0x80) && white->getCharGlyphIndex(letter) == 0;
}

/// The best face of a character set. When the request requires a character, only faces that have it count, and only those in the right
/// style.
Candidate findByCharset(FontTracker& tracker, unsigned int charset, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    constexpr int IN_OTHER_STYLE = 100000;
    auto const* const faces = tracker.m_charsetMap.find(charset);
    Candidate best;
    for (std::size_t i = 0; faces && i < faces->size() && best.distance > 0; ++i) {
        FontFace& face = *(*faces)[i];
        bool const fits = wanted.fits(face);
        if (!isFor(request, face) || (!fits && request.requiredCharacter != 0))
            continue;
        int distance = distanceOf(face, request, wanted) + (fits ? 0 : IN_OTHER_STYLE);
        // Of equally good faces the first one wins; among those in a wrong style the last.
        auto const isCloser = [&] { return fits ? distance < best.distance : distance <= best.distance; };
        if (isCloser() && lacksLetters(face, request)) // asked last, since it reads the font's characters
            distance += NO_TEXT;
        if (isCloser() && hasRequiredCharacter(face, request)) {
            bool const isExact = fits && !wanted.isAny;
            best = {{&face, isExact ? UQFontFace::CHARACTER_SET : UQFontFace::CHARACTER_SET_IN_OTHER_STYLE}, distance};
        }
    }
    return best;
}

FontFace* marked(Found const& found)
{
    if (found.face)
        found.face->setFontDiscoveryType(found.type);
    return found.face;
}

}

FontFace* FontTracker::getUFIDMatch(GDIFONTINFOtag* request)
{
    unsigned int const charset = CharMapUtils::getUnknownCharSet(request->charset & ~CHARSET_AS_UNICODE);
    FontFace* found = nullptr;
    for (FontTrackerIterators all(*this); all.faces.hasNext();) {
        FontFace* const face = all.faces.next();
        GDIFONTINFOtag const info = face->fontInfo();
        if (info.uniqueFontId != request->uniqueFontId)
            continue;
        found = face;
        if (charset == CHARSET_UNICODE || (info.charset & ~CHARSET_AS_UNICODE) == charset)
            break;
    }
    if (found)
        found->setFontDiscoveryType(UQFontFace::UNIQUE_FONT_ID);
    return found;
}

FontFace* FontTracker::getNameMatch(GDIFONTINFOtag* request, short anyStyle)
{
    return findByName(*this, *request, anyStyle, false);
}

FontFace* FontTracker::getStandIn(GDIFONTINFOtag* request, short anyStyle)
{
    return findByName(*this, *request, anyStyle, true);
}

FontFace* FontTracker::getCharSetMatchHelper(GDIFONTINFOtag* request, short anyStyle)
{
    return marked(findByCharset(*this, request->charset, *request, WantedStyle(*request, anyStyle != 0)).found);
}

FontFace* FontTracker::getCharSetMatch(GDIFONTINFOtag* request, short anyStyle)
{
    WantedStyle const wanted(*request, anyStyle != 0);
    Candidate best;
    auto const search = [&](unsigned int charset) {
        Candidate const other = findByCharset(*this, charset, *request, wanted);
        if (other.distance < best.distance)
            best = other;
    };
    search(request->charset);
    if (request->charset == CHARSET_UNICODE || (!best.found.face && request->requiredCharacter != 0)) {
        search(CHARSET_WESTERN); // first, so that the answer stays the same when fonts for other scripts are installed
        HashMapKeyIterator<unsigned int, std::vector<FontFace*>> charsets(m_charsetMap);
        while (best.distance > 0 && charsets.hasNext())
            search(charsets.next());
    }
    return marked(best.found);
}

}
