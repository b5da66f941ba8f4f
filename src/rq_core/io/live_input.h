#pragma once

#include <cstdio>

namespace qel {

// Reading open files of the C library. From a pipe, a terminal or a socket bytes come as somebody makes them: who waits for a whole block,
// as fread() does, may wait for ever. A signal handler ends none of these reads.

enum class InputKind : unsigned char {
    UNKNOWN,
    REGULAR_FILE,
    PIPE, ///< or a socket
    OTHER,
};

/// The next byte, or EOF at the end and when reading fails.
int readByte(std::FILE* file);

/// Up to `count` bytes: from a live input what has come, as soon as there is something. 0 at the end and when reading fails. `kind` is
/// found out by the first call and stays with the caller.
int readBlock(std::FILE* file, InputKind& kind, unsigned char* buffer, int count);

}
