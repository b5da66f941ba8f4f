#pragma once

#include "Outline.h"
#include "rq_core/util/Handles.h"

#include <string>

namespace device {

/// A wrong call. The device does nothing then.
struct Misuse {
    std::string text;
};

/// The first word of every object. Hardly any other memory begins with it.
enum class Kind : unsigned int { PEN = 0x4A3B2C01, BRUSH, FONT, BITMAP, REGION, DC };

/// What a handle stands for. Objects are never freed, so that the use of a deleted one is found, also in a later run of the runtime.
struct Object {
    Kind kind;
    HVOUTPUT__* output;
    void* handle;
    int number;           ///< among its kind, from 1; the id of a stock object
    bool isStock = false; ///< belongs to the device
    bool isDeleted = false;

    /// As in "pen 2".
    std::string name() const;
};

struct Pen : Object {
    static constexpr Kind KIND = Kind::PEN;

    Nib nib; ///< in logical units
    unsigned int color = 0;
};

/// A pattern of 8 x 8 pixels that repeats all over the surface.
struct Brush : Object {
    static constexpr Kind KIND = Kind::BRUSH;

    bool isNull = false;
    unsigned char rows[8]{}; ///< the highest bit is the leftmost pixel; between the bits the background shows
    bool usesTextColor = false;
    unsigned int color = 0;
};

struct Font : Object {
    static constexpr Kind KIND = Kind::FONT;
};

/// Rows run from the top; a pixel is blue, green, red and, with 32 bits, one more byte.
struct Bitmap : Object {
    static constexpr Kind KIND = Kind::BITMAP;

    int width = 0;
    int height = 0;
    int bitsPerPixel = 0; ///< 1 for what becomes a pattern, else 24 or 32
    int bytesPerRow = 0;
    std::vector<unsigned char> bits;

    void allocate(int itsWidth, int itsHeight, int itsBitsPerPixel, unsigned char value);
    unsigned char* row(int y) { return bits.data() + static_cast<std::ptrdiff_t>(y) * bytesPerRow; }
    unsigned int color(int x, int y)
    {
        unsigned char const* const pixel = row(y) + x * (bitsPerPixel / 8);
        return static_cast<unsigned int>(pixel[2] | pixel[1] << 8 | pixel[0] << 16);
    }
    void setColor(int x, int y, unsigned int color)
    {
        unsigned char* const pixel = row(y) + x * (bitsPerPixel / 8);
        pixel[2] = static_cast<unsigned char>(color);
        pixel[1] = static_cast<unsigned char>(color >> 8);
        pixel[0] = static_cast<unsigned char>(color >> 16);
    }
};

struct ClipRegion : Object {
    static constexpr Kind KIND = Kind::REGION;

    Region pixels;
};

/// Gives a new object its number and its handle.
void enlist(Object& object, Kind kind, HVOUTPUT__* output);
template<typename Type>
Type& create(HVOUTPUT__* output)
{
    auto* const object = new Type;
    enlist(*object, Type::KIND, output);
    return *object;
}
/// Null when there is none with this id.
Object* findStock(HVOUTPUT__* output, int id);

/// Null for null. What is deleted, belongs to another output solution than `output` or is no object at all can't be used.
Object* find(void* handle, HVOUTPUT__* output = nullptr);
/// An object of this kind, which has to be there.
template<typename Type>
Type& get(void* handle, HVOUTPUT__* output = nullptr)
{
    Object* const object = find(handle, output);
    if (!object || object->kind != Type::KIND)
        throw Misuse{object ? object->name() + " is of the wrong kind" : "a handle is null"};
    return static_cast<Type&>(*object);
}

/// Frees what the object holds. Its handle stays taken until the output solutions end.
void retire(Object& object);
/// Retires all, and reports those that should be gone.
void endObjects();
/// How many objects callers have yet to delete.
unsigned int countObjects();

}
