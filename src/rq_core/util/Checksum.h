#pragma once

#include "rq_core/util/String.h"

#include <array>

namespace qel {

class File;

/// The checksum of bytes that come in pieces. MD5Checksum, SHA1Checksum, CRC32Checksum and Adler32Checksum are below.
///
///     String const text("abc");
///     MD5Checksum checksum;
///     checksum.update(text.bytes(), text.length());
///     std::puts(checksum.getValue().value()); // 900150983CD24FB0D6963F7D28E17F72
///
/// One thread at a time.
class Checksum {
public:
    static constexpr int HEXADECIMAL = 0;
    static constexpr int BASE32 = 1;

    virtual ~Checksum() = default;

    void update(unsigned char b);
    /// Null and counts below 1 are no input.
    void update(unsigned char const* data, int n);
    /// The whole file. What was read before an error stays in the digest.
    void update(File const& file);
    /// Starts a new message.
    void reset();

    /// getValue() calls this.
    void calculateValue();
    /// The checksum as text; for CRC-32 and Adler-32 use value32().
    String const& getValue();
    /// HEXADECIMAL (in upper case) or BASE32, for the next value that is calculated.
    void setValueForm(int form) { m_valueForm = form; }

protected:
    virtual void addInputData(unsigned char const* data, int n) = 0;
    virtual void resetChecksum() = 0;
    /// Finishes the digest and hands it to setChecksumValue().
    virtual void computeValue() = 0;
    void setChecksumValue(unsigned char* digest, int n);
    /// For checksums that are a number. Their text has the character codes of the number's eight hexadecimal digits.
    void setChecksumValue(unsigned int number);

private:
    int m_valueForm = HEXADECIMAL;
    String m_value;
    bool m_stale = true;
};

/// The checksum of PNG, ZIP and the binary records.
class CRC32Checksum : public Checksum {
public:
    /// The CRC-32 of all input so far. Don't use getValue(): it gives "4342463433393236" for CBF43926.
    unsigned int value32() const { return m_crc; }

    /// The `bits` low bits of `value` in reverse order.
    static unsigned int reflect(unsigned int value, int bits);

protected:
    void addInputData(unsigned char const* data, int n) override;
    void resetChecksum() override { m_crc = 0; }
    void computeValue() override { setChecksumValue(m_crc); }

private:
    unsigned int m_crc = 0;
};

/// The checksum at the end of zlib streams.
class Adler32Checksum : public Checksum {
public:
    /// The Adler-32 of all input so far. Don't use getValue(), as with CRC-32.
    unsigned int value32() const { return m_sums; }

protected:
    void addInputData(unsigned char const* data, int n) override;
    void resetChecksum() override { m_sums = 1; }
    void computeValue() override { setChecksumValue(m_sums); }

private:
    unsigned int m_sums = 1;
};

/// Unlike the other checksums it begins a new message after getValue().
class MD5Checksum : public Checksum {
public:
    MD5Checksum() { resetChecksum(); }

protected:
    void addInputData(unsigned char const* data, int n) override;
    void resetChecksum() final;
    void computeValue() override;

private:
    std::array<unsigned int, 4> m_state;
    unsigned long long m_length;
    unsigned char m_block[64];
};

class SHA1Checksum : public Checksum {
public:
    SHA1Checksum() { resetChecksum(); }

protected:
    void addInputData(unsigned char const* data, int n) override;
    void resetChecksum() final;
    void computeValue() override;

private:
    unsigned char m_block[64];
    unsigned long long m_length;
    std::array<unsigned int, 5> m_hash;
};

}
