#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Deflater.h"

#include <exception>

namespace qel {

/// Compresses what is written to it. The destination stays the caller's, but close() closes it. After a write to the destination has
/// failed, nothing more is written, and every close() throws that exception again.
class DeflaterOutputStream : public OutputStream {
public:
    /// Writes raw deflate data at zlib's usual level.
    DeflaterOutputStream(OutputStream& destination, int bufferSize);
    /// The deflater stays the caller's. Call its reset() before you use it again.
    DeflaterOutputStream(OutputStream& destination, Deflater& deflater, int bufferSize);
    DeflaterOutputStream(DeflaterOutputStream const&) = delete;
    DeflaterOutputStream& operator=(DeflaterOutputStream const&) = delete;
    ~DeflaterOutputStream() override;

    void close() override;
    /// Some compressed bytes may wait for more input, or for finish().
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    /// The number of compressed bytes so far. After 4 GiB it begins again at 0.
    virtual unsigned int outputSize() { return m_outputSize; }
    virtual void leaveParentOpen(bool leave) { m_closesDestination = !leave; }
    /// Compresses the bytes at once. What write() has buffered comes behind them.
    virtual void deflate(unsigned char const* data, int count);
    /// Compresses the bytes up to the position of `buffer`, and clears it.
    void deflate(ByteBuffer& buffer);
    /// Completes the compressed data. What is written later is dropped.
    void finish();

private:
    DeflaterOutputStream(OutputStream& destination, Deflater* deflater, int bufferSize);
    void checkWhole() const;

    OutputStream* m_destination;
    ByteBuffer m_input;
    Array<unsigned char> m_output;
    Deflater* m_deflater;
    bool m_ownsDeflater;
    unsigned int m_outputSize = 0;
    bool m_closesDestination = true;
    bool m_isOpen = true;
    std::exception_ptr m_failure;
};

}
