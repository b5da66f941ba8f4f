#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Handles.h"

// Files, directories and libraries of a Unix system with the calls that Windows programs know. Paths go to the system as
// qel::SystemPath says; what comes back has one unit for each byte. Nothing is reported but the result: 0 or null is a failure.

/// What a directory search asks for and finds.
struct SNFindRecord {
    unsigned short name[300];
    _SYSTEMTIME modified; ///< local time
    unsigned char unused616[10];
    unsigned short exactCase; ///< set by the caller: unless 0, "a" and "A" are different letters
};
static_assert(offsetof(SNFindRecord, modified) == 600 && offsetof(SNFindRecord, exactCase) == 626 && sizeof(SNFindRecord) == 628);

/// Times are local.
struct SNFileInfo {
    unsigned int attributes; ///< SNATTRIBUTE_ bits
    _SYSTEMTIME statusChanged;
    unsigned char unused20[10];
    _SYSTEMTIME accessed;
    unsigned char unused46[10];
    _SYSTEMTIME modified;
    unsigned char unused72[16];
    unsigned int size; ///< the low 32 bits
};
static_assert(offsetof(SNFileInfo, statusChanged) == 4 && offsetof(SNFileInfo, accessed) == 30 && offsetof(SNFileInfo, modified) == 56
    && offsetof(SNFileInfo, size) == 88 && sizeof(SNFileInfo) == 92);

enum : unsigned int {
    SNATTRIBUTE_READ_ONLY = 1,
    SNATTRIBUTE_DIRECTORY = 16,
};

extern "C" {

int SNDeleteFile(unsigned short const* path);
/// Replaces an existing file. Stays within one file system.
int SNMoveFile(unsigned short const* from, unsigned short const* to);
/// Replaces an existing file; a failure while writing leaves none. A new file gets the rights of the source. A missing NAME.EXT in short
/// upper-case form is looked for as name.ext.
int SNCopyFile(unsigned short const* from, unsigned short const* to);
/// Zeroes the record when there is no such file.
int SNGetFileInfo(unsigned short const* path, SNFileInfo*);
/// -1, 0 or 1. The day of the week doesn't count.
int SNCompareTimes(_SYSTEMTIME const* a, _SYSTEMTIME const* b);

/// Finds the first file that fits the pattern, a path with "*" and "?" in its last part. "?" stands for one byte, and only the case of A to
/// Z may differ. Directories are passed over. The search is null when nothing fits; else the caller closes it.
HVSEARCH__* SNFindFirstFile(unsigned short const* pattern, SNFindRecord*);
/// 0 at the end.
int SNFindNextFile(HVSEARCH__*, SNFindRecord*);
/// Returns 0.
int SNFindClose(HVSEARCH__*);
/// Searches the directory of this library, whatever directory the pattern names, and writes that directory to `directory`, which may be
/// null and has room for `*size` units. When it doesn't fit, `*size` becomes the room that it takes.
HVSEARCH__* SNFindFirstFileInLibPath(unsigned short const* pattern, SNFindRecord*, unsigned short* directory, unsigned int* size);

/// Writes the directory of this library, with a final "/", and returns `size`; 0 when it doesn't fit.
unsigned int SNGetTechDir(unsigned short* directory, unsigned int size);
/// The pattern by which back ends are found, "lib*.so", where the star stands for "os*". Callers may write another one over it, with at
/// most 4095 units.
unsigned short* SNGetLibrarySpec();

/// Returns the length of the path; 0, with an empty buffer, when it doesn't fit.
unsigned int SNGetCurrentDirectory(unsigned int size, unsigned short* directory);
int SNSetCurrentDirectory(unsigned short const* path);
/// Makes an empty file that only its owner may open, and returns the length of its path. It lies in `directory`, or in "/tmp" when that
/// can't be used, and begins with up to 5 bytes of `prefix`. `path` needs room for 260 units.
unsigned int SNGetTempFileName(unsigned short const* directory, unsigned short const* prefix, unsigned int, unsigned short* path);

/// A library by the loader's own handle.
void* SNNativeLoadLibrary(unsigned short const* path);
void* SNNativeGetProcAddress(void* library, char const* name);
/// The library stays in memory when its own code makes this call, and when the process ends.
int SNNativeFreeLibrary(void* library);
/// A name without "/" is looked for where the loader looks, not in the current directory. `errno` is left as the loader sets it.
HVLIBRARY__* SNLoadLibrary(unsigned short const* path);
/// Without a library, any function that the process can see.
void* SNGetProcAddress(HVLIBRARY__*, char const* name);
int SNFreeLibrary(HVLIBRARY__*);

// What Unix has no answer to: these return 0.

unsigned int SNGetTempPath(unsigned int size, unsigned short* path);
/// Empties the buffer.
unsigned int SNGetModuleFileName(void* module, unsigned short* path);
void* SNGetModuleHandle(unsigned short const* name);
int SNLoadString(void* module, unsigned int id, char* text, int size);
int SNLoadStringW(void* module, unsigned int id, unsigned short* text, int size);
}

namespace qel {

/// The directory that holds this library's own file, absolute and with a final "/"; empty when it can't be found. It is looked for once,
/// while the library is loaded.
char const* technologyDirectory();

/// SNLoadLibrary(). `fault` receives the code when the library crashes while it is loaded, or did so the first time, otherwise 0.
HVLIBRARY__* loadLibrary(unsigned short const* path, unsigned int& fault);

/// How far copying a file came.
enum class CopyResult {
    COPIED,
    NO_SOURCE,
    NO_DESTINATION,
    // After these the destination has been deleted again.
    NOT_READ,
    NOT_WRITTEN,
};

/// Replaces an existing destination only with `overwrite`. A new file gets the rights of the source, and its owner may write to it. A file
/// is its own copy already. `errno` says why a copy failed.
CopyResult copyFile(char const* from, char const* to, bool overwrite);

}
