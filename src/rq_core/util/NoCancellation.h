#pragma once

#include <pthread.h>

namespace qel {

/// While it exists, the thread can't be cancelled: a request waits until it is destroyed. For work that must not be left half done, and for
/// destructors, since a cancellation inside one ends the process.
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
