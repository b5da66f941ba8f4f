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

/// Once waitpid() has returned, another process may get the child's id. This lock keeps destroy() from killing that one.
constinit std::mutex s_reaping;

/// The first word is the program's path, without quotes.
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
            // Skips the blank behind the quote, which would begin a word.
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

/// 'PATH=' with the value of this variable and one more directory at its end.
std::string extendedPath(char const* name, std::string const& directory)
{
    std::string entry = std::string(name) + '=';
    char const* const path = std::getenv(name);
    // An empty element would stand for the current directory.
    if (path && *path)
        entry.append(path) += ':';
    return entry + directory;
}

/// The arguments of execve(). They are made before fork(), since the child must not allocate memory: a thread that it doesn't have may hold
/// the lock for that.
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

        // Up to the last "/". For a program in the root directory that is the "/" itself.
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
    // WNOWAIT leaves the child's id in use, so that destroy() needs the lock only for the second call, which returns at once.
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
