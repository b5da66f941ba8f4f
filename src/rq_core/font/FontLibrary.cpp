/*
 * Collects TrueType fonts from directories, tests each against the options and registers the faces
 * of the accepted ones with a tracker. New() drives this: getFaces() lists the files,
 * addFileFont() goes through the fonts of each, and addFacesFromFont() registers one entry or more
 * per usable character map. checkForInclusion() decides about a font as a whole before any of its
 * maps is looked at. The library and its tracker point to each other, so both constructor and
 * destructor maintain that link.
 */
#include "rq_core/font/FontLibrary.h"

#include "rq_core/font/sanitiser/Sanitiser.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHhea.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableMaxp.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/utf16_text.h"
#include "rq_core/win32v/rqcore/unix_layer.h"
#include "rq_core/win32v/rqcore/vectors.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>

namespace qel {

namespace {

constexpr std::string_view USUAL_DIRECTORIES
    = "/usr/share/fonts/truetype/msttcorefonts:/usr/share/fonts/truetype/liberation:/usr/share/fonts/truetype/dejavu:"
      "/usr/X11R6/lib/X11/fonts/TrueType:/usr/lpp/X11/lib/X11/fonts/TrueType:/usr/lib/X11/fonts/TrueType";

/// The text in a field. If it fills the field, there is no terminator.
template<std::size_t SIZE>
std::string_view textIn(char const (&field)[SIZE])
{
    // The view points into the field and must not outlive it.
    return {field, std::find(field, field + SIZE, '\0')};
}

bool equalsIgnoreCase(std::string_view a, std::string_view b)
{
    // Given both ends, std::equal also compares the lengths, so a name never matches a longer one
    // that merely begins with it.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) { return lowerCase(x) == lowerCase(y); });
}

/// Adds the paths of the files that fit the pattern. `directory` ends in "/".
void findFiles(std::vector<std::string>& paths, std::string const& directory, char const* pattern)
{
    SNFindRecord file{};
    // A null handle means that nothing was found. The loop is then skipped, and unique_ptr doesn't
    // call SNFindClose.
    std::unique_ptr<HVSEARCH__, int (*)(HVSEARCH__*)> const search(
        SNFindFirstFile(WString((directory + pattern).c_str()).value(), &file), SNFindClose);
    // The first call has already filled the record, so it is used before the next file is asked
    // for.
    for (bool isFound = search != nullptr; isFound; isFound = SNFindNextFile(search.get(), &file)) {
        char name[std::size(file.name)]; // large enough: the record has a unit for each byte
        paths.push_back(directory + SPStringToBytes(name, file.name));
    }
}

}

// The tracker passed in stays the caller's; one is created and owned only if there is none.
// m_tracker is initialised from m_ownTracker, which therefore has to be declared before it in the
// class.
FontLibrary::FontLibrary(FONTOPTIONSOStag const& options, FontTrackerTTF* fonts)
    : m_options(options)
    , m_hasAliases(SPVectorSize(options.aliases) > 0)
    , m_ownTracker(fonts ? nullptr : new FontTrackerTTF)
    , m_tracker(fonts ? fonts : m_ownTracker.get())
{
    m_tracker->m_fontLibrary = this;
}

FontLibrary::~FontLibrary()
{
    // Another library may have taken over the same tracker since. Its link must survive.
    if (m_tracker->m_fontLibrary == this)
        m_tracker->m_fontLibrary = nullptr;
}

// The caller owns the result. Null means that the tracker needed fonts from the directories and
// not one face was added; the unfinished library is then deleted, which also clears the tracker's
// link to it.
FontLibrary* FontLibrary::New(FONTOPTIONSOStag const& options, FontTrackerTTF* fonts)
{
    std::unique_ptr<FontLibrary> library(new FontLibrary(options, fonts));
    if (library->m_tracker->needsFontEnumeration() && !library->getFaces())
        return nullptr;
    // Comes after getFaces(), so that the fonts found there are already registered.
    library->m_tracker->enumerate();
    return library.release();
}

unsigned short FontLibrary::getFaces()
{
    std::string_view directories = textIn(m_options.fontDirectories);
    if (directories.empty())
        directories = USUAL_DIRECTORIES;
    std::vector<std::string> paths;
    while (!directories.empty()) {
        std::string_view const directory = directories.substr(0, directories.find(':'));
        // Removes the directory and its colon. The last one has no colon, hence the minimum: for
        // "/a:/b", 3 of 5 characters go first, then 2 and not 3.
        directories.remove_prefix(std::min(directory.size() + 1, directories.size()));
        // An empty entry, as between two colons, would otherwise search the root directory.
        if (directory.empty())
            continue;
        // The first pattern covers .ttf files as well as .ttc collections, which can hold several
        // fonts.
        for (char const* const pattern : {"*.tt?", "*.woff"})
            findFiles(paths, std::string(directory) + '/', pattern);
    }
    // Fonts get their ids in this order.
    std::sort(paths.begin(), paths.end());
    // One added font is enough for success. The |= below still evaluates its right side each time,
    // so later files are added too.
    bool isAnyAdded = false;
    for (std::string const& path : paths)
        isAnyAdded |= addFileFont(path) != 0;
    return isAnyAdded;
}

unsigned short FontLibrary::addFileFont(unsigned char const* path)
{
    TTFFontLibrary& fonts = *m_tracker->m_fontCache;
    // The first font tells how many the file holds. If it can't be had, the count is 0 and the
    // file is passed over.
    TTFFont const* const first = fonts.getFont(path, 0);
    unsigned int const count = first ? first->m_fontCount : 0;
    bool isAnyAdded = false;
    for (unsigned int i = 0; i < count; ++i) {
        try {
            isAnyAdded |= addFacesFromFont(fonts.getFont(path, i)) != 0;
        } catch (unsigned int) {
            // This font lacks a table. The others of the file may be sound.
        }
    }
    return isAnyAdded;
}

unsigned short FontLibrary::addFacesFromFont(TTFFont* font)
{
    if (!font)
        return 0;
    // A font without these can't be measured. If it were registered, requests would get it in place of a sound font with the same name.
    requiredTable(font->m_head);
    requiredTable(font->m_hhea);
    requiredTable(font->m_hmtx);
    requiredTable(font->m_maxp);
    // Decides below whether a map without a name of its own may still be registered.
    bool const hasPostScriptName = requiredTable(font->m_name).GetNameSB(TTFTableName::POSTSCRIPT_NAME);
    if (!checkForInclusion(font))
        return 0;
    TTFTableCmap const& cmap = requiredTable(font->m_cmap);
    TTFFontNameIterator names(font, 0);
    // Of several records with the same platform and encoding, only the first is considered, even
    // if it is then rejected.
    std::set<std::pair<unsigned short, unsigned short>> encodings;
    bool isAnyAdded = false;
    for (unsigned short index = 0; index < cmap.numTables; ++index) {
        unsigned short length, platform, encoding;
        cmap.GetPlatformEncoding(index, platform, encoding);
        if (!encodings.emplace(platform, encoding).second)
            continue; // a record before has the same characters
        GDIFONTINFOtag info;
        if (!getFontInfo(&info, font, index) || info.charset == CHARSET_MACINTOSH_ROMAN)
            continue;
        // Moves the iterator to this map, so that the name found belongs to the encoding being
        // registered.
        names.reset(index);
        unsigned char const* const name = names.nextFontName(length);
        if (name) {
            copyName(platform, encoding, &info, name, length);
        } else if (!hasPostScriptName) {
            // Without either name the map is skipped. With a PostScript name it goes on, and info
            // stays as getFontInfo() filled it.
            continue;
        }
        // A Unicode map is registered by code pages, any other as a single face.
        if (info.charset == CHARSET_UNICODE)
            enumerateUnicodeCodePages(&info, font, index);
        else
            m_tracker->takeFont(&info, font, index);
        isAnyAdded = true;
    }
    // Characters noted as missing may exist in the font just added, so the notes are dropped.
    if (!isUniqueFontId(font->m_uniqueID)) // a document's font is for that document only
        m_missingCharacters.reset();
    return isAnyAdded;
}

// Each option can only refuse a font, and the name list comes last. Returns 1 if nothing objects.
unsigned short FontLibrary::checkForInclusion(TTFFont* font)
{
    bool const isInMemory = !font->m_isFromDisk;
    // A function, so that OS/2 is required only when an option needs it. Read up front, it would
    // make a font without that table throw even with all these options off.
    auto const licence = [=] { return requiredTable(font->m_os2).fsType; };

    if (m_options.requireEmbeddable && !font->m_glyf)
        return 0;
    if (m_options.requireFilePath && isInMemory)
        return 0;
    // Fonts in memory are exempt from the licence test, and allowRestricted lifts it for the
    // others.
    if (m_options.requireEmbeddable && !isInMemory && !m_options.allowRestricted && !requiredTable(font->m_os2).allowsEmbedding())
        return 0;
    // A font that may be installed has an fsType of 0. The next two options ask for bits of their own, so they refuse such a font.
    if (m_options.requireInstallable && licence() != 0)
        return 0;
    if (m_options.requirePreviewAndPrintable && !(licence() & TTFTableOs2::PREVIEW_AND_PRINT))
        return 0;
    if (m_options.requireEditable && !(licence() & TTFTableOs2::EDITABLE))
        return 0;
    if (m_options.requireMetricComplete && !font->m_isMetricsComplete)
        return 0;
    // Applies only to fonts in memory with no table missing. A result of 0 from validate() means
    // accepted.
    if (m_options.sanitizeMemoryFonts && isInMemory && !font->m_isTableMissing && sanitiser::Sanitiser().validate(font->m_file) != 0)
        return 0;

    if (!m_options.nameList)
        return 1;
    char const* const family = requiredTable(font->m_name).GetNameSB(TTFTableName::FAMILY);
    bool isListed = false;
    for (FONTNAMENODEtag const* node = m_options.nameList; family && node && !isListed; node = node->next)
        isListed = equalsIgnoreCase(textIn(node->name), family);
    // In mode 0 the list names the fonts to admit, in any other mode those to refuse. A font
    // without a family name counts as not listed: refused in mode 0, admitted otherwise.
    return isListed == (m_options.nameListMode == 0);
}

void FontLibrary::copyName(unsigned short platform, unsigned short, GDIFONTINFOtag* info, unsigned char const* name, unsigned short length)
{
    FaceName text;
    // Windows names go to FaceName with their length. Names for other platforms are widened byte
    // by byte, up to FACE_NAME_UNITS.
    if (platform == FontPlatform::WINDOWS)
        text = FaceName(name, length);
    else
        bytesToString(text.units, reinterpret_cast<char const*>(name), std::min<unsigned int>(length, FACE_NAME_UNITS));
    setFaceName(info->faceName, text);
}

unsigned short* FontLibrary::bytesToString(unsigned short* to, char const* text, unsigned int limit)
{
    unsigned int i = 0;
    // The cast keeps bytes above 127 positive: 0xE9 becomes 0x00E9 and not 0xFFE9 where char is
    // signed.
    for (; i < limit && text[i]; ++i)
        to[i] = static_cast<unsigned char>(text[i]);
    // A terminator is written only if the text ends before the limit. With a limit of 4, "Arial"
    // gives A, r, i, a and no zero.
    if (i < limit)
        to[i] = 0;
    return to;
}

unsigned short FontLibrary::getTextMetrics(GDITEXTMETRICtag* metrics) const
{
    *metrics = m_textMetrics;
    return 1;
}

}
