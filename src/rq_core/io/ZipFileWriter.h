#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

#include <memory>

struct z_stream_s;

/// An entry in the archive's directory. Users of ZipFileWriter, below, don't need it.
struct ZIPFILEHEADERtag {
    unsigned short versionMadeBy;
    unsigned short versionNeeded;
    unsigned short flags;
    unsigned short method;
    unsigned short time;
    unsigned short date;
    unsigned int checksum;
    unsigned int compressedSize;
    unsigned int uncompressedSize;
    unsigned short nameLength;
    unsigned short extraLength;
    unsigned short commentLength;
    unsigned short diskNumberStart;
    unsigned short internalAttributes;
    unsigned int externalAttributes;
    unsigned int localHeaderOffset;
    /// Terminated when there is room.
    unsigned char name[512];
};
static_assert(sizeof(ZIPFILEHEADERtag) == 556);

/// Writes a ZIP archive.
///
///     #include "rq_core/io/RandomAccessFile.h"
///
///     File const archive("hello.zip");
///     archive.deleteFile(); // "rw" writes over an old file from its start
///     RandomAccessFile output(archive, "rw");
///     ZipFileWriter zip(output);
///     zip.startFile("index.html");
///     zip.writeFileData("<p>Hello</p>"); // as often as needed
///     zip.finishFile();
///     zip.close();
///
/// Archives and their entries can't be larger than 4 GB (code 18). An entry that fails, or is not finished, is not in the archive's
/// directory. One thread at a time.
class ZipFileWriter {
public:
    /// The archive begins at the stream's position. Nothing may follow it in the file, since readers look for the directory at the end: so
    /// delete an old archive first. All entries get the time of this call. The stream stays the caller's, but close() closes it.
    explicit ZipFileWriter(qel::SeekableOutputStream& output);
    ZipFileWriter(ZipFileWriter const&) = delete;
    ZipFileWriter& operator=(ZipFileWriter const&) = delete;
    /// Completes the archive if close() has not, and leaves the stream open.
    virtual ~ZipFileWriter();

    /// The name is stored in UTF-8 and cut to 512 bytes. "/" separates folders. Names are not checked: make them different, not empty, and
    /// without "..", "\" or a "/" at the beginning. `attributes` are those of MS-DOS.
    void startFile(unsigned short const* name, unsigned char attributes, bool compress);
    void startFile(qel::WString const& name, unsigned char attributes = 0, bool compress = true)
    {
        startFile(name.value(), attributes, compress);
    }
    void writeFileData(unsigned char const* data, unsigned int length);
    void writeFileData(qel::String const& text) { writeFileData(text.bytes(), static_cast<unsigned int>(text.length())); }
    void finishFile();
    void close();

    // The operations above call these.

    void writeLocalFileHeader();
    void writeCentralDirectoryFileHeader(ZIPFILEHEADERtag& entry);
    /// Ends the archive, once.
    void writeCentralDirectory();
    // Both store little-endian and return the place behind the value.
    static unsigned char* writeWORD(unsigned char* at, unsigned short value);
    static unsigned char* writeDWORD(unsigned char* at, unsigned int value);
    /// The library's error number for a result of zlib.
    static int zerrorToVMRERR(int result);

private:
    void setName(unsigned short const* name);
    static unsigned char* writeSharedFields(unsigned char* at, ZIPFILEHEADERtag const& entry);
    void write(unsigned char const* end);
    void writeEntryData(unsigned char const* data, unsigned int length);
    void deflate(int flush);

    qel::SeekableOutputStream* m_output;
    bool m_isOpen = true;
    std::unique_ptr<z_stream_s> m_compressor;
    unsigned char m_buffer[8192];
    unsigned short m_date;
    unsigned short m_time;
    ZIPFILEHEADERtag m_current{};
    qel::OwningList<ZIPFILEHEADERtag> m_entries;
    bool m_isInEntry = false;
};
