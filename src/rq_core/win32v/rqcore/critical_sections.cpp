#include "rq_core/win32v/rqcore/critical_sections.h"

#include "rq_core/win32v/rqcore/global_data.h"

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <mutex>
#include <new>

namespace {

constexpr unsigned int UNKNOWN_TYPE = 0xA001;

constexpr char const* NAMES[] = {"Core.FNT", "Data.DataAccess", "Data.FontBank", "Data.FilterList", "Data.SchemaAccess", "Data.CharMap",
    "Data.Options", "Data.IOCreate", "Data.HOVK", "Viewer.Global", "Data.Library", "Data.Handle", "Data.Pool", "Data.OutSol",
    "Chunker.Cache", "Os.Win32", "Data.Anno", "Data.Compress", "Os.Pdf.Global", "Data.Thread", "Data.LeakList", "Export.ZQ.FileCreate",
    "Export.ZQ.Graphic", "Export.JZ.FileCreate", "Export.JZ.FileCreatePgLayout", "Export.WZ.Compress", "Export.WZ.Uber",
    "Export.WZ.CreateFile", "Export.QZ.Foldrix", "Export.DZ.ExportMap", "Export.DZ.CharSetMap", "Export.Quorvex.Graphic", "Core.DU",
    "Filters.JP2.ACC", "Filters.NSF.ACC", "Filters.ACAD.ACC", "Filters.WPG.ACC", "Core.FS", "Core.FONTSUB", "Core.FSDBINFO",
    "Core.FSMETRICCACHE", "Core.FSPANOSECACHE", "Core.FSPOSTCACHE", "Core.FSFONTNAMECACHE", "Os.Roquell.Global", "Os.GD", "Os.XWin",
    "Emulate.FontLib", "Overflow"};
/// The last lock serves every name that is not listed.
constexpr std::size_t OVERFLOW = std::size(NAMES) - 1;
static_assert(OVERFLOW == 48);

constinit CriticalSection* s_locks[std::size(NAMES)]{};
/// Set when all named locks are made. From then on they can be read without a lock.
constinit std::atomic<bool> s_areBuilt = false;
constinit std::mutex s_buildMutex;

void destroyLocks()
{
    for (CriticalSection*& lock : s_locks) {
        SNDestroyCriticalSection(lock);
        lock = nullptr;
    }
}

}

CriticalSection::CriticalSection(char const* name)
    : m_name(name ? strdup(name) : nullptr)
{
}

CriticalSection::~CriticalSection()
{
    std::free(m_name);
}

PthreadsCriticalSection::PthreadsCriticalSection(char const* name)
    : CriticalSection(name)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    m_isReady = pthread_mutex_init(&m_mutex, &attributes) == 0;
    pthread_mutexattr_destroy(&attributes);
}

PthreadsCriticalSection::~PthreadsCriticalSection()
{
    if (!m_isReady || pthread_mutex_destroy(&m_mutex) == 0)
        return;
    // It is still locked.
    for (; m_lockCount > 0; --m_lockCount)
        pthread_mutex_unlock(&m_mutex);
    pthread_mutex_destroy(&m_mutex);
}

void PthreadsCriticalSection::Lock()
{
    if (!m_isReady)
        return;
    if (int const error = pthread_mutex_lock(&m_mutex))
        DisplayError("Lock", error);
    ++m_lockCount;
}

void PthreadsCriticalSection::Unlock()
{
    if (!m_isReady)
        return;
    --m_lockCount;
    if (int const error = pthread_mutex_unlock(&m_mutex))
        DisplayError("Unlock", error);
}

int PthreadsCriticalSection::Trylock()
{
    if (!m_isReady)
        return -1;
    int const error = pthread_mutex_trylock(&m_mutex);
    if (error)
        DisplayError("Trylock", error);
    return error;
}

unsigned long PthreadsCriticalSection::Id()
{
    return pthread_self();
}

unsigned int SPSetCriticalSectionFactoryType(unsigned int type)
{
    auto const model = static_cast<unsigned short>(type);
    if (model != THREADMODEL_PTHREADS && model != THREADMODEL_NULL)
        return UNKNOWN_TYPE;
    gGlobalBlock.threadModel = model;
    return 0;
}

void SNSetCriticalSectionFactoryType(short type)
{
    if (type >= 0 && type <= 2)
        gGlobalBlock.threadModel = static_cast<unsigned short>(type);
}

void SPInitCSArray()
{
    if (s_areBuilt.load(std::memory_order_acquire))
        return;
    std::lock_guard const guard(s_buildMutex);
    if (s_areBuilt.load(std::memory_order_relaxed))
        return;
    for (std::size_t i = 0; i < std::size(NAMES); ++i) {
        s_locks[i] = SNCreateCriticalSection(NAMES[i]);
        if (!s_locks[i]) {
            destroyLocks();
            return;
        }
    }
    s_areBuilt.store(true, std::memory_order_release);
}

void SPDeInitCSArray()
{
    std::lock_guard const guard(s_buildMutex);
    s_areBuilt.store(false, std::memory_order_relaxed);
    destroyLocks();
}

CriticalSection* SPCreateCriticalSection(char const* name)
{
    if (!gGlobalBlock.threading.isOn() || !s_areBuilt.load(std::memory_order_acquire))
        return nullptr;
    std::size_t i = 0;
    while (i < OVERFLOW && std::strcmp(NAMES[i], name) != 0)
        ++i;
    return s_locks[i];
}

void SPDestroyCriticalSection(CriticalSection*) { }

void SPEnterCriticalSection(CriticalSection* section)
{
    if (section && gGlobalBlock.threading.isOn())
        section->Lock();
}

void SPLeaveCriticalSection(CriticalSection* section)
{
    if (section && gGlobalBlock.threading.isOn())
        section->Unlock();
}

CriticalSection* SNCreateCriticalSection(char const* name)
{
    switch (gGlobalBlock.threadModel) {
    case THREADMODEL_PTHREADS:
        return new (std::nothrow) PthreadsCriticalSection(name);
    case THREADMODEL_NULL:
        return new (std::nothrow) NULLCriticalSection(name);
    default:
        return nullptr;
    }
}

void SNDestroyCriticalSection(CriticalSection* section)
{
    delete section;
}

void SNEnterCriticalSection(CriticalSection*) { }

void SNLeaveCriticalSection(CriticalSection*) { }

int SNCriticalSectionLockCount(CriticalSection* section)
{
    return section ? section->LockCount() : 0;
}

CriticalSection* qel::fillSlot(::CriticalSection*& slot, char const* name)
{
    ::CriticalSection* const section = SPCreateCriticalSection(name);
    if (slot != section)
        slot = section;
    return section;
}
