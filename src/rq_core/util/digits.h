#pragma once

extern "C" {

/// Writes the decimal digits d1 d2 d3... of `value`, which is 0.d1d2d3... times ten to the power of `*point`; `*sign` is 1 for a
/// negative value. At most 15 digits count; halves are rounded up. "0" fills the buffer up to the terminator in its last byte.
///
/// Three values end without a terminator: 0, as `digits` times "0" (`*point` is 1), and infinity and not-a-number, as "Infinity",
/// "-Infinity" and "NaN" (`*point` is -1). Returns 0, or 0xFFFFFFFF when there is no buffer.
unsigned int SYSecvt(char* buffer, int bufferSize, int digits, int* point, int* sign, double value);
}
