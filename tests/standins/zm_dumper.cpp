/*
 * Reports its start and end to the test, and tells an end without a solution apart.
 */
#include "StandInHost.h"

void ZMInit(OutputSolution*)
{
    StandInHost::report("dumper begin");
}

void ZMDeInit(OutputSolution* solution)
{
    StandInHost::report(solution ? "dumper end" : "dumper end of all");
}
