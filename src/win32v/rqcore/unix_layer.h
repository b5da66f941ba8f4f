#pragma once

#include "util/SharedRecords.h"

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
