#pragma once

#include "rq_core/io/Stream.h"
#include "rq_core/util/ByteBuffer.h"
#include "rq_core/util/Deflater.h"

#include <exception>

namespace qel {

/// Compresses what is written to it. The destination stays the caller's, but close() closes it. Once that has refused something, nothing
/// more is written, and close() says why each time.
class DeflaterOutputStream : public OutputStream {
public:
    /// Writes raw deflate data at zlib's usual level.
    DeflaterOutputStream(OutputStream& destination, int bufferSize);
    /// The deflater stays the caller's, who resets it before it is used again.
    DeflaterOutputStream(OutputStream& destination, Deflater& deflater, int bufferSize);
    DeflaterOutputStream(DeflaterOutputStream const&) = delete;
    DeflaterOutputStream& operator=(DeflaterOutputStream const&) = delete;
    ~DeflaterOutputStream() override;

    void close() override;
    /// The compressor may still keep some of its output until there is more input, or until finish().
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;
    /// How many compressed bytes the destination has received.
    virtual unsigned int outputSize() { return m_outputSize; }
    virtual void leaveParentOpen(bool leave) { m_closesDestination = !leave; }
    /// Compresses at once, past the buffer.
    virtual void deflate(unsigned char const* data, int count);
    /// Compresses what was written to `buffer` and clears it.
    void deflate(ByteBuffer& buffer);
    /// Completes the compressed data; what is written later is lost.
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
