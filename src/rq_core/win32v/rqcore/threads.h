#pragma once

#include "rq_core/util/Handles.h"

class CriticalSection;

// Threads have ids only under THREADMODEL_IDS, which has no locks of its own. A host that needs both starts the runtime under
// THREADMODEL_PTHREADS and calls SNSetCriticalSectionFactoryType(THREADMODEL_IDS) after Win32VThreadInit(): the locks stay.

extern "C" {

/// The handle of the calling thread, the same one each time, until the runtime stops. A new thread can get that of one that has ended, with
/// the words attached to it (handle_data.h): set them anew when a thread begins. Null when threads have no ids. While threads are switched
/// off, there is one handle for all.
HVTHREAD__* SPGetCurrentThread();

/// The POSIX id of the calling thread; 0 when it has none.
unsigned long SNGetCurrentThread();
/// 1 when the thread is known to have ended.
int SNGetThreadStatus(HVTHREAD__*);

/// Makes the lock of the thread handles and returns it.
CriticalSection* ThreadDataInit();
void ThreadDataDeinit();
}
