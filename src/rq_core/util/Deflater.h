#pragma once

#include "rq_core/util/Array.h"

#include <memory>

struct z_stream_s;

namespace qel {

/// One zlib compression stream. Hand in a block, call deflate() until needsInput(), and so on; after the last block call finish() and
/// deflate() until finished(). Blocks are not copied: they stay with the caller, unchanged, until needsInput().
class Deflater {
public:
    static constexpr int NO_COMPRESSION = 0;
    static constexpr int DEFAULT_COMPRESSION = -1;

    /// Levels run from 0 to 9. `wrap` puts the zlib header and checksum around the deflate data.
    Deflater(int level, bool wrap);
    Deflater(Deflater const&) = delete;
    Deflater& operator=(Deflater const&) = delete;
    virtual ~Deflater();

    /// Starts a new stream with the same settings. Returns 0.
    int reset();
    // These three return zlib's result. A level or strategy that it can't change in the middle of a stream holds from reset() on.
    int setLevel(int level);
    int setStrategy(int strategy);
    int setDictionary(unsigned char const* data, int n);

    void setInput(unsigned char const* data, int n);
    /// A negative `n` stands for the rest of the array; so it does below.
    void setInput(Array<unsigned char> const& array, int offset, int n);
    bool needsInput() const;
    /// Returns how many bytes it wrote; 0 when it has nothing to write yet.
    int deflate(unsigned char* out, int n);
    int deflate(Array<unsigned char>& array, int offset, int n);
    /// There will be no more input: from now on deflate() writes everything out.
    void finish() { m_finishing = true; }
    bool finished() const { return m_finished; }

    /// The Adler-32 of the input, when wrapped.
    unsigned long getAdler() const;
    unsigned long getTotalIn() const;
    unsigned long getTotalOut() const;

private:
    int applySettings();

    std::unique_ptr<z_stream_s> m_stream;
    bool m_initialised = false;
    int m_level;
    int m_windowBits;
    int m_strategy = 0;
    bool m_finishing = false;
    bool m_finished = false;
};

}
