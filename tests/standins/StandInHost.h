#pragma once

#include "rq_core/win32v/rqcore/OutputSolution.h"
#include "rq_core/win32v/rqcore/global_data.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

/// What a scripted back end is and offers.
struct BackEnd {
    unsigned int kindCode = 0;
    unsigned int capabilityBits = 0;
    std::vector<OutputSolutionInfo*> solutions; ///< null is passed over
    /// Run when the library is asked for its kind, and at its end.
    void (*whenAsked)() = [] {};
    void (*atEnd)() = [] {};
};

/// A test that listens to the stand-ins. They find it in slot 10, which is the host's own; without it they do their work in silence.
struct StandInHost {
    /// What the runtime has asked them to do.
    std::vector<std::string> calls;
    /// By the name of the library's file.
    std::map<std::string, BackEnd> backEnds;

    static StandInHost* find()
    {
        StandInHost* host = nullptr;
        SYSGetGlobalData(10, &host);
        return host;
    }
    static void report(std::string const& call)
    {
        if (StandInHost* const host = find()) {
            std::lock_guard const guard(host->lock);
            host->calls.push_back(call);
        }
    }

    /// Threads may report at the same time.
    std::mutex lock;
};
