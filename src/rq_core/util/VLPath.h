#pragma once

#include "rq_core/util/WString.h"

namespace qel {

/// Where long paths have a form of their own, this is the converted path. Here they don't: it stays empty, and nothing is converted.
class VLPath : public WString {
public:
    VLPath() = default;
    VLPath(unsigned short const*) { }

    /// Returns `path` and leaves the length alone.
    static void* VLPConvert(void* path, unsigned int*) { return path; }
};

/// The units in front of a Windows path that name its drive or server, the separator or terminator behind them included:
/// 3 for "C:\file", 9 for "\\server\share". Not for relative paths, whose first name counts as a drive.
int VLPGetRootLength(unsigned short* path);

}
