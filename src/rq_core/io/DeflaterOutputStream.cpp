#include "rq_core/io/DeflaterOutputStream.h"

#include "rq_core/io/Closing.h"

#include <algorithm>
#include <utility>

namespace qel {

DeflaterOutputStream::DeflaterOutputStream(OutputStream& destination, int bufferSize)
    : DeflaterOutputStream(destination, nullptr, bufferSize)
{
}

DeflaterOutputStream::DeflaterOutputStream(OutputStream& destination, Deflater& deflater, int bufferSize)
    : DeflaterOutputStream(destination, &deflater, bufferSize)
{
}

DeflaterOutputStream::DeflaterOutputStream(OutputStream& destination, Deflater* deflater, int bufferSize)
    : m_destination(&destination)
    , m_input(std::max(bufferSize, 1))
    , m_output(std::max(bufferSize, 1))
    , m_deflater(deflater ? deflater : new Deflater(Deflater::DEFAULT_COMPRESSION, false))
    , m_ownsDeflater(!deflater)
{
}

DeflaterOutputStream::~DeflaterOutputStream()
{
    quietly([this] { finish(); });
    if (m_ownsDeflater)
        delete m_deflater;
}

void DeflaterOutputStream::close()
{
    if (m_closesDestination)
        closeAfter([this] { finish(); }, *m_destination);
    else
        finish();
}

void DeflaterOutputStream::flush()
{
    deflate(m_input);
    m_destination->flush();
}

void DeflaterOutputStream::write(int byte)
{
    if (m_input.remaining() == 0)
        deflate(m_input);
    m_input.put(static_cast<unsigned char>(byte));
}

void DeflaterOutputStream::write(unsigned char const* data, int count)
{
    if (count > m_input.remaining())
        deflate(m_input);
    if (count > m_input.capacity())
        deflate(data, count);
    else if (count > 0)
        m_input.put(data, count);
}

void DeflaterOutputStream::deflate(unsigned char const* data, int count)
{
    checkWhole();
    m_deflater->setInput(data, count);
    try {
        while (int const done = m_deflater->deflate(m_output.data(), m_output.length())) {
            m_destination->write(m_output.data(), done);
            m_outputSize += static_cast<unsigned int>(done);
        }
    } catch (...) {
        m_failure = std::current_exception();
        throw;
    }
}

/// After a failed write there is a gap in the output, and what follows could not be unpacked.
void DeflaterOutputStream::checkWhole() const
{
    if (m_failure)
        std::rethrow_exception(m_failure);
}

void DeflaterOutputStream::deflate(ByteBuffer& buffer)
{
    deflate(buffer.array().data(), buffer.position());
    buffer.clear();
}

void DeflaterOutputStream::finish()
{
    checkWhole();
    if (!std::exchange(m_isOpen, false))
        return;
    m_deflater->finish();
    flush();
}

}
