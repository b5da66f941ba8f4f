#pragma once

namespace qel {

/// How many units a request has for a face name. A name that fills them has no terminator.
constexpr int FACE_NAME_UNITS = 64;

/// A face name, cut to what a request has room for, with a terminator and zeros behind it.
struct FaceName {
    FaceName() = default;
    /// Out of a request.
    explicit FaceName(unsigned short const (&field)[FACE_NAME_UNITS]);
    /// As a TrueType font has it: `length` bytes of UTF-16, big-endian.
    FaceName(unsigned char const* name, unsigned int length);
    /// Widens each byte.
    explicit FaceName(char const* name);

    operator unsigned short const*() const { return units; }

    unsigned short units[FACE_NAME_UNITS + 1] = {};
};

/// Writes a name into a request, cut to the field, and clears the rest of it.
void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], unsigned short const* name);
/// Widens each byte.
inline void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], char const* name)
{
    setFaceName(field, FaceName(name));
}

}
