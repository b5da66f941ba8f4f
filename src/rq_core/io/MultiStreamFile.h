#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ArrayList.h"
#include "rq_core/util/BitSet.h"

#include <memory>

namespace qel {

/// Any number of scratch streams in one: parts of an output that are written in any order and copied out one after another. Small ones
/// stay in memory, larger ones share the blocks of a backing stream, which is the caller's. What that held before is overwritten, and
/// what it holds has no meaning without this object. One thread at a time uses all of them.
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
    /// Deletes the stream; later ones get its blocks and its index.
    void discardStream(Stream& stream);
    /// The index of one of these streams, or -1.
    int findStream(Stream& stream) const;
    bool hasStream(Stream& stream) const { return findStream(stream) != -1; }
    /// Throws code 15 when the stream is none of these.
    MSFStream* getStream(Stream& stream) const;
    /// Writes what the streams hold, by index, with nothing between. The output may be one of them, which is left out.
    void serialize(OutputStream& output);
    void close() { m_backing.close(); }
    void flush() { }

    // For the streams: nothing reaches beyond the end of a block.
    unsigned int allocateBlock();
    void freeBlock(unsigned int block);
    /// Reads all `count` bytes, or throws code 9.
    unsigned int readFromBlock(unsigned int block, unsigned int offset, unsigned char* buffer, unsigned int count);
    void writeToBlock(unsigned int block, unsigned int offset, unsigned char const* data, unsigned int count);

private:
    unsigned char const* zeroBlock();

    SeekableIOStream& m_backing;
    // By index; null where a stream was discarded.
    ArrayList<MSFStream*> m_streams;
    int m_liveCount = 0;
    // No slot before it is free.
    int m_freeSlotHint = 0;
    // How far the backing stream was written. What it held before doesn't count.
    long long m_backingLength = 0;
    BitSet m_usedBlocks;
    int m_freeBlockHint = 0;
    std::unique_ptr<unsigned char[]> m_zeroBlock;
};

/// One of the streams. Positions may lie beyond its end; a write there fills what lies between with zeros.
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
    // A place before the start is the start.
    unsigned long long seekFromStart(unsigned long long offset) override;
    unsigned long long seekFromEnd(unsigned long long offset) override { return seekFromStart(length() - offset); }
    unsigned long long seekFromCurrent(int offset) override { return seekFromStart(tell() + static_cast<unsigned long long>(offset)); }

    /// Writes what the stream holds now, also to itself.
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
    // These stay within the head or one block, and return how many bytes they moved. What is read must be there.
    int readRun(long long position, unsigned char* buffer, int count);
    int writeRun(long long position, unsigned char const* data, long long count);

    MultiStreamFile& m_owner;
    int m_index;
    // The content while it is small, else null. It is zeroed at first, so a gap needs no filling.
    std::unique_ptr<unsigned char[]> m_head;
    ArrayList<unsigned int> m_blocks;
    long long m_position = 0;
    long long m_length = 0;
};

}
