#pragma once

// Objects that exist once in a process are made under one lock, the process lock, and freed when the runtime stops:
//
//     qel::ProcessLock const lock;
//     if (!s_table) {
//         s_table = new Table;
//         CPPUtilRegisterDeinitFunction([] {
//             delete s_table;
//             s_table = nullptr;
//         });
//     }
//
// Win32VInit() makes the lock and the last Win32VDeinit() destroys it. While there is none, nothing is locked.

extern "C" {

using CPPUtilDeinitFunction = void (*)();

void CPPUtilInit();
void CPPUtilEnterCriticalSection() noexcept;
void CPPUtilLeaveCriticalSection() noexcept;
/// The function runs once, when the runtime stops; the one that was registered last runs first. Its library must stay loaded until then. A
/// function that is registered already is ignored, and so is a 33rd one.
void CPPUtilRegisterDeinitFunction(CPPUtilDeinitFunction function);
/// Runs the registered functions, then destroys the lock. When one throws, those that haven't run yet stay registered for the next time.
/// When one bails out, the next one runs.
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
