#pragma once

#include "rq_core/util/Buffer.h"
#include "rq_core/util/WString.h"

namespace qel {

/// UTF-16 units to read and to fill in. Units without an index are read and written at the position, which moves behind them. Other than
/// with a ByteBuffer, put() throws behind the limit: only append() makes the buffer grow.
class CharBuffer : public Buffer<unsigned short> {
public:
    /// Begins with `n` zero units as content. The first units that are written replace them.
    explicit CharBuffer(int n)
        : Buffer(n)
    {
    }
    /// Works on the caller's units, until append() moves it to memory of its own.
    CharBuffer(unsigned short* data, int n)
        : Buffer(data, n)
    {
    }
    /// Works on the caller's array and can't grow.
    explicit CharBuffer(Array<unsigned short>& array)
        : Buffer(array)
    {
    }
    CharBuffer(CharBuffer const&) = default;
    ~CharBuffer() override;

    /// Latin-1, "?" for other units, nothing for zeros; the whole array, also beyond the limit.
    String const& toString() const override;
    /// The units from the position to the limit, up to the first zero.
    void toString(WString& out);

    unsigned short get();
    unsigned short get(int i) const;
    using Buffer::get;

    CharBuffer& put(unsigned short unit);
    CharBuffer& put(int i, unsigned short unit);
    CharBuffer& put(Array<unsigned short> const& src, int offset, int n);
    /// What `src` has left to read.
    CharBuffer& put(CharBuffer& src);
    CharBuffer& put(WString const& text);
    /// Adds a unit at the limit; the position stays.
    CharBuffer& append(unsigned short unit);

private:
    CharBuffer& write(unsigned short const* source, int length, int offset, int n);
};
static_assert(sizeof(CharBuffer) == 48);

}
