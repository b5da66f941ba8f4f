#pragma once

#include "rq_core/font/FontTrackerTTF.h"
#include "rq_core/font/UQFontFace.h"
#include "rq_core/style/CoreFontStack.h"

#include <array>
#include <atomic>
#include <bitset>
#include <map>

namespace qel {

/// An answer that a font library keeps, for requests that come again.
struct FFINFO {
    FontFace* face;                     ///< null when there was none
    unsigned short substituted;         ///< 0 for the face that was asked for
    UQFontFace::FontDiscoveryType type; ///< how it was found
};

/// All fonts that a program can use: those that are installed, and those that its documents bring. Ask its font map for a font by name, and
/// you get one that is really there: this font, or the closest to it.
///
///     #include "rq_core/font/FontLibrary.h"
///     #include "rq_core/font/FontStrike.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     FONTOPTIONSOStag const options{}; // the fonts in the usual directories: see New()
///     std::unique_ptr<FontLibrary> const library(FontLibrary::New(options, nullptr));
///     GDIFONTINFOtag request{};
///     request.charset = CHARSET_UNICODE;
///     request.size = 240; // 12 points, in twentieths; widths are in the same unit
///     setFaceName(request.faceName, "Arial");
///     FontStrike* const strike = library->fontMap()->provideFontStrike(&request);
///     int const width = strike->getTextWidth(utf16<"Hello">, 5);
///
/// A document looks the same everywhere when it embeds its fonts, each with the characters that the document uses. There are exceptions:
/// embedded Arabic letters don't join, Hindi ones don't combine, and characters beyond U+FFFF can't be embedded. Mark and write the
/// characters in a copy of the face, in a font map for this document alone: the faces of the library are there for all documents. `output`
/// is any OutputStream.
///
///     #include "rq_core/font/FontFace.h"
///     #include "rq_core/font/UQFontFaceWhite.h"
///
///     FontTrackerTTF embedded;
///     FontFace* const face = embedded.getFontFace(embedded.addFontFace(strike->face()));
///     UQFontFaceWhite* const font = face->getWhiteInterface();
///     for (unsigned short const* unit = utf16<"Hello">; *unit; ++unit)
///         font->setUsedCharacter(*unit);
///     if (font->isEmbeddable())
///         font->write(output, TTFFile::FORMAT_WOFF);
///
/// Font files may be updated while the program runs: their faces go on with the new ones. A face notices that when it reads its file again,
/// at the latest when a document embeds it. So the first document after an update may be measured with the old widths. While another
/// program is writing the file, its font can't be embedded. To avoid that, write a new file and rename it.
///
/// One thread at a time may use a library and its font map. Several threads need a library each, and the runtime, started with its locks
/// (startup.h) before the first library is made: libraries share some tables. A program with one thread can do without the runtime, but
/// then must not start it later.
///
/// All libraries of a process share the substitutes from the database qel_font_metrics.db. For each character set they come from the fonts
/// of the library that asked first, so give all libraries the same fonts.
class FontLibrary {
public:
    // Set-up and discovery (FontLibrary.cpp)

    /// Finds the fonts in the files *.ttf, *.ttc and *.woff of the directories in the options, but not in their subdirectories. If the
    /// options name none, these are liberation, dejavu and msttcorefonts in /usr/share/fonts/truetype, and those of old X11 systems. Null
    /// when there is no font that the options allow. The font map, and the lists that the options point to, stay the caller's and must live
    /// as long as the library. For null the library makes a font map of its own.
    static FontLibrary* New(FONTOPTIONSOStag const& options, FontTrackerTTF* fonts);
    FontLibrary(FontLibrary const&) = delete;
    FontLibrary& operator=(FontLibrary const&) = delete;
    virtual ~FontLibrary();

    // These two do nothing and return 0.
    virtual unsigned int addFontFace(FontFace*) { return 0; }
    virtual unsigned int deleteFontFace(FontFace* face) { return m_tracker->deleteFontFace(face); }

    /// Where you ask for fonts.
    FontTrackerTTF* fontMap() const { return m_tracker; }

    // These return 1 when they have registered a face, else 0.

    /// Searches the directories of the options. New() calls this. Each call registers all faces anew: for a font that was installed since,
    /// call addFileFont(), once.
    unsigned short getFaces();
    /// Takes all fonts of a file, at most 1,024, but for those that lack a table. Requests that were answered before keep their faces.
    unsigned short addFileFont(unsigned char const* path);
    unsigned short addFileFont(std::string const& path) { return addFileFont(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// The font and its file stay yours and must live as long as the font map: addFileFont() is easier. Throws the number 25 when the font
    /// lacks a table that it needs.
    unsigned short addFacesFromFont(TTFFont*);

    /// Not 0 when the options allow the font.
    unsigned short checkForInclusion(TTFFont*);
    unsigned int getNextFontId() { return m_nextFontId++; }
    /// Writes a name into the description, out of the bytes that a font has: UTF-16, big-endian, for platform 3; for others a byte for each
    /// character, up to a zero.
    static void copyName(
        unsigned short platform, unsigned short encoding, GDIFONTINFOtag*, unsigned char const* name, unsigned short length);
    /// Widens up to `limit` bytes and adds a terminator when there are fewer. Returns `to`.
    static unsigned short* bytesToString(unsigned short* to, char const* text, unsigned int limit);

    /// In spite of its name it gives a record of zeros: ask a FontFace.
    void getFontInfo(GDIFONTINFOtag* info) const { *info = m_fontInfo; }
    /// Keeps a copy for getTextMetrics(). The library doesn't use it.
    void setTextMetrics(GDITEXTMETRICtag const* metrics) { m_textMetrics = *metrics; }
    /// In spite of its name it measures nothing: it gives what setTextMetrics() got. Returns 1.
    unsigned short getTextMetrics(GDITEXTMETRICtag*) const;
    /// In spite of its name it returns 0: ask a FontStrike.
    int getTextWidth(unsigned short const*, unsigned short) const { return 0; }

    // Character sets (FontLibraryCodePages.cpp). A font has a face for each record of its table cmap, which leads from the characters of
    // one encoding to their glyphs. When that is Unicode, there is a face for every character set that the font says it serves.

    /// Describes the face for a record of cmap. 0 when its encoding isn't supported.
    static unsigned short getFontInfo(GDIFONTINFOtag*, TTFFont*, unsigned short cmapIndex);
    /// The character set of such a record; CHARSET_UNKNOWN for one that isn't supported.
    static unsigned int getSOEncoding(TTFFont*, unsigned short platform, unsigned short encoding);
    /// The character set of a symbol font that is known by its name. Returns 0 for others, and leaves `charset` as it is.
    static unsigned short getCharsetFromName(char const* familyName, unsigned int* charset);
    /// Copies the code pages and the ranges of Unicode that a font says it serves, out of its table OS/2. Returns CHARSET_UNICODE, or 0
    /// when there are none. A table of version 0 doesn't tell: then the result is CHARSET_OLD_UNICODE, and nothing is copied.
    static unsigned int determineUnicodeCodePage(GDIFONTINFOtag*, TTFFont*, unsigned int* codePages1, unsigned int* codePages2,
        unsigned int* ranges1, unsigned int* ranges2, unsigned int* ranges3, unsigned int* ranges4);
    /// The character set for the first bit that is set in these fields; 0 for a bit that stands for none.
    static unsigned int unicodeToSOCharSet(unsigned int codePages1, unsigned int codePages2, unsigned int ranges1, unsigned int ranges2,
        unsigned int ranges3, unsigned int ranges4);
    /// A letter, in Unicode, that text in this character set needs: a font without it is of no use there, whatever it says it serves. 0 for
    /// sets of symbols and for unknown ones.
    static unsigned short letterOf(unsigned int charset);
    /// Registers the faces of a font with Unicode, and returns the last one.
    FontFace* enumerateUnicodeCodePages(GDIFONTINFOtag*, TTFFont*, int cmapIndex);

    // The bits of the table OS/2 that get a face each, in this order. 0xFFFFFFFF ends the lists.
    static std::array<unsigned int, 16> const m_dwCodePageOneBits;
    static std::array<unsigned int, 17> const m_dwCodePageTwoBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeOneBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeTwoBits;
    static std::array<unsigned int, 33> const m_dwUnicodeRangeThreeBits;
    static std::array<unsigned int, 28> const m_dwUnicodeRangeFourBits;

    // Requests (FontLibraryRequest.cpp). These return null when they find nothing. A request that isn't `const` may be changed.

    /// The face for a request: what the font map asks for. The functions below are its steps.
    FontFace* findFontFace(GDIFONTINFOtag const*);
    /// This number changes when there may be better answers than before. Font maps keep it with each strike.
    unsigned int edition() const { return m_edition; }
    /// Clears the fields that don't count for finding a face, such as the size.
    static void fixupInfo(GDIFONTINFOtag*);
    /// The answer that was kept for such a request.
    FFINFO checkFontCache(GDIFONTINFOtag);
    /// Looks for the id, for the name and, unless `onlyByName` is set, for the character set. Set it for names that stand in for the
    /// requested one.
    FontFace* findFontFaceHelper(GDIFONTINFOtag const*, short onlyByName, short anyStyle);
    FontFace* checkAliases(GDIFONTINFOtag*);
    FontFace* checkFontStack(GDIFONTINFOtag*, short anyStyle);
    FontFace* checkDatabase(GDIFONTINFOtag*);
    FontFace* checkDefaultFace(GDIFONTINFOtag*);
    /// Any installed face.
    FontFace* getFirstFontFace();
    /// 1 when the options allow the face.
    unsigned short isUsable(FontFace*);
    /// 1 when the face has this name, in capital or small letters.
    static unsigned short isNameMatch(unsigned short const* name, FontFace*);
    /// Compares a name with the bytes that a font has; see copyName().
    static unsigned short isEqualIgnoreCase(
        unsigned short const* name, unsigned char const* record, unsigned short length, unsigned short platform);
    static unsigned short toUpperCase(unsigned short unit);

    // Fonts of documents (FontLibraryMemory.cpp)

    /// Adds a font that a document brings. Only requests with its id get it:
    ///
    ///     #include "rq_core/win32v/rqcore/memory.h"
    ///
    ///     auto* const block = new unsigned char[size]; // copy the font's bytes into it
    ///     unsigned int id = 0;                         // the library chooses one
    ///     if (library->addMemoryFont(SYSNativeHandle(block), size, &id, nullptr) == 0)
    ///         request.uniqueFontId = id;
    ///
    /// You may choose the id yourself, and ask for the font before you add it: until then you get an installed one. When the library
    /// chooses (for 0 or 0xFFFFFFFF), documents with the same font share it, so don't call setFontCharMap() for its faces.
    ///
    /// Limit how many fonts you take from one document: each makes the next ones slower.
    ///
    /// Returns 0; 15 without data or for the id 0xFFFFFFFE; 48 when the id is taken; 25 for what is no TrueType font or lacks a table, and
    /// for WOFF files and collections, which can only be read from disk; 18 when the options refuse the font or it has no face. The block
    /// belongs to the library from then on, except after 15 and 48. A character map in the description must live as long as the font.
    unsigned int addMemoryFont(HVMEM__* data, unsigned int size, unsigned int* uniqueFontId, MEMFONTINFOtag*);
    /// Removes a document's font with its faces, and the strikes of all requests with the id. A font that several documents share goes with
    /// the last of them. For 0xFFFFFFFE it is any font that has an id. Returns 1 when there was something to remove.
    unsigned short removeFont(unsigned int uniqueFontId);
    static unsigned int JoatHash(char const* text);

private:
    FontLibrary(FONTOPTIONSOStag const& options, FontTrackerTTF*);

    /// The answer that was kept, or a new one; `otherwise` when no face has the required character.
    FFINFO answerTo(GDIFONTINFOtag const& wanted, FFINFO otherwise);
    FFINFO newAnswerTo(GDIFONTINFOtag const& wanted, FFINFO otherwise);
    /// The answer to a request that is new. Null when no installed face has the required character.
    FFINFO resolve(GDIFONTINFOtag wanted);
    FontFace* findSubstitute(GDIFONTINFOtag const& wanted);
    FontFace* findLastResort(GDIFONTINFOtag wanted, unsigned short character);
    /// A face that has letters of the wanted character set, else one for plain text in the wanted style.
    FontFace* findAnyFace(GDIFONTINFOtag wanted);
    /// Tells the face how it was found and returns it. Null when the options don't allow the face.
    FontFace* ifUsable(FontFace*, UQFontFace::FontDiscoveryType);
    /// An FSResult.
    unsigned int askDatabase(GDIFONTINFOtag const&, FONTMATCHtag&);
    /// The fonts that the substitution may choose from. They are collected once for each character set.
    std::vector<AVAILABLEFONTtag> const& installedFonts(unsigned int charset);

    /// A free id, or that of the same font when another document has brought it.
    unsigned int chooseUniqueFontId(HVMEM__* data, unsigned int size, MEMFONTINFOtag const*) const;
    /// For requests with this id.
    void forgetAnswers(unsigned int uniqueFontId);
    /// Deletes the font, its faces and their strikes. False when it had no faces.
    bool deleteMemoryFont(unsigned int uniqueFontId);

    GDITEXTMETRICtag m_textMetrics{};
    GDIFONTINFOtag m_fontInfo{};
    unsigned int m_nextFontId = 1;
    unsigned int m_edition = 1;
    FONTOPTIONSOStag m_options;
    unsigned char m_hasAliases;
    CoreFontStack m_fontStack;
    std::unique_ptr<FontTrackerTTF> m_ownTracker; ///< null when the caller brought one
    FontTrackerTTF* m_tracker;
    std::map<unsigned int, std::vector<AVAILABLEFONTtag>> m_charsetNames; ///< see installedFonts()
    HashMap<GDIFONTINFOtag, FFINFO> m_requestCache;
    std::map<unsigned int, unsigned int> m_memoryFontUses; ///< how many documents use a font, by unique font id
    std::bitset<0x10000> m_missingCharacters;              ///< those that were sought, and that no installed face has

    static constinit inline std::atomic<bool> s_databaseUnavailable = false;
};

}
