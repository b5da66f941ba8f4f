/*
 * Checks how SvgText measures, wraps, styles and turns text, and which fonts it embeds in the
 * picture. The tests install made-up fonts whose characters have known widths, so extents can be
 * worked out by hand. A text goes through createTextAtPoint(), which measures it,
 * displayTextAtPoint() and destroyTextAtPoint(); embedFonts() comes after the texts are displayed
 * and before the picture is read. The helpers then take the fonts and the lines back out of the
 * finished SVG.
 */
#include "svg/SvgText.h"

#include "font/FontTools.h"
#include "font/InstalledFonts.h"
#include "rq_core/composition/TextObject.h"
#include "rq_core/util/Utf16Literal.h"
#include "svg/SvgSimpleVect.h"
#include "win32v/rqcore/Runtime.h"

using qel::utf16;

namespace {

/// The names of the fonts in a picture, each with its characters.
std::vector<std::string> fontsIn(std::string const& svg)
{
    // Cuts out what stands between "base64," and the next ")", which can't be a Base64 character,
    // decodes it with the base64 program of the system and asks the font tools for the font's name
    // and its characters in order. The result for one font reads like "Plain 0x61 0x62". The same
    // two scratch files serve for one font after the other.
    std::vector<std::string> fonts;
    ScratchDirectory const directory;
    std::string const marker = "base64,";
    for (std::size_t place = svg.find(marker); place != std::string::npos; place = svg.find(marker, place)) {
        place += marker.size();
        std::string const text = directory.write("text", svg.substr(place, svg.find(')', place) - place));
        std::string const font = directory / "embedded.woff";
        EXPECT_EQ(std::system(("base64 -d " + text + " > " + font).c_str()), 0);
        fonts.push_back(askFontTools(font, {"f['name'].getDebugName(1), *map(hex, sorted(f.getBestCmap()))"}).at(0));
    }
    return fonts;
}

/// Lays out a text, and draws it at (0, 0). Returns its extent.
qel::VRect draw(
    SvgText& text, std::u16string const& words, qel::Style const& style, int width = 0, UQHorizAligntag align = UQHORIZALIGN_LEFT)
{
    // char16_t and unsigned short are different types, so the text is copied rather than cast.
    std::vector<unsigned short> const units(words.begin(), words.end());
    qel::VRect box(nullptr, nullptr);
    // Writes the extent into box, which is why box can be returned after the handle is destroyed.
    void* const handle = text.createTextAtPoint(width, units.data(), static_cast<unsigned int>(units.size()), box, style, align);
    text.displayTextAtPoint(handle, box, style);
    text.destroyTextAtPoint(handle);
    return box;
}

/// The lines in a picture, with "|" between them.
std::string linesIn(std::string const& svg)
{
    std::string lines;
    for (std::size_t end = svg.find("</text>"); end != std::string::npos; end = svg.find("</text>", end + 1)) {
        // The words start after the last ">" before the closing tag. This relies on there being no
        // bare ">" in them.
        std::size_t const start = svg.rfind('>', end) + 1;
        lines += (lines.empty() ? "" : "|") + svg.substr(start, end - start);
    }
    return lines;
}

}

TEST(SvgText, ThePictureCarriesTheFontThatItWasMeasuredWith)
{
    // At size 1000 the characters of such a font are 501, 502, 503 and so on wide, in the order in
    // which they are listed. "ac<" is therefore 501 + 503 + 504 wide.
    InstalledFonts fonts(
        {{.family = "Plain", .characters = u"abc<"}, {.family = "Strong", .characters = u"abc", .selection = 0x20, .weight = 700}});
    SvgSimpleVect page;
    SvgText text(page, *fonts);
    qel::BasicStyle style(true);
    style.editFont().setName("Plain");
    style.editFont().setSize(1000, UQLINEARUNITS_PX);
    style.setTextBrush(qel::Brush(0xFF));

    qel::VRect box(nullptr, nullptr);
    // Measured but never displayed, so its "b" must not turn up among the embedded characters.
    void* const unseen = text.createTextAtPoint(0, utf16<"b">, 1, box, style, UQHORIZALIGN_LEFT);
    text.destroyTextAtPoint(unseen);
    void* const label = text.createTextAtPoint(0, utf16<"ac<">, 3, box, style, UQHORIZALIGN_LEFT);
    EXPECT_EQ(box.width(), 501 + 503 + 504);
    EXPECT_EQ(box.height(), 1000);
    box.setOrigin(20, 60);
    text.displayTextAtPoint(label, box, style);
    text.destroyTextAtPoint(label);
    // Which characters a font has to bring is known only once the texts are displayed.
    text.embedFonts();

    std::string const svg = page.svg(2000, 1100);
    EXPECT_NE(svg.find("fill:#F00"), std::string::npos) << svg;
    EXPECT_NE(svg.find(">ac&lt;</text>"), std::string::npos) << svg;
    EXPECT_EQ(fontsIn(svg), std::vector<std::string>{"Plain 0x3c 0x61 0x63"});
}

TEST(SvgText, CharactersThatAFontLacksComeFromOthers)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({{.family = "Plain", .characters = u"ab "}, {.family = "Kanji", .characters = u"a\u4E0A\u58F2"},
        {.family = "Naskh", .characters = u"\u0628\u0E01"}});
    qel::BasicStyle style(true);
    style.editFont().setName("Plain");
    style.editFont().setSize(1000, UQLINEARUNITS_PX);
    // The widths tell which font measured a character: U+58F2 is the third of Kanji, so it takes
    // 503, and one that no font has takes 500. The Arabic and Thai letters are measured with
    // Naskh, yet that font must not be embedded.
    struct {
        char const* what;
        std::u16string text;
        int width;
        std::vector<std::string> fonts;
    } const cases[] = {
        {"the font has all", u"ab", 501 + 502, {"Plain 0x61 0x62"}},
        {"Japanese", u"\u58F2\u4E0A", 503 + 502, {"Kanji 0x4e0a 0x58f2"}},
        {"both", u"a \u58F2\u4E0Ab", 501 + 503 + 503 + 502 + 502, {"Plain 0x20 0x61 0x62", "Kanji 0x4e0a 0x58f2"}},
        {"no font has it", u"a\u2603", 501 + 500, {"Plain 0x61"}},
        {"letters that join, which embedded ones don't", u"a\u0628\u0628", 501 + 501 + 501, {"Plain 0x61"}},
        {"Thai ones, which combine", u"a\u0E01", 501 + 502, {"Plain 0x61"}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        SvgSimpleVect page;
        SvgText text(page, *fonts);
        EXPECT_EQ(draw(text, c.text, style).width(), c.width);
        text.embedFonts();
        EXPECT_EQ(fontsIn(page.svg(2000, 1100)), c.fonts);
    }
    // All cases share these fonts, so a strike left behind by any of them would show here.
    EXPECT_EQ(fonts.map.sizeFontStrike(), 0u); // the map would keep one for each character
}

TEST(SvgText, LinesWrapAtTheWidth)
{
    // All characters of this font are about half as wide as high.
    InstalledFonts fonts({{.family = "Plain", .characters = u"abc 1-\u3042\u300C\u300D\u3002"}});
    qel::BasicStyle style(true);
    style.editFont().setName("Plain");
    style.editFont().setSize(100, UQLINEARUNITS_PX);
    // A word too long for the width is cut, and a character wider than the width still gets a line
    // of its own. A Japanese full stop may not start a line and an opening bracket may not end
    // one, so the character next to it moves along. In the first row with Hebrew, the second line
    // begins with "ab" although the text began from the right, and so it gets U+202B.
    struct {
        std::u16string text;
        int width; ///< in characters; 0 is no limit
        char const* lines;
    } const cases[] = {
        {u"aaa bb c", 0, "aaa bb c"},
        {u"aaa bb c", 6, "aaa bb|c"},
        {u"aaa bb c", 5, "aaa|bb c"},
        {u"aaa  bb ", 3, "aaa|bb"},
        {u"aaa ", 0, "aaa "}, // another text may follow
        {u"aa\nb\n\nc\n", 0, "aa|b||c"},
        {u"aaaaabb b", 3, "aaa|aab|b b"},
        {u"a", 0, "a"},
        {u"ab-bc a-1", 4, "ab-|bc|a-1"},
        {u"\u3042\u3042\u3042\u3042", 3, "あああ|あ"},
        {u"\u3042\u3042\u3042\u3002", 3, "ああ|あ。"},
        {u"\u3042\u3042\u300C\u3042\u300D", 3, "ああ|「あ」"},
        {u"a\U0001F600\U0001F600", 3, "a😀|😀"},
        {u"\U0001F600\U0001F600", 1, "😀|😀"},
        {u"\u4E0A\u4E0A\u4E0A", 4, "上上|上"}, // no font has it, so it is as wide as high
        // Viewers go by the first letter of a line, so it gets a mark where letters of the other direction follow.
        {u"\u05D0\u05D0\u05D0 ab \u05D0", 4, "אאא|\u202Bab א"},
        {u"1 \u05D0 ab \u05D0", 4, "1 א|\u202Bab א"},
        {u"\u26A0\uFE0F \u05D0 ab \u05D0", 4, "⚠️ א|\u202Bab א"},
        {u"aaa \u05D0 bb\n\u05D0 b", 4, "aaa|\u200Eא bb|\u202Bא b"},
        {u"aaa b \u0661\u06F1", 4, "aaa|b ١۱"}, // digits aren't letters
        {u"\u05D0 b", 4, "א b"},
    };
    for (auto const& c : cases) {
        SvgSimpleVect page;
        SvgText text(page, *fonts);
        // At size 100 the characters are 50.1 to 51 wide. With 54 for each, the wanted number fits
        // and one more doesn't: for 6 the width is 324, while 6 characters take at most 306 and 7
        // at least 350.7. Characters as wide as high count almost double.
        int const width = c.width * 54;
        qel::VRect const box = draw(text, c.text, style, width);
        EXPECT_EQ(linesIn(page.svg(100, 100)), c.lines);
        // Each "|" stands for one more line, and a line is as high as the font size. Empty lines
        // count, too, but a line break at the very end adds none.
        EXPECT_EQ(box.height(), 100 * (1 + std::ranges::count(std::string(c.lines), '|')));
    }

    struct {
        UQHorizAligntag align;
        char const* anchor;
        char const* x;
    } const places[] = {
        {UQHORIZALIGN_LEFT, "text-anchor=\"start\"", "<text x=\"0\""},
        {UQHORIZALIGN_CENTER, "text-anchor=\"middle\"", "<text x=\"75\""},
        {UQHORIZALIGN_RIGHT, "text-anchor=\"end\"", "<text x=\"150\""},
    };
    for (auto const& c : places) {
        SvgSimpleVect page;
        SvgText text(page, *fonts);
        // The text wraps after "aaa", and the box shrinks to that line, 3 × 50.1 = 150. So the
        // middle is at 75 and the right at 150, not at 100 and 200.
        EXPECT_EQ(draw(text, u"aaa b", style, 200, c.align).width(), 150);
        for (char const* const part : {c.anchor, c.x})
            EXPECT_NE(page.svg(100, 100).find(part), std::string::npos) << part << "\n" << page.svg(100, 100);
    }
}

TEST(SvgText, ShowsTheLookOfTheStyle)
{
    InstalledFonts fonts({{.family = "Plain"}});
    qel::GRADIENT_STOPtag const stops[] = {{0, 0xFF, 0}, {100, 0xFF00, 0}};
    // The second number of a brush is its transparency out of 255: 51 gives an opacity of 1 - 51 /
    // 255 = 0.8.
    struct {
        char const* part; ///< of the picture
        std::function<void(qel::BasicStyle&)> edit;
    } const cases[] = {
        {"font:italic 700 20px font", [](auto& style) { style.editFont().setStyle(UQFONTSTYLE_ITALIC); }},
        {"font-family=\"Plain\" font-size=\"20\" font-weight=\"700\" font-style=\"normal\"", [](auto&) {}},
        {"text-decoration=\"underline\"", [](auto& style) { style.editFont().setTextDecoration(UQTEXTDECORATION_UNDERLINE, 1); }},
        {"text-decoration=\"line-through\"", [](auto& style) { style.editFont().setTextDecoration(UQTEXTDECORATION_LINETHROUGH, 1); }},
        {"fill:url(#paint", [&](auto& style) { style.editTextBrush().setGradientBrush({}, stops, 2); }},
        {"fill-opacity:0.8;", [](auto& style) { style.setTextBrush(qel::Brush(0, 51)); }},
    };
    for (auto const& c : cases) {
        SvgSimpleVect page;
        SvgText text(page, *fonts);
        qel::BasicStyle style(true);
        style.editFont().setName("Plain");
        style.editFont().setSize(20, UQLINEARUNITS_PX);
        style.editFont().setWeight(UQFONTWEIGHT_BOLD);
        // Comes after the common settings, so that a case can replace them.
        c.edit(style);
        draw(text, u"A  A", style);
        EXPECT_NE(page.svg(100, 100).find(c.part), std::string::npos) << c.part << "\n" << page.svg(100, 100);
    }
}

TEST(SvgText, TurnsWithItsBox)
{
    InstalledFonts fonts({{.family = "Plain"}});
    qel::GRADIENT_STOPtag const stops[] = {{0, 0xFF, 0}, {100, 0xFF00, 0}};
    // Lends the text its style. It is declared outside the loop and so outlives each text that
    // refers to it.
    struct Look : qel::StyledObject {
        qel::Style const* style() const override { return &own; }
        qel::BasicStyle own{true};
    } look;
    look.own.editFont().setName("Plain");
    look.own.editFont().setSize(1000, UQLINEARUNITS_PX);
    look.own.editTextBrush().setGradientBrush({}, stops, 2);
    // The box is 501 wide and 1000 high. Position and gradient are given as if it weren't turned,
    // since the rotation applies to both. With its top right corner at (20, 60) and a quarter turn
    // back, the box starts at (20, 561): its corner (521, 561) turns around that point to (20, 561
    // - 501) = (20, 60). The gradient runs at half its height, 561 + 500 = 1061.
    struct {
        float radians;
        UQAlignPointtag anchor;
        std::vector<char const*> parts; ///< of the picture
    } const cases[] = {
        {0, UQALIGNPOINT_TOP_LEFT, {"text-anchor=\"start\" font-family", "x1='521' y1='560' x2='20' y2='560'", "x=\"20\""}},
        {qel::Math::HALF_PI, UQALIGNPOINT_TOP_LEFT, {"\"rotate(90 20 60)\"", "x1='521' y1='560' x2='20' y2='560'", "x=\"20\""}},
        {-qel::Math::HALF_PI, UQALIGNPOINT_TOP_RIGHT, {"\"rotate(-90 20 561)\"", "x1='521' y1='1061' x2='20' y2='1061'", "x=\"20\""}},
    };
    for (auto const& c : cases) {
        SvgSimpleVect page;
        SvgText service(page, *fonts);
        qel::TextObject text(utf16<"A">, 1, service, 1, 1, 1, 0, 0);
        text.referenceCharStyle(&look);
        text.setExtraRotation(c.radians);
        text.render(20, 60, c.anchor, nullptr);
        for (char const* const part : c.parts)
            EXPECT_NE(page.svg(2000, 2000).find(part), std::string::npos) << part << "\n" << page.svg(2000, 2000);
    }
}

TEST(SvgText, MeasuresHugeTexts)
{
    InstalledFonts fonts({{.family = "Plain"}});
    SvgSimpleVect page;
    SvgText text(page, *fonts);
    qel::BasicStyle style(true);
    // At the last size the height no longer fits into 16 bits. The tolerances grow with the size,
    // so each step is held to the same relative precision.
    for (int const size : {1000, 10000, 100000}) {
        style.editFont().setSize(static_cast<float>(size), UQLINEARUNITS_PX);
        qel::VRect const box = draw(text, u"A", style);
        EXPECT_NEAR(box.width(), 0.501 * size, 0.001 * size);
        EXPECT_NEAR(box.height(), size, 0.001 * size);
    }
}

TEST(SvgText, TellsWhenAFontCanNotBeRead)
{
    ScratchDirectory const directory;
    // Both files are written before InstalledFonts gets the directory. The path of the second is
    // kept to remove it later.
    directory.write("a.ttf", NamedFont{.family = "Bound", .licence = 2}.bytes());
    std::string const file = directory.write("b.ttf", NamedFont{.family = "Free"}.bytes());
    InstalledFonts fonts(directory.path().c_str());
    SvgSimpleVect page;
    SvgText text(page, *fonts);
    qel::BasicStyle style(true);
    style.editFont().setName("Bound");
    draw(text, u"A", style);
    text.embedFonts();
    EXPECT_EQ(fontsIn(page.svg(100, 100)), std::vector<std::string>()); // its licence forbids that

    style.editFont().setName("Free");
    draw(text, u"A", style);
    // The text is already measured and displayed, but its font isn't embedded yet. embedFonts()
    // must then throw instead of leaving a picture without its font.
    std::filesystem::remove(file);
    EXPECT_THROW(text.embedFonts(), qel::Exception);
}

TEST(SvgText, Base64EndsWithWhatIsMissingFromThree)
{
    // RFC 4648, 10
    std::pair<char const*, char const*> const cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}};
    for (auto const& [bytes, text] : cases)
        EXPECT_EQ(base64(bytes), text);
    // The bits fall into the groups 62, 62, 63 and 63, which use the last two characters of the
    // alphabet. These bytes are negative where char is signed, so they also show that no sign gets
    // into the result.
    EXPECT_EQ(base64("\xFB\xEF\xFF"), "++//");
}
