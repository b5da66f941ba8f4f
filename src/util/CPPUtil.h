#pragma once

extern "C" {

/// Takes the process lock, which guards the making and freeing of what the whole process shares. A thread may take it again.
/// Does nothing before the runtime is started.
void CPPUtilEnterCriticalSection();
void CPPUtilLeaveCriticalSection();
/// Has the function called when the runtime ends, newest first. It is kept once, and 32 of them at most.
void CPPUtilRegisterDeinitFunction(void (*function)());
}

namespace qel {

/// Holds the process lock as long as it lives.
class ProcessLockGuard {
public:
    ProcessLockGuard() { CPPUtilEnterCriticalSection(); }
    ProcessLockGuard(ProcessLockGuard const&) = delete;
    ProcessLockGuard& operator=(ProcessLockGuard const&) = delete;
    ~ProcessLockGuard() { CPPUtilLeaveCriticalSection(); }
};

}
