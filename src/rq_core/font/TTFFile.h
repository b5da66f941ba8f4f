#pragma once

#include "rq_core/util/Handles.h"

#include <cstdio>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// A table as the directory of its font lists it.
struct TABLEDIRECTORY {
    unsigned int tag; ///< its first character is the highest byte
    unsigned int checkSum;
    unsigned int offset;
    unsigned int length;                 ///< of the bytes as they are read, after any compression
    unsigned int outputCompressedLength; ///< in the WOFF file that is written; 0 until it is known
    unsigned short isMade;               ///< the font has an object for it; only while it is loaded
    unsigned int inputCompressedLength;  ///< 0 unless the font comes from a WOFF file
};

/// The bytes of a font on disk, in memory or in a WOFF file. After SeekToTable() a table reads the same in all three: positions are those
/// of the file, also inside a table that is compressed. One thread at a time.
class TTFFile {
public:
    enum SeekType : unsigned int { FROM_START, FROM_CURRENT, FROM_END };
    enum FileFormat : unsigned int { FORMAT_SFNT, FORMAT_WOFF };
    enum FileType : unsigned int { DISK, MEMORY, WOFF };
    enum Identity : unsigned int { UNKNOWN = 0, SINGLE_FONT = 2, COLLECTION = 3, WOFF_FONT = 4 };

    // These give null for what is no TrueType font. Fonts with CFF outlines are none, and in memory only a single font is one.

    /// A path of more than 8,184 bytes gives null too.
    static TTFFile* New(unsigned char const* path);
    static TTFFile* New(std::string const& path) { return New(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// Takes the block, which was made with array new, and frees it even if it gives null. The id becomes a part of GetHash().
    static TTFFile* New(HVMEM__* data, unsigned int size, unsigned int id);
    /// Another view of the same source, with a position of its own.
    static TTFFile* New(TTFFile* other);

    virtual ~TTFFile() = default;
    /// Goes to the start. Each Open() that returns 0 needs a Close(). A file on disk that has been changed or replaced since the object was
    /// made can't be opened any more: whoever read its tables would find other things in their places.
    virtual unsigned int Open() = 0;
    /// 0 when it worked; else the position stays. In memory the end can only be reached FROM_END.
    virtual unsigned int Seek(int offset, SeekType origin) = 0;
    virtual unsigned int Tell() = 0;
    /// Reads big-endian items of 2, 4 or 8 bytes, and others as they are; returns how many. On disk and in memory that is all of them or 0.
    virtual unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) = 0;
    /// Reads bytes as they are, up to the end, and returns the whole items; from a WOFF file the bytes.
    virtual unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) = 0;
    virtual void Close() = 0;
    /// Names the source: a path, or the digest of a block of memory, with 32 bits of 0 and the block's id behind it.
    virtual unsigned char const* GetHash() = 0;
    /// A FileType.
    virtual unsigned int GetFileType() { return m_fileType; }
    /// 0 when the table can be read.
    virtual unsigned int SeekToTable(TABLEDIRECTORY*) = 0;

    /// What the first four bytes say.
    Identity FileId();
    /// Whether the last Open() failed since the file on disk has been changed or replaced. An object that is made now reads the new one.
    bool isOutdated() const { return m_isOutdated; }
    /// The size of the whole file, wherever it is positioned; 0 when it can't be had, as from a closed file.
    unsigned int Length();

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

private:
    explicit TTFDiskFile(char const* path)
        : TTFFile(DISK)
        , m_path(path)
    {
    }

    /// Tells an updated file from the one before. The inode doesn't: some network file systems give a file another one each time.
    struct Version {
        long long size;
        long long seconds;
        long nanoseconds;

        bool operator==(Version const&) const = default;
    };
    bool isSameVersion();

    std::FILE* m_stream = nullptr;
    std::string m_path;
    std::optional<Version> m_version; ///< at the first Open()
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

    /// Digits of a digest, 32 bits of 0, and the id.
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

/// Inflates a table when it is sought and keeps it until another one is.
class TTFWoff1File final : public TTFFile {
public:
    /// Takes the file over.
    static TTFWoff1File* New(TTFDiskFile*);

    unsigned int Open() override;
    /// In a compressed table, an offset before the table leaves it. Past its end, and FROM_END, the result is 1.
    unsigned int Seek(int offset, SeekType origin) override;
    unsigned int Tell() override;
    unsigned int Read(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) override;
    void Close() override { m_file->Close(); }
    unsigned char const* GetHash() override { return m_file->GetHash(); }
    unsigned int SeekToTable(TABLEDIRECTORY*) override;

private:
    friend class TTFFile;
    explicit TTFWoff1File(std::unique_ptr<TTFDiskFile> file)
        : TTFFile(WOFF)
        , m_file(std::move(file))
    {
    }
    void leaveTable();
    bool inflate(TABLEDIRECTORY const&);

    std::unique_ptr<TTFDiskFile> m_file;
    TABLEDIRECTORY m_table = {}; ///< the tag is 0 while the position is in none
    bool m_isCompressed = false;
    std::vector<unsigned char> m_compressed;
    std::vector<unsigned char> m_inflated;
    // In m_inflated.
    unsigned int m_next = 0;
    unsigned int m_end = 0;
};

/// Keeps a file open while it lives.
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
    explicit operator bool() const { return m_file; }

private:
    TTFFile* m_file;
};
