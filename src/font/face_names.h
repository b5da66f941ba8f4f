#pragma once

namespace qel {

/// How many units a request has for a face name. A name that fills them has no terminator.
constexpr int FACE_NAME_UNITS = 64;

/// A face name out of a request, with a terminator.
struct FaceName {
    explicit FaceName(unsigned short const (&field)[FACE_NAME_UNITS]);
    operator unsigned short const*() const { return units; }

    unsigned short units[FACE_NAME_UNITS + 1];
};

// These write a name into a request, cut to the field, and clear the rest of it.

void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], unsigned short const* name);
/// Widens each byte.
void setFaceName(unsigned short (&field)[FACE_NAME_UNITS], char const* name);

}
