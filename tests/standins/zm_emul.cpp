/*
 * Reports its start and end to the test, whatever the solution.
 */
#include "StandInHost.h"

void ZMInit(OutputSolution*)
{
    StandInHost::report("emul begin");
}

void ZMDeInit(OutputSolution*)
{
    StandInHost::report("emul end");
}
