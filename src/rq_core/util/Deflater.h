#pragma once

#include "rq_core/util/Array.h"

#include <memory>

struct z_stream_s;

namespace qel {

/// Compresses data as zlib does.
///
///     Deflater deflater(Deflater::DEFAULT_COMPRESSION, true);
///     deflater.setInput(text.bytes(), text.length());
///     deflater.finish();
///     unsigned char block[4096];
///     while (!deflater.finished())
///         file.write(block, deflater.deflate(block, sizeof block));
///
/// For input that comes in pieces, set the next piece whenever needsInput(), and call finish() after the last. The input is not copied:
/// keep it unchanged until needsInput().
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
    // These three return zlib's result. If zlib can't change the level or strategy in the middle of a stream, it does so at reset().
    int setLevel(int level);
    int setStrategy(int strategy);
    int setDictionary(unsigned char const* data, int n);

    void setInput(unsigned char const* data, int n);
    /// A negative `n` means the rest of the array, here and in deflate().
    void setInput(Array<unsigned char> const& array, int offset, int n);
    bool needsInput() const;
    /// Returns how many bytes it wrote; 0 when it has nothing to write yet.
    int deflate(unsigned char* out, int n);
    int deflate(Array<unsigned char>& array, int offset, int n);
    /// Tells that no more input follows: deflate() then writes what it has kept back.
    void finish() { m_finishing = true; }
    /// Stays true until reset(); more input is ignored until then.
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
