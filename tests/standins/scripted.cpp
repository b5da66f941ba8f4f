#include "StandInHost.h"

#include <dlfcn.h>

#include <filesystem>

// A back end whose answers come from the test, see StandInHost.h. Tests copy the library to names under which the runtime finds back ends.

namespace {

BackEnd const& self()
{
    static std::string const s_file = [] {
        Dl_info library;
        dladdr(reinterpret_cast<void*>(&self), &library);
        return std::filesystem::path(library.dli_fname).filename().string();
    }();
    return StandInHost::find()->backEnds[s_file];
}

}

unsigned short GNGetOutputSolutionCount()
{
    StandInHost::report("count");
    return static_cast<unsigned short>(self().solutions.size());
}

OutputSolutionInfo* GNGetOutputSolutionInfoAt(unsigned int index)
{
    return self().solutions[index];
}

unsigned int GNProc(void*, unsigned int mode, void*, void*, void*)
{
    self().whenAsked();
    return mode == 1 ? self().kindCode : self().capabilityBits;
}

void GNDeInit()
{
    StandInHost::report("back end ends");
    self().atEnd();
}
