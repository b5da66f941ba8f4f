#pragma once

#include <cstdio>

namespace qel {

// These read open files of the C library. fread() waits for a whole block, which may never come from a pipe, a terminal or a socket; these
// return what is there. When a signal handler interrupts them, they go on reading.

enum class InputKind : unsigned char {
    UNKNOWN,
    REGULAR_FILE,
    PIPE, ///< or a socket
    OTHER,
};

/// The next byte, or EOF at the end and when reading fails.
int readByte(std::FILE* file);

/// Waits until there is something to read and returns up to `count` bytes; 0 at the end and when reading fails. The first call sets `kind`,
/// which is UNKNOWN before. The caller keeps it for the next call.
int readBlock(std::FILE* file, InputKind& kind, unsigned char* buffer, int count);

}
