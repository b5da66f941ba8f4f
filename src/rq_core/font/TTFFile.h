#pragma once

#include "rq_core/util/Handles.h"

#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <vector>

struct TABLEDIRECTORY;

/// The bytes of a font, on disk or in memory. Load it with TTFFont, or read the bytes as a stream with TTFInputStream.
///
/// In a WOFF file tables may be compressed. After SeekToTable() they read as if they weren't: a position inside the table is the table's
/// place in the file plus the bytes that were read. One thread at a time may use a file.
class TTFFile {
public:
    enum SeekType : unsigned int { FROM_START, FROM_CURRENT, FROM_END };
    enum FileFormat : unsigned int { FORMAT_SFNT, FORMAT_WOFF };
    enum FileType : unsigned int { DISK, MEMORY, WOFF };
    enum Identity : unsigned int { UNKNOWN = 0, SINGLE_FONT = 2, COLLECTION = 3, WOFF_FONT = 4 };

    // These return null for what is no TrueType font, such as one with CFF outlines, unless that is a WOFF file. Collections and WOFF files
    // can't be opened in memory.

    /// Null for a path of more than 8,184 bytes, too.
    static TTFFile* New(unsigned char const* path);
    static TTFFile* New(std::string const& path) { return New(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// Takes the block, which must come from `new[]`, and frees it even if the result is null. The id becomes a part of GetHash().
    static TTFFile* New(HVMEM__* data, unsigned int size, unsigned int id);
    /// A second object for the same file or block, with a position of its own.
    static TTFFile* New(TTFFile* other);

    virtual ~TTFFile() = default;
    /// Goes to the start and returns 0; then it needs a Close(). Opening fails once the file has been changed or replaced since this object
    /// was made, because its tables may have moved: see isOutdated().
    virtual unsigned int Open() = 0;
    /// Returns 0, or something else and leaves the position as it is. In memory only FROM_END leads to the end.
    virtual unsigned int Seek(int offset, SeekType origin) = 0;
    virtual unsigned int Tell() = 0;
    /// Reads big-endian numbers of 2, 4 or 8 bytes into the machine's order; items of other sizes stay as they are. Returns how many there
    /// were: all or 0, but fewer at the end of a compressed table.
    virtual unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) = 0;
    /// Reads bytes as they are, up to the end of the file. Returns the number of whole items, but for a WOFF file the number of bytes.
    virtual unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) = 0;
    virtual void Close() = 0;
    /// The path; for a block of memory a digest of it, followed by 32 bits of 0 and the block's id.
    virtual unsigned char const* GetHash() = 0;
    /// A FileType.
    virtual unsigned int GetFileType() { return m_fileType; }
    /// 0 when the table can be read.
    virtual unsigned int SeekToTable(TABLEDIRECTORY*) = 0;
    /// Ask this after reading, before Close(): false when another program has written to the file since it was opened, so that the bytes
    /// may be a mixture.
    virtual bool isUnchanged() { return true; }
    /// Whether the file on disk was changed a moment ago, so that another program may still be writing it.
    virtual bool isFresh() { return false; }

    /// What kind of font the first four bytes say it is.
    Identity FileId();
    /// Whether the last Open(), or isUnchanged() since, has found that the file on disk was changed or replaced. To read the new file, make
    /// a new object.
    bool isOutdated() const { return m_isOutdated; }
    /// The size of the whole file. Ask for it while the file is open.
    unsigned int Length();
    /// Reads bytes as ReadDirect() does. If there are too few it reads the rest once more, since a single read may fail on a network drive.
    unsigned int readPatiently(unsigned char* buffer, unsigned int size);

protected:
    explicit TTFFile(FileType type)
        : m_fileType(type)
    {
    }

    bool m_isOutdated = false;

private:
    Identity m_identity = UNKNOWN;
    FileType m_fileType;
    unsigned int m_length = 0; ///< once it was measured
};

/// A table as the directory of its font lists it.
struct TABLEDIRECTORY {
    unsigned int tag; ///< its first character is the highest byte
    unsigned int checkSum;
    unsigned int offset;
    unsigned int length;                 ///< of the bytes as they are read, after any compression
    unsigned int outputCompressedLength; ///< in the WOFF file that is written; 0 until it is known
    unsigned short isMade;               ///< 1 when the font has an object for it; only used while the font is loaded
    unsigned int inputCompressedLength;  ///< 0 unless the font comes from a WOFF file
};

class TTFDiskFile final : public TTFFile {
public:
    static TTFDiskFile* New(unsigned char const* path);
    static TTFDiskFile* New(TTFDiskFile* other);
    TTFDiskFile(TTFDiskFile const&) = delete;
    TTFDiskFile& operator=(TTFDiskFile const&) = delete;
    ~TTFDiskFile() override;

    unsigned int Open() override;
    unsigned int Seek(int offset, SeekType origin) override;
    unsigned int Tell() override;
    unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    void Close() override;
    unsigned char const* GetHash() override;
    unsigned int SeekToTable(TABLEDIRECTORY*) override;
    bool isUnchanged() override;
    bool isFresh() override;

    /// How often this thread couldn't open a file because the process, or the system, had no descriptor or no memory left.
    static unsigned int shortages();

private:
    explicit TTFDiskFile(char const* path)
        : TTFFile(DISK)
        , m_path(path)
    {
    }

    /// Tells an updated file from the one before. The inode is no help: some network file systems give a file another one each time.
    struct Version {
        long long size;
        long long seconds;
        long nanoseconds;

        bool operator==(Version const&) const = default;
    };

    std::FILE* m_stream = nullptr;
    std::string m_path;
    std::optional<Version> m_version; ///< of the file that the first Open() found
    int m_openCount = 0;
};

class TTFMemoryFile final : public TTFFile {
public:
    static TTFMemoryFile* New(HVMEM__* data, unsigned int size, unsigned int id);
    /// Shares the block.
    static TTFMemoryFile* New(TTFMemoryFile* other);

    unsigned int Open() override;
    unsigned int Seek(int offset, SeekType origin) override;
    unsigned int Tell() override { return m_position; }
    unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    void Close() override { }
    unsigned char const* GetHash() override { return m_key; }
    unsigned int SeekToTable(TABLEDIRECTORY*) override;

    HVMEM__* block() const;
    unsigned char const* data() const { return m_data.get(); }
    unsigned int size() const { return m_size; }

    /// The bytes of GetHash() without the terminator.
    static constexpr unsigned int KEY_SIZE = 40;
    static void makeKey(unsigned char (&key)[KEY_SIZE + 1], unsigned char const* data, unsigned int size, unsigned int id);

private:
    TTFMemoryFile(std::shared_ptr<unsigned char[]> data, unsigned int size)
        : TTFFile(MEMORY)
        , m_data(std::move(data))
        , m_size(size)
    {
    }

    std::shared_ptr<unsigned char[]> m_data;
    unsigned int m_size;
    unsigned int m_position = 0;
    unsigned char m_key[KEY_SIZE + 1] = {};
};

/// SeekToTable() inflates a table, which is kept until another one is sought.
class TTFWoff1File final : public TTFFile {
public:
    /// Takes the file over.
    static TTFWoff1File* New(TTFDiskFile*);

    unsigned int Open() override;
    /// Inside a compressed table it returns 1 for places behind the table's end and for FROM_END. An offset in front of the table leads
    /// back to the file as it is.
    unsigned int Seek(int offset, SeekType origin) override;
    unsigned int Tell() override;
    unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    void Close() override { m_file->Close(); }
    unsigned char const* GetHash() override { return m_file->GetHash(); }
    unsigned int SeekToTable(TABLEDIRECTORY*) override;
    bool isUnchanged() override;
    bool isFresh() override { return m_file->isFresh(); }

private:
    explicit TTFWoff1File(std::unique_ptr<TTFDiskFile> file)
        : TTFFile(WOFF)
        , m_file(std::move(file))
    {
    }
    void leaveTable();
    bool inflate(TABLEDIRECTORY const&);

    std::unique_ptr<TTFDiskFile> m_file;
    TABLEDIRECTORY m_table = {}; ///< where the position is; the tag is 0 while it is in no table
    bool m_isCompressed = false;
    std::vector<unsigned char> m_compressed;
    std::vector<unsigned char> m_inflated;
    // Places in m_inflated
    unsigned int m_next = 0;
    unsigned int m_end = 0;
};

/// Opens a file, and closes it when this object goes. It converts to false when the file couldn't be opened, and from the moment when
/// TTFFile::isUnchanged() was false.
class TTFFileOpener {
public:
    explicit TTFFileOpener(TTFFile* file)
        : m_file(file && file->Open() == 0 ? file : nullptr)
    {
    }
    TTFFileOpener(TTFFileOpener const&) = delete;
    TTFFileOpener& operator=(TTFFileOpener const&) = delete;
    ~TTFFileOpener()
    {
        if (m_file)
            m_file->Close();
    }
    explicit operator bool() const { return m_file && !m_file->isOutdated(); }

private:
    TTFFile* m_file;
};
