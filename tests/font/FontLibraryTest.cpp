/*
 * Tests how FontLibrary turns directories of font files into the faces of a font map. Tests that
 * load or build fonts start a runtime first, let the library register the fonts, and then read the
 * result from the map, not from the library. The helpers at the top form that path: a directory
 * list becomes an options struct, the options fill a map, and the faces are listed by ascending
 * id, so the expected lists also fix the order of registration. The remaining checks call static
 * functions directly.
 */
#include "rq_core/font/FontLibrary.h"

#include "font/FontTools.h"
#include "font/InstalledFonts.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"

#include <bit>
#include <sys/stat.h>

using qel::FontFace;
using qel::FontLibrary;

namespace {

// copy() writes no terminator; the zeroed struct supplies it for a list shorter than the field. A
// longer list is cut and leaves the field unterminated, which the last check of
// FindsTheSoundFontsAmongOthers depends on.
FONTOPTIONSOStag optionsFor(std::string const& directories)
{
    FONTOPTIONSOStag options{};
    directories.copy(options.fontDirectories, sizeof options.fontDirectories);
    return options;
}

/// The family and the character set of all faces, in the order of their ids.
std::vector<std::pair<std::string, unsigned int>> facesOf(qel::FontTracker const& map)
{
    std::vector<std::pair<std::string, unsigned int>> faces;
    // This object keeps the position among the ids, so the two calls of sortedFaceIds() in the
    // loop advance one and the same walk.
    qel::FontTrackerIterators all(map);
    while (all.sortedFaceIds().hasNext()) {
        FontFace* const face = map.m_faceMap.get(all.sortedFaceIds().next());
        GDIFONTINFOtag info;
        face->getFontInfo(&info);
        faces.emplace_back(face->getFamilyName(), info.charset);
    }
    return faces;
}

/// The families in the order of their ids, each once.
std::vector<std::string> familiesIn(FONTOPTIONSOStag const& options)
{
    // The map is declared first so that it is destroyed after the library, which was given a
    // pointer to it. The library isn't checked for null: options that leave no font simply give an
    // empty list.
    qel::FontTrackerTTF map;
    std::unique_ptr<FontLibrary> const library(FontLibrary::New(options, &map));
    std::vector<std::string> families;
    for (auto const& [family, charset] : facesOf(map)) {
        // Compares with the last family only. That is enough while the faces of a font have
        // consecutive ids; a family that came back later would be listed again.
        if (families.empty() || families.back() != family)
            families.push_back(family);
    }
    return families;
}

// Drops the table before the bytes are put together, so the table directory doesn't name it
// either.
std::string without(std::string const& tag)
{
    FontTables tables = smallFont({triangle(2)}, cmap({{3, 1, format4({})}}));
    std::erase_if(tables, [&](auto const& table) { return table.first == tag; });
    return builtFont(tables);
}

/// A collection; each of the fonts counts its tables from the start of the file.
std::string collection(std::vector<NamedFont> const& fonts)
{
    std::string offsets, bodies;
    // The header has 12 fixed bytes and one offset of 4 bytes for each font, so with two fonts the
    // first begins at byte 20. It must be known before the loop because every offset depends on
    // it.
    std::size_t const headerSize = 12 + 4 * fonts.size();
    for (NamedFont const& named : fonts) {
        std::string font = named.bytes();
        std::size_t const start = headerSize + bodies.size();
        // The number of tables is a big-endian word at bytes 4 and 5. Only the low byte is read,
        // which does for up to 255 tables.
        auto const tableCount = static_cast<unsigned char>(font[5]);
        for (std::size_t i = 0; i < tableCount; ++i) {
            // The table records follow 12 bytes of header, take 16 bytes each and hold the offset
            // of their table at byte 8. In a font that starts at byte 20, a table at 300 must be
            // given as 320.
            std::size_t const place = 12 + 16 * i + 8;
            auto const offset = qel::loadValue<unsigned int>(reinterpret_cast<unsigned char const*>(&font[place]), std::endian::big);
            font = patched(font, place, dwords(offset + start));
        }
        offsets += dwords(start);
        bodies += font;
    }
    return "ttcf" + dwords(0x00010000, fonts.size()) + offsets + bodies;
}

}

TEST(FontLibrary, RegistersAFaceForEachLanguageOfAFont)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    std::string const path = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    ScratchDirectory const directory;
    // The link makes this font the only one in the directory, so that its neighbours in the
    // system's folder add no faces to the count.
    std::filesystem::create_symlink(path, directory / "DejaVuSans.ttf");
    qel::FontTrackerTTF map;
    std::unique_ptr<FontLibrary> const library(FontLibrary::New(optionsFor(directory.path()), &map));
    ASSERT_TRUE(library);

    // The start of a Python expression; with a field name added it reads, for example,
    // f['OS/2'].ulCodePageRange1. The answers come back in the order asked: two fields for code
    // pages, then four for ranges.
    std::string const OS2 = "f['OS/2'].ul";
    std::vector<unsigned int> bits;
    for (std::string const& answer : askFontTools(path,
             {OS2 + "CodePageRange1", OS2 + "CodePageRange2", OS2 + "UnicodeRange1", OS2 + "UnicodeRange2", OS2 + "UnicodeRange3",
                 OS2 + "UnicodeRange4"}))
        bits.push_back(static_cast<unsigned int>(std::stoul(answer)));
    // One face is expected for each set bit that has a meaning. The masks leave out the others: 15
    // bits remain in the first code page field, 16 in the second, and the last range field loses
    // its upper five.
    int const codePages = std::popcount(bits[0] & 0x403F00FF) + std::popcount(bits[1] & 0xFFFF0000);
    int const ranges = std::popcount(bits[2]) + std::popcount(bits[3]) + std::popcount(bits[4]) + std::popcount(bits[5] & 0x07FFFFFF);
    EXPECT_EQ(map.sizeFontFace(), static_cast<unsigned int>(codePages + ranges));
}

TEST(FontLibrary, TellsTheCharacterSetsOfAFont)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    std::string const letters = format4({{'A', 'A', 0}});
    // Code page bits give their faces first, then the range bits, both from the lowest bit up. The
    // first case sets code page bits 0 and 1 and, with 0x8001, range bits 0 and 15, and so expects
    // four faces in that order. Bits without a meaning count as unset: 0x08000000 and 0x20000000
    // give the same single set as no bits at all. Subtables can add sets to those of the bits, but
    // a repeated encoding adds nothing.
    struct {
        char const* what;
        std::vector<CmapSubtable> subtables;
        std::string languages; // of the table OS/2: four fields for ranges, two for code pages
        std::vector<unsigned int> charsets;
        // The name matters for fonts with a symbol subtable (3, 0): the last three cases have the
        // same tables apart from it and expect three different sets.
        char const* family = "Book";
        // Version 0 of the table OS/2 has no fields for code pages, so the 3 written there in that
        // case must not be read as two sets.
        int version = 1;
    } const cases[] = {
        {"Latin 1 and 2, Devanagari, and a range without a set", {{3, 1, letters}}, dwords(0x8001, 0, 0, 0, 3, 0),
            {0x14E40500, 0x14E20500, 0x400, 0x81170500}},
        {"nothing", {{3, 1, letters}}, dwords(0, 0, 0, 0, 0, 0), {0x14E40500}},
        {"symbols only", {{3, 1, letters}}, dwords(0, 0, 0, 0, 0x80000000, 0), {0x14E40500}},
        {"too old to say", {{3, 1, letters}}, dwords(0, 0, 0, 0, 3, 0), {0x14B10000}, "Book", 0},
        {"DOS and a bit that means nothing", {{3, 1, letters}}, dwords(0, 0, 0, 0, 0x100, 0x80000001), {0x11B50500}},
        {"only bits that mean nothing", {{3, 1, letters}}, dwords(0, 0, 0, 0x08000000, 0x20000000, 0), {0x14E40500}},
        {"one range of the last field", {{3, 1, letters}}, dwords(0, 0, 0, 0x04000000, 0, 0), {0x400}},
        {"Asian encodings of Windows",
            {{3, 2, letters}, {3, 3, letters}, {3, 4, letters}, {3, 5, letters}, {3, 6, letters}, {3, 10, letters}},
            dwords(0, 0, 0, 0, 0, 0), {0x13A40000, 0x13A80000, 0x13B60000, 0x13B50000, 0x15510000}},
        {"two records for each encoding", {{3, 1, letters}, {3, 2, letters}, {3, 2, letters}, {3, 1, letters}}, dwords(0, 0, 0, 0, 1, 0),
            {0x14E40500, 0x13A40000}},
        {"Macintosh", {{1, 0, letters}, {1, 3, letters}, {1, 25, letters}, {1, 2, letters}, {0, 3, letters}}, dwords(0, 0, 0, 0, 0, 0),
            {0x15510000, 0x13A80000}},
        {"symbols", {{3, 0, letters}}, dwords(0, 0, 0, 0, 0, 0), {0x201D0100}, "Wing Dings"},
        {"letters in a symbol font", {{3, 0, letters}}, dwords(0, 0, 0, 0, 0, 0), {0x11B50100}, "Lotus Line Draw"},
        {"other symbols", {{3, 0, letters}}, dwords(0, 0, 0, 0, 0, 0), {0x201B0100}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        InstalledFonts fonts({{.family = "First"}});
        // The map already has faces from the font "First". New ones get higher ids and so stand
        // behind these, which lets the test cut off the old ones by their number.
        std::size_t const first = facesOf(fonts.map).size();
        FontTables tables = smallFont({triangle(2)}, cmap(c.subtables));
        std::string& os2 = tableOf(tables, "OS/2");
        // The table OS/2 has its version at byte 0, the four range fields at 42 and the two code
        // page fields at 78. The first 16 bytes of the string thus go to the ranges, the other 8
        // to the code pages.
        os2 = patched(patched(patched(os2, 0, words(c.version)), 42, c.languages.substr(0, 16)), 78, c.languages.substr(16));
        std::string const family = c.family;
        constexpr int MACINTOSH = 1, ENGLISH = 0, FAMILY = 1, POSTSCRIPT_NAME = 6;
        // A whole name table with two records. The strings begin at byte 30, after 6 bytes of
        // header and two records of 12 bytes, and both records point to the same string. Macintosh
        // names have one byte for each character, so the family can be added as it is.
        tableOf(tables, "name") = words(0, 2, 30, MACINTOSH, 0, ENGLISH, FAMILY, family.size(), 0) //
            + words(MACINTOSH, 0, ENGLISH, POSTSCRIPT_NAME, family.size(), 0) + family;
        BuiltFont const font(tables);
        EXPECT_EQ(fonts->addFacesFromFont(font.get()), !c.charsets.empty());
        std::vector<unsigned int> charsets;
        for (auto const& [name, charset] : facesOf(fonts.map))
            charsets.push_back(charset);
        charsets.erase(charsets.begin(), charsets.begin() + static_cast<std::ptrdiff_t>(first));
        EXPECT_EQ(charsets, c.charsets);
    }
    unsigned int charset;
    EXPECT_EQ(FontLibrary::getCharsetFromName(nullptr, &charset), 0);
    EXPECT_EQ(FontLibrary::unicodeToSOCharSet(0, 0, 0, 0, 0, 1), 0u);
    EXPECT_EQ(FontLibrary::unicodeToSOCharSet(0x100, 0x80000000, 0, 0, 0, 0), 0u); // only the first field counts
    // Two bits of one field are set, yet the function answers with one character set; it doesn't
    // list them all.
    EXPECT_EQ(FontLibrary::unicodeToSOCharSet(0, 0, 0, 0x80100000, 0, 0), 0x81480100u);
}

TEST(FontLibrary, HasAFaceForAllOfWindowsAndDOS)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts const some({{.family = "Book", .codePages = 0x003F00FF}});
    // Faces are listed by id, so back() is the one registered last, after those for the single
    // code pages.
    EXPECT_EQ(facesOf(some.map).back().second, 0x15510400u);
    FontTables tables = smallFont({triangle(2)}, cmap({{3, 1, format4({{'A', 'A', 0}})}}));
    tableOf(tables, "OS/2").replace(78, 8, dwords(0x403F00FF, 0xFFFF0000));
    BuiltFont const font(tables);
    InstalledFonts all({{.family = "Book"}});
    // The charset is set beforehand to see that the enumeration leaves the caller's value as it
    // was, although it registers faces with many other sets.
    GDIFONTINFOtag info{.charset = CHARSET_UNICODE};
    all->enumerateUnicodeCodePages(&info, font.get(), 0);
    // One face of the installed font, 15 for the bits of 0x403F00FF, 16 for those of 0xFFFF0000,
    // and one more that belongs to no single bit.
    EXPECT_EQ(all.map.sizeFontFace(), 1u + 15 + 16 + 1);
    EXPECT_EQ(info.charset, CHARSET_UNICODE);
}

TEST(FontLibrary, FindsTheSoundFontsAmongOthers)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const first, second;
    // The names of scratch directories come in no fixed order. Since fonts are sorted by path, the
    // two are swapped if needed so that everything in a precedes everything in b.
    bool const isInOrder = first.path() < second.path();
    ScratchDirectory const& a = isInOrder ? first : second;
    ScratchDirectory const& b = isInOrder ? second : first;
    a.write("a.ttf", without("OS/2"));
    a.write("b.ttf", without("name"));
    a.write("c.ttf", without("cmap"));
    std::string const unsound = NamedFont{.family = "Unsound"}.bytes();
    // find() meets the tag first in the table directory. Renaming it there makes the table
    // impossible to find, while its bytes and all offsets stay as they were.
    for (std::string const tag : {"head", "hhea", "hmtx", "maxp"})
        a.write(tag + ".ttf", patched(unsound, unsound.find(tag), "none"));
    // Opening a pipe for reading blocks until something writes to it, so the search would hang
    // here if it opened whatever has the right ending.
    ASSERT_EQ(mkfifo((a / "pipe.ttf").c_str(), 0600), 0);
    a.write("d.ttf", NamedFont{.family = "Cut"}.bytes().substr(0, 300));
    a.write("e.ttf", "no font at all");
    a.write("f.ttf");
    a.write("g.otf", NamedFont{.family = "Other kind"}.bytes());
    a.write("PLAIN.TTF", NamedFont{.family = "Capitals"}.bytes());
    a.write("z.ttc", collection({{.family = "Member"}, {.family = "Another"}}));
    b.write("\xC3\xA9.ttf", NamedFont{.family = "Accent"}.bytes());
    std::filesystem::create_directory(b / "folder.ttf");
    // "Other kind" is absent because of its ending .otf alone, while .TTF in capitals is accepted.
    // The members of the collection keep their order in the file and aren't sorted by name.
    std::vector<std::string> const families{"Capitals", "Member", "Another", "Accent"};
    // The fonts are sorted by their paths, whatever the order of the directories.
    EXPECT_EQ(familiesIn(optionsFor(b.path() + "::" + a.path() + ":/nowhere:")), families);
    EXPECT_EQ(FontLibrary::New(optionsFor("/nowhere"), nullptr), nullptr);

    // A list that fills the field.
    std::string list = b.path() + ":";
    // Fills the field to its last byte, so no terminator follows. The directory of x's doesn't
    // exist, and the one before it must still be found.
    list.resize(sizeof FONTOPTIONSOStag::fontDirectories, 'x');
    EXPECT_EQ(familiesIn(optionsFor(list)), std::vector<std::string>{"Accent"});
}

TEST(FontLibrary, TakesWhatTheOptionsAllow)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    ScratchDirectory const directory;
    // Values of the licence field of OS/2. 0x0C joins the bits 4 and 8, and 0x0200 is 512. The
    // files are named after them and sorted as text, hence the order 0, 12, 2, 4, 512, 8 below.
    int const licences[] = {0, 2, 4, 8, 0x0C, 0x0200};
    for (int const licence : licences)
        directory.write(std::to_string(licence) + ".ttf", NamedFont{.family = "F" + std::to_string(licence), .licence = licence}.bytes());
    // The list says "f8" and the font is called "F8", so names must be compared without regard to
    // case.
    FONTNAMENODEtag last{"f8", nullptr};
    FONTNAMENODEtag names{{}, &last};
    std::fill(std::begin(names.name), std::end(names.name), 'x'); // not terminated
    using Options = FONTOPTIONSOStag;
    // Requirements add up: the font 12 alone has both the bit for preview and the one for editing,
    // and 0 has neither, so asking for installable and editable leaves nothing. Embeddable drops 2
    // and 512 unless restricted fonts are allowed too.
    struct {
        void (*choose)(Options&);
        std::vector<std::string> families;
    } const cases[] = {
        {[](Options&) {}, {"F0", "F12", "F2", "F4", "F512", "F8"}},
        {[](Options& o) { o.requireEmbeddable = 1; }, {"F0", "F12", "F4", "F8"}},
        {[](Options& o) { o.requireEmbeddable = o.allowRestricted = 1; }, {"F0", "F12", "F2", "F4", "F512", "F8"}},
        {[](Options& o) { o.requireInstallable = 1; }, {"F0"}},
        {[](Options& o) { o.requirePreviewAndPrintable = 1; }, {"F12", "F4"}},
        {[](Options& o) { o.requireEditable = 1; }, {"F12", "F8"}},
        {[](Options& o) { o.requirePreviewAndPrintable = o.requireEditable = 1; }, {"F12"}},
        {[](Options& o) { o.requireInstallable = o.requireEditable = 1; }, {}},
        {[](Options& o) { o.requireMetricComplete = o.requireFilePath = 1; }, {"F0", "F12", "F2", "F4", "F512", "F8"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(&c - cases);
        Options options = optionsFor(directory.path());
        c.choose(options);
        EXPECT_EQ(familiesIn(options), c.families);
        options.nameList = &names;
        // Mode 0 takes only the families in the list, mode 1 all but those. Each case is split the
        // same way, so the list must work together with the licence options.
        std::vector<std::string> listed, others;
        for (std::string const& family : c.families)
            (family == "F8" ? listed : others).push_back(family);
        EXPECT_EQ(familiesIn(options), listed);
        options.nameListMode = 1;
        EXPECT_EQ(familiesIn(options), others);
    }
}

TEST(FontLibrary, LeavesTheSearchToAMapWithFontsOfItsOwn)
{
    // Says that it needs no search and counts the calls of enumerate(). The library must then call
    // that once and register nothing itself, although the directory it is given has fonts.
    class OwnFonts : public qel::FontTrackerTTF {
    public:
        bool needsFontEnumeration() override { return false; }
        unsigned short enumerate() override { return ++enumerations; }
        unsigned short enumerations = 0;
    } map;
    std::unique_ptr<FontLibrary> const library(FontLibrary::New(optionsFor("/usr/share/fonts/truetype/dejavu"), &map));
    ASSERT_TRUE(library);
    EXPECT_EQ(map.enumerations, 1);
    EXPECT_EQ(map.sizeFontFace(), 0u);
    EXPECT_EQ(library->fontMap(), &map);
}

TEST(FontLibrary, CutsNamesToTheirField)
{
    // The field for a name holds 64 units. For platform 3 two bytes make one unit, so 200 bytes
    // are 100 units and are cut to 64; of five bytes the odd last one is dropped. For platform 1
    // each byte becomes one unit.
    std::string const bytes(200, 'a');
    std::u16string const wide(64, u'\x6161');
    // 61 units and two surrogate pairs make 65. A cut at 64 would keep half of the second pair, so
    // the name has to end after 63.
    std::string const pairs = bytes.substr(0, 2 * 61) + words(0xD83D, 0xDE00, 0xD83D, 0xDE00);
    struct {
        unsigned short platform;
        std::string bytes;
        std::u16string name;
    } const cases[] = {
        {3, bytes, wide},
        {3, "aaaaa", u"\x6161\x6161"},
        {3, pairs, wide.substr(0, 61) + u"\U0001F600"}, // the second one would be cut in half
        {1, bytes, std::u16string(64, u'a')},
        {1, "aaa", u"aaa"},
    };
    for (auto const& c : cases) {
        GDIFONTINFOtag info{.charset = 7};
        // Fills the field with other text first, so that a short name without a terminator would
        // show the x's behind it.
        qel::setFaceName(info.faceName, std::string(100, 'x').c_str());
        FontLibrary::copyName(
            c.platform, 0, &info, reinterpret_cast<unsigned char const*>(c.bytes.data()), static_cast<unsigned short>(c.bytes.size()));
        EXPECT_EQ(textOf(qel::FaceName(info.faceName)), c.name);
        EXPECT_EQ(info.charset, 7u);
    }
    GDIFONTINFOtag info{};
    // Here the pair would take the units 63 and 64, and only its first half fits. The whole pair
    // goes and unit 63 is the terminator.
    qel::setFaceName(info.faceName, units((wide.substr(0, 63) + u"\U0001F600").c_str()));
    EXPECT_EQ(info.faceName[62], 0x6161);
    EXPECT_EQ(info.faceName[63], 0);
}
