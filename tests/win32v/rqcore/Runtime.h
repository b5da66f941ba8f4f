#pragma once

#include "win32v/rqcore/bail_out.h"
#include "win32v/rqcore/critical_sections.h"
#include "win32v/rqcore/global_data.h"

/// The state that a host sets before start-up, for one test. Afterwards every slot is zero again.
class Runtime {
public:
    explicit Runtime(unsigned short threadModel, unsigned short threads = 1)
    {
        ThreadingRecord const threading = {SPCreateCriticalSection, {}, threads, {}};
        SYSSetGlobalData(26, &threading);
        SYSSetGlobalData(29, &threadModel);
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
