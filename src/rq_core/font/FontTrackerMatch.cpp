#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontTracker.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"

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

GDIFONTINFOtag infoOf(FontFace& face)
{
    GDIFONTINFOtag info{};
    face.getFontInfo(&info);
    return info;
}

/// The fonts of documents are only for requests that name them.
bool isFor(GDIFONTINFOtag const& request, FontFace& face)
{
    unsigned int const id = infoOf(face).uniqueFontId;
    return !isUniqueFontId(id) || id == request.uniqueFontId;
}

struct Found {
    FontFace* face = nullptr;
    UQFontFace::FontDiscoveryType type = UQFontFace::NOT_CHOSEN;
};

/// Among the faces with the right name. One that has the right style and character is the answer, else the last in a style that comes near.
Found findByStyle(std::vector<FONTNAMEENTRY> const& entries, GDIFONTINFOtag const& request, WantedStyle const& wanted)
{
    unsigned int const charset = request.charset & ~THROUGH_UNICODE;
    bool const hasId = isUniqueFontId(request.uniqueFontId);
    FontFace* withId = nullptr;
    Found found;
    for (auto const& [entryCharset, face] : entries) {
        if (hasId ? infoOf(*face).uniqueFontId != request.uniqueFontId : !isFor(request, *face))
            continue;
        if (hasId)
            withId = face;
        if (request.charset != UNICODE_CHARSET && entryCharset != charset)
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

}

FontFace* FontTracker::getUFIDMatch(GDIFONTINFOtag* request)
{
    unsigned int const charset = CharMapUtils::getUnknownCharSet(request->charset & ~THROUGH_UNICODE);
    FontFace* found = nullptr;
    for (FontTrackerIterators all(*this); all.faces.hasNext();) {
        FontFace* const face = all.faces.next();
        GDIFONTINFOtag const info = infoOf(*face);
        if (info.uniqueFontId != request->uniqueFontId)
            continue;
        found = face;
        if (charset == UNICODE_CHARSET || (info.charset & ~THROUGH_UNICODE) == charset)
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
    auto const* const faces = m_charsetMap.find(request->charset);
    if (!faces)
        return nullptr;
    WantedStyle const wanted(*request, anyStyle != 0);
    Found found;
    for (FontFace* const face : *faces) {
        if (!isFor(*request, *face))
            continue;
        if (wanted.isAny || wanted.fits(*face)) {
            if (hasRequiredCharacter(*face, *request)) {
                found = {face, wanted.isAny ? UQFontFace::CHARACTER_SET_IN_OTHER_STYLE : UQFontFace::CHARACTER_SET};
                break;
            }
        } else if (request->requiredCharacter == 0) {
            found = {face, UQFontFace::CHARACTER_SET_IN_OTHER_STYLE};
        }
    }
    if (found.face)
        found.face->setFontDiscoveryType(found.type);
    return found.face;
}

FontFace* FontTracker::getCharSetMatch(GDIFONTINFOtag* request, short anyStyle)
{
    if (FontFace* const face = getCharSetMatchHelper(request, anyStyle))
        return face;
    if (request->charset != UNICODE_CHARSET && request->requiredCharacter == 0)
        return nullptr;
    GDIFONTINFOtag other = *request;
    for (HashMapKeyIterator<unsigned int, std::vector<FontFace*>> charsets(m_charsetMap); charsets.hasNext();) {
        other.charset = charsets.next();
        if (FontFace* const face = getCharSetMatchHelper(&other, anyStyle))
            return face;
    }
    return nullptr;
}

}
