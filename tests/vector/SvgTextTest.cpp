#include "svg/SvgText.h"

#include "font/FontTools.h"
#include "font/InstalledFonts.h"
#include "rq_core/util/Utf16Literal.h"
#include "svg/SvgSimpleVect.h"

using qel::utf16;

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
    ScratchDirectory const directory;
    std::string const font = directory / "embedded.woff";
    std::string const command = "sed -n 's/.*;base64,\\([^)]*\\)).*/\\1/p' " + directory.write("page.svg", svg) + " | base64 -d > " + font;
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(askFontTools(font, {"''.join(map(chr, sorted(f.getBestCmap())))", "f['name'].getDebugName(1)"}),
        (std::vector<std::string>{"<ac", "Plain"}));
}

TEST(SvgText, Base64EndsWithWhatIsMissingFromThree)
{
    // RFC 4648, 10
    std::pair<char const*, char const*> const cases[] = {{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}};
    for (auto const& [bytes, text] : cases)
        EXPECT_EQ(base64(bytes), text);
    EXPECT_EQ(base64("\xFB\xEF\xFF"), "++//");
}
