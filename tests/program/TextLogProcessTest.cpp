/*
 * Checks how a TextLog writes wide messages to a file named after prefix and day, with a time
 * before each message and an indent before each line. The tests read the file back with its times
 * replaced by "@". Others provoke failures, through a refused mkdir(), a full device, a crash
 * inside the writer or scarce memory, and then check that the log can go on and has left neither a
 * lock nor a file behind.
 */
#include "rq_core/program/TextLog.h"

#include "rq_core/util/UnixSystemException.h"
#include "util/ScarceMemory.h"
#include "util/ScratchDirectory.h"
#include "util/Texts.h"
#include "util/Throws.h"
#include "win32v/rqcore/Runtime.h"

#include <dlfcn.h>
#include <sys/mman.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <ctime>
#include <regex>
#include <thread>
#include <vector>

using namespace qel;

namespace {

std::string formatNow(char const* format)
{
    char text[100];
    std::time_t const now = std::time(nullptr);
    std::strftime(text, sizeof text, format, std::localtime(&now));
    return text;
}

std::string todaysName(std::string const& prefix)
{
    return prefix + formatNow("%Y%m%d.log");
}

/// The text of today's file with "@" for each time.
std::string readToday(ScratchDirectory const& directory)
{
    // The blank behind the seconds belongs to the time, so the "@" is followed directly by the
    // indent.
    std::regex const time("\\d{4}\\.\\d\\d\\.\\d\\d \\d\\d:\\d\\d:\\d\\d ");
    return std::regex_replace(readFile(directory / todaysName("")), time, "@");
}

File fileOf(std::string const& path)
{
    return File(path.c_str());
}

// Stands before each line of a message, also the first, where it comes behind the time.
std::string const INDENT(20, ' ');

/// While it isn't 0, mkdir() fails with this error number.
constinit int refusal = 0;

}

// Replaces the function of the system in the whole program, also for the library.
extern "C" int mkdir(char const* path, mode_t mode) noexcept
{
    if (refusal != 0) {
        // The caller learns the reason from errno alone, so it has to be set before -1 is
        // returned.
        errno = refusal;
        return -1;
    }
    // Looks behind this program for the real function, as its plain name would lead back here.
    return reinterpret_cast<decltype(&mkdir)>(dlsym(RTLD_NEXT, "mkdir"))(path, mode);
}

TEST(TextLog, WritesATimeAndIndentedLines)
{
    // A line break at the end begins no further line, but an empty line in the middle gets its
    // indent. In the fifth case the carriage returns, the escape and the other controls become one
    // blank each. The units 00C3 and 0084 at its end are the UTF-8 bytes of U+00C4 and come out as
    // that character.
    struct {
        char16_t const* text;
        std::string written;
    } const cases[] = {
        {u"first\nsecond", "@" + INDENT + "first\n" + INDENT + "second\n"},
        {u"end\n", "@" + INDENT + "end\n"},
        {u"a\n\nb", "@" + INDENT + "a\n" + INDENT + "\n" + INDENT + "b\n"},
        {u"\u20AC\u00E9", "@" + INDENT + "\u20AC\u00E9\n"},
        {u"a\tb\rc\x1B[A\x7F\u009BA\r\n\u00C3\u0084", "@" + INDENT + "a\tb c [A  A \n" + INDENT + "\u00C4\n"}, // no controls but tabs
        {u"a\u2027\u2028\u2029\u202Ab", "@" + INDENT + "a\u2027  \u202Ab\n"}, // some viewers begin a line there
        {u"", "@"},                                                           // the next time goes on behind it
        {nullptr, "@"},
    };
    ScratchDirectory const directory;
    TextLog log(fileOf(directory.path()), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    std::string written;
    // Taken before the first message, so the time in the file can't be earlier.
    std::string const before = formatNow("%Y.%m.%d %H:%M:%S ");
    for (auto const& c : cases) {
        log.logInfo(units(c.text));
        // The file grows with each case, so the expected text is added up too.
        EXPECT_EQ(readToday(directory), written += c.written);
    }
    std::string const time = readFile(directory / todaysName("")).substr(0, before.size());
    // Comparing as text works because the fields have fixed widths and run from the year down to
    // the second.
    EXPECT_GE(time, before);
    EXPECT_LE(time, formatNow("%Y.%m.%d %H:%M:%S "));
}

TEST(TextLog, KeepsBytesToItself)
{
    ScratchDirectory const directory;
    TextLog log(fileOf(directory / "logs"), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    log.logInfo("bytes");
    Exception exception(18, "No page");
    log.logError(exception);
    EXPECT_EQ(textOf(log.text()), "bytes\nNo page\n");
    // Neither a byte message nor an exception may open the file, so even the folder isn't made.
    EXPECT_FALSE(std::filesystem::exists(directory / "logs"));
}

TEST(TextLog, AppendsToTheFileOfTheDay)
{
    ScratchDirectory const directory;
    // Neither of these two folders exists, so the log has to make both, one with a name beyond
    // ASCII.
    File const folder(fileOf(directory.path()), units(u"a/\u0142"));
    // The second log opens the file that the first one left and must add to it instead of emptying
    // it.
    for (char16_t const* const text : {u"1", u"2"}) {
        TextLog log(folder, std::string(50, 'p').c_str());
        log.setThreshold(UQLOGLEVEL_ERROR);
        log.logError(units(text));
        EXPECT_EQ(textOf(log.text()), "");
    }
    // Of the 50 characters of the prefix, 48 remain in the name.
    std::string const text = readFile(directory / "a/\u0142/" + todaysName(std::string(48, 'p')));
    EXPECT_EQ(std::count(text.begin(), text.end(), '\n'), 2);
}

TEST(TextLog, KeepsTheCharactersOfItsPrefixWhole)
{
    ScratchDirectory const directory;
    // The last character takes bytes 48 and 49. A plain cut at 48 would leave half of it, so it is
    // dropped and 47 remain.
    TextLog log(fileOf(directory.path()), (std::string(47, 'p') + "\u00FC").c_str());
    log.setThreshold(UQLOGLEVEL_INFO);
    log.logInfo(units(u"x"));
    EXPECT_TRUE(std::filesystem::exists(directory / todaysName(std::string(47, 'p'))));
}

TEST(TextLog, BeginsAFileWithTheDay)
{
    ScratchDirectory const directory;
    TextLog log(fileOf(directory.path()), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    std::string const message = "@" + INDENT + "x\n";
    // Two zones that never have the same date.
    struct {
        char const* zone;
        // In these names a positive number means west of Greenwich: one zone is 12 hours behind
        // and the other 14 ahead. With 26 hours between them the date differs at any time. Going
        // back to the first zone finds its old file, which then holds both messages.
        std::string text;
    } const cases[] = {{"AAA12", message}, {"BBB-14", message}, {"AAA12", message + message}};
    for (auto const& c : cases) {
        setenv("TZ", c.zone, 1);
        // Makes the new zone take effect, for the log as well as for the name that the test looks
        // up.
        tzset();
        log.logInfo(units(u"x"));
        EXPECT_EQ(readToday(directory), c.text) << c.zone;
    }
}

TEST(TextLog, TriesAgainAfterAFailure)
{
    ScratchDirectory const directory;
    // Puts a plain file where the folder should be, so that opening anything below it fails with
    // ENOTDIR.
    std::string const folder = directory.write("logs");
    std::string const path = folder + "/" + todaysName("");
    TextLog log(fileOf(folder), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    // The second round shows that the first failure isn't remembered: the log tries to open the
    // file again and reports the same.
    for (int i = 0; i < 2; ++i) {
        expectException(UnixSystemException::translateErrno(ENOTDIR), ("Failed to open log file '" + path + "'").c_str(),
            [&] { log.logInfo(units(u"lost")); });
    }
    std::filesystem::remove(folder);

    // A file that takes nothing stays open until it is closed.
    std::filesystem::create_directory(folder);
    // This device can be opened, but every write to it fails with ENOSPC.
    std::filesystem::create_symlink("/dev/full", path);
    expectException(ENOSPC, "Failed to write to file", [&] { log.logInfo(units(u"lost")); });
    // Removing the link doesn't affect the log, which still holds the device open. Only closing
    // makes the next message open a real file under this name.
    std::filesystem::remove(path);
    log.closeLogFile();
    log.logInfo(units(u"kept"));
    EXPECT_NE(readFile(path).find("kept\n"), std::string::npos);
}

TEST(TextLog, SaysWhyItCantMakeItsFolder)
{
    ScratchDirectory const directory;
    std::string const folder = directory / "logs";
    TextLog log(fileOf(folder), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    // The reason must survive until the exception is made. If later calls replaced errno, the
    // context would describe another failure.
    refusal = EROFS;
    try {
        log.logInfo(units(u"lost"));
        ADD_FAILURE();
    } catch (UnixSystemException const& e) {
        EXPECT_EQ(textOf(e.message()), "Failed to open log file '" + folder + "/" + todaysName("") + "'");
        EXPECT_EQ(textOf(e.context()), strerrordesc_np(EROFS));
    }
    // The replacement serves the whole program, so later tests need the real function back.
    refusal = 0;
}

TEST(TextLog, IsFreeAfterACrash)
{
    struct FrailLog : TextLog {
        using TextLog::TextLog;
        using TextLog::writeMessage;
        void writeMessage(tagUQLOGLEVEL level, unsigned short const* text, unsigned int length) override
        {
            // An empty message crashes here, in the middle of logging, where the log may hold its
            // lock.
            if (length == 0)
                Win32VBailOut(ERR_CRASH);
            TextLog::writeMessage(level, text, length);
        }
    };
    // The runtime handles crashes with and without threads, and the log must be free again in both
    // cases.
    for (unsigned short const threadModel : {THREADMODEL_PTHREADS, THREADMODEL_NONE}) {
        SCOPED_TRACE(threadModel);
        StartedRuntime const runtime(threadModel);
        FaultHandlers const handlers;
        ScratchDirectory const directory;
        FrailLog log(fileOf(directory.path()), "");
        log.setThreshold(UQLOGLEVEL_INFO);
        // A page that may not be read, so the log hits a memory fault as soon as it looks at the
        // text.
        void* const refused = mmap(nullptr, 4096, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        EXPECT_EQ(protectedCall([&] { log.logInfo(static_cast<unsigned short const*>(refused)); }), ERR_INVALID_ADDRESS);
        EXPECT_EQ(protectedCall([&] { log.logInfo(units(u"")); }), ERR_CRASH);
        // With this thread model a crash outside a protected call arrives as an exception.
        if (threadModel == THREADMODEL_PTHREADS)
            expectException(ERR_CRASH, "A log crashed", [&] { log.logInfo(units(u"")); });
        // Needs another thread, since a lock that was kept might let the crashed one in again.
        std::thread([&] { log.logInfo(units(u"kept")); }).join();
        EXPECT_EQ(readToday(directory), "@" + INDENT + "kept\n");
    }
}

TEST(TextLog, LeavesNoFileOpenWhenMemoryRunsOut)
{
    ScratchDirectory const directory;
    // The iterator has a descriptor of its own open while it counts. It is in both counts and
    // cancels out.
    auto const openFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    auto const before = openFiles();
    int blocks = 0;
    // Each round allows one block more than the last, so the memory runs out at a later allocation
    // each time until the message gets through.
    for (bool isWritten = false; !isWritten; ++blocks) {
        TextLog log(fileOf(directory.path()), "");
        log.setThreshold(UQLOGLEVEL_INFO);
        // Set only now, so that building the log doesn't use up the blocks.
        blocksLeft = blocks;
        try {
            log.logInfo(units(u"x"));
            isWritten = true;
        } catch (std::bad_alloc const&) {
        }
        // Lifts the limit before anything else needs memory.
        blocksLeft = -1;
    }
    // At least one round must have failed, or the test would have shown nothing.
    EXPECT_GT(blocks, 1);
    EXPECT_EQ(openFiles(), before);
}

TEST(TextLog, CanBeClosedWhileOthersWrite)
{
    constexpr int ROUNDS = 300;
    ScratchDirectory const directory;
    TextLog log(fileOf(directory.path()), "");
    log.setThreshold(UQLOGLEVEL_INFO);
    std::vector<std::thread> writers;
    for (int i = 0; i < 2; ++i) {
        writers.emplace_back([&log] {
            for (int round = 0; round < ROUNDS; ++round)
                log.logInfo(units(u"x"));
        });
    }
    // Closes the file again and again between the messages of the writers, which have to reopen it
    // without losing or tearing one.
    for (int round = 0; round < ROUNDS; ++round)
        log.closeLogFile();
    for (std::thread& writer : writers)
        writer.join();
    std::string all;
    // All messages are alike, so the result is the same in whatever order the two threads write.
    for (int i = 0; i < 2 * ROUNDS; ++i)
        all += "@" + INDENT + "x\n";
    EXPECT_EQ(readToday(directory), all);
}
