/*
 * Checks how Process splits a command line, sets up the environment of the child, reports its end
 * and cleans up after it. Reporter scripts write their arguments and two search paths to a file,
 * which the tests read once the child has ended. Replacements for fork() and pthread_create() fail
 * once when a test asks for it, and hasChildren() shows whether a child is left over.
 */
#include "rq_core/program/Process.h"

#include "util/ScratchDirectory.h"
#include "util/Throws.h"

#include <sys/wait.h>

#include <cerrno>
#include <csignal>
#include <dlfcn.h>
#include <memory>
#include <string_view>
#include <thread>

using namespace qel;

namespace {

/// The next call of this function fails.
constinit std::string_view failing;

template<typename Function>
Function realCall(char const* name)
{
    // RTLD_NEXT looks behind this program in the search order. A plain lookup would find the
    // replacement below, which would then call itself without end.
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}

bool mustFail(std::string_view call)
{
    if (failing != call)
        return false;
    // The order is used up here, so a single call fails and later ones reach the system again.
    failing = {};
    return true;
}

bool hasChildren()
{
    // WNOHANG gives 0 at once while a child runs. Only -1 with ECHILD means that there is none. A
    // child that has ended but wasn't waited for counts as well, and this call collects it.
    return waitpid(-1, nullptr, WNOHANG) != -1 || errno != ECHILD;
}

/// A program that writes what it was given to a file beside it.
struct Reporter {
    explicit Reporter(char const* name)
        : path(directory.write(name, R"(#!/bin/sh
{
    for argument; do printf '[%s]' "$argument"; done
    printf '\n%s\n%s' "$PATH" "$LD_LIBRARY_PATH"
} >"$0.report"
exit 3
)"))
    {
        // Without the right to execute it, the script couldn't be started.
        std::filesystem::permissions(path, std::filesystem::perms::owner_all);
    }

    /// Returns the three lines of the report.
    std::string run(std::string const& command) const
    {
        // The script ends with 3, so this status proves that it ran to its end and that the report
        // is complete.
        EXPECT_EQ(Process(command.c_str()).waitFor(), 3);
        return readFile(path + ".report");
    }

    // Must stay before the path, because members are initialized in this order and the path comes
    // from writing into the directory.
    ScratchDirectory const directory;
    std::string const path;
};

}

// These replace the functions of the system in the whole program, also for the library.
extern "C" {

pid_t fork() noexcept
{
    if (!mustFail("fork"))
        return realCall<pid_t (*)()>("fork")();
    errno = ENOMEM;
    return -1;
}

int pthread_create(pthread_t* thread, pthread_attr_t const* attributes, void* (*start)(void*), void* argument) noexcept
{
    // Unlike fork(), this function returns its error number and leaves errno alone.
    return mustFail("pthread_create") ? ENOMEM : realCall<decltype(&pthread_create)>("pthread_create")(thread, attributes, start, argument);
}
}

TEST(Process, HandsItsWordsOver)
{
    Reporter const program("program");
    Reporter const blank("my program");
    // One blank ends a word and a further one belongs to the next: behind the path, three blanks
    // and "a" give the words " " and "a". A quote holds blanks together only at the start of a
    // word, and it stays in the argument. Around the path the quotes are dropped, and a missing
    // closing quote is accepted.
    struct {
        std::string command;
        char const* arguments;
    } const cases[] = {
        {program.path, ""},
        {program.path + " a \"b c\"", "[a][\"b c\"]"},
        {program.path + " a\"b c\" \"d", "[a\"b][c\"][\"d]"},
        {program.path + "   a", "[ ][a]"},
        {program.path + "  a ", "[ a]"},
        {program.path + " \"a\" b", "[\"a\"][ b]"},
        {'"' + program.path + "\" a \"b c\"", "[a][\"b c\"]"},
        {'"' + program.path, ""},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.command);
        std::string const report = program.run(c.command);
        EXPECT_EQ(report.substr(0, report.find('\n')), c.arguments);
    }
    // Only quotes keep this path with its blank in one piece. The line break in the comparison
    // shows that no second argument follows.
    EXPECT_EQ(blank.run('"' + blank.path + "\" a").substr(0, 4), "[a]\n");
}

TEST(Process, FindsItsCompanions)
{
    Reporter const program("program");
    std::string const& directory = program.directory.path();
    setenv("PATH", "/usr/bin:/bin", 1);
    setenv("LD_LIBRARY_PATH", "/libraries", 1);
    // The directory of the program goes behind the existing entries. The report starts with a line
    // break because there are no arguments.
    EXPECT_EQ(program.run(program.path), "\n/usr/bin:/bin:" + directory + "\n/libraries:" + directory);
    // An empty element would stand for the current directory.
    setenv("LD_LIBRARY_PATH", "", 1);
    EXPECT_EQ(program.run(program.path), "\n/usr/bin:/bin:" + directory + '\n' + directory);
    unsetenv("LD_LIBRARY_PATH");
    EXPECT_EQ(program.run(program.path), "\n/usr/bin:/bin:" + directory + '\n' + directory);
}

TEST(Process, TellsHowItEnded)
{
    // A program that can't be started doesn't throw but ends with 127, the status a shell gives
    // for an unknown command.
    struct {
        char const* command;
        int status;
    } const cases[] = {
        {"/bin/true", 0},
        {"/bin/false", 1},
        {"/missing", 127},
        {" /bin/true", 127}, // the blank belongs to the path
        {"", 127},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.command);
        std::unique_ptr<Process> const process(Process::exec(c.command));
        EXPECT_EQ(process->waitFor(), c.status);
        EXPECT_FALSE(process->isAlive());
        EXPECT_EQ(process->exitValue(), c.status);
    }
}

TEST(Process, CanBeKilled)
{
    Process process("/bin/sleep 100");
    EXPECT_TRUE(process.isAlive());
    // With false the call only asks and returns at once; with true, below, it waits for the end.
    EXPECT_FALSE(process.waitForExit(false));
    expectException(144, "Process is still active", [&] { process.exitValue(); });
    EXPECT_EQ(process.destroy(), 0);
    EXPECT_TRUE(process.waitForExit(true));
    // A killed process has no exit status of its own, so -1 stands for it.
    EXPECT_EQ(process.exitValue(), -1);
    EXPECT_FALSE(hasChildren());
    // Destroying it again is allowed and changes nothing.
    EXPECT_EQ(process.destroy(), 0);
}

TEST(Process, LeavesNoChildBehind)
{
    {
        Process const process("/bin/sleep 100");
        EXPECT_TRUE(hasChildren());
    }
    EXPECT_FALSE(hasChildren());
    // Either call can fail while a process is set up. If the child is already running by then, it
    // has to be ended and collected before the exception leaves the constructor.
    for (char const* call : {"fork", "pthread_create"}) {
        failing = call;
        expectException(30, "Failed to create process", [] { Process("/bin/sleep 100"); });
        EXPECT_FALSE(hasChildren());
    }
}

TEST(Process, GoesWithAThreadThatIsBeingCancelled)
{
    std::thread([] {
        Process const child("/bin/sleep 100");
        // Cancellation is deferred by default, so it strikes at the next cancellation point. That
        // may be a wait in the destructor of the child, which must finish its work all the same.
        pthread_cancel(pthread_self());
    }).join();
    EXPECT_FALSE(hasChildren());
}
