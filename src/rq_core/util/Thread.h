#pragma once

#include "rq_core/util/SyncObject.h"

namespace qel {

/// Work that a thread can do.
class Runnable {
public:
    /// An exception that leaves it ends the program.
    virtual void run() = 0;

protected:
    ~Runnable() = default;
};

/// Runs a Runnable, or the run() of a subclass, on a thread of its own.
///
///     struct Work : Runnable {
///         void run() override { std::puts("Done"); }
///     } work;
///     Thread thread(work);
///     thread.start();
///     thread.join();
///
/// One thread at a time may start, join, stop and destroy it; its own run() can't destroy it. Any thread may interrupt it or ask its state.
/// As a SyncObject it is signalled when run() has ended.
class Thread : public SyncObject, public Runnable {
public:
    Thread()
        : m_runnable(this)
    {
    }
    /// The work stays with the caller.
    explicit Thread(Runnable& runnable)
        : m_runnable(&runnable)
    {
    }
    /// Stops the thread. A subclass with a run() of its own must call stop() in its destructor: here its fields are gone already.
    ~Thread() override;

    /// Does nothing.
    void run() override { }

    /// Returns 0 or an error number. A thread that has ended can start again.
    int start();
    /// Waits for the end and returns 0.
    int join();
    /// Returns 0 when the thread has ended or was never started, 1 when it is still alive after `ms` milliseconds.
    int join(int ms);
    /// Asks run() to return. It does so only if it looks at isInterrupted() or waits for m_interruptEvent. Before the first start this
    /// holds for the run to come; later starts forget it.
    void interrupt();
    bool isInterrupted() const { return m_isInterrupted; }
    /// Interrupts the thread and waits for its end. One that is still alive a second later is cancelled at its next system call that waits,
    /// and its objects are destroyed as if by an exception. A file that it is just opening or closing stays open. If run() has a
    /// `catch (...)`, put `catch (abi::__forced_unwind&) { throw; }` before it (cxxabi.h), or the program ends. It also ends if the thread
    /// is inside a function that is `noexcept`, as when std::filesystem copies a file. A thread that stops itself goes on until run()
    /// returns. Returns 0 or an error number.
    int stop();
    int destroy() { return stop(); }

    /// Whether the thread was started, and not stopped since.
    bool isCreated() const { return m_id != 0; }
    /// True until run() has returned, also before the start.
    bool isAlive() const { return m_exitCode == ALIVE; }

    // Threads can't be halted: these throw, but return false before the start.
    bool suspend();
    bool resume();

    /// Always 0.
    static unsigned long currentThreadId() { return 0; }
    /// Returns 0, or -1 when a signal ended the sleep early.
    static int sleep(int ms);
    static void* ThreadStartRoutine(void* thread);

private:
    /// Waits until the thread no longer uses this object.
    void awaitEnd();
    void forgetInterruption();

    static constexpr int ALIVE = -1;

    Runnable* m_runnable;
    std::atomic<int> m_exitCode = ALIVE;
    // Until the thread has been joined it may still touch this object.
    bool m_isInUse = false;
    std::atomic<pthread_t> m_id = 0;

protected:
    /// Set by interrupt(), for a run() that has to wait.
    SyncEvent m_interruptEvent;

private:
    std::atomic<bool> m_isInterrupted = false;
};

}
