#pragma once

#include "rq_core/io/BinaryOutputStream.h"

namespace qel {

/// Computes the checksum of a font table that is written through it: the sum of its big-endian words of 32 bits. Fill the table up with
/// zeros to a multiple of 4 bytes: a last word that isn't complete doesn't count.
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
