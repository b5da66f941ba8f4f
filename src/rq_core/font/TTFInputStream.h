#pragma once

#include "rq_core/font/TTFFile.h"
#include "rq_core/io/BinaryInputStream.h"

/// The bytes of a font file as a stream. The factories give null for what can't be opened, and leave the file as open as it was: a file on
/// disk that nobody else holds open needs open() before it is read.
class TTFInputStream : public qel::BinaryInputStream {
public:
    static TTFInputStream* New(unsigned char const* path);
    static TTFInputStream* New(std::string const& path) { return New(reinterpret_cast<unsigned char const*>(path.c_str())); }
    /// Takes the block, which was made with array new, and frees it even if it gives null.
    static TTFInputStream* New(HVMEM__* data, unsigned int size);
    /// The same. A block of 12 bytes or less gives null and stays the caller's.
    static TTFInputStream* New(unsigned char* data, unsigned int size);
    /// With `owns` 1 the stream deletes the file, even if the result is null.
    static TTFInputStream* New(TTFFile* file, short owns);

    TTFInputStream(TTFFile* file, short owns);
    ~TTFInputStream() override;

    /// 0 when it worked.
    unsigned int open() { return m_file->Open(); }
    void close() override { m_file->Close(); }
    /// At most 16 MB.
    int available() override;
    short read() override;
    /// -1 at the end.
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;

    // Positions are 32 bits; that of a closed file is 0xFFFFFFFF. A seek that can't be done leaves the position.

    unsigned long long tell() override { return m_file->Tell(); }
    /// Of the whole file; 0 while it can't be measured.
    unsigned long long length() override { return m_file->Length(); }
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override;
    unsigned long long seekFromCurrent(int offset) override;

private:
    TTFFile* m_file;
    short m_owns;
};
