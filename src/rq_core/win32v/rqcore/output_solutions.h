#pragma once

#include "rq_core/win32v/rqcore/OutputSolution.h"

// Output solutions are the back ends that draw and print (OutputSolution.h). The first request for one loads it:
//
//     HVOUTPUT__* const output = Win32VLoadOS(OUTPUTKIND_CODE, 1); // from a library whose kind code is 1
//
// They are looked for in the libraries "libos*.so" beside this library. A host that keeps them elsewhere writes a pattern such as
// "/opt/example/lib*.so" to SNGetLibrarySpec(); its star stands for "os*". They stay until the runtime stops. Any thread may load and use
// them.
//
// Win32VSupportGetOS(output)->library is the library that an output solution comes from. SNGetProcAddress() finds the function in it that
// makes the first surface.
//
// When every call gives null, see whether there is a "libzm_emul.so" beside this library: without it no output solution is loaded, and no
// message says so. A library without any functions is enough. It is looked for once, until the runtime stops.

/// How Win32VLoadOS() chooses. Each library of output solutions tells its kind code and its capability bits.
enum OutputKind : unsigned int {
    OUTPUTKIND_ALL = 1,      ///< every library there is; they stay in memory until the process ends, without a call of GNDeInit()
    OUTPUTKIND_CODE = 2,     ///< a library whose kind code is `value`
    OUTPUTKIND_ALL_BITS = 3, ///< one that has all capabilities in `value`
    OUTPUTKIND_ANY_BIT = 4,  ///< one that has at least one of them
    OUTPUTKIND_1_OR_4 = 5,   ///< kind code 1, else 4
    OUTPUTKIND_4_OR_1 = 6,
    OUTPUTKIND_1 = 7,
    OUTPUTKIND_4 = 8,
};

/// Says whether a library fits: 0 is no.
using OutputLibraryMatch = int (*)(HVLIBRARY__*, unsigned int mode, unsigned int value);

extern "C" {

/// An output solution of this kind and type, or null. Type 0 is any. For OUTPUTKIND_ALL the type doesn't count, for OUTPUTKIND_1_OR_4 and
/// OUTPUTKIND_4_OR_1 only for the kind that is tried first.
HVOUTPUT__* Win32VLoadOSEx(unsigned int kind, unsigned int value, unsigned int type);
HVOUTPUT__* Win32VLoadOS(unsigned int kind, unsigned int value);
/// Loads the first library that matches and has a solution of this type; without `match`, every library that has one.
HVOUTPUT__* OutSolInitEx(OutputLibraryMatch match, unsigned int mode, unsigned int value, unsigned int type);
/// Ends all output solutions, which must not be used any more, and unloads the libraries that were loaded for a match.
void OutSolDeinit();

// These look among the output solutions that are loaded.

unsigned int Win32VGetOutputSolutionCount();
HVOUTPUT__* Win32VGetOutputSolutionAt(unsigned short index);
/// The last one with this name.
HVOUTPUT__* Win32VGetOutputSolutionByName(unsigned short const* name);
/// The solution itself when it has this type, else the first of this type with the same id.
HVOUTPUT__* Win32VGetOutputSolutionSibling(HVOUTPUT__*, unsigned int type);
/// The buffers have room for 32 and 128 units; either may be null.
void Win32VGetOutputSolutionNameAndDescription(HVOUTPUT__*, unsigned short* name, unsigned short* description);
unsigned int Win32VGetOutputSolutionType(HVOUTPUT__*);
/// 0xFFFFFFFF when there is no such solution.
unsigned int Win32VGetOutputSolutionID(HVOUTPUT__*);
OutputVtable* Win32VGetOutputVtable(HVOUTPUT__*);

// A device context, font or other handle belongs to the output solution that it was made with, its nearest parent of that type. For handles
// without one the results are null or 0.

OutputSolution* Win32VSupportGetOS(void* handle);
unsigned int Win32VSupportGetOSType(void* handle);
WindowVtable* Win32VGetWindowVtable(void* handle);
DCVtable* Win32VGetDCVtable(void* handle);
FontBankVtable* Win32VGetFontBankVtable(void* handle);
PaletteVtable* Win32VGetPaletteVtable(void* handle);
RegionVtable* Win32VGetRegionVtable(void* handle);
PrinterVtable* Win32VGetPrinterVtable(void* handle);
/// Does nothing but return 1 when the object belongs to no output solution.
int Win32VDeleteObjectNOS(void* object);

/// What the solution says it can do, by number.
HVHASH__* Win32VSupportGetHash(void* handle);
int Win32VSupportQueryBOOL(void* handle, unsigned int key);
void* Win32VSupportQueryPVOID(void* handle, unsigned int key);
/// What the helper libraries keep for the solution, by number.
void* Win32VSupportGetZMData(void* handle, unsigned int key);

/// For the library of an output solution, which fills its capabilities. Returns 1, or 0 when nothing was stored.
int Win32VSupportSetBOOL(HVHASH__* capabilities, unsigned int key, unsigned short flag);
int Win32VSupportSetPVOID(HVHASH__* capabilities, unsigned int key, void* value);
}
