#include "rq_core/win32v/rqcore/startup.h"

#include "rq_core/util/NoCancellation.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/logger.h"
#include "rq_core/win32v/rqcore/output_solutions.h"
#include "rq_core/win32v/rqcore/threads.h"

#include <atomic>
#include <mutex>

namespace {

constinit std::recursive_mutex s_mutex;
constinit bool s_isStopping = false;
constinit std::atomic<unsigned int> s_run = 0;

/// Only one thread at a time sets the runtime up or tears it down; others wait. Functions that run at the tear-down may call in here again,
/// so the lock is recursive. A thread that is cancelled meanwhile finishes this work first: half a runtime is of no use to the others.
struct ChangeGuard {
    std::lock_guard<std::recursive_mutex> lock{s_mutex};
    qel::NoCancellation noCancellation;
};

void setUp()
{
    ++s_run;
    // Without threads a protected call may be under way, and it still needs its bail-out point. With threads nothing uses such points any
    // more.
    if (qel::modelHasThreads())
        Win32VInitBailOut();
    CPPUtilInit();
    SPLoggerInitBroker();
    if (!gGlobalBlock.threads)
        gGlobalBlock.threads = SPHashCreate(SPKEY_POINTER);
    gGlobalBlock.isInitialized = 1;
}

/// The order matters: each step still needs what the later ones take away.
void tearDown()
{
    OutSolDeinit();
    CPPUtilDeinit();
    ThreadDataDeinit();
    GlobalDataDeinit();
    HandleDeinit();
    SPDeInitCSArray();
    Win32VDeInitBailOut();
    SYSResetGlobalData();
    CPPUtilFinal();
}

}

unsigned int Win32VInit()
{
    ChangeGuard const guard;
    if (!gGlobalBlock.isInitialized)
        setUp();
    return ++gGlobalBlock.useCount;
}

CriticalSection* Win32VThreadInit()
{
    ChangeGuard const guard;
    SPInitCSArray();
    qel::fillSlot(gGlobalBlock.outputLock, "Data.OutSol");
    qel::fillSlot(gGlobalBlock.libraryLock, "Data.Library");
    ThreadDataInit();
    return HandleThreadInit();
}

void Win32VDeinit()
{
    ChangeGuard const guard;
    if (gGlobalBlock.useCount == 0 || --gGlobalBlock.useCount > 0 || s_isStopping)
        return;
    s_isStopping = true;
    tearDown();
    s_isStopping = false;
}

unsigned int qel::runtimeRun()
{
    return s_run;
}
