/*
 * Holds the log, the misuses and the shortage that the table entries share, and turns the
 * arguments of a call into text. CallText::with hands them over in order; a pointer to an array is
 * kept until the number after it tells how much to read. An operation's parameters must therefore
 * have the array before its count.
 */
#include "Calls.h"

#include <numeric>

namespace device {

bool isLogging = false;
std::vector<std::string> calls;
std::vector<std::string> misuses;
Shortage shortage;

namespace {

std::string hexadecimal(unsigned int value)
{
    // Room for "0x", eight digits and the terminator.
    char text[11];
    std::snprintf(text, sizeof text, "0x%X", value);
    return text;
}

std::string pair(int x, char const* between, int y)
{
    return std::to_string(x) + between + std::to_string(y);
}

}

void CallText::add(unsigned int value)
{
    // Waiting points make this number a count. They are forgotten at once, so that the next number
    // is written as a value again.
    if (GDIPOINTtag const* const points = std::exchange(m_points, nullptr)) {
        unsigned int const* const counts = std::exchange(m_counts, nullptr);
        std::string text;
        // With counts, `value` is the number of polygons: counts 3 and 4 with `value` 2 give seven
        // points.
        for (unsigned int i = 0, end = counts ? std::accumulate(counts, counts + value, 0u) : value; i < end; ++i)
            text += (i ? " " : "") + pair(points[i].x, ":", points[i].y);
        return addText(text);
    }
    addText(hexadecimal(value));
}

void CallText::add(unsigned short length)
{
    std::string text;
    std::transform(m_units, m_units + length, std::back_inserter(text),
        [](unsigned short unit) { return unit < 128 ? static_cast<char>(unit) : '?'; });
    addText('"' + text + '"');
}

void CallText::add(void* handle)
{
    // A misuse becomes mere text here, since the operation itself is called after logging and
    // reports it.
    try {
        Object const* const object = find(handle);
        addText(object ? object->name() : "null");
    } catch (Misuse const&) {
        addText("data");
    }
}

void CallText::add(void const* data)
{
    // Only handles of the runtime are this small.
    if (reinterpret_cast<std::uintptr_t>(data) <= 0xFFFFFFFF)
        add(const_cast<void*>(data));
    else
        addText("data");
}

void CallText::add(GDIRECTtag const* rectangle)
{
    addText(pair(rectangle->left, ":", rectangle->top) + " " + pair(rectangle->right, ":", rectangle->bottom));
}

void CallText::add(GDILOGPENtag const* pen)
{
    addText("style " + hexadecimal(pen->style));
    addText(pair(pen->width, "x", pen->height));
    // Red 0x10, green 0x20 and blue 0x30 become 0x302010.
    add(static_cast<unsigned int>(pen->red | pen->green << 8 | pen->blue << 16));
}

void CallText::add(GDILOGBRUSHtag const* brush)
{
    addText("hatch " + std::to_string(brush->hatch));
    add(static_cast<unsigned int>(brush->red | brush->green << 8 | brush->blue << 16));
}

void CallText::add(GDIBITMAPtag const* bitmap)
{
    addText(pair(bitmap->width, "x", bitmap->height) + "x" + std::to_string(bitmap->bitsPerPixel));
}

void CallText::add(GDIBITMAPINFOHEADERtag const* header)
{
    addText(pair(header->width, "x", header->height) + "x" + std::to_string(header->bitsPerPixel));
}

}
