#pragma once

#include <climits>
#include <cstddef>

namespace qel {

/// A terminated UTF-16 path as the argument of a system call: `unlink(SystemPath(path))`.
///
/// Text becomes UTF-8, and so do bytes that came as UTF-8, one in each unit (see util/outgoing_text.h). Names in other bytes, such as "ü"
/// in the single byte 0xFC, keep them if there is a file of that name; the system is asked only then.
///
/// Null is the empty path. What is longer than the system takes is cut, but stays too long, so the call fails with ENAMETOOLONG.
class SystemPath {
public:
    explicit SystemPath(unsigned short const* path);

    operator char const*() const { return m_bytes; }

private:
    char m_bytes[PATH_MAX + 1];
};

/// Writes text behind the first `length` bytes of a path for the system, in the same way. `path` has room for `room` bytes with the
/// terminator. Returns the new length; `room` or more means that the path was cut.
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

}
