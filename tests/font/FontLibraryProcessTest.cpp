#include "font/InstalledFonts.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/fs/MakeFontDatabase.h"
#include "win32v/rqcore/unix_layer.h"

#include <optional>

using qel::FontFace;
using qel::UQFontFace;

/// Where the library looks for its database.
static constinit char const* s_directory = nullptr;

char const* qel::technologyDirectory()
{
    return s_directory;
}

TEST(FontLibrary, FindsTheFontThatLooksMostLikeAMissingOne)
{
    ScratchDirectory const scratch;
    std::string const directory = scratch.path() + '/';
    s_directory = directory.c_str();
    std::string const fonts = "/usr/share/fonts/truetype/";
    ASSERT_TRUE(makeFontDatabase(directory + "qel_font_metrics.db", fonts + "dejavu " + fonts + "liberation"));
    struct {
        GDIFONTINFOtag request;
        char const* family;
        bool isBold;
        UQFontFace::FontDiscoveryType type;
    } const cases[] = {
        {fontRequest("Liberation Mono"), "DejaVu Sans Mono", false, UQFontFace::FONT_STACK}, // that needs no database
        {fontRequest("Liberation Serif", 700), "DejaVu Serif Condensed", true, UQFontFace::SUBSTITUTE},
        {fontRequest("Liberation Serif"), "DejaVu Serif Condensed", false, UQFontFace::SUBSTITUTE},
    };
    std::optional<InstalledFonts> installed;
    for (auto const& c : cases) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS); // what the library keeps outlives it
        if (!installed)
            installed.emplace("/usr/share/fonts/truetype/dejavu");
        FontFace* const face = (*installed)->findFontFace(&c.request);
        EXPECT_STREQ(face->getFamilyName(), c.family);
        EXPECT_EQ(face->isBold(), c.isBold);
        EXPECT_EQ(face->getFontDiscoveryType(), c.type);
    }
}
