/*
 * Maps font names to character sets through a sorted table, and replaces ids for unknown sets by
 * defaults of the process. A name is first reduced to a key of lower-case letters without blanks,
 * then searched for in the table. When it isn't found, the caller's fallback goes through the same
 * replacement as any other id. The defaults are shared by all callers and are read anew at each
 * call.
 */
#include "rq_core/win32v/rqcore/CharMapUtils.h"

#include "rq_core/util/CharTypes.h"
#include "rq_core/win32v/rqcore/character_maps.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace qel {

constinit unsigned int defaultCharSets[4]{};

namespace {

// The search compares names with the reduced key, so an entry with a capital or a blank would
// never be found.
struct Face {
    std::string_view name;
    unsigned int charSet;
};

/// Sorted by name.
constexpr Face FACES[] = {
    {"8514oem", CHARSET_DOS},
    {"arialce", CHARSET_CENTRAL_EUROPEAN},
    {"arialcyr", CHARSET_CYRILLIC},
    {"arialeuro", CHARSET_WESTERN},
    {"arialgreek", CHARSET_GREEK},
    {"bookshelfsymbol3", 0x20190100},
    {"bookshelfsymbol7", 0x20220100},
    {"botanical", 0x20200100},
    {"couriernewce", CHARSET_CENTRAL_EUROPEAN},
    {"couriernewcyr", CHARSET_CYRILLIC},
    {"courierneweuro", CHARSET_WESTERN},
    {"couriernewgreek", CHARSET_GREEK},
    {"efnkk128", 0x20230100},
    {"greekhlv", CHARSET_GREEK},
    {"greekroman", CHARSET_GREEK},
    {"gulimche", CHARSET_KOREAN},
    {"lotuslinedraw", CHARSET_DOS},
    {"mingliu", CHARSET_TRADITIONAL_CHINESE},
    {"modern", CHARSET_DOS},
    {"monotypesorts", 0x20210100},
    {"monotypesorts2", 0x20210100},
    {"msgothic", CHARSET_JAPANESE},
    {"mshei", CHARSET_SIMPLIFIED_CHINESE},
    {"mslinedraw", 0x20030100},
    {"msmincho", CHARSET_JAPANESE},
    {"mssong", CHARSET_SIMPLIFIED_CHINESE},
    {"mtextra", 0x20180100},
    {"roman", CHARSET_DOS},
    {"script", CHARSET_DOS},
    {"symbol", CHARSET_SYMBOL},
    {"terminal", CHARSET_DOS},
    {"timesnewromance", CHARSET_CENTRAL_EUROPEAN},
    {"timesnewromancyr", CHARSET_CYRILLIC},
    {"timesnewromaneuro", CHARSET_WESTERN},
    {"timesnewromangreek", CHARSET_GREEK},
    {"webdings", 0x201C0100},
    {"wingdings", 0x201D0100},
    {"wingdings2", 0x201E0100},
    {"wingdings3", 0x201F0100},
    {"wparabicscriptsihafa", 0x20060100},
    {"wparabicsihafa", 0x20050100},
    {"wpboxdrawing", 0x20070100},
    {"wpcyrillica", 0x20080100},
    {"wpcyrillicb", 0x20090100},
    {"wpgreekcentury", 0x200A0100},
    {"wpgreekcourier", 0x200A0100},
    {"wpgreekhelve", 0x200A0100},
    {"wphebrewdavid", 0x200B0100},
    {"wpiconicsymbolsa", 0x200C0100},
    {"wpiconicsymbolsb", 0x200D0100},
    {"wpjapanese", 0x200E0100},
    {"wpmatha", 0x200F0100},
    {"wpmathb", 0x20100100},
    {"wpmathextendeda", 0x20110100},
    {"wpmathextendedb", 0x20120100},
    {"wpmultinationalacourier", 0x20130100},
    {"wpmultinationalahelve", 0x20130100},
    {"wpmultinationalaroman", 0x20130100},
    {"wpmultinationalbcourier", 0x20140100},
    {"wpmultinationalbhelve", 0x20140100},
    {"wpmultinationalbroman", 0x20140100},
    {"wpphonetic", 0x20160100},
    {"wptypographicsymbols", 0x20170100},
    {"zapfdingbats", 0x20040100},
    {"zapfdingbatsbt", 0x20040100},
};

// Far more than the longest name in the table, so a name that is cut off here can't match a face
// by accident.
constexpr std::size_t LONGEST_NAME = 127;

}

unsigned int CharMapUtils::getCharSetFromName(unsigned short* name, unsigned int fallback)
{
    char letters[LONGEST_NAME];
    std::size_t length = 0;
    // Blanks take no room in the buffer: "Wing Dings 2" becomes "wingdings2", 10 letters. Null and
    // blank names leave an empty key, which matches no face.
    for (; name && *name && length < LONGEST_NAME; ++name) {
        if (*name != ' ')
            letters[length++] = static_cast<char>(lowerCase(*name));
    }
    std::string_view const key(letters, length);
    // This finds the first name that isn't less than the key, which need not be equal: "wing"
    // stops at "wingdings". Hence the comparison below, after the check for the end.
    Face const* const face
        = std::lower_bound(std::begin(FACES), std::end(FACES), key, [](Face const& f, std::string_view wanted) { return f.name < wanted; });
    return face != std::end(FACES) && face->name == key ? face->charSet : getUnknownCharSet(fallback);
}

unsigned int CharMapUtils::getUnknownCharSet(unsigned int id)
{
    // The default is returned as it is, without a second look, even if it is itself an id for an
    // unknown set.
    switch (id) {
    case 0:
    case CHARSET_UNKNOWN:
        return defaultCharSets[0];
    case CHARSET_UNKNOWN_CODE_PAGE:
        return defaultCharSets[1];
    case CHARSET_UNKNOWN_MACINTOSH:
        return defaultCharSets[2];
    default:
        return id;
    }
}

void CharMapUtils::setDefaultCharset(CHARSETID index, unsigned int id)
{
    // Any other index is ignored silently. Of the four places, getUnknownCharSet() reads the first
    // three.
    if (index < std::size(defaultCharSets))
        defaultCharSets[index] = id;
}

unsigned int CharMapUtils::getDefaultCharset(CHARSETID index)
{
    return index < std::size(defaultCharSets) ? defaultCharSets[index] : 0;
}

}
