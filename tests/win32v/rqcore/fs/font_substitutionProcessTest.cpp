/*
 * Runs the font substitution from end to end, against a database made from real fonts and a table
 * of installed ones. substitute() sends a request through Win32VFSFindFontSub and returns the face
 * name or the error code as text, so a test compares plain strings. A replacement for sqlite3_step
 * sits between the library and SQLite, where it counts steps and can make one fail; its counters
 * are shared by the whole process. Tests that would leave the process changed run in a child.
 */
#include "rq_core/win32v/rqcore/fs/font_substitution.h"

#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/InThreads.h"
#include "util/Texts.h"
#include "win32v/rqcore/ProductDirectory.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/fs/MakeFontDatabase.h"

#include <gtest/gtest.h>

#include <unistd.h>

namespace {

constexpr unsigned int WESTERN = 0x14E40100;

/// Counts the steps of the database, and says at which one it fails.
constinit int s_steps = 0;
// How many more steps succeed before one fails; a negative value means that none will. With 2, two
// steps pass, the third fails and the value is -1 again, so the failure happens once.
constinit int s_stepsToFailure = -1;
// Makes the failing step raise SIGSEGV instead of returning BUSY.
constinit bool s_failsForGood = false;

/// The fonts of one package are installed, and the database has those of a second one, too. Bold faces of the first are families of their
/// own.
class FontSubstitution : public testing::Test {
protected:
    static void SetUpTestSuite()
    {
        std::string const path = productDirectory() / "qel_font_metrics.db";
        ASSERT_TRUE(makeFontDatabase(path, "/usr/share/fonts/truetype/dejavu /usr/share/fonts/truetype/liberation"));
        qel::SqliteDatabase database(path.c_str(), "", "", "", 0, "", 2);
        // Gives the bold faces the names that InstalledFonts uses, such as "DejaVu Sans Bold".
        // Without this they would share a name with the plain ones.
        qel::String const sql("UPDATE font_names_tbl SET fontName = fontName || ' Bold' WHERE fontName LIKE 'DejaVu%' AND fk IN "
                              "(SELECT pk FROM metric_tbl WHERE fsSelection & 32)");
        EXPECT_EQ(database.queryCreate(&sql), 0);
        database.close();
    }
};

/// The table of the installed fonts.
class InstalledFonts {
public:
    InstalledFonts()
    {
        unsigned int id = 0;
        for (char const* name : {"DejaVu Sans", "DejaVu Sans Bold", "DejaVu Sans Mono", "DejaVu Serif", "DejaVu Serif Bold"}) {
            AVAILABLEFONTtag font{++id, {}};
            qel::WString::copyString(font.faceName, name, -1);
            SPHashAddByString(m_table, font.faceName, &font, sizeof font, nullptr);
        }
    }
    InstalledFonts(InstalledFonts const&) = delete;
    ~InstalledFonts() { SPHashDestroy(m_table); }

    operator HVHASH__*() const { return m_table; }

private:
    HVHASH__* m_table = SPHashCreate(SPKEY_WIDE);
};

GDIFONTINFOtag request(char16_t const* name, unsigned int weight = 400, unsigned int style = 0, unsigned int charset = WESTERN)
{
    GDIFONTINFOtag info{};
    // Copies at most 64 units. Shorter names end in the zeros of the cleared struct.
    std::copy_n(name, std::min<std::size_t>(std::char_traits<char16_t>::length(name), 64), info.faceName);
    info.weight = weight;
    info.style = style;
    info.charset = charset;
    return info;
}

/// The name of the substitute, or the code when there is none.
std::string substitute(GDIFONTINFOtag const& wanted, HVHASH__* installed)
{
    FONTMATCHtag match{};
    unsigned int const code = Win32VFSFindFontSub(&wanted, installed, &match);
    if (code != FS_FOUND)
        return std::to_string(code);
    EXPECT_EQ(match.kind, 99);
    EXPECT_EQ(match.id, match.font->id);
    return textOf(qel::WString(match.font->faceName).toString());
}

/// Runs something in a child process, since it can't be undone.
template<typename Action>
void expectInChild(Action action)
{
    // Failed expectations in the child don't reach the parent, so the exit status carries them: 0
    // stands for a run without failures. _exit skips exit handlers and the destructors of statics.
    EXPECT_EXIT(
        {
            action();
            _exit(testing::Test::HasFailure());
        },
        testing::ExitedWithCode(0), "");
}

}

// The library calls this instead of SQLite's.
extern "C" int sqlite3_step(sqlite3_stmt* statement)
{
    constexpr int BUSY = 5;
    using Call = int (*)(sqlite3_stmt*);
    // RTLD_NEXT finds SQLite's own function behind this one, whereas a call by name would come
    // back here. The pointers are static, so they are looked up once.
    static auto* const step = reinterpret_cast<Call>(dlsym(RTLD_NEXT, "sqlite3_step"));
    static auto* const countParameters = reinterpret_cast<Call>(dlsym(RTLD_NEXT, "sqlite3_bind_parameter_count"));
    // SQLite reads its own tables in here, too.
    if (countParameters(statement) == 0)
        return step(statement);
    ++s_steps;
    if (s_stepsToFailure < 0 || s_stepsToFailure-- > 0)
        return step(statement);
    if (s_failsForGood)
        raise(SIGSEGV);
    return BUSY;
}

TEST_F(FontSubstitution, FindsAFaceThatLooksAlike)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts const installed;
    std::u16string const longName(64, u'x');
    // Bold starts at 600: weight 599 gives the plain face and 600 the bold one. The case of a name
    // matters, so "liberation serif" is as unknown as the other names that give 40965.
    struct {
        GDIFONTINFOtag wanted;
        char const* face;
    } const cases[] = {
        {request(u"Liberation Mono"), "DejaVu Sans Mono"},
        {request(u"Liberation Serif", 700), "DejaVu Serif Bold"},
        {request(u"Liberation Serif", 599), "DejaVu Serif"}, // the bold one was asked for first
        {request(u"Liberation Serif", 600, 0xFFFFFFFF), "DejaVu Serif Bold"},
        {request(u"Liberation Serif", 400, 0, 0x14B00000), "DejaVu Serif"},
        {request(u"liberation serif"), "40965"},
        {request(u"' OR 1 --"), "40965"},
        {request(longName.c_str()), "40965"},
        {request(u"Liberation Serif", 400, 0, 0x13A40000), "40964"},
    };
    // The second round repeats the requests when their answers, good or bad, may already be
    // cached, and must give the same.
    for (int round = 0; round < 2; ++round) {
        for (auto const& c : cases)
            EXPECT_EQ(substitute(c.wanted, installed), c.face);
    }
    EXPECT_EQ(substitute(cases[0].wanted, nullptr), "15");
    EXPECT_EQ(Win32VFSFindFontSub(&cases[0].wanted, installed, nullptr), 0u);
}

TEST_F(FontSubstitution, AsksTheDatabaseOnce)
{
    StartedRuntime const runtime(THREADMODEL_NONE, 0);
    InstalledFonts const installed;
    GDIFONTINFOtag const wanted = request(u"Liberation Sans");
    FONTMATCHtag first{};
    FONTMATCHtag second{};
    Win32VFSFindFontSub(&wanted, installed, &first);
    EXPECT_EQ(substitute(request(u"Unknown"), installed), "40965");
    // Taken after one hit and one miss. Repeating them may not add a step, even with another
    // weight and style for the unknown name.
    int const steps = s_steps;
    Win32VFSFindFontSub(&wanted, installed, &second);
    EXPECT_EQ(first.font, second.font);
    EXPECT_EQ(substitute(request(u"Unknown", 700, 1), installed), "40965");
    EXPECT_EQ(s_steps, steps);

    // The cleanup drops the kept answers, so the same request needs the database again.
    EXPECT_EQ(Win32VFSCleanup(), 0u);
    Win32VFSFindFontSub(&wanted, installed, &second);
    EXPECT_GT(s_steps, steps);
}

TEST_F(FontSubstitution, ForgetsAFailure)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts const installed;
    GDIFONTINFOtag const wanted = request(u"Liberation Serif", 700);
    int failures = 0;
    // The search fails at its first step, then at its second, and so on, until it finishes before
    // the planned failure. Then the counter is still 0 or more, hasFailed becomes false and the
    // loop ends.
    for (bool hasFailed = true; hasFailed; ++failures) {
        // A kept answer would need no steps, so each round has to start without one.
        Win32VFSCleanup();
        s_stepsToFailure = failures;
        std::string const face = substitute(wanted, installed);
        // This must be read before the reset, since -1 also is what a failure leaves behind.
        hasFailed = s_stepsToFailure < 0;
        s_stepsToFailure = -1;
        EXPECT_EQ(face, hasFailed ? "40967" : "DejaVu Serif Bold");
        // The failure isn't kept: the same request succeeds right after it.
        EXPECT_EQ(substitute(wanted, installed), "DejaVu Serif Bold") << failures;
    }
    // Without this check the test would also pass if no step had been intercepted and the loop had
    // ended after one round.
    EXPECT_GT(failures, 20);
}

TEST_F(FontSubstitution, StartsAnewWithTheRuntime)
{
    for (int i = 0; i < 3; ++i) {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        EXPECT_EQ(substitute(request(u"Liberation Mono"), InstalledFonts()), "DejaVu Sans Mono");
        // The table of the call before is destroyed by now, so an answer kept from it must stand
        // without it.
        EXPECT_EQ(substitute(request(u"Liberation Mono"), InstalledFonts()), "DejaVu Sans Mono");
    }
}

TEST_F(FontSubstitution, ServesManyThreads)
{
    StartedRuntime const runtime(THREADMODEL_PTHREADS);
    InstalledFonts const installed;
    inThreads(8, [&] {
        // The eight threads go through the same 600 styles, 0 to 1198, so they meet on equal
        // requests as well as on new ones.
        for (unsigned int style = 0; style < 600; ++style)
            EXPECT_EQ(substitute(request(u"Liberation Mono", 400, style * 2), installed), "DejaVu Sans Mono");
    });
}

TEST_F(FontSubstitution, LivesOnAfterAFault)
{
    expectInChild([] {
        StartedRuntime const runtime(THREADMODEL_PTHREADS);
        Win32VSetUnixSignalHandlers();
        InstalledFonts const installed;
        // Seven steps pass and the eighth raises the signal.
        s_stepsToFailure = 7;
        s_failsForGood = true;
        EXPECT_EQ(substitute(request(u"Liberation Mono"), installed), "13");
        // Another thread asks, since a lock left behind could hold it up but not its owner, who
        // may lock again.
        inThreads(1, [&] { EXPECT_EQ(substitute(request(u"Liberation Mono"), installed), "15"); });
        EXPECT_EQ(Win32VFSCleanup(), 0u);
    });
}

TEST_F(FontSubstitution, LooksForItsDatabaseOnce)
{
    expectInChild([] {
        std::string const database = productDirectory() / "qel_font_metrics.db";
        std::string const elsewhere = database + "~";
        StartedRuntime const runtime(THREADMODEL_NONE, 0);
        std::filesystem::rename(database, elsewhere);
        EXPECT_EQ(substitute(request(u"Liberation Mono"), InstalledFonts()), "15");
        // The file goes back because the other tests share it. The answer stays "15" even after
        // Win32VFSCleanup, so the failed look for the database is remembered beyond the cleanup.
        std::filesystem::rename(elsewhere, database);
        Win32VFSCleanup();
        EXPECT_EQ(substitute(request(u"Liberation Mono"), InstalledFonts()), "15");
    });
}
