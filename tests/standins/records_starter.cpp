#include "rq_core/iface/ComponentRecords.h"
#include "rq_core/win32v/rqcore/CPPUtil.h"
#include "rq_core/win32v/rqcore/startup.h"

// A component library with work to do at the end: it starts the runtime when it is first asked for a component, and stops it with its
// static objects.

namespace {

bool volatile s_isCleanedUp = false;

void cleanUp()
{
    s_isCleanedUp = true;
}

[[maybe_unused]] bool const s_isRegistered = [] {
    CPPUtilRegisterDeinitFunction(cleanUp);
    return true;
}();

struct Runtime {
    Runtime() { Win32VInit(); }
    ~Runtime()
    {
        Win32VDeinit();
        cleanUp(); // the stop comes back to this library
    }
};

}

/// Uses the runtime for a moment.
extern "C" void useRuntime()
{
    Runtime const runtime;
}

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int)
{
    static Runtime const s_runtime;
    return nullptr;
}
