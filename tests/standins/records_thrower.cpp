#include "rq_core/iface/ComponentRecords.h"

#include <exception>

// A component library that throws an exception of its own.

namespace {

struct NoRecords : std::exception {
    char const* what() const noexcept override { return "There are no records"; }
};

}

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int)
{
    throw NoRecords();
}
