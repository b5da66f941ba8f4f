#pragma once

class CriticalSection;

// The runtime starts and stops as a whole. The host and every library that works with it start it for themselves, and stop it as often:
// the first start sets everything up, the last stop tears it down, and then it can be started again. A host with threads first says so
// (critical_sections.h, global_data.h):
//
//     ThreadingRecord const threading = {SPCreateCriticalSection, {}, 1, {}};
//     SPSetCriticalSectionFactoryType(THREADMODEL_PTHREADS);
//     SYSSetGlobalData(26, &threading);
//     Win32VInit();
//     Win32VThreadInit();
//     ...
//     Win32VDeinit();
//
// Threads may start it at the same time; each returns when everything stands. Nobody may use it any more when it stops for the last time,
// which also forgets what the host has set. So while threads start and stop it, the host keeps one use for itself.
//
// The last stop unloads the libraries that were loaded at run time, except one that makes this stop itself. When the process ends, in
// static objects for instance, all stay.

extern "C" {

/// Returns how often the runtime has been started and not stopped.
unsigned int Win32VInit();
/// Makes the locks, for a host with threads. Returns the one that guards the handles. Every library that starts the runtime may call it.
CriticalSection* Win32VThreadInit();
/// Does nothing unless the runtime was started.
void Win32VDeinit();
}

namespace qel {

/// How often the runtime was set up. Whoever keeps a handle keeps this number with it: the next run gives the same handles to other
/// objects.
unsigned int runtimeRun();

}
