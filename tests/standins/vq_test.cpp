/*
 * Describes its two components in a static table and hands out their structures by index.
 * StandInHost::report goes to both of them as their way to tell the test what happens.
 */
#include "StandInHost.h"
#include "TestComponents.h"

#include <iterator>

// A component library with a source and a sink.

UQCOMPONENTINFOtag const* UQGetComponentInfo(unsigned int index)
{
    // Built at the first call and kept until the program ends, so the returned pointers stay
    // valid. Index 0 is the source, 1 the sink, and from 2 on the answer is null.
    static TestComponentInfo s_components[] = {
        {{.uid = "urn:x-qel:c:test-source",
             .offers = {iface(UQCOMPONENTPORT_PIPELINE, FI_UQACTIVECOMPONENT), iface(UQCOMPONENTPORT_SOURCE, FI_UQTEXT)},
             .needs = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT, true), iface(UQCOMPONENTPORT_SERVICE, FI_UQFONTMAP)},
             .reads = {{4, UQOPTIONTYPE_INTEGER, true, "width"}, {0x1C010031, UQOPTIONTYPE_WIDE_STRING, false, "output"}}},
            StandInHost::report},
        {{.uid = "urn:x-qel:c:test-sink", .offers = {iface(UQCOMPONENTPORT_SINK, FI_UQDOCUMENT)}}, StandInHost::report},
    };
    return index < std::size(s_components) ? &s_components[index].toStruct() : nullptr;
}
