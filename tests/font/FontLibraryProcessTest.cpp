#include "font/InstalledFonts.h"
#include "win32v/rqcore/ProductDirectory.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/fs/MakeFontDatabase.h"

#include <optional>

using qel::FontFace;
using qel::UQFontFace;

TEST(FontLibrary, FindsTheFontThatLooksMostLikeAMissingOne)
{
    ScratchDirectory const scratch;
    std::string const fonts = "/usr/share/fonts/truetype/";
    std::string const installedFonts = scratch / "installed"; // the same everywhere, whatever else of the family is there
    std::filesystem::create_directory(installedFonts);
    for (std::string const name : {"DejaVuSans.ttf", "DejaVuSansMono.ttf", "DejaVuSerif.ttf", "DejaVuSerif-Bold.ttf"})
        std::filesystem::copy_file(fonts + "dejavu/" + name, installedFonts + '/' + name);
    ASSERT_TRUE(makeFontDatabase(productDirectory() / "qel_font_metrics.db", installedFonts + ' ' + fonts + "liberation"));
    struct {
        GDIFONTINFOtag request;
        char const* family;
        bool isBold;
        UQFontFace::FontDiscoveryType type;
    } const cases[] = {
        {fontRequest("Liberation Mono"), "DejaVu Sans Mono", false, UQFontFace::FONT_STACK}, // that needs no database
        {fontRequest("Liberation Serif", 700), "DejaVu Serif", true, UQFontFace::SUBSTITUTE},
        {fontRequest("Liberation Serif"), "DejaVu Serif", false, UQFontFace::SUBSTITUTE},
    };
    std::optional<InstalledFonts> installed;
    for (auto const& c : cases) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS); // what the library keeps outlives it
        if (!installed)
            installed.emplace(installedFonts.c_str());
        FontFace* const face = (*installed)->findFontFace(&c.request);
        EXPECT_STREQ(face->getFamilyName(), c.family);
        EXPECT_EQ(face->isBold(), c.isBold);
        EXPECT_EQ(face->getFontDiscoveryType(), c.type);
    }
}
