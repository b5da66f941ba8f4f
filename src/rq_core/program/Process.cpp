#include "rq_core/program/Process.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/File.h"
#include "rq_core/util/UnixSystemException.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <exception>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qel {

namespace {

constexpr int CANNOT_EXECUTE = 127;

/// Held while a child is reaped, after which its id may go to another process, and while one is killed.
constinit std::mutex s_reaping;

/// The program comes first, without its quotes.
std::vector<std::string> splitCommand(String const& command)
{
    std::string text(command.value(), static_cast<std::size_t>(command.length()));
    std::erase(text, '\0');
    std::vector<std::string> words;
    for (std::string_view rest = text; !rest.empty();) {
        bool const isQuoted = rest[0] == '"';
        bool const isProgram = words.empty();
        std::size_t end = std::min(rest.find(isQuoted ? '"' : ' ', 1), rest.size());
        if (isQuoted && isProgram) {
            words.emplace_back(rest.substr(1, end - 1));
            // The blank behind the quote only parts the program from its arguments.
            end += rest.substr(end).starts_with("\" ");
        } else {
            words.emplace_back(rest.substr(0, end + isQuoted));
        }
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    if (words.empty())
        words.emplace_back();
    return words;
}

/// The environment entry of a search path with one more directory at its end.
std::string extendedPath(char const* name, std::string const& directory)
{
    std::string entry = std::string(name) + '=';
    char const* const path = std::getenv(name);
    // An empty element would stand for the current directory.
    if (path && *path)
        entry.append(path) += ':';
    return entry + directory;
}

/// All that `execve` takes. It is made before the fork: in the child a lock of the memory management may be held for ever.
class ProgramStart {
public:
    explicit ProgramStart(String const& command)
        : m_words(splitCommand(command))
        , m_program(m_words[0])
    {
        m_words[0] = File(m_program.c_str()).toString().value();
        for (std::string& word : m_words)
            m_arguments.push_back(word.data());
        m_arguments.push_back(nullptr);

        // Up to the last "/", which stays when it is the first.
        std::string const directory = m_words[0].substr(0, std::max<std::size_t>(m_words[0].rfind('/'), 1));
        m_path = extendedPath("PATH", directory);
        m_libraryPath = extendedPath("LD_LIBRARY_PATH", directory);
        for (char** entry = environ; entry && *entry; ++entry) {
            std::string_view const text = *entry;
            if (!text.starts_with("PATH=") && !text.starts_with("LD_LIBRARY_PATH="))
                m_environment.push_back(*entry);
        }
        m_environment.insert(m_environment.end(), {m_path.data(), m_libraryPath.data(), nullptr});
    }
    ProgramStart(ProgramStart const&) = delete;
    ProgramStart& operator=(ProgramStart const&) = delete;

    [[noreturn]] void execute() const
    {
        execve(m_program.c_str(), m_arguments.data(), m_environment.data());
        _exit(CANNOT_EXECUTE);
    }

private:
    std::vector<std::string> m_words;
    std::string m_program;
    std::string m_path;
    std::string m_libraryPath;
    std::vector<char*> m_arguments;
    std::vector<char*> m_environment;
};

}

Process::Process(String const& command)
{
    try {
        createProcess(command);
    } catch (std::exception const&) {
        throw Exception(ERR_FAILED, "Caught an unknown exception in Process constructor");
    }
}

Process::~Process()
{
    quietly([this] { cleanup(); });
}

void Process::createProcess(String const& command)
{
    ProgramStart const start(command);
    auto waiter = std::make_unique<Thread>(*this);
    pid_t const pid = fork();
    if (pid == 0)
        start.execute();
    if (pid < 0)
        throw UnixSystemException(errno, "Failed to create process");

    m_pid = pid;
    int const error = waiter->start();
    if (error != 0) {
        kill(pid, SIGKILL);
        run();
        throw UnixSystemException(error, "Failed to create process");
    }
    m_waiter = waiter.release();
}

void Process::run()
{
    // The child is reaped in a second step, since this one may take long.
    siginfo_t info;
    while (waitid(P_PID, static_cast<id_t>(m_pid), &info, WEXITED | WNOWAIT) != 0 && errno == EINTR) { }

    std::lock_guard const guard(s_reaping);
    int status;
    if (waitpid(m_pid, &status, 0) == m_pid && WIFEXITED(status))
        m_exitValue = WEXITSTATUS(status);
    setSignalled(true);
}

bool Process::waitForExit(bool block)
{
    if (block && !isSignalled())
        wait(FOREVER);
    return isSignalled();
}

int Process::waitFor()
{
    waitForExit(true);
    return exitValue();
}

int Process::exitValue()
{
    if (isAlive())
        throw Exception(ERR_STILL_ACTIVE, "Process is still active");
    return m_exitValue;
}

int Process::destroy()
{
    std::lock_guard const guard(s_reaping);
    return isAlive() ? kill(m_pid, SIGKILL) : 0;
}

void Process::cleanup()
{
    if (!m_waiter)
        return;
    destroy();
    m_waiter->join();
    delete std::exchange(m_waiter, nullptr);
}

}
