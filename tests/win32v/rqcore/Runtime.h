#pragma once

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/startup.h"

#include <initializer_list>

/// What a host says before start-up.
inline void setThreads(unsigned short threadModel, unsigned short threads)
{
    ThreadingRecord const threading = {SPCreateCriticalSection, {}, threads, {}};
    SYSSetGlobalData(26, &threading);
    SYSSetGlobalData(29, &threadModel);
}

/// Locks, bail-out points and an empty handle pool, for one test. Afterwards every slot is zero again.
class Runtime {
public:
    explicit Runtime(unsigned short threadModel, unsigned short threads = 1)
    {
        setThreads(threadModel, threads);
        Win32VInitBailOut();
        SPInitCSArray();
        HandleThreadInit();
    }
    Runtime(Runtime const&) = delete;
    Runtime& operator=(Runtime const&) = delete;
    ~Runtime()
    {
        HandleDeinit();
        SPDeInitCSArray();
        Win32VDeInitBailOut();
        SYSResetGlobalData();
    }
};

/// The sanitiser has installed some of its own.
inline void removeFaultHandlers()
{
    for (int const signal : {SIGABRT, SIGFPE, SIGILL, SIGBUS, SIGSEGV})
        std::signal(signal, SIG_DFL);
}

/// Faults bail out as long as it lives.
struct FaultHandlers {
    FaultHandlers()
    {
        removeFaultHandlers();
        Win32VSetUnixSignalHandlers();
    }
    FaultHandlers(FaultHandlers const&) = delete;
    FaultHandlers& operator=(FaultHandlers const&) = delete;
    ~FaultHandlers() { Win32VRestoreUnixSignalHandlers(); }
};

/// The whole runtime, as a host starts it.
class StartedRuntime {
public:
    explicit StartedRuntime(unsigned short threadModel, unsigned short threads = 1)
    {
        setThreads(threadModel, threads);
        Win32VInit();
        Win32VThreadInit();
    }
    StartedRuntime(StartedRuntime const&) = delete;
    StartedRuntime& operator=(StartedRuntime const&) = delete;
    ~StartedRuntime() { Win32VDeinit(); }
};
