#pragma once

#include "rq_core/io/File.h"

#include <cstddef>

enum : unsigned int {
    FINDDATA_READ_ONLY = 0x01,
    FINDDATA_HIDDEN = 0x02, ///< the name begins with "."
    FINDDATA_DIRECTORY = 0x10,
};

/// An entry of a directory. What could not be asked of it is 0.
struct FINDDATAtag {
    unsigned int attributes; ///< FINDDATA_ bits
    unsigned int unused4;    ///< left as it is
    unsigned long long unused8;
    long long modified; ///< in milliseconds since 1970
    unsigned int unused24;
    unsigned int size; ///< the low 32 bits
    unsigned short name[256];
};
static_assert(offsetof(FINDDATAtag, modified) == 16 && offsetof(FINDDATAtag, size) == 28 && offsetof(FINDDATAtag, name) == 32
    && sizeof(FINDDATAtag) == 544);

extern "C" {

// Directory searches for those who know them from Windows. In the last part of the path "*" stands for any run of bytes and "?" for one.
// A run ends at the first place where what follows it fits: "*.txt" misses "a.txt.txt". "." and ".." are entries, too.

/// Finds the first entry. The search is null when there is none; else it must be closed.
void* FindFirstFileW(unsigned short const* pattern, FINDDATAtag* entry);
/// 0 when no entry is left.
int FindNextFileW(void* search, FINDDATAtag* entry);
/// 0 for null.
int FindClose(void* search);
}

namespace qel {

/// Such a search through one directory, without "." and "..". One thread at a time.
class FileFind {
public:
    /// The pattern may lead on into other directories: "a/*". With an empty one the directory itself is looked for.
    FileFind(File const& directory, WString const& pattern);
    FileFind(WString const& directory, WString const& pattern)
        : FileFind(File(directory), pattern)
    {
    }
    FileFind(FileFind const&) = delete;
    FileFind& operator=(FileFind const&) = delete;
    ~FileFind() { reset(); }

    /// 0 when no entry is left.
    int findNext();
    /// Starts anew.
    void reset();

    File const& directory() const { return m_directory; }
    /// The directory that is searched, then "/" and the pattern for its entries.
    WString const& searchPath() const { return m_searchPath; }
    /// The current entry; all zero when there is none.
    FINDDATAtag const& entry() const { return m_entry; }
    /// When it was last changed, in milliseconds since 1970.
    long long modified() const { return m_modified; }

private:
    bool advance();
    void forgetEntry();

    File m_directory;
    WString m_searchPath;
    void* m_search = nullptr;
    FINDDATAtag m_entry{};
    long long m_modified = 0;
};

}
