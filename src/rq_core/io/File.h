#pragma once

#include "rq_core/util/WString.h"

#include <atomic>

namespace qel {

template<typename T>
class ArrayList;

/// The path of a file or directory. It opens nothing: FileInputStream, FileOutputStream and RandomAccessFile read and write the file.
///
///     #include "rq_core/io/FileStreams.h"
///     #include "rq_core/util/Utf16Literal.h"
///
///     File const folder("reports");
///     folder.mkdirs();
///     File const file(folder, utf16<u"über.txt">); // or "über.txt", in UTF-8
///     FileOutputStream(file).write('a');
///     file.copyTo(File(folder, "copy.txt"), true);
///
/// Names go in as UTF-16 text or as bytes in UTF-8. path(), name() and parent() return what went in: text, or bytes, one in each unit.
/// Names that were found in a directory are bytes, and not always UTF-8. Pass them on as bytes, and don't normalise them, since "\" can be
/// part of a name. Before you show them, decode them as FileFind tells.
///
///     File const copy(folder, found.name().toString(), false); // `found` comes from listFiles()
///
/// With found.name() alone an old name in Latin-1 would become UTF-8, and the copy might take the place of another file.
///
/// When the system refuses something, a UnixSystemException is thrown. Threads may share a File and call its toString(), but not
/// path().toString().
class File : public Object, public Comparable {
public:
    static String const& SEPARATOR;
    static constexpr char SEPARATOR_CHAR = '/';

    // The path is `base`, "/" and `child`. A null child adds nothing, an empty one only the "/".
    // With `normalise` the path becomes absolute, "\" becomes "/", and "a/../" and a final "/" are removed. An empty or null base is the
    // current directory then, but the root when there is a child: File("", "x") is "/x".
    //
    // A child can lead out of `base`: "../x" does, and with `normalise` also "..\x". For names from others pass false, and refuse "", ".",
    // ".." and any with "/".

    explicit File(char const* base, char const* child = nullptr, bool normalise = true);
    explicit File(unsigned short const* base, unsigned short const* child = nullptr, bool normalise = true);
    explicit File(String const& base, char const* child = nullptr, bool normalise = true)
        : File(base.value(), child, normalise)
    {
    }
    explicit File(WString const& base, unsigned short const* child = nullptr, bool normalise = true)
        : File(base.value(), child, normalise)
    {
    }
    File(String const& base, String const& child, bool normalise = true)
        : File(base.value(), child.value(), normalise)
    {
    }
    File(WString const& base, WString const& child, bool normalise = true)
        : File(base.value(), child.value(), normalise)
    {
    }
    File(File const& base, char const* child, bool normalise = true);
    File(File const& base, unsigned short const* child, bool normalise = true);
    File(File const& base, String const& child, bool normalise = true)
        : File(base, child.value(), normalise)
    {
    }
    File(File const& base, WString const& child, bool normalise = true)
        : File(base, child.value(), normalise)
    {
    }
    File(File const&) = default;
    File& operator=(File const&) = delete;
    ~File() override;

    int hashCode() const override { return m_path.hashCode(); }
    /// Compares path(). So a name from text and the same name from bytes differ, unless it is ASCII.
    bool equals(Object const& other) const override;
    /// The path in bytes, as system calls take it. That is UTF-8, but for names that came in other bytes.
    String const& toString() const override { return m_bytes; }
    /// Compares path(), unit by unit.
    int compareTo(Comparable const& other) const override;

    bool equals(File const& other) const { return m_path.equals(other.m_path); }

    WString const& path() const { return m_path; }
    /// The part behind the last "/".
    WString const& name() const { return m_name; }
    /// The part before the last "/". Empty for files in the root directory.
    WString const& parent() const { return m_parent; }
    /// The same file by a path that doesn't depend on the current directory. Unlike normalising it keeps "\", which can be part of a name.
    File absolute() const;
    /// Replaces `path` with the way from a directory to this file, such as "../a.txt". It is the whole path when both have only the root
    /// directory in common.
    void relativePath(File const& directory, WString& path) const;

    bool exists() const;
    bool isFile() const;
    bool isDirectory() const;
    bool canRead() const;
    /// In bytes.
    unsigned long long length() const;
    /// Always 0.
    unsigned int attributes() const { return 0; }
    /// Does nothing.
    void setAttributes(unsigned int, unsigned int) const { }

    /// Does nothing when there is such a directory.
    void mkdir() const;
    /// Makes the missing directories above it, too. When one can't be made, the others stay.
    void mkdirs() const;
    /// Deletes a file or an empty directory. Does nothing when there is neither.
    void deleteFile() const;
    /// Replaces an existing file. Throws when the destination is on another file system.
    void renameTo(File const& destination) const;
    void renameTo(WString const& destination) const { renameTo(File(destination)); }
    /// Replaces an existing file only with `overwrite`, and a directory never. A new file gets the rights of this one, but its owner may
    /// always write to it. When reading or writing fails, the destination is deleted.
    void copyTo(File const& destination, bool overwrite) const;
    void copyTo(WString const& destination, bool overwrite) const { copyTo(File(destination), overwrite); }

    /// Appends the files in this directory, without its directories, and returns their number: 0 also when there is no such directory, or
    /// when it can't be read. You delete them; an OwningList does that. For the pattern see FileFind.
    int listFiles(ArrayList<File*>& files, WString const& pattern = "*") const;

    /// Throws when the path has 255 bytes or more. In such a directory relative paths can't be normalised either.
    static void getCurrentDirectory(WString& path);

    // Places that belong to the process. Don't delete them: staticDeinit() does, which the runtime calls when it stops.

    /// Call it at the start of a program, before there are threads, with the first argument of main(). A name without "/" is taken for a
    /// file in the current directory.
    static void initializeExecutableFile(char const* argVZero);
    /// Throws code 15 without initializeExecutableFile().
    static File const* getExecutableFile();
    /// The directory of the program; without initializeExecutableFile() that of this library.
    static File const* getExecutableDirectory();
    /// The directory that the environment variable TMP or TMPDIR names, or "/tmp".
    static File const* getTempDirectory();
    /// The directory of this library. The component registry and the libraries that are loaded by name are there, too.
    static File const* getTechnologyDirectory();
    static void staticDeinit();

private:
    // These append to the path and to its bytes.
    void add(char const* bytes, bool normalise);
    void add(unsigned short const* text, bool normalise);
    template<typename Unit>
    void complete(Unit const* child, bool normalise);
    void makeAbsolute();
    void normalizePath();
    void extractName();

    static std::atomic<File*> s_executableFile;
    static std::atomic<File*> s_executableDirectory;
    static std::atomic<File*> s_tempDirectory;
    static std::atomic<File*> s_technologyDirectory;

    WString m_path;
    WString m_name;
    WString m_parent;
    String m_bytes;
};

/// Calls File::staticDeinit().
void FileDeinit();

}

/// Does nothing. Give its address to dladdr() to find the file of this library.
extern "C" void FileEntryPoint();
