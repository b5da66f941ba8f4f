#include "rq_core/util/Thread.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/util/UnixSystemException.h"

#include <cerrno>
#include <ctime>

namespace qel {

namespace {

/// How long stop() lets a thread end by itself.
constexpr int PATIENCE_MS = 1000;

}

Thread::~Thread()
{
    NoCancellation const guard;
    destroy();
    awaitEnd();
}

int Thread::start()
{
    if (m_isInUse && isAlive())
        return EBUSY;
    awaitEnd();
    if (!isAlive()) // This isn't the first start.
        forgetInterruption();
    m_id = 0;
    m_exitCode = ALIVE;
    setSignalled(false);
    m_isInUse = true;

    pthread_t id;
    int const error = pthread_create(&id, nullptr, ThreadStartRoutine, this);
    if (error == 0)
        m_id = id;
    else
        m_isInUse = false;
    return error;
}

void* Thread::ThreadStartRoutine(void* thread)
{
    // Also runs when the thread is cancelled.
    struct End {
        Thread& thread;
        ~End()
        {
            thread.m_exitCode = 0;
            thread.setSignalled(true);
        }
    } const end{*static_cast<Thread*>(thread)};
    end.thread.m_runnable->run();
    return nullptr;
}

int Thread::join()
{
    if (isCreated() && m_isInUse) {
        UnixSystemException::check(pthread_join(m_id, nullptr), "pthread_join failed");
        m_isInUse = false;
    }
    return 0;
}

void Thread::awaitEnd()
{
    join();
    // A thread that stopped itself can't be joined any more, but it still signals its end.
    if (m_isInUse)
        SyncObject::wait(FOREVER);
}

int Thread::join(int ms)
{
    if (isCreated() && isAlive() && ms > 0)
        SyncObject::wait(static_cast<unsigned int>(ms));
    return isCreated() && isAlive();
}

void Thread::interrupt()
{
    m_isInterrupted = true;
    m_interruptEvent.set();
}

int Thread::stop()
{
    // Destructors of subclasses call this, and a cancellation inside a destructor would end the process.
    NoCancellation const guard;
    int error = 0;
    // The thread may be stopping itself at this moment: only one of the two gets the id.
    pthread_t const id = m_id.exchange(0);
    if (id != 0 && m_isInUse) {
        if (pthread_equal(id, pthread_self())) {
            error = pthread_detach(id);
        } else {
            interrupt();
            SyncObject::wait(PATIENCE_MS);
            if (isAlive())
                pthread_cancel(id);
            error = pthread_join(id, nullptr);
            m_isInUse = error != 0;
        }
    }
    forgetInterruption();
    return error;
}

void Thread::forgetInterruption()
{
    m_interruptEvent.reset();
    m_isInterrupted = false;
}

bool Thread::suspend()
{
    if (isCreated())
        throw Exception(ERR_NOT_SUPPORTED, "Thread::suspend() not supported");
    return false;
}

bool Thread::resume()
{
    if (isCreated())
        throw Exception(ERR_NOT_SUPPORTED, "Thread::resume() not supported");
    return false;
}

int Thread::sleep(int ms)
{
    timespec const time = {ms / 1000, ms % 1000 * 1000000L};
    return nanosleep(&time, nullptr);
}

}
