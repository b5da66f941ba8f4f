#pragma once

#include "rq_core/util/String.h"

#include <memory>

namespace qel {

/// Collects bytes and spells them out, five bits a character, without padding.
class Base32Encoder {
public:
    /// The library's own alphabet, not that of RFC 4648.
    static constexpr char BASE32_CHARS[] = "abcdefghijklmnopqrstuvwxyz012345";

    Base32Encoder() = default;
    Base32Encoder(Base32Encoder const&) = delete;
    Base32Encoder& operator=(Base32Encoder const&) = delete;

    void update(char c) { update(&c, 1); }
    void update(char const* data, int offset, int n) { update(data ? data + offset : nullptr, n); }
    void update(char const* data, int n);
    void ensureCapacity(int n);
    /// The text of all bytes since the last reset().
    String const& getValue();
    void reset();

private:
    std::unique_ptr<char[]> m_bytes;
    int m_capacity = 0;
    int m_length = 0;
    // Empty until getValue() makes it.
    String m_value;
};

}
