#pragma once

#include "rq_core/util/WString.h"

#include <atomic>

namespace qel {

template<typename T>
class ArrayList;

/// The path of a file or directory, in UTF-16 and with "/" between its parts. It is only a name: each question goes to the system, and
/// what the system refuses throws a UnixSystemException. Threads may share a File, but not ask its path(), name() or parent() for their
/// toString(): the File's own is ready-made.
class File : public Object, public Comparable {
public:
    static String const& SEPARATOR;
    static constexpr char SEPARATOR_CHAR = '/';

    // A base, then "/" and a child. A null child adds nothing, an empty one the "/" alone. Bytes become one unit each. Normalised, the
    // path is absolute, with "/" for "\", without a final "/", and "a/.." inside it is gone.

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
    bool equals(Object const& other) const override;
    /// The path as bytes, the way system calls take it.
    String const& toString() const override { return m_bytes; }
    /// Unit by unit; the end counts as a unit 0.
    int compareTo(Comparable const& other) const override;

    bool equals(File const& other) const { return m_path.equals(other.m_path); }

    WString const& path() const { return m_path; }
    /// The part behind the last "/".
    WString const& name() const { return m_name; }
    /// The part before the last "/"; empty for what lies in the root directory.
    WString const& parent() const { return m_parent; }
    /// The same file, found from any current directory. Normalising may lead to another one, since a "\" can be part of a name.
    File absolute() const;
    /// The way from a directory to this file. It is the whole path when they share nothing but the root directory.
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

    /// Does nothing when the directory is there already.
    void mkdir() const;
    /// Makes the missing directories above it, too. Those that were made stay when it fails.
    void mkdirs() const;
    /// Deletes a file or an empty directory. Does nothing when there is neither.
    void deleteFile() const;
    void renameTo(File const& destination) const;
    void renameTo(WString const& destination) const { renameTo(File(destination)); }
    /// An existing file is replaced if `overwrite` allows it, never a directory. A copy that fails leaves no destination.
    void copyTo(File const& destination, bool overwrite) const;
    void copyTo(WString const& destination, bool overwrite) const { copyTo(File(destination), overwrite); }

    /// Appends the files in this directory that fit a pattern (see FindFirstFileW), not the directories, and returns their number. The
    /// caller deletes them.
    int listFiles(ArrayList<File*>& files, WString const& pattern = "*") const;

    /// Throws when the path has 255 bytes or more.
    static void getCurrentDirectory(WString& path);

    // Files that belong to the process. Each is made when first asked for and lives until staticDeinit(), which the runtime calls when it
    // stops. Nobody else deletes them.

    /// A program tells its first argument when it starts, before there are threads. A bare name is taken for a file in the current
    /// directory.
    static void initializeExecutableFile(char const* argVZero);
    static File const* getExecutableFile();
    /// The directory of this library when the program has not told where it lies.
    static File const* getExecutableDirectory();
    /// What the environment names in TMP or TMPDIR, or "/tmp".
    static File const* getTempDirectory();
    /// The directory of this library, where its companions and the component registry lie.
    static File const* getTechnologyDirectory();
    static void staticDeinit();

private:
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

/// Does nothing. Its address lies in this library, from which the loader can tell the library's file.
extern "C" void FileEntryPoint();
