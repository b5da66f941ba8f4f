#pragma once

#include "rq_core/win32v/rqcore/OutputSolution.h"
#include "rq_core/win32v/rqcore/global_data.h"

#include <map>
#include <mutex>
#include <string>
#include <vector>

/// What a back end made of scripted.cpp answers.
struct BackEnd {
    unsigned int kindCode = 0;
    unsigned int capabilityBits = 0;
    std::vector<OutputSolutionInfo*> solutions; ///< the library ignores null
    /// Called by GNProc() and GNDeInit().
    void (*whenAsked)() = [] { };
    void (*atEnd)() = [] { };
};

/// Records the calls to the stand-in libraries. A test makes one and puts its address into slot 10 of the global data, where they look for
/// it: SYSSetGlobalData(10, &host). Without it they report nothing.
struct StandInHost {
    /// The calls so far.
    std::vector<std::string> calls;
    /// What each back end answers, by its file name.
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

    /// Guards `calls`.
    std::mutex lock;
};
