#pragma once

class CriticalSection;

// The runtime counts its users. The host and every library that works with it call Win32VInit() and later Win32VDeinit(): the first start
// sets everything up, and the last stop tears it down. Then it can be started again. A host with threads begins so:
//
//     #include "rq_core/win32v/rqcore/critical_sections.h"
//     #include "rq_core/win32v/rqcore/global_data.h"
//
//     ThreadingRecord const threading = {SPCreateCriticalSection, {}, 1, {}}; // the 1 switches locking on, and no other number does
//     SPSetCriticalSectionFactoryType(THREADMODEL_PTHREADS);
//     SYSSetGlobalData(26, &threading); // the slot for it, see GlobalBlock
//     Win32VInit();
//     Win32VThreadInit();
//     ...
//     Win32VDeinit();
//
// Threads may start it at the same time; each call returns when everything is ready. No thread may use the runtime during and after the
// last stop, which also forgets what the host has set. So if your threads start and stop it, start it once more in the host and keep that
// use. Fork only while the other threads are idle: a lock that one of them holds stays taken in the child.
//
// Hash tables, vectors and other handles that were made before the first start stay good. The last stop ends all handles. It also unloads
// the libraries of output solutions and components, and those of DynamicFunction, except one whose own code makes this stop and those that
// were loaded with OUTPUTKIND_ALL. Libraries that you have loaded with SNLoadLibrary() or as a DynamicLibrary must be unloaded earlier, or
// they stay in memory. A stop while the process ends, from a static object for instance, unloads none.
//
// While a library is in memory, a newer file with its name is ignored. The system never unloads one that uses std::regex, for instance,
// unless it was compiled with -fno-gnu-unique. To replace a library, write a new file and rename it: writing over the old one changes
// the code that is running.

extern "C" {

/// Returns how often the runtime has been started and not stopped.
unsigned int Win32VInit();
/// Makes the locks, for a host with threads. Returns the one that guards the handles. Every library that starts the runtime may call it.
CriticalSection* Win32VThreadInit();
/// Does nothing unless the runtime was started.
void Win32VDeinit();
}

namespace qel {

/// How often the runtime was set up. Keep this number beside a handle that may outlive the run: in the next one the same handle can mean
/// another object.
unsigned int runtimeRun();

}
