/*
 * Runs a zlib stream over input that stays with the caller. setInput() only notes where the bytes
 * are; each inflate() consumes some, fills the caller's buffer and turns zlib's result into the
 * two flags or an exception.
 */
#include "rq_core/util/Inflater.h"

#define ZLIB_CONST // for the input
#include <zlib.h>

namespace qel {

namespace {

// The largest window, 32 KB, with zlib's header and checksum expected around the data.
constexpr int WRAPPED = 15;

}

Inflater::Inflater()
    : m_stream(std::make_unique<z_stream>())
{
    // make_unique() has zeroed the stream, so zlib finds null allocators and uses its own.
    reset();
}

Inflater::~Inflater()
{
    inflateEnd(m_stream.get());
}

int Inflater::reset()
{
    if (m_initialised)
        inflateReset(m_stream.get());
    else
        m_initialised = inflateInit2(m_stream.get(), WRAPPED) == Z_OK; // what failed is tried again next time
    m_needsDictionary = false;
    m_finished = false;
    return 1;
}

void Inflater::setInput(unsigned char const* data, int n)
{
    m_stream->next_in = data;
    m_stream->avail_in = static_cast<unsigned int>(std::max(n, 0));
}

void Inflater::setInput(Array<unsigned char> const& array, int offset, int n)
{
    n = array.lengthFrom(offset, n);
    setInput(array.data() + offset, n);
}

bool Inflater::needsInput() const
{
    return m_stream->avail_in == 0;
}

int Inflater::setDictionary(unsigned char const* data, int n)
{
    int const result = inflateSetDictionary(m_stream.get(), data, static_cast<unsigned int>(std::max(n, 0)));
    // After a refused dictionary the flag stays set, and inflate() keeps returning 0.
    if (result == Z_OK)
        m_needsDictionary = false;
    return result;
}

int Inflater::setDictionary(Array<unsigned char> const& array, int offset, int n)
{
    n = array.lengthFrom(offset, n);
    return setDictionary(array.data() + offset, n);
}

int Inflater::inflate(unsigned char* out, int n)
{
    // Without input or room zlib could report Z_BUF_ERROR, which would throw below.
    if (needsInput() || m_needsDictionary || n < 1)
        return 0;
    m_stream->next_out = out;
    m_stream->avail_out = static_cast<unsigned int>(n);
    int const result = ::inflate(m_stream.get(), Z_NO_FLUSH);
    // Set before the throw, so that a caller who catches it can ask needsDictionary().
    m_needsDictionary = result == Z_NEED_DICT;
    if (result == Z_STREAM_END)
        m_finished = true;
    else if (result != Z_OK)
        throw Exception(ERR_FAILED, "Inflater::inflate: An error occurred");
    // With n = 4096 and 1000 bytes of room left, 3096 were written.
    return n - static_cast<int>(m_stream->avail_out);
}

int Inflater::inflate(Array<unsigned char>& array, int offset, int n)
{
    n = array.lengthFrom(offset, n);
    return inflate(&array[offset], n); // throws when there is no room, so that no caller tries for ever
}

unsigned long Inflater::getAdler() const
{
    // While a dictionary is needed, zlib keeps that dictionary's Adler-32 here instead.
    return m_stream->adler;
}

unsigned long Inflater::getTotalIn() const
{
    // Counts across setInput() calls; reset() starts it from 0 again.
    return m_stream->total_in;
}

unsigned long Inflater::getTotalOut() const
{
    return m_stream->total_out;
}

}
