#pragma once

#include <climits>
#include <cstddef>

namespace qel {

/// Writes text behind the first `length` bytes of a path for the system. Text becomes UTF-8, as util/outgoing_text.h tells. Old names that
/// came from a directory and aren't UTF-8, such as "ü" in the one byte 0xFC, keep their bytes: the system is asked whether there is such a
/// file.
///
/// `path` has room for `room` bytes with the terminator. Returns the new length; `room` or more means that the path was cut.
std::size_t appendToPath(char* path, std::size_t length, std::size_t room, unsigned short const* text);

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
    explicit SystemPath(unsigned short const* path) { appendToPath(m_bytes, 0, sizeof m_bytes, path); }

    operator char const*() const { return m_bytes; }

private:
    char m_bytes[PATH_MAX + 1];
};

}
