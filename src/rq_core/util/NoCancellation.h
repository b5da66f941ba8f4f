#pragma once

#include <pthread.h>

namespace qel {

/// While it lives, nobody can cancel the thread: a request waits until it has gone. For what must not be left half done, and for
/// destructors, since unwinding out of one ends the process.
class NoCancellation {
public:
    NoCancellation() { pthread_setcancelstate(PTHREAD_CANCEL_DISABLE, &m_before); }
    NoCancellation(NoCancellation const&) = delete;
    NoCancellation& operator=(NoCancellation const&) = delete;
    ~NoCancellation() { pthread_setcancelstate(m_before, nullptr); }

private:
    int m_before;
};

}
