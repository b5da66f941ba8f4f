/*
 * Runs the logger inside the test process and compares what reaches the standard streams and the
 * log files with the configuration in force. A replacement for dladdr makes the library believe
 * that it lies in a scratch directory, where the Loggers class writes a configuration before it
 * starts the logger. Log files with relative names land in a second directory, which is current
 * meanwhile. The loggers, the current directory and the streams belong to the whole process, so
 * each test has to put them back before the next one starts.
 */
#include "rq_core/win32v/rqcore/logger.h"

#include "rq_core/win32v/rqcore/global_data.h"
#include "util/ScratchDirectory.h"

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <poll.h>
#include <unistd.h>

#include <map>
#include <sstream>
#include <string_view>
#include <thread>
#include <vector>

namespace {

/// What the library takes for its own directory. Programs that run at the same time would read a configuration beside its real file.
ScratchDirectory const& libraryDirectory()
{
    // Created on first use, since dladdr may ask for it while the library loads, before objects at
    // namespace scope in this program are constructed.
    static ScratchDirectory const directory;
    return directory;
}

/// The loggers of one configuration. Their files lie in a directory of their own, which is the current one.
class Loggers {
public:
    explicit Loggers(std::string const& configuration)
        : m_configuration(libraryDirectory().write("qellogger.cfg", configuration))
    {
        // The configuration is already written by the initializer above. The directory has to
        // change before the logger starts, because relative file names in the configuration are
        // resolved against it.
        std::filesystem::current_path(m_directory.path());
        SPLoggerInitBroker();
    }
    ~Loggers()
    {
        // The logger stops first, while its directory still exists. The process then leaves the
        // directory, which the member's destructor takes away after this body. Without the removal
        // of the configuration, a later test that expects none would read it.
        SPLoggerDeInit();
        std::filesystem::current_path("/");
        std::filesystem::remove(m_configuration);
    }

    std::string textOf(char const* file) const { return readFile(m_directory / file); }

private:
    std::string m_configuration;
    ScratchDirectory m_directory;
};

}

/// Stands in for the loader's function, also while the library is loaded.
extern "C" int dladdr(void const* address, Dl_info* info) noexcept
{
    // RTLD_NEXT skips this definition and finds the loader's own; a plain lookup could return this
    // function and recurse without end.
    static auto const original = reinterpret_cast<int (*)(void const*, Dl_info*)>(dlsym(RTLD_NEXT, "dladdr"));
    // Static, because the caller keeps a pointer to these characters after the call has returned.
    static std::string const library = libraryDirectory() / "librq_core.so";
    int const isKnown = original(address, info);
    // Answers about other modules pass through unchanged. The name is read only after a successful
    // lookup, as it is not filled in otherwise.
    if (isKnown && std::string_view(info->dli_fname).ends_with("/librq_core.so"))
        info->dli_fname = library.c_str();
    return isKnown;
}

TEST(Logger, HasThreeLoggersWithoutConfiguration)
{
    // Before the broker starts, no logger is active and printing returns 0.
    EXPECT_EQ(SPLoggerIsActive("SYSLOGGER_STDOUT"), 0);
    EXPECT_EQ(SPLoggerPrintf("/a/b.c", 7, "SYSLOGGER_STDOUT", LOGLEVEL_INFO, "early"), 0);
    SPLoggerInitBroker();
    EXPECT_EQ(SPLoggerIsActive("SYSLOGGER_STDOUT"), 1);
    EXPECT_EQ(SPLoggerIsActive("SYSLOGGER_NULL"), 1);
    for (char const* name : {"Other", "SYSLOGGER_CONFIG", "SYSLOGGER_FILEHANDLEPOOL", static_cast<char const*>(nullptr)})
        EXPECT_EQ(SPLoggerIsActive(name), 0);

    testing::internal::CaptureStdout();
    testing::internal::CaptureStderr();
    // The result counts the message without its prefix: "5 sheets" and the line break make 9.
    // Without a file name, as in the next call, there is no prefix at all.
    EXPECT_EQ(SPLoggerPrintf("/a/b.c", 7, "SYSLOGGER_STDOUT", LOGLEVEL_INFO, "%d sheets\n", 5), 9);
    EXPECT_EQ(SPLoggerPrintf(nullptr, 7, "SYSLOGGER_STDERR", LOGLEVEL_TRACE_FINEST, "%s", "bare"), 4);
    // Levels run from 0 to 6, so 7 is the first that prints nothing.
    EXPECT_EQ(SPLoggerPrintf("/a/b.c", 7, "SYSLOGGER_STDOUT", 7, "no such level"), 0);
    EXPECT_EQ(SPLoggerPrintf("/a/b.c", 7, "SYSLOGGER_NULL", LOGLEVEL_SEVERE, "ignored"), 0);
    EXPECT_EQ(SPLoggerPrintf("/a/b.c", 7, "Other", LOGLEVEL_SEVERE, "unknown"), 0);
    // Bit 16 alone does not make the condition true: 0x10000 prints nothing, while 0x10001 prints
    // because of its lowest bit.
    EXPECT_EQ(SPLoggerPrintIf(nullptr, 0, "SYSLOGGER_STDOUT", LOGLEVEL_INFO, 0x10000, "never"), 0);
    EXPECT_EQ(SPLoggerPrintIf(nullptr, 0, "SYSLOGGER_STDOUT", LOGLEVEL_INFO, 0x10001, "%s", "twice"), 5);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "/a/b.c (INFO) 5 sheets\ntwice");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "bare");

    // Takes the loggers away first, so that SPLoggerDeInit has to cope with finding none.
    GlobalDataDeinit();
    EXPECT_EQ(gGlobalBlock.loggers, nullptr);
    SPLoggerDeInit();
}

TEST(Logger, ReadsNoConfigurationInTheCurrentDirectory)
{
    ScratchDirectory const directory;
    // The configuration below names this file as a log. Were it read, the logger would exist and
    // might have changed the text.
    std::string const notes = directory.write("notes", "text");
    directory.write("qellogger.cfg", "AddFileLogger(Other, LOGSINK_FILE, notes)");
    std::filesystem::current_path(directory.path());
    SPLoggerInitBroker();
    EXPECT_EQ(SPLoggerIsActive("Other"), 0);
    EXPECT_EQ(readFile(notes), "text");
    SPLoggerDeInit();
    std::filesystem::current_path("/");
}

TEST(Logger, ShowsWhereAMessageComesFrom)
{
    // Directive names match in either case, brackets and bars separate words as blanks do, and
    // unknown words are passed over. Naming no parts removes the prefix. A line such as ":web
    // web.log" removes it too, unless line info is set explicitly; without a file name it has no
    // effect.
    struct {
        char const* configuration;
        char const* prefix;
    } const cases[] = {
        {"", "/a/b.c (INFO) "},
        {"SetLoggerLineInfo", ""},
        {"SetLoggerLineInfo(LOGGER_SHOW_FILENAME | LOGGER_SHOW_LINE);", "b.c:7 "},
        {"setloggerlineinfo logger_show_line Unknown", ":7 "},
        {"SetLoggerLineInfo LOGGER_SHOW_LOGGER", "SYSLOGGER_STDOUT "},
        {"SetLoggerLineInfo LOGGER_SHOW_LOGGER LOGGER_SHOW_LEVEL LOGGER_SHOW_NEWLINE", "SYSLOGGER_STDOUT(INFO) \n"},
        {":web web.log", ""},
        {"SetLoggerLineInfo LOGGER_SHOW_LEVEL\n:web web.log", "(INFO) "},
        {":web", "/a/b.c (INFO) "},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.configuration);
        // Made anew for each case, so that the settings of one do not carry over into the next.
        Loggers const loggers(c.configuration);
        testing::internal::CaptureStdout();
        SPLoggerPrintf("/a/b.c", 7, "SYSLOGGER_STDOUT", LOGLEVEL_INFO, ".");
        EXPECT_EQ(testing::internal::GetCapturedStdout(), std::string(c.prefix) + ".");
    }
}

TEST(Logger, WritesWhereTheConfigurationSays)
{
    // "Add" replaces a logger's earlier places, and "Split" adds one, even if it is the same file
    // again, which doubles each digit. The forms for one level do the same for that level: setting
    // level 4 to b.log leaves "012356" in a.log. An unknown level name counts as level 2. An #if 0
    // skips lines until the next #endif or #if 1, without nesting.
    struct {
        char const* configuration;
        /// What reaches a.log and b.log when every level writes its number.
        char const* a;
        char const* b;
    } const cases[] = {
        {"AddFileLogger(\"Test\", LOGSINK_FILE, \"a.log\");", "0123456", ""},
        {"AddFileLogger Test x a.log\nSplitFileLogger Test x b.log", "0123456", "0123456"},
        {"AddFileLogger Test x a.log\nAddFileLogger Test x b.log", "", "0123456"},
        {"AddFileLogger Test x a.log\nSplitFileLogger Test x a.log", "00112233445566", ""},
        {"AddStandardLogger Test LOGSINK_IGNORE\nSetFileSinkForLevel Test LOGLEVEL_SEVERE x a.log", "0", ""},
        {"AddFileLogger Test x a.log\nSetFileSinkForLevel Test LOGLEVEL_TRACE_FINE x b.log", "012356", "4"},
        {"AddFileLogger Test x a.log\nSplitFileSinkForLevel Test LOGLEVEL_TRACE_FINEST x b.log", "0123456", "6"},
        {"AddFileLogger Test x a.log\nSetStandardSinkForLevel Test LOGLEVEL_WARNING LOGSINK_IGNORE", "023456", ""},
        {"AddFileLogger Test x a.log\nSetFileSinkForLevel Test Unknown x b.log", "013456", "2"},
        {"SplitFileLogger Test x a.log\nSetFileSinkForLevel Test LOGLEVEL_INFO x a.log", "", ""}, // there is no logger yet
        {"AddFileLogger Test x a.log\n// AddFileLogger Test x b.log\n# AddFileLogger Test x b.log", "0123456", ""},
        {"AddFileLogger Test x a.log\nAddFileLogger Test x\nAddFileLogger Test\nAddFileLogger\n\n", "0123456", ""},
        {"#if 0\nAddFileLogger Test x a.log\n#if\n#endif\nAddFileLogger Test x b.log", "", "0123456"},
        {"#if 0\nAddFileLogger Test x a.log\n#if 1\nAddFileLogger Test x b.log\nLoggerConfigEnd", "", "0123456"},
        {"LoggerConfigStart\nAddFileLogger Test x a.log\nLoggerConfigEnd", "0123456", ""},
        {"AddFileLogger SYSLOGGER_CONFIG x b.log\nAddFileLogger SYSLOGGER_FILEHANDLEPOOL x b.log\nAddFileLogger Test x a.log", "0123456",
            ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.configuration);
        Loggers const loggers(c.configuration);
        // One digit per level and no file name, hence no prefix: a log lists exactly the levels
        // that reached it.
        for (unsigned int level = 0; level < 7; ++level)
            SPLoggerPrintf(nullptr, 0, "Test", level, "%u", level);
        EXPECT_EQ(loggers.textOf("a.log"), c.a);
        EXPECT_EQ(loggers.textOf("b.log"), c.b);
    }
}

TEST(Logger, HasFivePlacesForEachLevel)
{
    // The ignoring sink takes up none of the five places, so files 1 to 5 fit and the sixth is
    // dropped without being created.
    std::string configuration = "AddStandardLogger Test LOGSINK_IGNORE\n";
    for (char const* file : {"1", "2", "3", "4", "5", "6"})
        configuration += std::string("SplitFileLogger Test x ") + file + "\n";
    Loggers const loggers(configuration);
    SPLoggerPrintf(nullptr, 0, "Test", LOGLEVEL_INFO, "text");
    EXPECT_EQ(loggers.textOf("5"), "text");
    EXPECT_FALSE(std::filesystem::exists("6"));
}

TEST(Logger, CutsNames)
{
    std::string const longest(49, 'n');
    // The first name has 51 letters and is found by its first 49. The second has 41 and answers to
    // SYSLOGGER_ with 40 capitals. A file name of 500 letters is not shortened; its logger is not
    // set up at all.
    Loggers const loggers("AddStandardLogger " + longest + "nn LOGSINK_STDERR\n:" + std::string(41, 'z') + " z.log\n"
        + "AddFileLogger TooLong x " + std::string(500, 'f'));
    EXPECT_EQ(SPLoggerIsActive(longest.c_str()), 1);
    EXPECT_EQ(SPLoggerIsActive(("SYSLOGGER_" + std::string(40, 'Z')).c_str()), 1);
    EXPECT_EQ(SPLoggerIsActive("TooLong"), 0);
}

TEST(Logger, KeepsTheLinesOfThreadsWhole)
{
    Loggers const loggers("AddFileLogger Test x missing/a.log\nSplitFileLogger Test x b.log");
    // The first file can be opened only now.
    std::filesystem::create_directory("missing");
    std::vector<std::thread> threads;
    for (char thread = 'a'; thread < 'e'; ++thread) {
        // Captures the letter by value, since the loop goes on changing its variable while the
        // threads run.
        threads.emplace_back([thread] {
            for (int i = 0; i < 500; ++i)
                SPLoggerPrintf("file", 0, "Test", LOGLEVEL_INFO, "%s\n", std::string(50, thread).c_str());
        });
    }
    for (std::thread& thread : threads)
        thread.join();

    // Threads may take turns in any order, so lines are counted rather than compared in sequence.
    // A torn or mixed line would appear as a key of its own. The files are read while the loggers
    // still run, so the text must have left their buffers by then.
    std::map<std::string, int> expected;
    for (char thread = 'a'; thread < 'e'; ++thread)
        expected["file (INFO) " + std::string(50, thread)] = 500;
    for (char const* file : {"missing/a.log", "b.log"}) {
        std::istringstream text(loggers.textOf(file));
        std::map<std::string, int> lines;
        for (std::string line; std::getline(text, line);)
            ++lines[line];
        EXPECT_TRUE(lines == expected) << file;
    }
}

TEST(Logger, LeavesTheStreamToOthersWhenItsThreadIsCancelled)
{
    SPLoggerInitBroker();
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    // Keeps the real error stream, so that it can be put back before the checks report anything.
    int const terminal = dup(STDERR_FILENO);
    dup2(ends[1], STDERR_FILENO);
    std::thread writer([] {
        for (;;)
            SPLoggerPrintf("file", 0, "SYSLOGGER_STDERR", LOGLEVEL_INFO, "until the pipe is full");
    });
    // Nobody reads from the pipe, so it fills up. Once poll no longer finds it writable, the
    // writer is stuck, or about to be, in a write to stderr.
    for (pollfd pipeEnd = {ends[1], POLLOUT, 0}; poll(&pipeEnd, 1, 0) > 0;)
        std::this_thread::yield();
    // A blocked write is a cancellation point, so the thread ends there, in the middle of the
    // logger's output, and the join can return.
    pthread_cancel(writer.native_handle());
    writer.join();
    dup2(terminal, STDERR_FILENO);
    for (int const file : {ends[0], ends[1], terminal})
        close(file);

    // Returns 0 only when no other thread holds the stream. A lock left behind by the cancelled
    // thread would block later output to stderr for good.
    EXPECT_EQ(ftrylockfile(stderr), 0);
    funlockfile(stderr);
    SPLoggerDeInit();
}
