#pragma once

#include "win32v/rqcore/OutputSolution.h"

extern "C" {

/// The output solution that a handle names or belongs to through its ancestors; null when there is none.
OutputSolution* Win32VSupportGetOS(void* handle);

// The tables of that output solution, or null.

WindowVtable* Win32VGetWindowVtable(void* handle);
DCVtable* Win32VGetDCVtable(void* handle);
FontBankVtable* Win32VGetFontBankVtable(void* handle);
PaletteVtable* Win32VGetPaletteVtable(void* handle);
RegionVtable* Win32VGetRegionVtable(void* handle);
PrinterVtable* Win32VGetPrinterVtable(void* handle);
}
