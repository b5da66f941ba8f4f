#pragma once

namespace qel {

/// The layout of a record: the length of its payload, its type, the payload, and a CRC-32 of type and payload. Chunks of PNG files have the
/// same layout.
struct BinaryRecord {
    static constexpr int TYPE = 4;
    static constexpr int TYPE_SIZE = 4;
    static constexpr int PAYLOAD = 8;
    static constexpr int CHECKSUM_SIZE = 4;
    /// The size of a record without its payload.
    static constexpr int FRAME_SIZE = PAYLOAD + CHECKSUM_SIZE;
};

}
