#pragma once

#include "rq_core/win32v/rqcore/handle_pool.h"

#include <cstddef>

class CriticalSection;

/// How the host runs its threads. It is set before start-up, with the threading record.
struct ThreadingRecord {
    CriticalSection* (*createLock)(char const* name); ///< may be null
    unsigned char unused8[24];
    unsigned short threads; ///< only 1 switches locking on
    unsigned char unused34[6];

    bool isOn() const { return threads == 1; }
};
static_assert(offsetof(ThreadingRecord, threads) == 32 && sizeof(ThreadingRecord) == 40);

enum ThreadModel : unsigned short {
    THREADMODEL_NONE = 0,
    THREADMODEL_IDS = 1,        ///< threads have ids, but there are no locks
    THREADMODEL_PTHREADS = 134, ///< locks on POSIX mutexes
    THREADMODEL_NULL = 135,     ///< locks that do nothing, for a single thread
};

/// The state of the whole process. Hosts reach it by slot number and may take an image of it.
struct GlobalBlock {
    unsigned int useCount;      // slot 1
    unsigned int isInitialized; // slot 2
    unsigned int hostNumber14;  // slot 14
    unsigned char unused12[4];
    HVHASH__* threads;           // slot 24: thread handles
    HVVECTOR__* outputLibraries; // slot 3
    HVVECTOR__* outputSolutions; // slot 4: OutputSolution records
    void* hostPointer5;          // slot 5
    HandlePool handlePool;       // slot 6
    CriticalSection* handleLock; // slot 7
    CriticalSection* poolLock;   // slot 8
    void* hostPointer9;          // slot 9
    CriticalSection* threadLock; // slot 25
    unsigned char unused524376[8];
    void* hostPointer10;            // slot 10
    unsigned short hostText11[32];  // slot 11
    unsigned short hostText13[260]; // slot 13
    void* hostPointer17;            // slot 17
    CriticalSection* libraryLock;   // slot 18
    CriticalSection* outputLock;    // slot 19
    HVHASH__* loggers;              // slot 20
    HVLIBRARY__* emulLibrary;       // slot 21
    HVLIBRARY__* dumperLibrary;     // slot 22
    HVLIBRARY__* memchkLibrary;     // slot 23
    ThreadingRecord threading;      // slot 26
    unsigned short threadModel;     // slot 29
    unsigned char unused525074[2];
    unsigned int helperUseCount; // slot 30
};
static_assert(offsetof(GlobalBlock, useCount) == 0 && offsetof(GlobalBlock, isInitialized) == 4 && offsetof(GlobalBlock, hostNumber14) == 8
    && offsetof(GlobalBlock, threads) == 16 && offsetof(GlobalBlock, outputLibraries) == 24 && offsetof(GlobalBlock, outputSolutions) == 32
    && offsetof(GlobalBlock, hostPointer5) == 40 && offsetof(GlobalBlock, handlePool) == 48);
static_assert(offsetof(GlobalBlock, handleLock) == 524344 && offsetof(GlobalBlock, poolLock) == 524352
    && offsetof(GlobalBlock, hostPointer9) == 524360 && offsetof(GlobalBlock, threadLock) == 524368
    && offsetof(GlobalBlock, hostPointer10) == 524384 && offsetof(GlobalBlock, hostText11) == 524392
    && offsetof(GlobalBlock, hostText13) == 524456 && offsetof(GlobalBlock, hostPointer17) == 524976
    && offsetof(GlobalBlock, libraryLock) == 524984 && offsetof(GlobalBlock, outputLock) == 524992);
static_assert(offsetof(GlobalBlock, loggers) == 525000 && offsetof(GlobalBlock, emulLibrary) == 525008
    && offsetof(GlobalBlock, dumperLibrary) == 525016 && offsetof(GlobalBlock, memchkLibrary) == 525024
    && offsetof(GlobalBlock, threading) == 525032 && offsetof(GlobalBlock, threadModel) == 525072
    && offsetof(GlobalBlock, helperUseCount) == 525076 && sizeof(GlobalBlock) == 525080);

extern "C" {

/// For the library's own code; others go by slot number.
extern GlobalBlock gGlobalBlock;
extern HandlePool* const gWin32VCommonHandlePool;
extern CriticalSection** const gWin32VPoolCritSect;

/// Writes one word to `out`: the value of slots 10 and 20 to 23, the address of any other slot (0 is the whole block), null for numbers
/// that name no slot.
void SYSGetGlobalData(unsigned int slot, void* out);
/// Stores what `in` points to; for slot 10 `in` itself. Text that is too long for its slot is cut. Slots 2 and 30 belong to the runtime:
/// they stay as they are.
void SYSSetGlobalData(unsigned int slot, void const* in);
/// Zeroes every slot.
void SYSResetGlobalData();
/// Closes the logger; the slots stay as they are.
void GlobalDataDeinit();
}
