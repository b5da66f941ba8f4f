/*
 * Runs caller-owned buffers through one zlib stream: setInput() only points the stream at the
 * data, and deflate() compresses it into the block it is given. finish() sets a flag that
 * deflate() passes on as Z_FINISH; the end of the stream, once zlib reports it, is remembered
 * until reset(). Level and strategy are kept here too, so that reset() can hand them to zlib
 * again.
 */
#include "rq_core/util/Deflater.h"

#define ZLIB_CONST // for the input
#include <zlib.h>

namespace qel {

namespace {

constexpr int WRAPPED = 15;
// zlib takes the sign for the format: a negative window size leaves out header and checksum.
constexpr int RAW = -15;
constexpr int MEMORY_LEVEL = 9;

}

// make_unique() zeroes the stream, so zlib finds null allocator hooks and uses its own.
Deflater::Deflater(int level, bool wrap)
    : m_stream(std::make_unique<z_stream>())
    , m_level(level)
    , m_windowBits(wrap ? WRAPPED : RAW)
{
    reset();
}

Deflater::~Deflater()
{
    deflateEnd(m_stream.get());
}

int Deflater::reset()
{
    if (m_initialised) {
        deflateReset(m_stream.get());
        // deflateReset() keeps the settings zlib last accepted, which may not be the ones wanted
        // now.
        applySettings();
    } else {
        // What failed is tried again next time.
        m_initialised = deflateInit2(m_stream.get(), m_level, Z_DEFLATED, m_windowBits, MEMORY_LEVEL, m_strategy) == Z_OK;
    }
    m_finishing = false;
    m_finished = false;
    return 0;
}

int Deflater::applySettings()
{
    return deflateParams(m_stream.get(), m_level, m_strategy);
}

int Deflater::setLevel(int level)
{
    m_level = level;
    return applySettings();
}

int Deflater::setStrategy(int strategy)
{
    m_strategy = strategy;
    return applySettings();
}

int Deflater::setDictionary(unsigned char const* data, int n)
{
    return deflateSetDictionary(m_stream.get(), data, static_cast<unsigned int>(std::max(n, 0)));
}

void Deflater::setInput(unsigned char const* data, int n)
{
    // Replaces what is left of the piece before, so wait for needsInput().
    m_stream->next_in = data;
    // A negative length would turn into a huge unsigned one, so it counts as 0.
    m_stream->avail_in = static_cast<unsigned int>(std::max(n, 0));
}

void Deflater::setInput(Array<unsigned char> const& array, int offset, int n)
{
    n = array.lengthFrom(offset, n);
    setInput(array.data() + offset, n);
}

bool Deflater::needsInput() const
{
    return m_stream->avail_in == 0;
}

int Deflater::deflate(unsigned char* out, int n)
{
    if (n < 1)
        return 0;
    m_stream->next_out = out;
    m_stream->avail_out = static_cast<unsigned int>(n);
    int const result = ::deflate(m_stream.get(), m_finishing ? Z_FINISH : Z_NO_FLUSH);
    // deflateParams() writes what is pending to the last buffer, which may be gone by then: leave it no room there.
    int const written = n - static_cast<int>(std::exchange(m_stream->avail_out, 0));
    if (result == Z_STREAM_END)
        m_finished = true;
    else if (result != Z_OK && result != Z_BUF_ERROR) // the latter: nothing to do
        throw Exception(ERR_FAILED, "Deflater::deflate: An error occurred");
    // The room given less the room left: 4096 - 1000 = 3096.
    return written;
}

int Deflater::deflate(Array<unsigned char>& array, int offset, int n)
{
    n = array.lengthFrom(offset, n);
    return deflate(&array[offset], n); // throws when there is no room, so that no caller tries for ever
}

unsigned long Deflater::getAdler() const
{
    return m_stream->adler;
}

unsigned long Deflater::getTotalIn() const
{
    return m_stream->total_in;
}

unsigned long Deflater::getTotalOut() const
{
    return m_stream->total_out;
}

}
