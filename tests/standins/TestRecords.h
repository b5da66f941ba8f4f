#include "StandInHost.h"

#include "rq_core/iface/ComponentRecords.h"
#include "rq_core/util/Utf16Literal.h"

#include <cstdio>

// A component library with the components "records:0", "records:1" and so on. RECORDS is their number. FLAW, if that is defined, happens to
// the third one.

namespace {

void* createInstance(char const* uid, void* userData, void*)
{
    StandInHost::report(std::string("create ") + uid);
    return userData;
}

void deleteInstance(void*, char const* uid, void*)
{
    StandInHost::report(std::string("delete ") + uid);
}

}

/// Each call overwrites the record: the library must have copied it.
UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
{
    static constexpr UQCOMPONENTINFOtag::InterfaceRow OFFER{UQCOMPONENTPORT_SINK, UQPROTOCOL_IFACE, 6001, 0};
    static char s_uid[20];
    static UQCOMPONENTINFOtag s_record;
    std::snprintf(s_uid, sizeof s_uid, "records:%u", index);
    StandInHost::report(s_uid);
    if (static_cast<int>(index) >= RECORDS)
        return nullptr;
    s_record = {.identifier = {s_uid, qel::utf16<"Record">, nullptr, qel::utf16<"1">, qel::utf16<"Tests">},
        .interfaces = &OFFER,
        .interfaceCount = 1,
        .createInstance = createInstance,
        .deleteInstance = deleteInstance,
        .userData = &s_record};
#ifdef FLAW
    if (index == 2)
        FLAW;
#endif
    return &s_record;
}
