#include "rq_core/win32v/rqcore/threads.h"

#include "rq_core/win32v/rqcore/bail_out.h"
#include "rq_core/win32v/rqcore/critical_sections.h"
#include "rq_core/win32v/rqcore/global_data.h"
#include "rq_core/win32v/rqcore/handle_pool.h"
#include "rq_core/win32v/rqcore/hash_tables.h"
#include "rq_core/win32v/rqcore/memory.h"

#include <pthread.h>
#include <unistd.h>

#include <bit>
#include <cerrno>
#include <csignal>
#include <utility>

namespace {

/// The id of every thread while threads are switched off.
constexpr unsigned long SHARED_ID = 0xF0F0F0F0;

// User words of a thread's handle
constexpr unsigned int POSIX_ID = 0;
/// The POSIX id is no use once the thread has ended, but the kernel can still be asked for this one.
constexpr unsigned int KERNEL_ID = 1;

HVTHREAD__* findThread(unsigned long id)
{
    SPIter threads{};
    SPHashCreateIterator(gGlobalBlock.threads, &threads);
    while (void* const thread = SPIterNextPointer(&threads)) {
        if (Win32VGetHandleUserData(thread, POSIX_ID) == std::bit_cast<void*>(id))
            return static_cast<HVTHREAD__*>(thread);
    }
    return nullptr;
}

HVTHREAD__* addThread(unsigned long id)
{
    auto* const thread = static_cast<HVTHREAD__*>(Win32VCreateHandle(nullptr, HANDLE_THREAD));
    Win32VSetHandleUserData(thread, POSIX_ID, std::bit_cast<void*>(id));
    // No data yet: other libraries may put a block of memory for this thread here.
    void* const data = nullptr;
    if (thread && SPHashAddByPointer(gGlobalBlock.threads, thread, &data, sizeof data, nullptr) == 0)
        return thread;
    Win32VDestroyHandle(thread);
    return nullptr;
}

}

HVTHREAD__* SPGetCurrentThread()
{
    bool const areOn = gGlobalBlock.threading.isOn();
    unsigned long const id = areOn ? SNGetCurrentThread() : SHARED_ID;
    if (!id)
        return nullptr;
    HVTHREAD__* thread = nullptr;
    unsigned int const code = qel::lockedCall(gGlobalBlock.threadLock, [&] {
        thread = findThread(id);
        if (!thread)
            thread = addThread(id);
        // The POSIX id may have belonged to another thread before.
        if (areOn)
            Win32VSetHandleUserData(thread, KERNEL_ID, qel::toHandle<void>(static_cast<unsigned int>(gettid())));
    });
    if (code)
        Win32VBailOut(code);
    return thread;
}

unsigned long SNGetCurrentThread()
{
    return gGlobalBlock.threadModel == THREADMODEL_IDS ? pthread_self() : 0;
}

int SNGetThreadStatus(HVTHREAD__* thread)
{
    auto const id = static_cast<pid_t>(qel::handleNumber(Win32VGetHandleUserData(thread, KERNEL_ID)));
    return gGlobalBlock.threadModel == THREADMODEL_IDS && id && tgkill(getpid(), id, 0) != 0 && errno == ESRCH;
}

CriticalSection* ThreadDataInit()
{
    return qel::fillSlot(gGlobalBlock.threadLock, "Data.Thread");
}

void ThreadDataDeinit()
{
    void* thread = nullptr;
    void* data = nullptr;
    SPHashResetIterator(gGlobalBlock.threads);
    while (SPHashNext(gGlobalBlock.threads, &thread, &data) == 0) {
        SYSNativeFree(*static_cast<void**>(data));
        Win32VDestroyHandle(thread);
    }
    SPHashDestroy(std::exchange(gGlobalBlock.threads, nullptr));
    gGlobalBlock.threadLock = nullptr;
}
