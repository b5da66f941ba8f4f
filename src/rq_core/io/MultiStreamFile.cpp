/*
 * Lets several growing streams share one seekable stream. What is written to a stream stays in a
 * small memory head until it no longer fits; then it moves into blocks of a fixed size, which the
 * owner hands out from a bit set and which may lie anywhere in the backing stream. The streams
 * turn positions into block and offset, and the owner does the seeking, reading and writing. It
 * also keeps the list of streams, whose free places are reused, and copies them to an output one
 * after another.
 */
#include "rq_core/io/MultiStreamFile.h"

#include "rq_core/io/Closing.h"
#include "rq_core/io/IOException.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace qel {

namespace {

// HEAD_SIZE must not exceed this: when the head moves out, write() passes it to a single
// writeRun(), which stops at the end of a block.
constexpr int BLOCK_SIZE = 8192;
/// How much of a stream is kept in memory.
constexpr int HEAD_SIZE = 2048;
constexpr long long MOST_AVAILABLE = 0x70000000;

}

MultiStreamFile::~MultiStreamFile()
{
    // Their destructors still use this object.
    deleteArrayListContents(m_streams);
}

MultiStreamFile::MSFStream* MultiStreamFile::openStream()
{
    int index = m_streams.size();
    if (m_liveCount < index) {
        MSFStream* const* const slot = std::find(m_streams.begin() + m_freeSlotHint, m_streams.end(), nullptr);
        if (slot == m_streams.end())
            throw Exception(ERR_FAILED, "Unknown condition in MultiStreamFile::openStream()");
        index = static_cast<int>(slot - m_streams.begin());
    }
    std::unique_ptr<MSFStream> stream(new MSFStream(*this, index));
    if (index == m_streams.size()) {
        m_streams.add(stream.get());
    } else {
        m_streams.put(index, stream.get());
        m_freeSlotHint = index + 1;
    }
    ++m_liveCount;
    return stream.release();
}

void MultiStreamFile::discardStream(Stream& stream)
{
    MSFStream* const discarded = getStream(stream);
    int const index = discarded->m_index;
    m_streams.put(index, nullptr);
    m_freeSlotHint = std::min(m_freeSlotHint, index);
    // The destructor gives the blocks back through freeBlock(), so it must run before the bit set
    // is cleared below.
    delete discarded;
    if (--m_liveCount > 0)
        return;
    // With the last stream gone, numbering starts again at index 0 and block 0, and the backing
    // stream counts as empty, whatever bytes it still holds.
    m_streams.clear();
    m_freeSlotHint = 0;
    m_backingLength = 0;
    m_freeBlockHint = 0;
    m_usedBlocks.clear();
}

int MultiStreamFile::findStream(Stream& stream) const
{
    auto const* const own = dynamic_cast<MSFStream*>(&stream);
    return own && &own->m_owner == this ? own->m_index : -1;
}

MultiStreamFile::MSFStream* MultiStreamFile::getStream(Stream& stream) const
{
    int const index = findStream(stream);
    if (index == -1)
        throw Exception(ERR_INVALID_ARGUMENT, "Invalid stream reference in MultiStreamFile::getStream()");
    return m_streams.get(index);
}

void MultiStreamFile::serialize(OutputStream& output)
{
    // Walk through a copy: the output may open another stream here when it gets the first bytes.
    std::vector<MSFStream*> const streams(m_streams.begin(), m_streams.end());
    // A foreign output gives -1, which equals no index, so then nothing is left out.
    int const target = findStream(output);
    for (MSFStream* const stream : streams) {
        if (stream && stream->m_index != target)
            stream->copyToOutput(output);
    }
}

unsigned int MultiStreamFile::allocateBlock()
{
    // Takes the lowest free block. With 0 to 2 in use and 1 given back, the hint falls to 1; the
    // next call returns 1 and sets the hint to 2, and the one after that finds 3.
    int const block = m_usedBlocks.nextClearBit(m_freeBlockHint);
    m_usedBlocks.set(block, true);
    m_freeBlockHint = block + 1;
    return static_cast<unsigned int>(block);
}

void MultiStreamFile::freeBlock(unsigned int block)
{
    int const bit = static_cast<int>(block);
    m_usedBlocks.clear(bit);
    m_freeBlockHint = std::min(m_freeBlockHint, bit);
}

unsigned int MultiStreamFile::readFromBlock(unsigned int block, unsigned int offset, unsigned char* buffer, unsigned int count)
{
    // The streams share one position in the backing stream, so each access seeks first. The 64-bit
    // factor matters from block 524,288 on, whose start, 2^32, no longer fits into 32 bits.
    m_backing.seekFromStart(1ull * block * BLOCK_SIZE + offset);
    if (readFully(m_backing, buffer, static_cast<int>(count)) < static_cast<int>(count))
        throw IOException(ERR_READ_OR_WRITE, "Unexpected end of data in MultiStreamFile::readFromBlock()");
    return count;
}

void MultiStreamFile::writeToBlock(unsigned int block, unsigned int offset, unsigned char const* data, unsigned int count)
{
    long long const target = 1ll * block * BLOCK_SIZE + offset;
    // Happens when one stream has written 3000 bytes to block 0 and another starts block 1: 5192
    // zeros lead up to 8192.
    if (m_backingLength < target) {
        // Not every stream can be positioned beyond its end.
        m_backing.seekFromStart(static_cast<unsigned long long>(m_backingLength));
        while (m_backingLength < target) {
            int const zeros = static_cast<int>(std::min<long long>(target - m_backingLength, BLOCK_SIZE));
            m_backing.write(zeroBlock(), zeros);
            m_backingLength += zeros;
        }
    }
    m_backing.seekFromStart(static_cast<unsigned long long>(target));
    m_backing.write(data, static_cast<int>(count));
    m_backingLength = std::max(m_backingLength, target + count);
}

unsigned char const* MultiStreamFile::zeroBlock()
{
    if (!m_zeroBlock)
        m_zeroBlock = std::make_unique<unsigned char[]>(BLOCK_SIZE);
    return m_zeroBlock.get();
}

MultiStreamFile::MSFStream::~MSFStream()
{
    for (unsigned int const block : m_blocks)
        m_owner.freeBlock(block);
}

int MultiStreamFile::MSFStream::available()
{
    return static_cast<int>(std::clamp(m_length - m_position, 0ll, MOST_AVAILABLE));
}

short MultiStreamFile::MSFStream::read()
{
    unsigned char byte;
    return read(&byte, 1) == 1 ? byte : -1;
}

int MultiStreamFile::MSFStream::read(unsigned char* buffer, int count)
{
    if (count <= 0 || m_position >= m_length)
        return 0;
    count = static_cast<int>(std::min<long long>(count, m_length - m_position));
    for (int done = 0; done < count;)
        done += readRun(m_position + done, buffer + done, count - done);
    m_position += count;
    return count;
}

int MultiStreamFile::MSFStream::skip(int count)
{
    // Returns how far it really went: from position 10, skip(-25) stops at 0 and returns -10.
    // Going beyond the end is allowed.
    long long const before = m_position;
    seekFromCurrent(count);
    return static_cast<int>(m_position - before);
}

void MultiStreamFile::MSFStream::write(int byte)
{
    unsigned char const lowByte = static_cast<unsigned char>(byte);
    write(&lowByte, 1);
}

void MultiStreamFile::MSFStream::write(unsigned char const* data, int count)
{
    if (count <= 0)
        return;
    bool const fitsHead = count <= HEAD_SIZE - m_position;
    // A head is made only for the first bytes of an empty stream; since the length never shrinks,
    // content in blocks never returns to memory. A first write of 2048 bytes or more goes straight
    // to blocks.
    if (!m_head && m_length == 0 && fitsHead && count < HEAD_SIZE)
        m_head = std::make_unique<unsigned char[]>(HEAD_SIZE);
    if (m_head && fitsHead) {
        std::copy_n(data, count, m_head.get() + m_position);
        m_position += count;
        m_length = std::max(m_length, m_position);
        return;
    }
    if (m_head) {
        // The head goes after this, which may throw.
        writeRun(0, m_head.get(), m_length);
        m_head.reset();
    }
    // A reused block may still hold bytes of a discarded stream, so the gap is really written.
    // From length 3000 to position 20,000 this takes runs of 5192, 8192 and 3616 zeros; writeRun()
    // never takes more than the zero block has.
    while (m_length < m_position)
        writeRun(m_length, m_owner.zeroBlock(), m_position - m_length);
    for (int done = 0; done < count;) {
        int const run = writeRun(m_position, data + done, count - done);
        m_position += run;
        done += run;
    }
}

unsigned long long MultiStreamFile::MSFStream::seekFromStart(unsigned long long offset)
{
    m_position = std::max(static_cast<long long>(offset), 0ll);
    return tell();
}

void MultiStreamFile::MSFStream::copyToOutput(OutputStream& output)
{
    // With the position at the end or beyond it, writing leaves the old content alone, so no copy
    // is needed then.
    if (&output == this && m_position < m_length) {
        // Writing into this stream would overwrite what is still to be read: make a copy first.
        MSFStream& copy = *m_owner.openStream();
        auto const copyTwice = [&] {
            copyToOutput(copy);
            copy.copyToOutput(output);
        };
        return runBoth(copyTwice, [&] { m_owner.discardStream(copy); });
    }
    // The output may write into this stream, which then grows and loses its head. So nothing but the length is kept here.
    unsigned char buffer[BLOCK_SIZE];
    long long const length = m_length;
    for (long long position = 0; position < length;) {
        int const run = readRun(position, buffer, static_cast<int>(std::min<long long>(length - position, BLOCK_SIZE)));
        output.write(buffer, run);
        position += run;
    }
}

unsigned int MultiStreamFile::MSFStream::getBlockId(unsigned int index)
{
    while (static_cast<unsigned int>(m_blocks.size()) <= index)
        m_blocks.add(m_owner.allocateBlock());
    return m_blocks.get(static_cast<int>(index));
}

unsigned int MultiStreamFile::MSFStream::getBlockSize(unsigned int index) const
{
    return static_cast<unsigned int>(std::clamp<long long>(m_length - 1ll * index * BLOCK_SIZE, 0, BLOCK_SIZE));
}

int MultiStreamFile::MSFStream::readRun(long long position, unsigned char* buffer, int count)
{
    if (m_head) {
        std::copy_n(m_head.get() + position, count, buffer);
        return count;
    }
    auto const index = static_cast<unsigned int>(position / BLOCK_SIZE);
    auto const offset = static_cast<unsigned int>(position % BLOCK_SIZE);
    // The position must lie before the end, or the unsigned subtraction could wrap. With a length
    // of 10,000, asking for 5000 bytes at 9000 gives offset 808 in block 1 and a run of 1808 - 808
    // = 1000.
    unsigned int const run = std::min(static_cast<unsigned int>(count), getBlockSize(index) - offset);
    return static_cast<int>(m_owner.readFromBlock(getBlockId(index), offset, buffer, run));
}

int MultiStreamFile::MSFStream::writeRun(long long position, unsigned char const* data, long long count)
{
    auto const index = static_cast<unsigned int>(position / BLOCK_SIZE);
    auto const offset = static_cast<unsigned int>(position % BLOCK_SIZE);
    // Of 500 bytes at 8000, 192 go to block 0, and the caller comes back with the other 308. The
    // length grows only after the write, so bytes that failed don't count.
    auto const run = static_cast<unsigned int>(std::min<long long>(count, BLOCK_SIZE - offset));
    m_owner.writeToBlock(getBlockId(index), offset, data, run);
    m_length = std::max(m_length, position + run);
    return static_cast<int>(run);
}

}
