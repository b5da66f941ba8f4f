#pragma once

#include "rq_core/io/BinaryOutputStream.h"

namespace qel {

/// Adds up what passes through it, as font tables are: in big-endian words of 32 bits. A word that isn't complete doesn't count, so fill a
/// table up to a multiple of 4 bytes first.
class TTFCheckSumStream : public BinaryOutputStream {
public:
    TTFCheckSumStream() = default;
    explicit TTFCheckSumStream(OutputStream& output)
        : BinaryOutputStream(output)
    {
    }

    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    unsigned int m_checkSum = 0;

private:
    void add(unsigned char byte);

    unsigned int m_word = 0;
    unsigned int m_byteCount = 0;
};

}
