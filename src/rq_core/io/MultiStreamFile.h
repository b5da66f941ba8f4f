#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/BitSet.h"

#include <memory>

namespace qel {

/// Keeps the parts of an output in scratch streams until all are complete:
///
///     #include "rq_core/io/PrintStream.h"
///     #include "rq_core/io/RandomAccessFile.h"
///     #include "rq_core/win32v/rqcore/unix_layer.h"
///
///     unsigned short path[260];
///     SNGetTempFileName(File::getTempDirectory()->path().value(), nullptr, 0, path); // no other user may open it
///     RandomAccessFile scratch(path, "rw");
///     scratch.file()->deleteFile(); // it lasts until it is closed
///     MultiStreamFile parts(scratch);
///     PrintStream text(*parts.openStream());
///     PrintStream notes(*parts.openStream());
///     text.println("See note 1.");
///     notes.println("1: Written at the same time.");
///     parts.serialize(output); // the text, then the notes
///
/// Small streams stay in memory, larger ones share the blocks of the backing stream, which stays the caller's. Its old content is
/// overwritten, and the new one has no meaning without this object. Use all of them in one thread at a time.
class MultiStreamFile {
public:
    class MSFStream;

    explicit MultiStreamFile(SeekableIOStream& backing)
        : m_backing(backing)
    {
    }
    ~MultiStreamFile();

    /// A new, empty stream, which this object owns.
    MSFStream* openStream();
    /// Deletes the stream. A later one gets its blocks and its index.
    void discardStream(Stream& stream);
    /// The index of one of these streams, or -1.
    int findStream(Stream& stream) const;
    bool hasStream(Stream& stream) const { return findStream(stream) != -1; }
    /// Throws code 15 when this object has no such stream.
    MSFStream* getStream(Stream& stream) const;
    /// Writes the content of all streams, one after another, in the order of their indexes. When `output` is one of them, that is left out.
    void serialize(OutputStream& output);
    void close() { m_backing.close(); }
    void flush() { }

    // Used by the streams. `offset` and `count` must stay within the block.
    unsigned int allocateBlock();
    void freeBlock(unsigned int block);
    /// Reads all `count` bytes, or throws code 9.
    unsigned int readFromBlock(unsigned int block, unsigned int offset, unsigned char* buffer, unsigned int count);
    void writeToBlock(unsigned int block, unsigned int offset, unsigned char const* data, unsigned int count);

private:
    unsigned char const* zeroBlock();

    SeekableIOStream& m_backing;
    // The places of discarded streams are null.
    ArrayList<MSFStream*> m_streams;
    int m_liveCount = 0;
    // Before it no place is free.
    int m_freeSlotHint = 0;
    // How much of the backing stream was written by this object.
    long long m_backingLength = 0;
    BitSet m_usedBlocks;
    int m_freeBlockHint = 0;
    std::unique_ptr<unsigned char[]> m_zeroBlock;
};

/// One of the streams. It can be positioned beyond its end: a write there fills the gap with zeros.
class MultiStreamFile::MSFStream : public SeekableIOStream {
public:
    ~MSFStream() override;

    /// Does nothing: the stream stays until it is discarded.
    void close() override { }
    int available() override;
    short read() override;
    int read(unsigned char* buffer, int count) override;
    int skip(int count) override;
    void flush() override { }
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    unsigned long long tell() override { return static_cast<unsigned long long>(m_position); }
    unsigned long long length() override { return static_cast<unsigned long long>(m_length); }
    // Positions before the start become 0.
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override { return seekFromStart(length() - offset); }
    unsigned long long seekFromCurrent(int offset) override { return seekFromStart(tell() + static_cast<unsigned long long>(offset)); }

    /// Appends the present content to `output`, which may be this stream.
    void copyToOutput(OutputStream& output);

private:
    friend class MultiStreamFile;

    MSFStream(MultiStreamFile& owner, int index)
        : m_owner(owner)
        , m_index(index)
    {
    }

    unsigned int getBlockId(unsigned int index);
    unsigned int getBlockSize(unsigned int index) const;
    // These read and write at most to the end of the head or block, and return the number of bytes. Only bytes that are there may be read.
    int readRun(long long position, unsigned char* buffer, int count);
    int writeRun(long long position, unsigned char const* data, long long count);

    MultiStreamFile& m_owner;
    int m_index;
    // The content while it is small, else null. It begins with zeros only, so gaps need no filling.
    std::unique_ptr<unsigned char[]> m_head;
    ArrayList<unsigned int> m_blocks;
    long long m_position = 0;
    long long m_length = 0;
};

}
