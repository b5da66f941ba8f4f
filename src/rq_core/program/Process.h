#pragma once

#include "rq_core/util/String.h"
#include "rq_core/util/Thread.h"

namespace qel {

/// A child program, signalled when it has ended, by itself or by a signal. Any thread may wait for it, kill it or ask how it is.
///
/// The first word of a command line is the program's path; PATH is not searched. Words end at a blank, and a second blank begins a
/// word of its own. Double quotes keep blanks together: around the program they are dropped, arguments keep them.
///
/// The child finds the program's own directory at the end of its PATH and LD_LIBRARY_PATH.
class Process : public SyncObject, public Runnable {
public:
    /// Starts the child. When it can't execute the program, it exits with 127.
    explicit Process(String const& command);
    /// Kills the child if it is still alive.
    ~Process() override;

    /// A new Process, owned by the caller.
    static Process* exec(String const& command) { return new Process(command); }

    /// Whether the child has ended.
    bool waitForExit(bool block);
    /// Waits for the exit status.
    int waitFor();
    /// The exit status; -1 after a signal, and always when the host ignores SIGCHLD. Throws while the child is alive.
    int exitValue();
    bool isAlive() { return !waitForExit(false); }
    /// Kills the child and returns what kill() does; 0 when it has ended already.
    int destroy();

    /// What the waiting thread does.
    void run() override;

private:
    void createProcess(String const& command);
    void cleanup();

    int m_pid = -1;
    Thread* m_waiter = nullptr;
    int m_exitValue = -1;
};

}
