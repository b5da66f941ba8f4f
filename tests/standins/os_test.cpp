#include "util/Utf16Literal.h"
#include "util/utf16_text.h"
#include "win32v/rqcore/OutputSolution.h"
#include "win32v/rqcore/handle_pool.h"

// A back end beside the library, as a host finds it. Its functions can't draw.

namespace {

int deleteObject(HVOUTPUT__*, void* object)
{
    Win32VDestroyHandle(object);
    return 1;
}

OutputSolutionInfo makeInfo()
{
    OutputSolutionInfo info{};
    SPStringCopy(info.name, qel::utf16<"Test">);
    SPStringCopy(info.description, qel::utf16<"Stands in for a back end that draws">);
    info.type = 1;
    info.id = 1;
    info.output.GDIDeleteObject = deleteObject;
    return info;
}

}

unsigned short GNGetOutputSolutionCount()
{
    return 1;
}

OutputSolutionInfo* GNGetOutputSolutionInfoAt(unsigned int)
{
    static OutputSolutionInfo s_info = makeInfo();
    return &s_info;
}

unsigned int GNProc(void*, unsigned int, void*, void*, void*)
{
    return 1;
}

void GNDeInit() { }
