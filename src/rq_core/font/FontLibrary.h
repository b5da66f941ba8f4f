#pragma once

#include "rq_core/font/FontTrackerTTF.h"
#include "rq_core/font/UQFontFace.h"
#include "rq_core/style/CoreFontStack.h"

#include <array>
#include <atomic>
#include <map>

namespace qel {

/// The answer to a request that was seen before.
struct FFINFO {
    FontFace* face;                     ///< null when there was none
    unsigned short substituted;         ///< 0 for the face that was asked for
    UQFontFace::FontDiscoveryType type; ///< how it was found
};

/// Finds a face that is really there for whatever font a document names, and knows the fonts of the system and those that documents bring.
/// Requests go through its font map, which keeps the answers:
///
///     #include "rq_core/font/FontLibrary.h"
///     #include "rq_core/font/FontStrike.h"
///
///     FONTOPTIONSOStag options{}; // all fonts in the usual directories
///     qel::FontTrackerTTF fonts;
///     std::unique_ptr<qel::FontLibrary> const library(qel::FontLibrary::New(options, &fonts));
///     GDIFONTINFOtag request{};
///     request.charset = CHARSET_UNICODE;
///     request.size = 240; // 12 points
///     qel::setFaceName(request.faceName, "Arial");
///     qel::setFaceName(request.defaultFaceName, "Liberation Sans"); // for names that nobody knows
///     qel::FontStrike* const strike = fonts.provideFontStrike(&request);
///     int const width = strike->getTextWidth(text, count);
///
/// A document that looks the same everywhere embeds the characters that it uses. All documents share the faces, so it marks and writes them
/// in copies, which a map of its own keeps; else it would embed the characters of the others too:
///
///     #include "rq_core/font/FontFace.h"
///     #include "rq_core/font/UQFontFaceWhite.h"
///
///     qel::FontTrackerTTF embedded;
///     qel::FontFace* const face = embedded.getFontFace(embedded.addFontFace(strike->face()));
///     qel::UQFontFaceWhite* const font = face->getWhiteInterface();
///     for (int i = 0; i < count; ++i)
///         font->setUsedCharacter(text[i]);
///     if (font->isEmbeddable())
///         font->write(output, TTFFile::FORMAT_WOFF);
///
/// One thread at a time uses a library and its font maps. Before several threads do so with libraries of their own, start the runtime with
/// its locks (startup.h): they share some tables. A program with one thread can do without, but not start it later.
class FontLibrary {
public:
    // Set-up and discovery (FontLibrary.cpp). These return 1 when they registered a face, and 0 for null.

    /// Searches the directories and registers the fonts that suit the options. Null when there is none. The lists that the options point to
    /// stay the caller's and must live as long as the library. So must the font map; for null the library makes one of its own.
    static FontLibrary* New(FONTOPTIONSOStag const& options, FontTrackerTTF* fonts);
    FontLibrary(FontLibrary const&) = delete;
    FontLibrary& operator=(FontLibrary const&) = delete;
    virtual ~FontLibrary();

    /// Does nothing and returns 0.
    virtual unsigned int addFontFace(FontFace*) { return 0; }
    virtual unsigned int deleteFontFace(FontFace* face) { return m_tracker->deleteFontFace(face); }

    FontTrackerTTF* fontMap() const { return m_tracker; }
    unsigned short getFaces();
    /// All fonts of a file. One that lacks a table it needs is left out. Requests that were answered before keep their faces.
    unsigned short addFileFont(unsigned char const* path);
    unsigned short addFileFont(std::string const& path) { return addFileFont(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// Throws the number 25 when the font lacks a table that it needs.
    unsigned short addFacesFromFont(TTFFont*);
    /// Not 0 when the options allow the font.
    unsigned short checkForInclusion(TTFFont*);
    unsigned int getNextFontId() { return m_nextFontId++; }
    /// Stores a name as a font has it: UTF-16, big-endian, on platform 3; else a byte for each character, up to a zero.
    static void copyName(
        unsigned short platform, unsigned short encoding, GDIFONTINFOtag*, unsigned char const* name, unsigned short length);
    /// Widens up to `limit` bytes and adds a terminator when there are fewer. Returns `to`.
    static unsigned short* bytesToString(unsigned short* to, char const* text, unsigned int limit);

    // For the users of the library, which doesn't look at them.
    void getFontInfo(GDIFONTINFOtag* info) const { *info = m_fontInfo; }
    void setTextMetrics(GDITEXTMETRICtag const* metrics) { m_textMetrics = *metrics; }
    /// Returns 1.
    unsigned short getTextMetrics(GDITEXTMETRICtag*) const;
    /// Returns 0: strikes measure.
    int getTextWidth(unsigned short const*, unsigned short) const { return 0; }

    // Character sets of faces (FontLibraryCodePages.cpp)

    /// Describes the face for one cmap record. 0 when its encoding isn't supported.
    static unsigned short getFontInfo(GDIFONTINFOtag*, TTFFont*, unsigned short cmapIndex);
    /// The character set of a cmap record; CHARSET_UNKNOWN for one that isn't supported.
    static unsigned int getSOEncoding(TTFFont*, unsigned short platform, unsigned short encoding);
    /// That of a symbol font. 0 when the name isn't known.
    static unsigned short getCharsetFromName(char const* familyName, unsigned int* charset);
    /// Tells what a font with Unicode says of its languages. For version 0 of the table OS/2 the ranges stay as they are.
    static unsigned int determineUnicodeCodePage(GDIFONTINFOtag*, TTFFont*, unsigned int* codePages1, unsigned int* codePages2,
        unsigned int* ranges1, unsigned int* ranges2, unsigned int* ranges3, unsigned int* ranges4);
    /// The character set of the first bit; 0 for one that has none.
    static unsigned int unicodeToSOCharSet(unsigned int codePages1, unsigned int codePages2, unsigned int ranges1, unsigned int ranges2,
        unsigned int ranges3, unsigned int ranges4);
    /// A letter that text in this character set needs, in Unicode: a font without it doesn't serve the set, whatever the font's ranges say.
    /// 0 for sets of symbols and others that aren't known.
    static unsigned short letterOf(unsigned int charset);
    /// Registers a face for each code page and each range of a font with Unicode. Returns the last one.
    FontFace* enumerateUnicodeCodePages(GDIFONTINFOtag*, TTFFont*, int cmapIndex);

    // The bits that get a face, in their order, ended by 0xFFFFFFFF.
    static std::array<unsigned int, 16> const m_dwCodePageOneBits;
    static std::array<unsigned int, 17> const m_dwCodePageTwoBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeOneBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeTwoBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeThreeBits;
    static std::array<unsigned int, 28> const m_dwUnicodeRangeFourBits;

    // Requests (FontLibraryRequest.cpp). These give null when they find nothing; those that take a request without `const` change it.

    FontFace* findFontFace(GDIFONTINFOtag const*);
    /// Changes when answers may have become wrong: font maps keep it with their strikes.
    unsigned int edition() const { return m_edition; }
    /// Clears what doesn't count for finding a face.
    static void fixupInfo(GDIFONTINFOtag*);
    FFINFO checkFontCache(GDIFONTINFOtag);
    FontFace* findFontFaceHelper(GDIFONTINFOtag const*, short onlyByName, short anyStyle);
    FontFace* checkAliases(GDIFONTINFOtag*);
    FontFace* checkFontStack(GDIFONTINFOtag*, short anyStyle);
    FontFace* checkDatabase(GDIFONTINFOtag*);
    FontFace* checkDefaultFace(GDIFONTINFOtag*);
    /// The first that is installed.
    FontFace* getFirstFontFace();
    /// 1 when the options allow the face.
    unsigned short isUsable(FontFace*);
    /// 1 when the face has this name, in whatever case.
    static unsigned short isNameMatch(unsigned short const* name, FontFace*);
    /// Compares with a name as a font has it.
    static unsigned short isEqualIgnoreCase(
        unsigned short const* name, unsigned char const* record, unsigned short length, unsigned short platform);
    static unsigned short toUpperCase(unsigned short unit);

    // Fonts in memory (FontLibraryMemory.cpp)

    /// Registers a font that a document brings. The library chooses an id when there is none, 0 or 0xFFFFFFFF: documents with the same font
    /// then share it, and none may give it a character map. Requests with the id may come first: an installed font stands in until the next
    /// one. Returns 0; 15 without data or for the id 0xFFFFFFFE, 48 when the id is taken, and the block stays the caller's; else it is the
    /// library's, also when memory runs out or the font is refused: 25 for what is no font or lacks a table, 18 for one that gives no face.
    /// The block was made with array new. A character map in the description has to live as long as the font.
    unsigned int addMemoryFont(HVMEM__* data, unsigned int size, unsigned int* uniqueFontId, MEMFONTINFOtag*);
    /// Removes the font with its faces, and the strikes of all requests with the id; 0xFFFFFFFE is any font that has an id. One that
    /// several documents share goes with the last of them. Returns 1 when there was something to remove.
    unsigned short removeFont(unsigned int uniqueFontId);
    static unsigned int JoatHash(char const* text);

private:
    FontLibrary(FONTOPTIONSOStag const& options, FontTrackerTTF*);

    /// The answer to a request that is new, `character` being what it requires.
    FFINFO resolve(GDIFONTINFOtag wanted, unsigned short character);
    FontFace* findSubstitute(GDIFONTINFOtag const& wanted);
    FontFace* findLastResort(GDIFONTINFOtag wanted, unsigned short character);
    /// In the wanted style, for any text.
    FontFace* findAnyFace(GDIFONTINFOtag wanted);
    /// The face, which learns how it was found. Null when the options don't allow it.
    FontFace* ifUsable(FontFace*, UQFontFace::FontDiscoveryType);
    /// An FSResult.
    unsigned int askDatabase(GDIFONTINFOtag const&, FONTMATCHtag&);
    /// What the substitution may choose from: the fonts as they were when it was first asked for this character set.
    std::vector<AVAILABLEFONTtag> const& installedFonts(unsigned int charset);

    /// The id of this font, which several documents may bring, or a free one.
    unsigned int chooseUniqueFontId(HVMEM__* data, unsigned int size, MEMFONTINFOtag const*) const;
    /// For requests with this id.
    void forgetAnswers(unsigned int uniqueFontId);
    /// With its faces and their strikes. False when it had none.
    bool deleteMemoryFont(unsigned int uniqueFontId);

    GDITEXTMETRICtag m_textMetrics{};
    GDIFONTINFOtag m_fontInfo{};
    unsigned int m_nextFontId = 1;
    unsigned int m_edition = 1;
    FONTOPTIONSOStag m_options;
    unsigned char m_hasAliases;
    CoreFontStack m_fontStack;
    std::unique_ptr<FontTrackerTTF> m_ownTracker; ///< when nobody brought one
    FontTrackerTTF* m_tracker;
    std::map<unsigned int, std::vector<AVAILABLEFONTtag>> m_charsetNames; ///< see installedFonts()
    HashMap<GDIFONTINFOtag, FFINFO> m_requestCache;
    std::map<unsigned int, unsigned int> m_memoryFontUses; ///< how often a font was brought, by unique font id

    static constinit inline std::atomic<bool> s_databaseUnavailable = false;
};

}
