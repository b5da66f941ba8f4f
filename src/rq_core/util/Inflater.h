#pragma once

#include "rq_core/util/Array.h"

#include <memory>

struct z_stream_s;

namespace qel {

/// Decompresses what zlib or a Deflater has compressed with `wrap`.
///
///     Inflater inflater;
///     inflater.setInput(data, size);
///     unsigned char block[4096];
///     while (!inflater.finished() && !inflater.needsInput())
///         file.write(block, inflater.inflate(block, sizeof block));
///
/// If it isn't finished() then, the data were cut off. For input that comes in pieces, set the next piece whenever needsInput(). The input
/// is not copied: keep it unchanged until then. Bytes behind the end of the compressed data are not consumed.
class Inflater {
public:
    Inflater();
    Inflater(Inflater const&) = delete;
    Inflater& operator=(Inflater const&) = delete;
    virtual ~Inflater();

    /// Starts anew and returns 1. Input that was not read yet stays, since more compressed data may follow the first in the same block.
    int reset();

    void setInput(unsigned char const* data, int n);
    /// A negative `n` means the rest of the array, here and below.
    void setInput(Array<unsigned char> const& array, int offset, int n);
    bool needsInput() const;
    /// Both return zlib's result.
    int setDictionary(unsigned char const* data, int n);
    int setDictionary(Array<unsigned char> const& array, int offset, int n);
    /// True when inflate() threw because the data were compressed with a dictionary: pass it to setDictionary() and go on.
    bool needsDictionary() const { return m_needsDictionary; }
    /// Returns how many bytes it wrote. Throws on corrupt data.
    int inflate(unsigned char* out, int n);
    int inflate(Array<unsigned char>& array, int offset, int n);
    /// Stays true until reset(); more input is ignored until then.
    bool finished() const { return m_finished; }

    /// The Adler-32 of the output.
    unsigned long getAdler() const;
    unsigned long getTotalIn() const;
    unsigned long getTotalOut() const;

private:
    std::unique_ptr<z_stream_s> m_stream;
    bool m_needsDictionary = false;
    bool m_initialised = false;
    bool m_finished = false;
};

}
