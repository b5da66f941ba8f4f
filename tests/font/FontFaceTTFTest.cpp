/*
 * Tests the font face against fontTools on installed fonts, and on small built fonts whose numbers
 * are known. A small font starts as a list of tables, in which a test changes just the fields it
 * is about before the file is put together. What a face writes is opened as a font again and
 * measured, which shows the characters that are in it. Other tests take the font's file away or
 * replace it while the face is in use. Faces get plain pointers, so the font or library is
 * declared before them and outlives them.
 */
#include "rq_core/font/FontFaceTTF.h"

#include "font/FontTools.h"
#include "font/SmallFont.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/TTFFontLibrary.h"
#include "rq_core/font/tables/TTFTable.h"
#include "rq_core/iface/UQFontMap.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/ScratchDirectory.h"
#include "util/Slots.h"
#include "win32v/rqcore/Runtime.h"

#include <functional>
#include <sstream>
#include <sys/inotify.h>
#include <thread>
#include <unistd.h>

using qel::FontFaceTTF;

namespace {

constexpr char const* DEJAVU = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
constexpr char const* LIBERATION = "/usr/share/fonts/truetype/liberation/LiberationSerif-Italic.ttf";

TTFFont* installedFont(TTFFontLibrary& fonts, std::string const& path)
{
    return fonts.getFont(path, 0);
}

/// Characters A, B, C are 501, 502, 503 thousandths of an em wide.
FontTables letters(int encoding = 1, int first = 'A')
{
    // Glyph 0 is for characters that the font lacks, and the letters follow it. With 'A' (65) as
    // the first one the delta is 1 - 65 = -64, so 'B' (66) gets glyph 2.
    return smallFont(
        {triangle(2), triangle(10), triangle(20), triangle(30)}, cmap({{3, encoding, format4({{first, first + 2, 1 - first}})}}));
}

/// The cmap index of Unicode as Windows has it.
int unicodeIndex(TTFFont* font)
{
    FontFaceTTF face(nullptr, font, -1, 0);
    unsigned short platform, encoding;
    // The call gives 0 behind the last record, which ends the search. Platform 3 with encoding 1
    // is Unicode on Windows.
    for (unsigned short i = 0; face.getCMapByIndex(i, platform, encoding); ++i) {
        if (platform == 3 && encoding == 1)
            return i;
    }
    return -1;
}

}

TEST(FontFace, KeepsItsOperationsInTheirSlots)
{
    using qel::FontFace, qel::FontStrike, qel::UQFontFaceWhite, qel::UQFontMap;
    // A virtual function that is added, removed or moved shifts those behind it, and callers built
    // for the old order would then reach the wrong one. A virtual destructor takes two slots in
    // the Itanium C++ ABI, which counts for the functions after it.
    struct {
        std::size_t slot, expected;
    } const cases[] = {
        {slotOf(&qel::UQFontFace::nextFontName), 6},
        {slotOf(&FontFace::hasCharacter), 11}, // behind the destructors
        {slotOf(&FontFace::getTextMetrics), 33},
        {slotOf(&FontFace::stringReference), 42},
        {slotOf(&UQFontFaceWhite::getTTFFont), 9},
        {slotOf(&UQFontFaceWhite::getFontData), 31},
        {slotOf(&UQFontFaceWhite::getFamilyName), 76},
        {slotOf(&UQFontFaceWhite::getUnitsPerEm), 97},
        {slotOf(&FontFaceTTF::getFamilyName), 40},
        {slotOf(&FontFaceTTF::getPdfCharWidths), 43},
        {slotOf(&FontFaceTTF::setRequireUnicodeMap), 56},
        {slotOf(&FontFaceTTF::getPSNameSB), 101},
        {slotOf(&FontFaceTTF::getUnitsPerEm), 122},
        {slotOf(&UQFontMap::deleteFontFace), 12},
        {slotOf(&UQFontMap::needsFontEnumeration), 16}, // behind the destructors
        {slotOf(&UQFontMap::peekFontStrike), 21},
        {slotOf(&FontStrike::getTextWidth), 2},
        {slotOf(&FontStrike::isOutline), 6},
    };
    for (auto const& c : cases)
        EXPECT_EQ(c.slot, c.expected);
}

TEST(FontFaceTTF, HasTheWidthsOfItsFont)
{
    std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
    for (char const* const path : {DEJAVU, LIBERATION}) {
        SCOPED_TRACE(path);
        TTFFont* const font = installedFont(*fonts, path);
        ASSERT_TRUE(font);
        FontFaceTTF face(nullptr, font, unicodeIndex(font), 1);
        std::vector<short> widths(0x10000);
        // At a size of as many units as the em has, widths come out unscaled and can be compared
        // with the numbers in the file.
        ASSERT_EQ(face.getCharWidths(0, 0xFFFF, widths.data(), static_cast<short>(face.getUnitsPerEm())), 1);

        // The answer is a row of pairs, character and width, for all characters below 0x10000 that
        // the font's best character map has.
        std::istringstream answer(
            askFontTools(path, {"' '.join(f'{c} {f[\"hmtx\"][g][0]}' for c, g in f.getBestCmap().items() if c < 0x10000)"})[0]);
        int count = 0, wrong = 0;
        // Differences are counted and checked once, as a wrong table would otherwise fail
        // thousands of times.
        for (int character, width; answer >> character >> width; ++count)
            wrong += widths[static_cast<std::size_t>(character)] != width;
        // An empty answer would have no wrong widths either, so there must be enough pairs.
        EXPECT_GT(count, 600);
        EXPECT_EQ(wrong, 0);
    }
}

TEST(FontFaceTTF, TellsWhatTheTablesSay)
{
    std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
    TTFFont* const font = installedFont(*fonts, LIBERATION);
    ASSERT_TRUE(font);
    FontFaceTTF face(nullptr, font, unicodeIndex(font), 1);
    unsigned int ranges[4], codePages[2];
    EXPECT_EQ(face.getUnicodeRange(ranges[0], ranges[1], ranges[2], ranges[3]), 1);
    EXPECT_EQ(face.getCodePageRange(codePages[0], codePages[1]), 1);
    // Four characters without a zero at the end, which is why the string below is made with its
    // length.
    char vendor[4];
    face.getVendID(vendor);
    short xMin, xMax;
    EXPECT_EQ(face.getGlyphXMinMax(static_cast<unsigned short>(face.getCharGlyphIndex('g')), xMin, xMax), 1);
    EXPECT_EQ(face.getCharForGlyphId(face.getCharGlyphIndex('g')), unsigned{'g'});

    // Pieces of the Python expressions that fontTools evaluates, with `f` as the opened font. G is
    // the name of the glyph for the letter g.
    std::string const OS2 = "f['OS/2'].", MAXP = "f['maxp'].", G = "f.getBestCmap()[ord('g')]";
    // Each question stands beside the face's own answer. As long long, signed 16-bit values and
    // unsigned 32-bit masks both keep their value. getWidthForGlyph() and getLSBForGlyph() are
    // given the character here, not its glyph.
    std::pair<std::string, long long> const numbers[] = {
        {OS2 + "version", face.getVersion()},
        {OS2 + "xAvgCharWidth", face.getAvgCharWidth()},
        {OS2 + "usWeightClass", face.getWeightClass()},
        {OS2 + "usWidthClass", face.getWidthClass()},
        {OS2 + "fsType", face.getFSType()},
        {OS2 + "ySubscriptXSize", face.getSubscriptXSize()},
        {OS2 + "ySubscriptYSize", face.getSubscriptYSize()},
        {OS2 + "ySubscriptXOffset", face.getSubscriptXOffset()},
        {OS2 + "ySubscriptYOffset", face.getSubscriptYOffset()},
        {OS2 + "ySuperscriptXSize", face.getSuperscriptXSize()},
        {OS2 + "ySuperscriptYSize", face.getSuperscriptYSize()},
        {OS2 + "ySuperscriptXOffset", face.getSuperscriptXOffset()},
        {OS2 + "ySuperscriptYOffset", face.getSuperscriptYOffset()},
        {OS2 + "yStrikeoutSize", face.getStrikeoutSize()},
        {OS2 + "yStrikeoutPosition", face.getStrikeoutPosition()},
        {OS2 + "sFamilyClass", face.getFamilyClass()},
        {OS2 + "panose.bFamilyType", face.getPanFamilyType()},
        {OS2 + "panose.bSerifStyle", face.getPanSerifStyle()},
        {OS2 + "panose.bWeight", face.getPanWeight()},
        {OS2 + "panose.bProportion", face.getPanProportion()},
        {OS2 + "panose.bContrast", face.getPanContrast()},
        {OS2 + "panose.bStrokeVariation", face.getPanStrokeVariation()},
        {OS2 + "panose.bArmStyle", face.getPanArmStyle()},
        {OS2 + "panose.bLetterForm", face.getPanLetterform()},
        {OS2 + "panose.bMidline", face.getPanMidline()},
        {OS2 + "panose.bXHeight", face.getPanXHeight()},
        {OS2 + "ulUnicodeRange1", ranges[0]},
        {OS2 + "ulUnicodeRange2", ranges[1]},
        {OS2 + "ulUnicodeRange3", ranges[2]},
        {OS2 + "ulUnicodeRange4", ranges[3]},
        {OS2 + "ulCodePageRange1", codePages[0]},
        {OS2 + "ulCodePageRange2", codePages[1]},
        {OS2 + "fsSelection", face.getSelectionFlags()},
        {OS2 + "usFirstCharIndex", face.getFirstCharIndex()},
        {OS2 + "usLastCharIndex", face.getLastCharIndex()},
        {OS2 + "sTypoAscender", face.getTypoAscender()},
        {OS2 + "sTypoDescender", face.getTypoDescender()},
        {OS2 + "sTypoLineGap", face.getTypoLineGap()},
        {OS2 + "usWinAscent", face.getWinAscent()},
        {OS2 + "usWinDescent", face.getWinDescent()},
        {OS2 + "sxHeight", face.getxHeight()},
        {OS2 + "sCapHeight", face.getCapHeight()},
        {OS2 + "usDefaultChar", face.getDefaultChar()},
        {OS2 + "usBreakChar", face.getBreakChar()},
        {OS2 + "usMaxContext", face.getMaxContext()},
        {MAXP + "tableVersion", face.getMAXPVersion()},
        {MAXP + "numGlyphs", face.getNumGlyphs()},
        {MAXP + "maxPoints", face.getMaxPoints()},
        {MAXP + "maxContours", face.getMaxContours()},
        {MAXP + "maxCompositePoints", face.getMaxCompositePoints()},
        {MAXP + "maxCompositeContours", face.getMaxCompositeContours()},
        {MAXP + "maxZones", face.getMaxZones()},
        {MAXP + "maxTwilightPoints", face.getMaxTwighlightPoints()},
        {MAXP + "maxStorage", face.getMaxStorage()},
        {MAXP + "maxFunctionDefs", face.getMaxFunctionDefs()},
        {MAXP + "maxInstructionDefs", face.getMaxInstructionDefs()},
        {MAXP + "maxStackElements", face.getMaxStackElements()},
        {MAXP + "maxSizeOfInstructions", face.getMaxSizeOfInstructions()},
        {MAXP + "maxComponentElements", face.getMaxComponentElements()},
        {MAXP + "maxComponentDepth", face.getMaxComponentDepth()},
        {"len(f['cmap'].tables)", face.getNumCMaps()},
        {"f['head'].unitsPerEm", face.getUnitsPerEm()},
        {"f['hmtx'][" + G + "][0]", face.getWidthForGlyph('g')},
        {"f['hmtx'][" + G + "][1]", face.getLSBForGlyph('g')},
        {"f['glyf'][" + G + "].xMin", xMin},
        {"f['glyf'][" + G + "].xMax", xMax},
    };
    // Texts come first and the numbers are added behind them. Both lists must grow in step, since
    // answers are matched by position.
    std::vector<std::string> questions{"f['name'].getDebugName(1)", "f['name'].getDebugName(6)", OS2 + "achVendID"};
    std::vector<std::string> expected{face.getFamilyName(), face.getPSNameSB(), std::string(vendor, 4)};
    for (auto const& [question, number] : numbers) {
        questions.push_back(question);
        expected.push_back(std::to_string(number));
    }
    std::vector<std::string> const answers = askFontTools(LIBERATION, questions);
    // The loop below uses one index for both lists, so it must not start when an answer is
    // lacking.
    ASSERT_EQ(answers.size(), expected.size());
    for (std::size_t i = 0; i < answers.size(); ++i)
        EXPECT_EQ(expected[i], answers[i]) << questions[i];
    EXPECT_TRUE(face.isItalic() && !face.isBold() && face.isUnicode() && !face.isSymbolFont() && face.isMetricComplete());
    EXPECT_STREQ(reinterpret_cast<char const*>(face.filePathname()), LIBERATION);
}

TEST(FontFaceTTF, MeasuresAtEverySize)
{
    BuiltFont const font(letters());
    FontFaceTTF face(nullptr, font.get(), 0, 1);
    // The sign of the size makes no difference. At 99, A is 49.6 wide and rounds to 50. The size
    // -32768 has no positive counterpart in a short and counts as 32767: 501 * 32767 / 1000 is
    // 16416.3, while 32768 would give 16417.
    struct {
        short size;
        short widths[3]; // of A, B, C
    } const cases[] = {
        {1000, {501, 502, 503}},
        {-1000, {501, 502, 503}},
        {100, {50, 50, 50}}, // rounded
        {99, {50, 50, 50}},
        {-32768, {16416, 16449, 16482}},
        {0, {0, 0, 0}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.size);
        // Room for the larger piece, 0x40 to 0x1FF, which is 0x1C0 characters.
        short widths[0x1C0] = {};
        EXPECT_EQ(face.getCharWidths('A', 'C', widths, c.size), 1);
        EXPECT_TRUE(std::equal(c.widths, c.widths + 3, widths));
        // The same out of a larger piece, and one by one.
        EXPECT_EQ(face.getCharWidths(0x40, 0x1FF, widths, c.size), 1);
        // The piece starts at 0x40, so 'A' (0x41) is its second entry.
        EXPECT_TRUE(std::equal(c.widths, c.widths + 3, widths + 1));
        short width;
        EXPECT_EQ(face.getCharWidths('B', 'B', &width, c.size), 1);
        EXPECT_EQ(width, c.widths[1]);
        EXPECT_EQ(static_cast<short>(face.getFontCharWidth('B', c.size)), width);
        unsigned short const text[] = {'A', 'B', 'C', 'C'};
        // The sum is made of rounded widths. At size 100 that is 50 + 50 + 2 * 50 = 200, while
        // rounding only the sum of 200.9 would give 201.
        EXPECT_EQ(face.getTextWidth(text, 4, c.size), c.widths[0] + c.widths[1] + 2 * c.widths[2]);
    }
    short untouched = 7;
    // A range whose end is before its start gives 0 and writes nothing.
    EXPECT_EQ(face.getCharWidths(10, 5, &untouched, 12), 0);
    EXPECT_EQ(untouched, 7);
}

TEST(FontFaceTTF, MeasuresLongLinesAndWideCharacters)
{
    FontTables tables = letters();
    // Pairs of width and left side bearing, for glyph 0 and the letters A, B and C.
    tableOf(tables, "hmtx") = words(0, 0, 5000, 0, 502, 0, 0xFFFF, 0); // the last one is -1 wide
    BuiltFont const font(tables);
    FontFaceTTF face(nullptr, font.get(), 0, 1);
    // B is 502 * 240 / 1000 = 120.48 wide, so 120 after rounding. The sum of 120,000 is more than
    // 16 bits can hold.
    EXPECT_EQ(face.getTextWidth(std::vector<unsigned short>(1000, 'B').data(), 1000, 240), 120 * 1000);
    // Even at 32767 for each A the sum would be 3,276,700,000. It stops at the largest int instead
    // of turning negative.
    EXPECT_EQ(face.getTextWidth(std::vector<unsigned short>(100'000, 'A').data(), 100'000, 32767), 0x7FFFFFFF);
    short widths[3];
    EXPECT_EQ(face.getCharWidths('A', 'C', widths, 32767), 1);
    // 5000 * 32767 / 1000 is 163835, which is cut to the largest short.
    EXPECT_EQ(widths[0], 32767);
    // (-32767 + 500) / 1000 is -32.267, and the division drops the fraction towards zero.
    EXPECT_EQ(widths[2], -32); // cut after half a unit was added
    // A negative length counts as no text, and the null pointer isn't read.
    EXPECT_EQ(face.getTextWidth(nullptr, -1, 240), 0);
}

TEST(FontFaceTTF, EstimatesWhileItsFileIsAway)
{
    FontTables tables = letters();
    tableOf(tables, "OS/2").replace(2, 2, words(600)); // the average width
    // Units per em. Measuring at size 2048 then gives the font's own numbers.
    tableOf(tables, "head").replace(18, 2, words(2048));
    ScratchDirectory const directory;
    std::string const path = directory.write("font.ttf", builtFont(tables));
    std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
    FontFaceTTF face(nullptr, installedFont(*fonts, path), 0, 1);
    unsigned short const text[] = {'A', 'B'};
    short widths[2] = {7, 7};
    std::filesystem::rename(path, directory / "away");
    // Two characters at the average width of 600. The average must have been read before the file
    // went away.
    EXPECT_EQ(face.getTextWidth(text, 2, 2048), 1200);
    // Single widths are not estimated: the call reports failure and leaves the array as it was.
    EXPECT_EQ(face.getCharWidths('A', 'B', widths, 2048), 0);
    EXPECT_EQ(widths[0], 7);
    // The 1 says that the character couldn't be looked up now. The mark is kept nevertheless, as
    // the written font shows at the end.
    EXPECT_EQ(face.setUsedCharacter('A'), 1u);
    EXPECT_EQ(face.setUsedCharacter('C'), 1u);
    std::filesystem::rename(directory / "away", path);
    // The estimate must not have been kept as if it were the real width.
    EXPECT_EQ(face.getTextWidth(text, 2, 2048), 501 + 502);
    EXPECT_EQ(face.getCharWidths('A', 'B', widths, 2048), 1);
    EXPECT_EQ(face.setUsedCharacter('A'), 0u);
    qel::StringOutputStream output;
    EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
    BuiltFont const written(textOf(output.text()));
    EXPECT_EQ(FontFaceTTF(nullptr, written.get(), 0, 1).getWidthForGlyph('C'), 503); // it was marked while the file was away
}

TEST(FontFaceTTF, GoesOnWithItsFileWhenThatIsUpdated)
{
    // The new version has another cmap record in front, one character more, and all glyphs in other places.
    std::string const macintosh = words(6, 12, 0, 'A', 1, 1);
    // The delta 2 - 'A' gives A to D the glyphs 2 to 5, so their widths are 502 to 505. In the
    // first file A had glyph 1.
    std::string const updated = builtFont(
        smallFont(std::vector<std::string>(6, triangle(10)), cmap({{1, 0, macintosh}, {3, 1, format4({{'A', 'D', 2 - 'A'}})}})));
    unsigned short const text[] = {'A', 'B', 'C'};
    // Once with a face that has measured and marked before the change, and once with one that
    // hasn't.
    for (bool const wasUsed : {false, true}) {
        SCOPED_TRACE(wasUsed);
        ScratchDirectory const directory;
        std::string const path = directory.write("font.ttf", builtFont(letters()));
        std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
        FontFaceTTF face(nullptr, installedFont(*fonts, path), 0, 1);
        if (wasUsed) {
            EXPECT_EQ(face.getTextWidth(text, 3, 1000), 501 + 502 + 503);
            EXPECT_EQ(face.setUsedCharacter('A'), 0u);
        }
        directory.write("font.ttf", "no font yet");
        qel::StringOutputStream output;
        EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 9u);
        // Widths that were measured before the file was spoilt stay in use.
        EXPECT_EQ(face.getTextWidth(text, 3, 1000), wasUsed ? 501 + 502 + 503 : 0);
        directory.write("font.ttf", updated);
        std::this_thread::sleep_for(std::chrono::milliseconds(30)); // it looks again after a moment
        EXPECT_EQ(face.getTextWidth(text, 3, 1000), 502 + 503 + 504);
        EXPECT_EQ(face.getCharGlyphIndex('D'), 5u);
        // The Unicode record was at index 0 and is now second, behind the Macintosh one. The face
        // must find it by platform and encoding, not by its old number.
        EXPECT_EQ(face.cmapIndex(), 1);
        EXPECT_EQ(face.setUsedCharacter('D'), 0u);
        // The stream is the one of the failed write, which must have left nothing in it, or the
        // result would be no font.
        EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
        BuiltFont const written(textOf(output.text()));
        FontFaceTTF small(nullptr, written.get(), 0, 1);
        EXPECT_EQ(small.getWidthForGlyph('D'), 505);
        // A was marked when it had glyph 1 and has glyph 2 now, so a mark has to follow the
        // character and not the glyph number.
        EXPECT_EQ(small.getCharGlyphIndex('A') != 0, wasUsed);
    }
}

TEST(FontFaceTTF, ADamagedUpdateDoesntSlowItDown)
{
    ScratchDirectory const directory;
    std::string const path = directory.write("font.ttf", builtFont(letters()));
    std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
    FontFaceTTF face(nullptr, installedFont(*fonts, path), 0, 1);
    unsigned short const text[] = {'A'};
    EXPECT_EQ(face.getTextWidth(text, 1, 1000), 501);
    directory.write("font.ttf", "no font");
    qel::StringOutputStream output;
    EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 9u);

    constexpr int QUESTIONS = 2000;
    // Without IN_NONBLOCK the loop that collects the events would wait for ever after the last
    // one.
    int const watch = inotify_init1(IN_NONBLOCK);
    // Closing is watched too, because the kernel merges equal events that follow each other, and
    // several openings would then count as one.
    ASSERT_GE(inotify_add_watch(watch, path.c_str(), IN_OPEN | IN_CLOSE), 0);
    for (int i = 0; i < QUESTIONS; ++i)
        EXPECT_EQ(face.getTextWidth(text, 1, 1000), 501);
    int opened = 0;
    // A watch on a single file gives events without a name, so each has just the size of the
    // structure.
    for (inotify_event event; read(watch, &event, sizeof event) == sizeof event;)
        opened += event.mask & IN_OPEN ? 1 : 0;
    close(watch);
    // The failed update leaves the file damaged, and a face that tried it again at each question
    // would open it at least 2,000 times.
    EXPECT_LT(opened, QUESTIONS / 2);
}

TEST(FontFaceTTF, FindsTheCharactersOfSymbolFonts)
{
    // They are in the private area, and asked for as letters.
    ScratchDirectory const directory;
    std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
    // Encoding 0 of platform 3 is for symbol fonts. The three characters are 0xF041 to 0xF043,
    // which is 0xF000 plus the letter.
    TTFFont* const font = installedFont(*fonts, directory.write("symbol.ttf", builtFont(letters(0, 0xF041))));
    ASSERT_TRUE(font);
    FontFaceTTF face(nullptr, font, 0, 1);
    EXPECT_EQ(face.isSymbolEncoding(), 1);
    unsigned short const text[] = {'A', 0xF042};
    // 'A' is found at 0xF041, while 0xF042 is taken as it is.
    EXPECT_EQ(face.getTextWidth(text, 2, 1000), 501 + 502);
    EXPECT_EQ(face.hasCharacter('A'), 1);
    // Only the low byte of 0x141 is that of 'A', which must not be enough.
    EXPECT_EQ(face.hasCharacter(0x141), 0);

    GDIFONTINFOtag request{};
    request.charset = 0x20000100; // "Symbol"
    // There is no font to ask here, so the charset of the request decides.
    EXPECT_EQ(FontFaceTTF(&request, nullptr, 0, 1).isSymbolEncoding(), 1);
    BuiltFont const plain(letters());
    EXPECT_EQ(FontFaceTTF(nullptr, plain.get(), 0, 1).isSymbolEncoding(), 0);
}

TEST(FontFaceTTF, HasTheMetricsOfALine)
{
    FontTables tables = letters(1, 'v'); // x is 30 wide
    std::string& os2 = tableOf(tables, "OS/2");
    // The flags are at offset 62, which is 4 + 58. 0x21 means italic and bold, and gives the
    // weight of 700 below. After the first and last character and three zeros come 800 and 200,
    // the ascent and descent for Windows.
    os2 = words(1, 300) + std::string(58, '\0') + words(0x21, 'A', 'C', 0, 0, 0, 800, 200) + std::string(20, '\0');
    tableOf(tables, "hhea").replace(4, 6, words(900, -300, 50)); // ascender, descender, gap
    // The box around all glyphs is 1100 + 100 = 1200 wide, from which the maximum width of 600 at
    // size 500 comes.
    tableOf(tables, "head").replace(36, 8, words(-100, -200, 1100, 800));
    tableOf(tables, "post").replace(12, 4, dwords(1)); // all characters are equally wide
    // At size 500 the units are halved. The line of "hhea" takes 900 + 300 + 50 = 1250 units, 250
    // more than the 1000 of the Windows values, hence the external leading of 125. With 2048 units
    // per em the height is 1000 * 500 / 2048 = 244.
    struct {
        char const* what;
        std::function<void(FontTables&)> change;
        std::vector<int> measures; // height, ascent, descent, external leading, average and maximum width
    } const cases[] = {
        {"as it is", [](FontTables&) {}, {500, 400, 100, 125, 150, 600}},
        {"no units: as if there were 2048", [](FontTables& t) { tableOf(t, "head").replace(18, 2, words(0)); },
            {244, 195, 49, 61, 73, 293}},
        {"no average: the outline of x", [](FontTables& t) { tableOf(t, "OS/2").replace(2, 2, words(0)); }, {500, 400, 100, 125, 15, 600}},
        {"not even that: three fifths of the height",
            [](FontTables& t) {
                tableOf(t, "OS/2").replace(2, 2, words(0));
                // Equal offsets make all outlines empty, so x has no width to offer, and three
                // fifths of 500 are 300.
                tableOf(t, "loca") = std::string(20, '\0');
            },
            {500, 400, 100, 125, 300, 600}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        FontTables changed = tables;
        c.change(changed);
        BuiltFont const font(changed);
        FontFaceTTF face(nullptr, font.get(), 0, 1);
        GDITEXTMETRICtag m;
        // The pattern shows up in any field that the call forgets to set, the unused ones
        // included.
        std::fill_n(reinterpret_cast<unsigned char*>(&m), sizeof m, 0xAA);
        ASSERT_EQ(face.getTextMetrics(&m, -500), 1);
        EXPECT_EQ((std::vector{m.height, m.ascent, m.descent, m.externalLeading, m.averageWidth, m.maximumWidth}), c.measures);
        EXPECT_EQ(m.weight, 700);
        EXPECT_EQ(m.italic, 1u);
        EXPECT_EQ(m.pitchAndFamily, 15u);
        EXPECT_EQ(m.charset, 0x14B00000u);
        EXPECT_EQ(m.firstCharacter, 'A');
        EXPECT_EQ(m.lastCharacter, 'C');
        EXPECT_EQ(m.internalLeading | m.unused32[0] | m.unused32[1] | m.unused32[2], 0);

        // A font for vertical lines, too.
        font->addTable(TTFTableGeneric::New(font.get(), {tableTag("vhea")}));
        // A positive size must give the same height as the negative one did. With a "vhea" table
        // the maximum width is the height.
        EXPECT_EQ(face.getTextMetrics(&m, 500), 1);
        EXPECT_EQ(m.maximumWidth, m.height);
    }
}

TEST(FontFaceTTF, MarksWhatADocumentUses)
{
    BuiltFont const font(letters());
    FontFaceTTF face(nullptr, font.get(), 0, 1);
    EXPECT_EQ(face.setUsedCharacter('B'), 0u);
    // Marking a character twice is no error, while one that the font lacks gives 1.
    EXPECT_EQ(face.setUsedCharacter('B'), 0u);
    EXPECT_EQ(face.setUsedCharacter('Z'), 1u);
    EXPECT_EQ(face.setRequireUnicodeMap(1), 0);
    // The result is the setting from before, so this call sees the 1 of the last one.
    EXPECT_EQ(face.setRequireUnicodeMap(0), 1);
    qel::StringOutputStream output;
    EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
    BuiltFont const written(textOf(output.text()));
    FontFaceTTF small(nullptr, written.get(), 0, 1);
    // Glyph 0 stays in every subset, so B makes two.
    EXPECT_EQ(small.getNumGlyphs(), 2);
    EXPECT_EQ(small.getWidthForGlyph('B'), 502);
}

TEST(FontFaceTTF, OthersGoOnWithAFontThatWasWritten)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    HVHASH__* const characters = SPHashCreate(SPKEY_LONG); // the documents have a character that the font lacks
    unsigned short const glyph = 3;
    SPHashAddByLong(characters, 'Z', &glyph, sizeof glyph, nullptr);
    BuiltFont const font(letters());
    // Both faces work on the same font, so what one of them writes must not take glyphs from the
    // other.
    FontFaceTTF first(nullptr, font.get(), 0, 1), second(nullptr, font.get(), 0, 2);
    EXPECT_EQ(first.setFontCharMap(characters), 0u);
    // Characters that the written font lacks get the width of glyph 0, which is 500. The letter
    // 'a' is in no font here and serves for comparison.
    auto const widthsIn = [](FontFaceTTF& face) {
        qel::StringOutputStream output;
        EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
        BuiltFont const written(textOf(output.text()));
        std::vector<short> widths(5);
        for (std::size_t i = 0; i < widths.size(); ++i)
            written->getCharWidths(std::string("ABCZa")[i], std::string("ABCZa")[i], 3, 1, &widths[i]);
        return widths;
    };
    first.setUsedCharacter('A');
    EXPECT_EQ(widthsIn(first), (std::vector<short>{501, 500, 500, 500, 500}));
    // The map goes before the second face asks for Z, so the font must not need the caller's table
    // any more.
    SPHashDestroy(characters);

    unsigned short const text[] = {'A', 'B', 'C', 'Z'};
    // All letters can still be measured although the first face wrote a subset with A alone. Z has
    // the glyph of C, hence 503 twice.
    EXPECT_EQ(second.getTextWidth(text, 4, 1000), 501 + 502 + 503 + 503);
    EXPECT_EQ(second.setUsedCharacter('B'), 0u);
    EXPECT_EQ(second.setUsedCharacter('Z'), 0u);
    // Marks belong to the font, so each face writes those of both: A from the first, B and Z from
    // the second. Writing in turn shows that no write uses them up.
    for (FontFaceTTF* const face : {&second, &first, &second})
        EXPECT_EQ(widthsIn(*face), (std::vector<short>{501, 502, 500, 503, 500}));
    // The font itself still has its four glyphs.
    EXPECT_EQ(first.getNumGlyphs(), 4);
}

TEST(FontFaceTTF, WritesTheCharactersThatADocumentGaveItsFont)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    unsigned short const glyph = 3;
    MEMFONTINFOtag info{};
    info.flags = 1;
    info.charMap = SPHashCreate(SPKEY_LONG);
    SPHashAddByLong(info.charMap, 'Z', &glyph, sizeof glyph, nullptr);
    constexpr int ANY = 0, NO_SUBSETTING = 0x100;
    for (int const licence : {ANY, NO_SUBSETTING}) {
        FontTables tables = letters();
        // Offset 8 of "OS/2" has the embedding rights, where 0x100 forbids subsets.
        tableOf(tables, "OS/2").replace(8, 2, words(licence));
        // Without this table only the document's map can lead from Z to a glyph.
        std::erase_if(tables, [](auto const& table) { return table.first == "cmap"; });
        std::string const bytes = builtFont(tables);
        std::unique_ptr<TTFFontLibrary> const fonts(TTFFontLibrary::New());
        FontFaceTTF face(nullptr, fonts->getFont(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), 7, 0, &info), 0, 1);
        EXPECT_EQ(face.setUsedCharacter('Z'), 0u);
        qel::StringOutputStream output;
        EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
        BuiltFont const written(textOf(output.text()));
        short width = 0;
        written->getCharWidths('Z', 'Z', 3, 1, &width);
        // The written font must have a character map with Z in it, whether it was cut down or kept
        // whole.
        EXPECT_EQ(width, 503);
    }
    SPHashDestroy(info.charMap);
}

TEST(FontFaceTTF, ACharacterMapMayComeAfterTheMarksAndGoAfterTheFirstWrite)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    struct {
        int licence;
        int writtenWidth;
    } const cases[] = {{0, 503}, {0x100, 501}}; // the second font may not be subset, so it is written as it came
    for (auto const& c : cases) {
        HVHASH__* const characters = SPHashCreate(SPKEY_LONG);
        unsigned short const glyph = 3;
        // The font's own map gives A glyph 1; this one puts glyph 3 in its place, with a width of
        // 503.
        SPHashAddByLong(characters, 'A', &glyph, sizeof glyph, nullptr);
        FontTables tables = letters();
        tableOf(tables, "OS/2").replace(8, 2, words(c.licence));
        BuiltFont const font(tables);
        FontFaceTTF face(nullptr, font.get(), 0, 1);
        EXPECT_EQ(face.setUsedCharacter('A'), 0u);
        // A is marked already. The mark has to move on to glyph 3, or the subset would have the
        // wrong outline.
        EXPECT_EQ(face.setFontCharMap(characters), 0u);
        qel::StringOutputStream output;
        EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 0u);
        SPHashDestroy(characters);
        BuiltFont const written(textOf(output.text()));
        EXPECT_EQ(FontFaceTTF(nullptr, written.get(), 0, 1).getWidthForGlyph('A'), c.writtenWidth);
        // The caller's table is destroyed by now, so the answer must come from what the font kept.
        EXPECT_EQ(face.getWidthForGlyph('A'), 503);
    }
}

TEST(FontFaceTTF, ManagesWithoutAFont)
{
    FontFaceTTF face;
    // The sevens show which results a call without a font leaves alone. Code pages and widths stay
    // as they are, but platform and encoding are set to 0.
    unsigned int a = 7, b = 7;
    unsigned short platform = 7, encoding = 7, length = 7;
    short width = 7;
    qel::StringOutputStream output;
    EXPECT_EQ(face.getCodePageRange(a, b), 0);
    EXPECT_EQ(a, 7u);
    EXPECT_EQ(face.getCMapByIndex(0, platform, encoding), 0);
    EXPECT_EQ(platform | encoding, 0);
    EXPECT_EQ(face.write(output, TTFFile::FORMAT_SFNT), 9u);
    EXPECT_EQ(face.getFontData(0, 0, nullptr, 0), 0xFFFFFFFF);
    EXPECT_EQ(face.setFontCharMap(nullptr), 1u);
    EXPECT_EQ(face.usingFontCharMap(), 1);
    EXPECT_EQ(face.getCharWidths('A', 'A', &width, 12), 0);
    EXPECT_EQ(width, 7);
    EXPECT_EQ(face.nextFontName(length), nullptr);
    EXPECT_EQ(face.getFamilyName(), nullptr);
    EXPECT_EQ(face.filePathname(), nullptr);
    // Without a font the face still claims to have 'A', but not the Greek capital alpha.
    EXPECT_TRUE(face.hasCharacter('A') && !face.hasCharacter(0x391));
    EXPECT_FALSE(face.isBold() || face.isEmbeddable() || face.isInstallable() || face.getNumGlyphs() || face.getUnitsPerEm());
}

TEST(FontFaceTTF, NeedsItsTables)
{
    for (char const* const tag : {"cmap", "OS/2"}) {
        FontTables tables = letters();
        std::erase_if(tables, [=](auto const& table) { return table.first == tag; });
        BuiltFont const font(tables);
        // The constructor throws a plain unsigned int, not a class made from std::exception, so a
        // caller has to catch that type.
        EXPECT_THROW(FontFaceTTF(nullptr, font.get(), 0, 1), unsigned int) << tag;
    }
}

TEST(FontStrike, MeasuresAtItsRequest)
{
    BuiltFont const font(letters());
    FontFaceTTF face(nullptr, font.get(), 0, 1);
    GDIFONTINFOtag request{};
    // At this size A and B are 50 wide each, which makes the 100 below. The strike takes the size
    // from here, so its calls have no parameter for it.
    request.size = -100;
    request.style = 0x800;
    std::unique_ptr<qel::FontStrike> const strike(qel::FontStrike::New(&face, &request));
    unsigned short const text[] = {'A', 'B'};
    short width;
    EXPECT_EQ(strike->getTextWidth(text, 2), 100);
    EXPECT_EQ(strike->getCharWidths('A', 'A', &width), 1);
    EXPECT_EQ(strike->isOutline(), 1);

    qel::FontFace none;
    qel::FontStrike const empty(&none, nullptr);
    // The copy starts with the values of a real request, so that the comparison shows whether all
    // of them were overwritten.
    GDIFONTINFOtag copy = request, zero{};
    empty.CopyFontInfo(&copy);
    // A strike made without a request counts as one for a request of zeros, in its hash as well as
    // in its copy.
    EXPECT_EQ(empty.hash(), qel::FontStrike::MakeHash(&zero));
    EXPECT_EQ(std::memcmp(&copy, &zero, sizeof zero), 0);
}
