/*
 * Finds the function tables that apply to a handle. Each table getter passes a member pointer to
 * one template, which gets the output solution from Win32VSupportGetOS and returns the address of
 * that member inside it.
 */
#include "win32v/rqcore/output_solutions.h"

#include "win32v/rqcore/handle_pool.h"

namespace {

template<typename Table>
Table* findTable(void* handle, Table OutputSolutionInfo::*table)
{
    OutputSolution* const solution = Win32VSupportGetOS(handle);
    // Nothing is copied: the pointer leads into the solution's own info and is good only as long
    // as the solution exists.
    return solution ? &(solution->info.*table) : nullptr;
}

}

OutputSolution* Win32VSupportGetOS(void* handle)
{
    return static_cast<OutputSolution*>(Win32VGetHandleUserData(Win32VGetHandleParentByType(handle, HANDLE_OUTPUT), 0));
}

WindowVtable* Win32VGetWindowVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::window);
}

DCVtable* Win32VGetDCVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::dc);
}

FontBankVtable* Win32VGetFontBankVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::fontBank);
}

PaletteVtable* Win32VGetPaletteVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::palette);
}

RegionVtable* Win32VGetRegionVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::region);
}

PrinterVtable* Win32VGetPrinterVtable(void* handle)
{
    return findTable(handle, &OutputSolutionInfo::printer);
}
