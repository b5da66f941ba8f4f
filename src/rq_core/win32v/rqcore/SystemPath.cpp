#include "rq_core/win32v/rqcore/SystemPath.h"

#include "rq_core/util/outgoing_text.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>

namespace qel {

namespace {

/// Leaves `errno` alone: callers may be about to read it.
bool exists(char const* path)
{
    int const error = errno;
    struct stat file;
    bool const isThere = lstat(path, &file) == 0;
    errno = error;
    return isThere;
}

/// Writes a name to its place in the path and returns its length.
std::size_t writeName(char const* path, char* place, std::size_t room, unsigned short const* name, std::size_t count)
{
    std::size_t const length = textToBytes(name, count, place, room);
    // UTF-8 that came byte by byte is as long as before.
    bool const mayBeOld = length > count && length < room && std::all_of(name, name + count, [](int unit) { return unit <= 0xFF; });
    if (!mayBeOld)
        return length;
    *std::transform(name, name + count, place, [](unsigned short unit) { return static_cast<char>(unit); }) = 0;
    return exists(path) ? count : textToBytes(name, count, place, room);
}

}

SystemPath::SystemPath(unsigned short const* path)
{
    appendToPath(m_bytes, 0, sizeof m_bytes, path);
}

std::size_t appendToPath(char* path, std::size_t length, std::size_t room, unsigned short const* text)
{
    static constexpr unsigned short NO_TEXT = 0;
    for (unsigned short const* name = text ? text : &NO_TEXT;;) {
        unsigned short const* end = name;
        while (*end && *end != '/')
            ++end;
        length += writeName(path, path + length, room - length, name, static_cast<std::size_t>(end - name));
        if (!*end || length + 1 >= room)
            return length + (*end != 0);
        path[length++] = '/';
        name = end + 1;
    }
}

}
