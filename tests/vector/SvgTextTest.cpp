#include "svg/SvgText.h"

#include "font/FontTools.h"
#include "font/InstalledFonts.h"
#include "rq_core/util/Utf16Literal.h"
#include "svg/SvgSimpleVect.h"
#include "win32v/rqcore/Runtime.h"

using qel::utf16;

namespace {

/// The names of the fonts in a picture, each with its characters.
std::vector<std::string> fontsIn(std::string const& svg)
{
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

}

TEST(SvgText, ThePictureCarriesTheFontThatItWasMeasuredWith)
{
    InstalledFonts fonts(
        {{.family = "Plain", .characters = u"abc<"}, {.family = "Strong", .characters = u"abc", .selection = 0x20, .weight = 700}});
    SvgSimpleVect page;
    SvgText text(page, *fonts);
    qel::BasicStyle style(true);
    style.editFont().setName("Plain");
    style.editFont().setSize(1000, UQLINEARUNITS_PX);
    style.setTextBrush(qel::Brush(0xFF));

    qel::VRect box(nullptr, nullptr);
    void* const unseen = text.createTextAtPoint(0, utf16<"b">, 1, box, style, UQHORIZALIGN_LEFT);
    text.destroyTextAtPoint(unseen);
    void* const label = text.createTextAtPoint(0, utf16<"ac<">, 3, box, style, UQHORIZALIGN_LEFT);
    EXPECT_EQ(box.width(), 501 + 503 + 504);
    EXPECT_EQ(box.height(), 1000);
    box.setOrigin(20, 60);
    text.displayTextAtPoint(label, box, style);
    text.destroyTextAtPoint(label);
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
        {.family = "Naskh", .characters = u"\u0628"}});
    qel::BasicStyle style(true);
    style.editFont().setName("Plain");
    style.editFont().setSize(1000, UQLINEARUNITS_PX);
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
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.what);
        SvgSimpleVect page;
        SvgText text(page, *fonts);
        std::vector<unsigned short> const units(c.text.begin(), c.text.end());
        qel::VRect box(nullptr, nullptr);
        void* const label = text.createTextAtPoint(0, units.data(), static_cast<unsigned int>(units.size()), box, style, UQHORIZALIGN_LEFT);
        EXPECT_EQ(box.width(), c.width);
        text.displayTextAtPoint(label, box, style);
        text.destroyTextAtPoint(label);
        text.embedFonts();
        EXPECT_EQ(fontsIn(page.svg(2000, 1100)), c.fonts);
    }
}

TEST(SvgText, Base64EndsWithWhatIsMissingFromThree)
{
    // RFC 4648, 10
    std::pair<char const*, char const*> const cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}};
    for (auto const& [bytes, text] : cases)
        EXPECT_EQ(base64(bytes), text);
    EXPECT_EQ(base64("\xFB\xEF\xFF"), "++//");
}
