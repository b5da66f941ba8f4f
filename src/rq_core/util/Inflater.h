#pragma once

#include "rq_core/util/Array.h"

#include <memory>

struct z_stream_s;

namespace qel {

/// One zlib decompression stream. Hand in a block, call inflate() until needsInput(), and so on until finished(): bytes behind the end
/// of the stream are never consumed. Blocks are not copied: they stay with the caller, unchanged, until needsInput().
class Inflater {
public:
    Inflater();
    Inflater(Inflater const&) = delete;
    Inflater& operator=(Inflater const&) = delete;
    virtual ~Inflater();

    /// Starts a new stream. Returns 1. Input that was not read yet stays: a stream may follow the one before it in the same block. For
    /// another one call setInput().
    int reset();

    void setInput(unsigned char const* data, int n);
    /// A negative `n` stands for the rest of the array; so it does below.
    void setInput(Array<unsigned char> const& array, int offset, int n);
    bool needsInput() const;
    /// Both return zlib's result.
    int setDictionary(unsigned char const* data, int n);
    int setDictionary(Array<unsigned char> const& array, int offset, int n);
    /// True when inflate() threw because the stream wants the dictionary it was compressed with: with setDictionary() it goes on.
    bool needsDictionary() const { return m_needsDictionary; }
    /// Returns how many bytes it wrote. Throws on corrupt data.
    int inflate(unsigned char* out, int n);
    int inflate(Array<unsigned char>& array, int offset, int n);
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
