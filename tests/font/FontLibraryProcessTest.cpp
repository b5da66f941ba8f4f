/*
 * Checks what a font library answers when something outside it limits what it can learn: fonts
 * that only a database knows, a database that is locked, and a process that can't open files. An
 * answer found under such a limit mustn't be kept, so the tests lift the limit, ask again and
 * expect the same strike with a better face.
 */
#include "font/InstalledFonts.h"
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"
#include "win32v/rqcore/ProductDirectory.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/fs/MakeFontDatabase.h"

#include <optional>
#include <sys/resource.h>

using qel::FontFace;
using qel::UQFontFace;

namespace {

/// Some fonts are installed; the database knows others too. What the library keeps outlives the runtime.
class FontLibraryDatabase : public testing::Test {
protected:
    FontLibraryDatabase()
    {
        std::string const fonts = "/usr/share/fonts/truetype/";
        std::string const installedFonts = m_scratch / "installed"; // the same everywhere, whatever else of the family is there
        std::filesystem::create_directory(installedFonts);
        for (std::string const name : {"DejaVuSans.ttf", "DejaVuSansMono.ttf", "DejaVuSerif.ttf", "DejaVuSerif-Bold.ttf"})
            std::filesystem::copy_file(fonts + "dejavu/" + name, installedFonts + '/' + name);
        // GoogleTest's ASSERT macros return from the function and can't be used in a constructor,
        // hence EXPECT. The database covers the Liberation fonts too, which are not installed
        // here.
        EXPECT_TRUE(makeFontDatabase(databasePath(), installedFonts + ' ' + fonts + "liberation"));
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        installed.emplace(installedFonts.c_str());
    }
    ~FontLibraryDatabase() override { std::filesystem::remove(databasePath()); }

    // The path is the same for each test of this fixture, so these tests must run one after
    // another.
    static std::string databasePath() { return productDirectory() / "qel_font_metrics.db"; }

    std::optional<InstalledFonts> installed;

private:
    ScratchDirectory m_scratch;
};

}

TEST_F(FontLibraryDatabase, FindsTheFontThatLooksMostLikeAMissingOne)
{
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
    for (auto const& c : cases) {
        // Every case has a runtime of its own, and the fixture's has already ended, so the
        // library's data must survive each restart.
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        FontFace* const face = (*installed)->findFontFace(&c.request);
        EXPECT_STREQ(face->getFamilyName(), c.family);
        EXPECT_EQ(face->isBold(), c.isBold);
        EXPECT_EQ(face->getFontDiscoveryType(), c.type);
    }
}

TEST_F(FontLibraryDatabase, AsksAgainWhatALockedOneCouldNotTell)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    qel::SqliteDatabase writer(databasePath().c_str(), "", "", "", 0, "", 2);
    qel::String const lock("BEGIN EXCLUSIVE"), unlock("COMMIT");
    GDIFONTINFOtag const request = fontRequest("Liberation Serif");
    // In SQLite an exclusive transaction keeps other connections from reading until COMMIT, unless
    // the database uses a write-ahead log.
    ASSERT_EQ(writer.queryCreate(&lock), 0);
    qel::FontStrike* const strike = installed->map.provideFontStrike(&request);
    EXPECT_STREQ(strike->face()->getFamilyName(), "DejaVu Sans");
    ASSERT_EQ(writer.queryCreate(&unlock), 0);
    EXPECT_EQ(installed->map.provideFontStrike(&request), strike);
    // The strike is the one from before, but its face has been replaced: DejaVu Sans was only the
    // answer for lack of the database.
    EXPECT_STREQ(strike->face()->getFamilyName(), "DejaVu Serif");
    writer.close();
}

TEST(FontLibraryProcess, AsksAgainWhatItCouldNotReadWithoutADescriptor)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts fonts({{"Plain"}, {"Cyrus", u"A\u0416"}});
    GDIFONTINFOtag request = fontRequest("Plain");
    GDIFONTINFOtag key = request;
    qel::FontLibrary::fixupInfo(&key);
    FontFace* const plain = fonts->findFontFace(&request);
    request.requiredCharacter = u'\u0416';
    rlimit old;
    getrlimit(RLIMIT_NOFILE, &old);
    // Only the soft limit drops to 0. The hard limit stays, or an unprivileged process couldn't
    // raise the soft one again.
    rlimit const none{0, old.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    qel::FontStrike* const strike = fonts.map.provideFontStrike(&request);
    // The checks up to the next setrlimit() must not be ASSERTs, which would leave the test with
    // the limit still at 0.
    EXPECT_EQ(strike->face(), plain);
    EXPECT_EQ(fonts->checkFontCache(key).face, plain); // what was found before stays
    setrlimit(RLIMIT_NOFILE, &old);
    EXPECT_EQ(fonts.map.provideFontStrike(&request), strike);
    EXPECT_STREQ(strike->face()->getFamilyName(), "Cyrus");
}
