/*
 * Finds the face for a request, going from the font that was asked for to ever looser substitutes.
 * findFontFace() clears the fields that don't count, takes a kept answer or has resolve() work out
 * a new one, and repeats this with the required character when the first face lacks it. How a face
 * was found is noted in the face itself, where a later search may overwrite it, so the code saves
 * these notes or sets them again. m_requestCache, m_missingCharacters and m_edition carry results
 * from one request to the next.
 */
#include "rq_core/font/FontLibrary.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/font/font_aliases.h"
#include "rq_core/font/tables/StandardFields.h"
#include "rq_core/util/ByteOrder.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Utf16Literal.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/CharMapUtils.h"
#include "rq_core/win32v/rqcore/fs/font_substitution.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/vectors.h"

#include <memory>

namespace qel {

namespace {

/// Whether the character is in the private use area. There each font has characters of its own, so no other font can stand in.
bool isPrivate(unsigned short character)
{
    return character >= 0xE000 && character <= 0xF8FF;
}

/// Whether this answer will do when the request also requires a character. 0 stands for none.
bool serves(FFINFO const& answer, unsigned short character)
{
    // The face must not be null; findFontFace() checks that. A substitute passes without a private
    // character, but a face that was really asked for doesn't, and a second search follows.
    return character == 0 || answer.face->isSymbolFont() || (answer.substituted && isPrivate(character))
        || answer.face->hasCharacter(character);
}

}

FontFace* FontLibrary::findFontFace(GDIFONTINFOtag const* request)
{
    unsigned int const shortages = TTFDiskFile::shortages();
    unsigned short const character = request->requiredCharacter;
    GDIFONTINFOtag wanted = *request;
    fixupInfo(&wanted);
    // Requests that differ only in the character share this answer: Arial with U+0041 and Arial
    // with U+0416 both look up the entry for character 0. Only a face that lacks the character
    // costs a second entry.
    FFINFO answer = answerTo(wanted, {}); // at first without the character
    if (answer.face && !serves(answer, character)) {
        wanted.requiredCharacter = character;
        answer = answerTo(wanted, answer);
    }
    if (TTFDiskFile::shortages() != shortages) { // a font that couldn't be read may suit better next time
        ++m_edition;
        m_requestCache.clear();
        m_missingCharacters.reset();
    }
    if (answer.face)
        answer.face->setFontDiscoveryType(answer.type); // another request may have found the face in another way since
    return answer.face;
}

FFINFO FontLibrary::answerTo(GDIFONTINFOtag const& wanted, FFINFO otherwise)
{
    FFINFO const* const kept = m_requestCache.find(wanted);
    return kept ? *kept : newAnswerTo(wanted, otherwise);
}

FFINFO FontLibrary::newAnswerTo(GDIFONTINFOtag const& wanted, FFINFO otherwise)
{
    constexpr unsigned int MOST_ANSWERS = 10'000;
    unsigned short const character = wanted.requiredCharacter;
    if (m_missingCharacters[character])
        return otherwise;
    // When this number changes during resolve(), for instance because checkDatabase() couldn't
    // read the database, the answer is provisional: it is returned but not kept.
    unsigned int const edition = m_edition;
    WString const name = otherwise.face ? otherwise.face->getFontDiscoveryName() : nullptr;
    FFINFO answer = resolve(wanted);
    if (!answer.face)
        return otherwise;
    if (character == 0 || answer.face->hasCharacter(character)) {
        answer.type = answer.face->getFontDiscoveryType();
    } else {
        // The character isn't 0 here, and for such requests findFontFace() passes an answer that
        // has a face. Keeping that answer under the request with the character spares the search
        // next time.
        answer = otherwise;
        answer.face->setFontDiscoveryName(name.value()); // the search may have found this face by another one
    }
    // Dropping everything bounds the memory. Answers that are still wanted are worked out again.
    if (m_requestCache.size() >= MOST_ANSWERS)
        m_requestCache.clear();
    if (m_edition == edition)
        m_requestCache.put(wanted, answer);
    return answer;
}

void FontLibrary::fixupInfo(GDIFONTINFOtag* info)
{
    constexpr unsigned int FIRST_ENCODING_OF_UNICODE = 0x17D10000;
    constexpr unsigned int LAST_ENCODING_OF_UNICODE = 0x17D70000;

    setFaceName(info->faceName, FaceName(info->faceName));
    // The whole request is the key of the cache. With these fields cleared, requests for the sizes
    // 240 and 480 share one answer.
    info->unused132 = 0;
    info->size = 0;
    info->unused148 = 0;
    info->unused152 = 0;
    info->requiredCharacter = 0;
    if ((info->charset >= FIRST_ENCODING_OF_UNICODE && info->charset <= LAST_ENCODING_OF_UNICODE)
        || info->charset == CHARSET_MACINTOSH_ROMAN)
        info->charset = CHARSET_UNICODE;
}

FFINFO FontLibrary::checkFontCache(GDIFONTINFOtag key)
{
    FFINFO const* const answer = m_requestCache.find(key);
    return answer ? *answer : FFINFO{};
}

FFINFO FontLibrary::resolve(GDIFONTINFOtag wanted)
{
    if (isUniqueFontId(wanted.uniqueFontId)) {
        if (FontFace* const own = ifUsable(findFontFaceHelper(&wanted, 1, 0), UQFontFace::UNIQUE_FONT_ID))
            return {own, 0};
        wanted.uniqueFontId = 0; // the document's font isn't there (yet, or any more): look for the name
    }
    FontFace* candidate = findFontFaceHelper(&wanted, 0, 0);
    unsigned short const character = wanted.requiredCharacter;
    if (!candidate && character != 0) {
        candidate = findFontFaceHelper(&wanted, 0, 1); // better the character in another style than a box
        if (!candidate) {
            // After this, newAnswerTo() returns its fallback at once for the character, whatever
            // font is asked for, until the marks are reset.
            m_missingCharacters.set(character);
            return {};
        }
    }
    auto const type = candidate ? candidate->getFontDiscoveryType() : UQFontFace::NOT_CHOSEN;
    // A face that was found in another way, such as by its character set, is only a candidate:
    // substitutes for the name are tried before it.
    bool const isMeant = type == UQFontFace::EXACT_NAME || type == UQFontFace::NAME_IN_OTHER_STYLE;
    if (isMeant && isUsable(candidate))
        return {candidate, 0};

    // No other font can supply this character, so requiring it would only keep good substitutes
    // out. findLastResort() still gets it as an argument of its own.
    if (isPrivate(character))
        wanted.requiredCharacter = 0;
    FontFace* face = findSubstitute(wanted);
    if (!face)
        face = ifUsable(candidate, type); // the searches above may have changed its type
    if (!face)
        face = findLastResort(wanted, character);
    if (!face)
        face = findAnyFace(wanted);
    return {face, 1};
}

FontFace* FontLibrary::findFontFaceHelper(GDIFONTINFOtag const* request, short onlyByName, short anyStyle)
{
    GDIFONTINFOtag wanted = *request;
    wanted.charset = CharMapUtils::getUnknownCharSet(wanted.charset & ~CHARSET_AS_UNICODE);
    FontFace* face = isUniqueFontId(wanted.uniqueFontId) ? m_tracker->getUFIDMatch(&wanted) : nullptr;
    if (!face)
        face = onlyByName ? m_tracker->getStandIn(&wanted, anyStyle) : m_tracker->getNameMatch(&wanted, anyStyle);
    // A name that stands in must not fall back on the character set: a name that isn't installed
    // could then still yield some face, and the better names after it would never be tried.
    if (!face && !onlyByName)
        face = m_tracker->getCharSetMatch(&wanted, anyStyle);
    return face;
}

FontFace* FontLibrary::findSubstitute(GDIFONTINFOtag const& wanted)
{
    GDIFONTINFOtag request; // a new copy for each search, which changes it
    // The first hit wins: aliases from the options come before the font stacks, these before the
    // database, and the request's own default face is last.
    FontFace* face = checkAliases(&(request = wanted));
    if (!face)
        face = checkFontStack(&(request = wanted), 0);
    if (!face)
        face = checkDatabase(&(request = wanted));
    if (!face)
        face = checkDefaultFace(&(request = wanted));
    return face;
}

FontFace* FontLibrary::findLastResort(GDIFONTINFOtag wanted, unsigned short character)
{
    setFaceName(wanted.faceName, utf16<"stack_of_last_resort">);
    wanted.charset = CHARSET_UNICODE;
    // There are up to three passes: with the required character in the wanted style, the same in
    // any style, then any style without the character. For character 0 only the first is made.
    GDIFONTINFOtag request = wanted;
    FontFace* face = checkFontStack(&request, 0);
    if (!face && character != 0)
        face = checkFontStack(&(request = wanted), 1);
    if (!face && character != 0) {
        wanted.requiredCharacter = 0;
        face = checkFontStack(&wanted, 1);
    }
    return ifUsable(face, UQFontFace::LAST_RESORT);
}

FontFace* FontLibrary::findAnyFace(GDIFONTINFOtag wanted)
{
    unsigned short const letter = letterOf(CharMapUtils::getUnknownCharSet(wanted.charset & ~CHARSET_AS_UNICODE));
    wanted.charset = CHARSET_UNICODE;
    FontFace* face = nullptr;
    // For Thai the letter is U+0E01, or 3585, and faces are searched for it. Western has A, which
    // is 65, and unknown character sets have 0, so both skip this step.
    if (letter >= 256) { // every face claims to have the characters below
        wanted.requiredCharacter = letter;
        face = m_tracker->getCharSetMatch(&wanted, 0);
        if (!face)
            face = m_tracker->getCharSetMatch(&wanted, 1);
    }
    wanted.requiredCharacter = 0;
    if (!face)
        face = m_tracker->getCharSetMatch(&wanted, 0);
    if (!face)
        return getFirstFontFace();
    face->setFontDiscoveryType(UQFontFace::FIRST_FACE);
    return face;
}

FontFace* FontLibrary::checkAliases(GDIFONTINFOtag* request)
{
    if (!m_hasAliases)
        return nullptr;
    // This must be a copy, because the loop writes aliases into the request. Compared with those,
    // a later entry for the same name would be missed.
    FaceName const name(request->faceName);
    for (int i = 0; HVVECTOR__* const names = fontAliasesAt(m_options.aliases, i); ++i) {
        auto const nameAt = [=](int index) { return static_cast<unsigned short const*>(SPVectorElementAt(names, index)); };
        if (!nameAt(0) || SPStringCompare(nameAt(0), name) != 0)
            continue;
        for (int j = 1; unsigned short const* const alias = nameAt(j); ++j) {
            setFaceName(request->faceName, alias);
            if (FontFace* const face = ifUsable(findFontFaceHelper(request, 1, 0), UQFontFace::ALIAS))
                return face;
        }
    }
    return nullptr;
}

FontFace* FontLibrary::checkFontStack(GDIFONTINFOtag* request, short anyStyle)
{
    unsigned short const** stack = m_fontStack.getStack(FaceName(request->faceName));
    for (; stack && *stack; ++stack) {
        setFaceName(request->faceName, *stack);
        FontFace* face = findFontFaceHelper(request, 1, anyStyle);
        // Aliases are tried only for a stack name that found nothing itself. They overwrite the
        // name in the request, which the next round sets anew.
        if (FontFace* const alias = face ? nullptr : ifUsable(checkAliases(request), UQFontFace::ALIAS_IN_FONT_STACK))
            return alias;
        // The names in stacks are PostScript names, such as "Arial-BoldMT": each belongs to one style. Another face of the family may have
        // the wanted style.
        bool const mayHaveBetter = face && face->getFontDiscoveryType() != UQFontFace::EXACT_NAME && face->hasWhiteInterface();
        // Say the request is for a regular style and the stack name leads to a bold face, with
        // NAME_IN_OTHER_STYLE. The family name then gives the search a chance to find the regular
        // one. When it finds nothing, the first face stays.
        if (char const* const family = mayHaveBetter ? face->getFamilyName() : nullptr) {
            setFaceName(request->faceName, family);
            if (FontFace* const relative = findFontFaceHelper(request, 1, anyStyle))
                face = relative;
        }
        if (ifUsable(face, UQFontFace::FONT_STACK))
            return face;
    }
    return nullptr;
}

FontFace* FontLibrary::checkDatabase(GDIFONTINFOtag* request)
{
    // The flag is shared by all libraries, so one that finds no database spares the others the
    // attempt. Relaxed order will do, as no other data depends on the flag: at worst another
    // thread asks once more.
    if (s_databaseUnavailable.load(std::memory_order_relaxed))
        return nullptr;
    request->charset = CharMapUtils::getUnknownCharSet(request->charset & ~CHARSET_AS_UNICODE);
    FONTMATCHtag match{};
    unsigned int const result = askDatabase(*request, match);
    if (result == FS_NO_DATABASE)
        s_databaseUnavailable.store(true, std::memory_order_relaxed);
    if (result == FS_UNREADABLE || result == FS_OUT_OF_MEMORY)
        ++m_edition; // the database may have a better answer next time, so don't keep this one
    if (result != FS_FOUND)
        return nullptr;
    setFaceName(request->faceName, match.font->faceName);
    return ifUsable(findFontFaceHelper(request, 1, 0), UQFontFace::SUBSTITUTE);
}

unsigned int FontLibrary::askDatabase(GDIFONTINFOtag const& request, FONTMATCHtag& match)
{
    std::unique_ptr<HVHASH__, unsigned int (*)(HVHASH__*)> const installed(SPHashCreate(SPKEY_WIDE), SPHashDestroy);
    if (!installed)
        return FS_OUT_OF_MEMORY;
    // The table gets pointers to the elements of the vector that m_charsetNames holds, so the loop
    // variable has to be a reference: pointers to a copy would be left dangling after each round.
    for (AVAILABLEFONTtag const& font : installedFonts(request.charset)) {
        if (SPHashAddByString(installed.get(), font.faceName, &font, 0, nullptr) != 0)
            return FS_OUT_OF_MEMORY;
    }
    return Win32VFSFindFontSub(&request, installed.get(), &match);
}

std::vector<AVAILABLEFONTtag> const& FontLibrary::installedFonts(unsigned int charset)
{
    auto const known = m_charsetNames.find(charset);
    if (known != m_charsetNames.end())
        return known->second;
    std::vector<AVAILABLEFONTtag> fonts;
    m_tracker->m_faceMap.forEach([&](unsigned int, FontFace* face) {
        GDIFONTINFOtag const info = face->fontInfo();
        // Fonts of documents are left out, as only requests with their id may get them. For
        // CHARSET_UNICODE all installed faces count; otherwise a face registered as CHARSET_GREEK
        // | CHARSET_AS_UNICODE matches CHARSET_GREEK.
        if (isUniqueFontId(info.uniqueFontId) || (charset != CHARSET_UNICODE && (info.charset & ~CHARSET_AS_UNICODE) != charset))
            return;
        FaceName const name(info.faceName);
        // Faces of one font mostly follow each other, so this leaves out most repeated names.
        if (!fonts.empty() && SPStringCompare(fonts.back().faceName, name) == 0)
            return;
        SPStringCopy(fonts.emplace_back().faceName, name);
    });
    return m_charsetNames[charset] = std::move(fonts);
}

FontFace* FontLibrary::checkDefaultFace(GDIFONTINFOtag* request)
{
    if (request->defaultFaceName[0] == 0)
        return nullptr; // an empty name would find the fonts that have none
    setFaceName(request->faceName, FaceName(request->defaultFaceName));
    return ifUsable(findFontFaceHelper(request, 1, 0), UQFontFace::DEFAULT_FACE);
}

FontFace* FontLibrary::getFirstFontFace()
{
    for (HashMapValueIterator<unsigned int, FontFace*> faces(m_tracker->m_faceMap); faces.hasNext();) {
        FontFace* const face = faces.next();
        if (isUniqueFontId(face->fontInfo().uniqueFontId))
            continue;
        face->setFontDiscoveryType(UQFontFace::FIRST_FACE);
        return face;
    }
    return nullptr;
}

FontFace* FontLibrary::ifUsable(FontFace* face, UQFontFace::FontDiscoveryType type)
{
    // A refused face keeps the discovery type it had, since only a face that is returned gets the
    // new one.
    if (!face || !isUsable(face))
        return nullptr;
    face->setFontDiscoveryType(type);
    return face;
}

unsigned short FontLibrary::isUsable(FontFace* face)
{
    // allowRestricted cancels requireEmbeddable, and a face without a file path is exempt from it.
    // The other options are tests of their own, and one that isn't set lets any face pass.
    bool const mustBeEmbeddable = m_options.requireEmbeddable && !m_options.allowRestricted && face->hasFilePath();
    return (!mustBeEmbeddable || face->isEmbeddable()) && (!m_options.requireInstallable || face->isInstallable())
        && (!m_options.requirePreviewAndPrintable || face->isPreviewAndPrintable()) && (!m_options.requireEditable || face->isEditable())
        && (!m_options.requireSystemInstalled || face->isSystemInstalled())
        && (!m_options.requireMetricComplete || face->isMetricComplete()) && (!m_options.requireFilePath || face->hasFilePath());
}

unsigned short FontLibrary::isNameMatch(unsigned short const* name, FontFace* face)
{
    if (!name || *name == 0 || !face)
        return 0;
    UQFontFaceWhite* const white = face->getWhiteInterface();
    // The platform decides how the bytes of the names are read. Without a white interface it is 0,
    // which means one byte for each character.
    unsigned short const platform = white ? white->getPlatform() : 0;
    unsigned short length;
    // The face itself keeps the position in its list of names, so each run has to start with a
    // reset.
    face->resetNameIter();
    while (unsigned char const* const record = face->nextFontName(length)) {
        if (isEqualIgnoreCase(name, record, length, platform))
            return 1;
    }
    return 0;
}

unsigned short FontLibrary::isEqualIgnoreCase(
    unsigned short const* name, unsigned char const* record, unsigned short length, unsigned short platform)
{
    unsigned int const unitSize = platform == FontPlatform::WINDOWS ? 2 : 1;
    unsigned int const count = length / unitSize;
    // The tests for null must come before SPStringLength(), and equal lengths keep the loop inside
    // both texts. For Arial, a Windows record of 10 bytes gives 10 / 2 = 5 units, and a record of
    // another platform has 5 bytes for 5 units; both fit the length 5.
    if (!name || !record || count == 0 || count > FACE_NAME_UNITS || count != SPStringLength(name))
        return 0;
    for (unsigned int i = 0; i < count; ++i) {
        unsigned short const unit = unitSize == 2 ? loadValue<unsigned short>(record + 2 * i, std::endian::big) : record[i];
        if (toUpperCase(unit) != toUpperCase(name[i]))
            return 0;
    }
    return 1;
}

unsigned short FontLibrary::toUpperCase(unsigned short unit)
{
    return upperCase(unit);
}

}
