#pragma once

namespace qel {

/// GDIFONTINFOtag::faceName has this many units. A name that fills them has no terminator.
constexpr int FACE_NAME_UNITS = 64;

// To put a name into a request, cut to the field: setFaceName(request.faceName, "Liberation Sans");

void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], unsigned short const* name);
/// Takes the bytes as Latin-1.
void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], char const* name);

/// A face name out of a request or a font: terminated, unlike the field in a request, and cut to what fits there.
struct FaceName {
    FaceName() = default;
    /// From a request.
    explicit FaceName(unsigned short const (&field)[FACE_NAME_UNITS]);
    /// From a TrueType font: `length` bytes of UTF-16, big-endian.
    FaceName(unsigned char const* name, unsigned int length);
    /// Takes the bytes as Latin-1.
    explicit FaceName(char const* name);

    operator unsigned short const*() const { return units; }

    unsigned short units[FACE_NAME_UNITS + 1] = {};
};

}
