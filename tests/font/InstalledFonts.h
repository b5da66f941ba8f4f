/*
 * Makes fonts that differ in the fields a font library can choose by, writes them to a directory
 * and opens a library on it. NamedFont::bytes() starts from smallFont() and overwrites parts of
 * its OS/2, post and name tables. InstalledFonts writes the results to files before search() makes
 * the library from their directory, and fontRequest() fills in a request for such a font.
 */
#pragma once

#include "font/SmallFont.h"
#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/FontStrike.h"
#include "util/ScratchDirectory.h"

/// Describes a font file. Its characters are 501, 502, ... thousandths of an em wide.
struct NamedFont {
    std::string family;
    // Must ascend: each character becomes a cmap segment in this order, and format 4 wants its
    // segments sorted.
    std::u16string characters = u"A";
    int selection = 0; ///< 1 italic, 0x20 bold
    int codePages = 1; ///< as bits: 1 is Western, 4 Cyrillic
    int licence = 0;   ///< 0 allows all, 2 no embedding
    int weight = 400;
    int width = 5; ///< 3 is condensed
    int lineHeight = 1000;
    int proportion = 0; ///< 9 is monospaced, 0 says nothing
    bool hasFixedPitch = false;
    int encoding = 1; ///< Unicode; 0 is for symbols
    int ranges = 0;   ///< as bits: 0x8000 is Devanagari

    std::string bytes() const;
};

inline std::string NamedFont::bytes() const
{
    std::vector<std::string> glyphs{triangle(2)};
    std::vector<CmapSegment> segments;
    for (char16_t const character : characters) {
        // Glyph 0 stands for missing characters, so the first character gets glyph 1. The delta is
        // added to the character: 'A' is 65 and has 1 - 65 = -64, which leads to 1.
        segments.push_back({character, character, static_cast<int>(glyphs.size()) - character});
        glyphs.push_back(triangle(4));
    }
    FontTables tables = smallFont(glyphs, cmap({{3, encoding, format4(segments)}}));
    std::string& os2 = tableOf(tables, "OS/2");
    // Places in an OS/2 table of version 1. The word at 34 covers two PANOSE digits, so a small
    // proportion ends up in the byte at 35.
    struct {
        std::size_t offset;
        std::string bytes;
    } const fields[] = {{4, words(weight, width)}, {8, words(licence)}, {34, words(proportion)}, {42, dwords(ranges)},
        {62, words(selection)}, {68, words(1000)}, {74, words(lineHeight)}, {78, dwords(codePages)}};
    for (auto const& [offset, value] : fields)
        os2 = patched(os2, offset, value);

    tableOf(tables, "post").replace(12, 4, dwords(hasFixedPitch));

    std::string postScriptName = family + (selection & 0x20 ? "-Bold" : "") + (selection & 1 ? "-Italic" : "");
    std::erase(postScriptName, ' ');
    std::string records, texts;
    for (auto const& [id, name] : {std::pair(1, family), std::pair(6, postScriptName)}) {
        constexpr int WINDOWS = 3, ENGLISH = 0x409;
        // The length is in bytes, two for a character. The place is where the text will begin, so
        // the record is made before the text is appended.
        records += words(WINDOWS, encoding, ENGLISH, id, 2 * name.size(), texts.size());
        for (char const c : name)
            texts += words(c);
    }
    tableOf(tables, "name") = words(0, 2, 6 + records.size()) + records + texts;
    return builtFont(tables);
}

/// A font library that has these fonts, in this order, and no others.
class InstalledFonts {
public:
    explicit InstalledFonts(std::vector<NamedFont> const& fonts, FONTOPTIONSOStag options = {})
    {
        for (std::size_t i = 0; i < fonts.size(); ++i)
            m_directory.write(static_cast<char>('a' + i) + std::string(".ttf"), fonts[i].bytes());
        search(m_directory.path(), options);
    }
    /// The fonts of a directory.
    explicit InstalledFonts(char const* directory) { search(directory, {}); }
    qel::FontLibrary* operator->() const { return m_library.get(); }
    qel::FontLibrary& operator*() const { return *m_library; }

    // The library gets its address. Declared before m_library, it is destroyed after it.
    qel::FontTrackerTTF map;

private:
    void search(std::string const& directory, FONTOPTIONSOStag options)
    {
        // copy() adds no terminator, so the bytes behind the path have to be zero already, as they
        // are in default options.
        directory.copy(options.fontDirectories, sizeof options.fontDirectories - 1);
        m_library.reset(qel::FontLibrary::New(options, &map));
        if (!m_library)
            throw std::runtime_error("no fonts");
    }

    ScratchDirectory m_directory;
    std::unique_ptr<qel::FontLibrary> m_library;
};

/// A request for any character set.
inline GDIFONTINFOtag fontRequest(char const* name, unsigned int weight = 400, unsigned int style = 0)
{
    GDIFONTINFOtag request{};
    qel::setFaceName(request.faceName, name);
    request.charset = CHARSET_UNICODE;
    request.size = 1000;
    request.weight = weight;
    request.style = style;
    return request;
}
