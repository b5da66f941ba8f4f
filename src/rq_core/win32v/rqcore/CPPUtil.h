#pragma once

// What the process-wide objects of the class layer share: one lock around their making, and a list of functions that free them when
// the runtime stops. Start-up and tear-down of the runtime make and destroy the lock; while there is none, nothing is locked.

extern "C" {

using CPPUtilDeinitFunction = void (*)();

void CPPUtilInit();
void CPPUtilEnterCriticalSection() noexcept;
void CPPUtilLeaveCriticalSection() noexcept;
/// The function runs once, at the next tear-down, the newest first; its library must be there until then. Registered again, or as the
/// 33rd, it is ignored.
void CPPUtilRegisterDeinitFunction(CPPUtilDeinitFunction function);
/// Runs the registered functions, then destroys the lock. One that throws ends the run; those it kept from running stay registered. One
/// that bails out doesn't keep the others from theirs.
void CPPUtilDeinit();
/// Does nothing.
void CPPUtilFinal();
}

namespace qel {

/// Holds the process lock as long as it lives.
class ProcessLock {
public:
    ProcessLock() { CPPUtilEnterCriticalSection(); }
    ProcessLock(ProcessLock const&) = delete;
    ProcessLock& operator=(ProcessLock const&) = delete;
    ~ProcessLock() { CPPUtilLeaveCriticalSection(); }
};

}
