#pragma once

#include <climits>
#include <cstddef>

namespace qel {

/// A path inside the library is UTF-16, one for the system is bytes. Units up to 0xFF are one byte each, so that paths that came as bytes
/// go back unchanged. Higher ones become UTF-8, a surrogate pair as one character and a lone surrogate as "?". Zero units are dropped.
///
/// Writes at most `room` bytes, terminator included, and returns the length of the whole path: `room` or more means that it was cut.
std::size_t pathToBytes(unsigned short const* path, std::size_t count, char* bytes, std::size_t room);

/// The part of a terminated path behind its last "/".
template<typename Unit>
Unit* fileNameIn(Unit* path)
{
    Unit* name = path;
    while (*path) {
        if (*path++ == '/')
            name = path;
    }
    return name;
}

/// A terminated UTF-16 path as the argument of a system call: `unlink(SystemPath(path))`. It holds no memory of its own.
/// Null is the empty path. What is longer than the system takes is cut, but stays too long, so the call fails with ENAMETOOLONG.
class SystemPath {
public:
    explicit SystemPath(unsigned short const* path);

    operator char const*() const { return m_bytes; }

private:
    char m_bytes[PATH_MAX + 1];
};

}
