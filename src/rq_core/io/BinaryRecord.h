#pragma once

namespace qel {

/// Where the parts of a record lie: the length of its payload, its type, the payload, and the CRC-32 of type and payload. It is the chunk
/// of PNG files.
struct BinaryRecord {
    static constexpr int TYPE = 4;
    static constexpr int TYPE_SIZE = 4;
    static constexpr int PAYLOAD = 8;
    static constexpr int CHECKSUM_SIZE = 4;
    /// What a record takes besides its payload.
    static constexpr int FRAME_SIZE = PAYLOAD + CHECKSUM_SIZE;
};

}
