#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

namespace qel {

namespace {

/// What a request says about the style. Without a wish, regular faces are as good as any.
struct WantedStyle {
    WantedStyle(GDIFONTINFOtag const& request, bool any)
        : isAny(any)
        , isBold(!any && request.weight >= 600)
        , isItalic(!any && request.style != ANY_STYLE && request.style & 1)
    {
    }
    bool fits(FontFace& face) const { return face.isBold() == isBold && face.isItalic() == isItalic; }

    static constexpr unsigned int ANY_STYLE = 0xFFFFFFFF;
    bool isAny;
    bool isBold;
    bool isItalic;
};

bool hasRequiredCharacter(FontFace& face, GDIFONTINFOtag const& request)
{
    return request.requiredCharacter == 0 || face.hasCharacter(request.requiredCharacter);
}

/// The fonts of documents are only for requests that name them.
bool isFor(GDIFONTINFOtag const& request, FontFace& face)
{
    unsigned int const id = face.fontInfo().uniqueFontId;
    return !isUniqueFontId(id) || id == request.uniqueFontId;
}

struct Found {
    FontFace* face = nullptr;
    UQFontFace::FontDiscoveryType type = UQFontFace::NOT_CHOSEN;
};

/// Among the faces with the right name. One that has the right style and character is the answer, else the last in a style that comes near.
Found findByStyle(std::vector<FONTNAMEENTRY> const& entries, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    unsigned int const charset = request.charset & ~CHARSET_AS_UNICODE;
    bool const hasId = isUniqueFontId(request.uniqueFontId);
    FontFace* withId = nullptr;
    Found found;
    for (auto const& [entryCharset, face] : entries) {
        if (hasId ? face->fontInfo().uniqueFontId != request.uniqueFontId : !isFor(request, *face))
            continue;
        if (hasId)
            withId = face;
        if (request.charset != CHARSET_UNICODE && entryCharset != charset)
            continue;
        if (wanted.isAny || wanted.fits(*face)) {
            if (hasRequiredCharacter(*face, request)) {
                found = {face, wanted.isAny ? UQFontFace::NAME_IN_OTHER_STYLE : UQFontFace::EXACT_NAME};
                break;
            }
        } else if (request.requiredCharacter == 0) {
            bool const isBold = face->isBold();
            bool const isItalic = face->isItalic();
            bool const isRegular = !isBold && !isItalic;
            if (isRegular ? !found.face : (isBold && wanted.isBold) || (isItalic && wanted.isItalic))
                found = {face, UQFontFace::NAME_IN_OTHER_STYLE};
        }
    }
    return withId ? Found{withId, UQFontFace::UNIQUE_FONT_ID} : found;
}

/// A face that has nothing to do with the name that was asked for.
struct Candidate {
    Found found;
    int distance = INT_MAX; ///< 0 for a face as it is wanted
};

constexpr int NO_TEXT = 10000;

/// A letter that the text has that the request is most likely for; 0 when there is no telling.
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

/// How far the face is from plain text, regular or bold.
int distanceOf(FontFace& face, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    constexpr unsigned short FIRST_EAST_ASIAN_LETTER = 0x1100;
    constexpr int MONOSPACED = 9; // a PANOSE digit
    constexpr int USUAL_WIDTH = 5;
    constexpr int REGULAR = 400, BOLD = 700, NEARLY_BOLD = 100;
    UQFontFaceWhite* const white = face.getWhiteInterface();
    if (!white)
        return 0;
    // Fonts for formulas make lines three times as high as their text is.
    int const lineHeight = white->getWinAscent() + white->getWinDescent();
    int const textHeight = white->getTypoAscender() - white->getTypoDescender();
    int distance = face.isSymbolEncoding() || lineHeight > 2 * textHeight ? NO_TEXT : 0;
    if (white->getPanProportion() == MONOSPACED)
        distance += 1000;
    if (likelyLetter(request) < FIRST_EAST_ASIAN_LETTER && isEastAsian(*white))
        distance += 600; // more than any weight
    distance += 100 * std::abs(white->getWidthClass() - USUAL_WIDTH);
    if (wanted.isAny)
        return distance;
    int const weight = white->getWeightClass();
    // Some families have a lighter bold than others: it goes with their regular face all the same.
    return distance + (wanted.isBold ? std::max(0, std::abs(weight - BOLD) - NEARLY_BOLD) : std::abs(weight - REGULAR));
}

/// Whether the face lacks the letters that the request is most likely for. Many fonts for other scripts have no Latin ones, and fonts for
/// Bengali say that they serve Devanagari, since they have its punctuation.
bool lacksLetters(FontFace& face, GDIFONTINFOtag const& request)
{
    unsigned short const letter = likelyLetter(request);
    UQFontFaceWhite* const white = letter ? face.getWhiteInterface() : nullptr;
    if (!white)
        return false;
    // In other encodings only ASCII has the codes that it has in Unicode.
    bool const isUnicode = white->getPlatform() == FontPlatform::WINDOWS && white->getEncoding() == WindowsEncoding::UNICODE;
    return (isUnicode || letter < 0x80) && white->getCharGlyphIndex(letter) == 0;
}

/// The closest face of a character set. A required character must be there, and then the style must be right, too.
Candidate findByCharset(FontTracker& tracker, unsigned int charset, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    constexpr int IN_OTHER_STYLE = 100000;
    auto const* const faces = tracker.m_charsetMap.find(charset);
    Candidate best;
    for (std::size_t i = 0; faces && i < faces->size() && best.distance > 0; ++i) {
        FontFace& face = *(*faces)[i];
        bool const fits = wanted.isAny || wanted.fits(face);
        if (!isFor(request, face) || (!fits && request.requiredCharacter != 0))
            continue;
        int distance = distanceOf(face, request, wanted) + (fits ? 0 : IN_OTHER_STYLE);
        // Of several in another style it is the last.
        auto const isCloser = [&] { return fits ? distance < best.distance : distance <= best.distance; };
        if (isCloser() && lacksLetters(face, request)) // which takes a while to find out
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
    auto const* const entries = m_nameMap.find(FONTNAMEBUF(FaceName(request->faceName)));
    if (!entries)
        return nullptr;
    auto const [face, type] = findByStyle(*entries, *request, WantedStyle(*request, anyStyle != 0));
    if (face) {
        face->setFontDiscoveryType(type);
        face->setFontDiscoveryName(FaceName(request->faceName));
    }
    return face;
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
        search(CHARSET_WESTERN); // first, so that a font for another script changes nothing
        HashMapKeyIterator<unsigned int, std::vector<FontFace*>> charsets(m_charsetMap);
        while (best.distance > 0 && charsets.hasNext())
            search(charsets.next());
    }
    return marked(best.found);
}

}
