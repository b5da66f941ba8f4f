#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/io/BinaryInputStream.h"

/// The bytes of a font file as a stream. Call open() before you read, and close() when you are done:
///
///     std::unique_ptr<TTFInputStream> const stream(TTFInputStream::New("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"));
///     if (stream && stream->open() == 0) {
///         unsigned int version;
///         stream->readDword(&version);
///         stream->close();
///     }
class TTFInputStream : public qel::BinaryInputStream {
public:
    // These return null for what is no TrueType font or can't be opened.

    static TTFInputStream* New(unsigned char const* path);
    static TTFInputStream* New(std::string const& path) { return New(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// Takes the block, which must come from `new[]`, and frees it even if the result is null.
    static TTFInputStream* New(HVMEM__* data, unsigned int size);
    /// Takes the block like the function above, but one of 12 bytes or less stays yours.
    static TTFInputStream* New(unsigned char* data, unsigned int size);
    /// For `owns` 1 the file belongs to the stream, and is deleted even if the result is null.
    static TTFInputStream* New(TTFFile* file, short owns);

    TTFInputStream(TTFFile* file, short owns);
    ~TTFInputStream() override;

    /// Returns 0, or something else when the file can't be opened.
    unsigned int open() { return m_file->Open(); }
    void close() override { m_file->Close(); }
    /// The bytes that are left, at most 16 MB.
    int available() override;
    short read() override;
    /// -1 at the end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

    // Positions have 32 bits; the position of a closed file is 0xFFFFFFFF. The seeks return the new position, or the old one when they
    // fail.

    unsigned long long tell() override { return m_file->Tell(); }
    /// The size of the whole file; 0 when it isn't open.
    unsigned long long length() override { return m_file->Length(); }
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

private:
    TTFFile* m_file;
    short m_owns;
};
