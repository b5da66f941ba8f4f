/*
 * Wraps streams to measure their use, to make an input seekable, or to put off making an output
 * until it is needed. The measuring adapter fetches the required interface, which throws if it is
 * missing, and then forwards the call. The seekable one reads its source strictly forwards into
 * blocks of 16384 bytes and serves reads from these, so that a seek only sets m_position, after
 * finding the length if it counts from the end. The last one forwards to a backing stream that its
 * callback makes, and does without while that is null.
 */
#include "rq_core/io/StreamAdapters.h"

#include "rq_core/io/Closing.h"

#include <algorithm>
#include <climits>
#include <memory>
#include <utility>

namespace qel {

namespace {

constexpr unsigned long long MOST_AVAILABLE = 0x1000000;

/// The interface, or an exception with the message `failure` when the stream doesn't have it.
template<typename Interface>
Interface& required(Interface* interface, char const* failure)
{
    if (!interface)
        throw Exception(ERR_FAILED, failure);
    return *interface;
}

/// Runs a timer as long as it lives.
class Timing {
public:
    explicit Timing(Timer& timer)
        : m_timer(timer)
    {
        m_timer.start();
    }
    Timing(Timing const&) = delete;
    Timing& operator=(Timing const&) = delete;
    // Also runs when the stream throws, so the time of a failed call is counted although the call
    // itself isn't.
    ~Timing() { m_timer.stop(); }

private:
    Timer& m_timer;
};

}

InputStream& TrackingIOAdapter::input() const
{
    return required(m_wrapped.input, "Stream doesn't expose an InputStream interface");
}

OutputStream& TrackingIOAdapter::output() const
{
    return required(m_wrapped.output, "Stream doesn't expose an OutputStream interface");
}

/// Also counts the call for which it is needed.
SeekableStream& TrackingIOAdapter::seekable(unsigned int& calls) const
{
    // A missing interface throws before the count goes up. The caller forwards only after this
    // returns, so a call that fails in the stream is counted.
    SeekableStream& stream = required(m_wrapped.seekable, "Stream doesn't expose an SeekableStream interface");
    ++calls;
    return stream;
}

File const* TrackingIOAdapter::file()
{
    return required(m_wrapped.info, "Stream doesn't expose an StreamInfo interface").file();
}

void TrackingIOAdapter::close()
{
    m_isOpen = false;
    m_wrapped.stream->close();
}

short TrackingIOAdapter::read()
{
    // Comes before the timer starts, so a missing interface leaves the usage untouched.
    InputStream& stream = input();
    Timing const timing(m_usage.readTimer);
    short const byte = stream.read();
    ++m_usage.readCalls;
    m_usage.bytesRead += byte != -1;
    return byte;
}

int TrackingIOAdapter::read(unsigned char* buffer, int count)
{
    InputStream& stream = input();
    Timing const timing(m_usage.readTimer);
    int const done = stream.read(buffer, count);
    ++m_usage.readCalls;
    // A result of -1 at the end adds a call but no bytes.
    m_usage.bytesRead += static_cast<unsigned int>(std::max(done, 0));
    return done;
}

int TrackingIOAdapter::skip(int count)
{
    int const done = input().skip(count);
    ++m_usage.seekCalls;
    return done;
}

void TrackingIOAdapter::flush()
{
    OutputStream& stream = output();
    ++m_usage.writeCalls;
    stream.flush();
}

void TrackingIOAdapter::write(int byte)
{
    OutputStream& stream = output();
    Timing const timing(m_usage.writeTimer);
    stream.write(byte);
    ++m_usage.writeCalls;
    ++m_usage.bytesWritten;
}

void TrackingIOAdapter::write(unsigned char const* data, int count)
{
    OutputStream& stream = output();
    Timing const timing(m_usage.writeTimer);
    stream.write(data, count);
    ++m_usage.writeCalls;
    m_usage.bytesWritten += static_cast<unsigned int>(std::max(count, 0));
}

int SeekableInputStreamAdapter::available()
{
    // Ahead of the bytes in memory the difference wraps around: 10 - 12 is almost 2^64, which the
    // limit cuts to a value that fits an int.
    return static_cast<int>(std::min(m_taken - m_position, MOST_AVAILABLE));
}

short SeekableInputStreamAdapter::read()
{
    if (prepare(1) == 0)
        return -1;
    unsigned char const byte = *nextBytes();
    ++m_position;
    return byte;
}

int SeekableInputStreamAdapter::read(unsigned char* buffer, int count)
{
    int const total = prepare(count);
    for (int done = 0; done < total;) {
        // No copy may cross a block. From position 16380, 10 bytes come as 4 from the first block
        // and 6 from the second.
        int const part = std::min(total - done, static_cast<int>(BLOCK_SIZE - m_position % BLOCK_SIZE));
        std::copy_n(nextBytes(), part, buffer + done);
        m_position += static_cast<unsigned int>(part);
        done += part;
    }
    // A count of 0 before the end gives 0, not -1.
    return total == 0 && isAtEnd() ? -1 : total;
}

int SeekableInputStreamAdapter::skip(int count)
{
    // Skipped bytes are read into memory too, and only those that exist count: with 10 left,
    // skip(25) returns 10.
    int const done = prepare(count);
    m_position += static_cast<unsigned int>(done);
    return done;
}

/// Reads the source until the next `count` bytes are in memory, and returns how many of them there are.
int SeekableInputStreamAdapter::prepare(int count)
{
    if (count < 1 || isAtEnd())
        return 0;
    unsigned long long const wanted = static_cast<unsigned int>(count);
    // Positions may be anything up to ULLONG_MAX, so the sum is kept from overflowing.
    readAhead(m_position + std::min(wanted, ULLONG_MAX - m_position));
    // The source may have ended before the position; without this test the difference would wrap
    // around.
    return m_position < m_taken ? static_cast<int>(std::min(wanted, m_taken - m_position)) : 0;
}

/// The next bytes, good up to the end of their block.
unsigned char const* SeekableInputStreamAdapter::nextBytes() const
{
    // Valid only while m_position is below m_taken, which callers ensure by a prepare() that
    // returned more than 0.
    return m_blocks.begin()[m_position / BLOCK_SIZE]->bytes + m_position % BLOCK_SIZE;
}

/// Reads the source up to `end`, or to the end of the source if that comes first.
void SeekableInputStreamAdapter::readAhead(unsigned long long end)
{
    // This ends because each round either raises m_taken or sets the length to it.
    while (m_taken < end && !(m_isLengthKnown && m_taken == m_length))
        takeBytes();
}

/// Calls the source's read() once, for the rest of the last block or, when that is full, for a new one.
void SeekableInputStreamAdapter::takeBytes()
{
    // True for the first byte as well, as 0 equals 0 blocks. If the read below throws, the new
    // block stays and the next call fills it.
    if (m_taken == static_cast<unsigned int>(m_blocks.size()) * BLOCK_SIZE)
        addOwned(m_blocks, std::make_unique_for_overwrite<BLOCKtag>());
    unsigned long long const offset = m_taken % BLOCK_SIZE;
    unsigned long long wanted = BLOCK_SIZE - offset;
    // A pipe or a socket would wait for more bytes than it will ever get.
    if (m_isLengthKnown)
        wanted = std::min(wanted, m_length - m_taken);
    int const count = m_source->read(m_blocks.last()->bytes + offset, static_cast<int>(wanted));
    if (count > 0) {
        m_taken += static_cast<unsigned int>(count);
    } else {
        // Replaces a length that was given too high: if 100 was promised and 60 came, it is 60
        // from now on.
        m_length = m_taken;
        m_isLengthKnown = true;
    }
}

unsigned long long SeekableInputStreamAdapter::length()
{
    if (!m_isLengthKnown)
        readAhead(ULLONG_MAX);
    return m_length;
}

unsigned long long SeekableInputStreamAdapter::seekFromEnd(unsigned long long offset)
{
    unsigned long long const end = length();
    return m_position = end - std::min(offset, end);
}

unsigned long long SeekableInputStreamAdapter::seekFromCurrent(int offset)
{
    // A negative offset wraps around and so subtracts: 10 with -3 gives 7. With -12 the result
    // lands above 10, which shows that it went below the start, and becomes 0.
    unsigned long long const target = m_position + static_cast<unsigned long long>(offset);
    return m_position = offset < 0 && target > m_position ? 0 : target;
}

CreateOnWriteSeekableIOStream::~CreateOnWriteSeekableIOStream()
{
    // The callback must still exist here if a backing stream is open, since close() hands that
    // back to it.
    quietly([this] { close(); });
}

void CreateOnWriteSeekableIOStream::close()
{
    // Both members change before anything can throw, so a second close(), such as the
    // destructor's, neither closes nor releases again.
    m_mayCreate = false;
    SeekableIOStream* const backing = std::exchange(m_backing, nullptr);
    if (backing)
        runBoth([&] { backing->close(); }, [&] { m_callback->release(*this, backing); });
}

void CreateOnWriteSeekableIOStream::createStream()
{
    if (m_mayCreate && !m_backing)
        m_backing = m_callback->create(*this);
}

void CreateOnWriteSeekableIOStream::flush()
{
    // Flushing doesn't make a backing stream, so an output without writes stays unmade.
    if (m_backing)
        m_backing->flush();
}

void CreateOnWriteSeekableIOStream::write(int byte)
{
    createStream();
    if (m_backing)
        m_backing->write(byte);
}

void CreateOnWriteSeekableIOStream::write(unsigned char const* data, int count)
{
    // Happens whatever the count is, so even a write of 0 bytes makes the backing stream.
    createStream();
    if (m_backing)
        m_backing->write(data, count);
}

}
