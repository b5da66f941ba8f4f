#include "rq_core/win32v/rqcore/SystemPath.h"

#include "rq_core/util/utf16_text.h"

#include <algorithm>

namespace qel {

namespace {

constexpr unsigned short LONE_SURROGATE_MARKER = '?';

}

std::size_t pathToBytes(unsigned short const* path, std::size_t count, char* bytes, std::size_t room)
{
    std::size_t length = 0;
    unsigned short const* const end = path + count;
    while (path != end) {
        unsigned int character = *path++;
        if (character == 0)
            continue;
        unsigned char encoded[4] = {static_cast<unsigned char>(character)};
        std::size_t size = 1;
        if (character > 0xFF) {
            if (isHighSurrogate(character) && path != end && isLowSurrogate(*path))
                character = joinSurrogates(character, *path++);
            else if (isHighSurrogate(character) || isLowSurrogate(character))
                character = LONE_SURROGATE_MARKER;
            size = static_cast<std::size_t>(writeUTF8(encoded, character) - encoded);
        }
        if (length < room)
            std::copy_n(encoded, std::min(size, room - length), bytes + length);
        length += size;
    }
    if (room > 0)
        bytes[std::min(length, room - 1)] = 0;
    return length;
}

SystemPath::SystemPath(unsigned short const* path)
{
    pathToBytes(path, path ? SPStringLength(path) : 0, m_bytes, sizeof m_bytes);
}

}
