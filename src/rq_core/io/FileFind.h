#pragma once

#include "rq_core/io/File.h"

#include <cstddef>

enum : unsigned int {
    FINDDATA_READ_ONLY = 0x01,
    FINDDATA_HIDDEN = 0x02, ///< the name begins with "."
    FINDDATA_DIRECTORY = 0x10,
};

/// An entry of a directory, as FileFind finds it. What the system doesn't tell is 0.
struct FINDDATAtag {
    unsigned int attributes; ///< FINDDATA_ bits
    unsigned int unused4;    ///< left as it is
    unsigned long long unused8;
    long long modified; ///< in milliseconds since 1970
    unsigned int unused24;
    unsigned int size;        ///< the low 32 bits
    unsigned short name[256]; ///< in bytes, one in each unit
};
static_assert(offsetof(FINDDATAtag, modified) == 16 && offsetof(FINDDATAtag, size) == 28 && offsetof(FINDDATAtag, name) == 32
    && sizeof(FINDDATAtag) == 544);

extern "C" {

// The search for programs that know it from Windows. The pattern follows the directory: "/tmp/*.txt". "." and ".." are entries, too.

/// Finds the first entry. The search is null when there is none; else close it.
void* FindFirstFileW(unsigned short const* pattern, FINDDATAtag* entry);
/// 0 when no entry is left.
int FindNextFileW(void* search, FINDDATAtag* entry);
/// 0 for null.
int FindClose(void* search);
}

namespace qel {

/// Searches a directory for names that fit a pattern:
///
///     FileFind search("notes", "*.txt");
///     while (search.findNext()) {
///         String const name = WString(search.entry().name).toString();
///         File const file(search.directory(), name, false);
///         std::printf("%s: %llu bytes\n", name.value(), file.length());
///     }
///
/// "*" stands for any run of bytes and "?" for a single one. A run ends at the first place where the next part of the pattern fits, so
/// "*.txt" misses "a.txt.txt". "." and ".." are left out.
///
/// The names are bytes, mostly in UTF-8. To get one as text:
///
///     #include "rq_core/util/UTF8Coder.h"
///
///     WString text;
///     text.setLength(name.length());
///     text.setLength(UTF8Decoder().decode(text.value(), text.length(), name.bytes(), name.length()));
///
/// One thread at a time.
class FileFind {
public:
    /// The pattern may lead into another directory: "a/*". An empty one finds the directory itself.
    FileFind(File const& directory, WString const& pattern);
    FileFind(WString const& directory, WString const& pattern)
        : FileFind(File(directory), pattern)
    {
    }
    FileFind(FileFind const&) = delete;
    FileFind& operator=(FileFind const&) = delete;
    ~FileFind() { reset(); }

    /// 0 when no entry is left, and also when there is no such directory or it can't be read.
    int findNext();
    /// The next findNext() starts anew.
    void reset();

    /// The directory that the constructor got. With a pattern such as "a/*" the entries lie in File(searchPath(), nullptr, false).parent().
    File const& directory() const { return m_directory; }
    /// The directory, "/" and the pattern.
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
