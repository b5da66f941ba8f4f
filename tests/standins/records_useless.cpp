#include "rq_core/iface/ComponentRecords.h"

#include <csignal>

// A component library that crashes before it has described anything.

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int)
{
    std::raise(SIGSEGV);
    return nullptr;
}
