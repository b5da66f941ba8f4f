#pragma once

#include "rq_core/util/String.h"
#include "rq_core/util/Thread.h"

namespace qel {

/// Runs another program:
///
///     #include "rq_core/program/Process.h"
///
///     Process child("/usr/bin/zip -r out.zip out"); // writes to the output of this program
///     int const status = child.waitFor();
///
/// The command line begins with the path of the program: PATH is not searched. Put one blank between the words, since a second one becomes
/// a part of the next word. Double quotes keep the blanks in a word. Those around the program's path are removed, but arguments keep
/// theirs, and the blank behind such an argument is a part of the next word, too: leave it out.
///
/// Never put a name from others into the command, since its blanks begin further arguments: copy the file to a name of your own first.
///
/// The child has its program's directory at the end of its PATH and LD_LIBRARY_PATH. Any thread may wait for the child or kill it. As a
/// SyncObject, the Process is signalled when the child has ended.
class Process : public SyncObject, public Runnable {
public:
    /// Starts the program. If that isn't possible, the exit status is 127.
    explicit Process(String const& command);
    /// Kills the child if it is still alive.
    ~Process() override;

    /// Returns a new Process, which the caller deletes.
    static Process* exec(String const& command) { return new Process(command); }

    /// Returns whether the child has ended. With `block` it waits for that.
    bool waitForExit(bool block);
    /// Waits until the child has ended and returns exitValue().
    int waitFor();
    /// The exit status, or -1 if a signal has ended the child. Also -1 if this program ignores SIGCHLD, or waits for all children when that
    /// signal comes. Throws while the child is alive.
    int exitValue();
    bool isAlive() { return !waitForExit(false); }
    /// Kills the child. Returns 0, or -1 if the system refuses.
    int destroy();

    /// Waits for the child in a thread of its own. Don't call it.
    void run() override;

private:
    void createProcess(String const& command);
    void cleanup();

    int m_pid = -1;
    Thread* m_waiter = nullptr;
    int m_exitValue = -1;
};

}
