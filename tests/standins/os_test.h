#pragma once

#include "rq_core/util/Handles.h"

#include <string>
#include <vector>

// libos_test.so stands in for a back end: it has two output solutions that draw in memory. Both draw the same. The pixels of the first
// (type and id 1) can be reached directly, those of the second (2) only as copies. This is what tests ask of it besides drawing. All errors
// of a caller are reported as misuses: at the end there should be none, and no objects left.

namespace device {

/// A white surface. It belongs to the device and may stay.
HVDC__* createSurface(HVOUTPUT__* output, int width, int height);

struct Pixels {
    int width;
    int height;
    std::vector<unsigned int> colors; ///< 0x00BBGGRR, row by row from the top

    unsigned int at(int x, int y) const { return colors.at(static_cast<std::size_t>(y * width + x)); }
    bool operator==(Pixels const&) const = default;
};
/// What is drawn on now.
Pixels pixelsOf(HVDC__* dc);
/// Writes it as "pictures/NAME.png" in the build folder.
void savePicture(HVDC__* dc, std::string const& name);

/// Writes the calls down from now on, each like "GDISetROP2(dc 1, 13)".
void startLog();
/// Those since the log started or they were taken.
std::vector<std::string> takeCalls();
std::vector<std::string> takeMisuses();
/// How many objects of the device the library has yet to delete.
unsigned int countObjects();

/// What device capability 2 answers; 1 at first.
void setTechnology(int value);
/// Of the calls that need memory, `count` fail from now on, but not before the one with the number `first`, counted from 0.
void failCalls(int first, int count);
/// Whether there were enough calls for one to fail.
bool hasFailed();

}
