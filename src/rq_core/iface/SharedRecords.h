#pragma once

#include <cstddef>

// Plain records that cross the library's edge. The sibling libraries lay them out the same way.

/// Calendar fields. `month` runs from 1, `dayOfWeek` from 0 (Sunday).
struct _SYSTEMTIME {
    unsigned short year;
    unsigned short month;
    unsigned short dayOfWeek;
    unsigned short day;
    unsigned short hour;
    unsigned short minute;
    unsigned short second;
    unsigned short milliseconds;
};
static_assert(sizeof(_SYSTEMTIME) == 16);

/// A time zone: local standard time + `bias` minutes = UTC. The names are terminated 8-bit text.
struct TIMEZONEINFOtag {
    int bias;
    char standardName[32];
    int standardBias;
    char daylightName[32];
    int daylightBias;
};
static_assert(offsetof(TIMEZONEINFOtag, standardBias) == 36 && offsetof(TIMEZONEINFOtag, daylightName) == 40
    && offsetof(TIMEZONEINFOtag, daylightBias) == 72 && sizeof(TIMEZONEINFOtag) == 76);

struct GDIPOINTtag {
    int x;
    int y;

    bool operator==(GDIPOINTtag const&) const = default;
};
static_assert(sizeof(GDIPOINTtag) == 8);

struct GDIRECTtag {
    int left;
    int top;
    int right;
    int bottom;

    bool operator==(GDIRECTtag const&) const = default;
};
static_assert(sizeof(GDIRECTtag) == 16);

struct GDISIZEtag {
    int width;
    int height;

    bool operator==(GDISIZEtag const&) const = default;
};
static_assert(sizeof(GDISIZEtag) == 8);

/// A colour word: 0x00BBGGRR.
struct GDICOLORtag {
    unsigned int word;

    bool operator==(GDICOLORtag const&) const = default;
};
static_assert(sizeof(GDICOLORtag) == 4);

struct GDILOGPENtag {
    unsigned int style; ///< UQPenStyletag with UQPenEndcaptag and UQPenJointag
    int width;
    int height;
    unsigned char red;
    unsigned char green;
    unsigned char blue;
    unsigned char reserved;
};
static_assert(sizeof(GDILOGPENtag) == 16);

struct GDILOGBRUSHtag {
    unsigned int style; ///< UQBrushStyletag, solid, none or hatched
    unsigned char red;
    unsigned char green;
    unsigned char blue;
    unsigned char transparency;
    /// 0 horizontal, 1 vertical, 4 a cross, 5 a diagonal cross. For a Brush 2 rises and 3 falls, for a device it is the other way round.
    unsigned int hatch;
};
static_assert(sizeof(GDILOGBRUSHtag) == 12);

/// A bitmap in memory. The bits are not owned.
struct GDIBITMAPtag {
    int type;
    int width;
    int height;
    int bytesPerRow;
    unsigned short planes;
    unsigned short bitsPerPixel;
    void* bits;
};
static_assert(offsetof(GDIBITMAPtag, bits) == 24 && sizeof(GDIBITMAPtag) == 32);

/// The head of a device-independent bitmap; the colour table follows it. Rows run bottom-up unless `height` is negative.
struct GDIBITMAPINFOHEADERtag {
    unsigned int size; ///< of this record
    int width;
    int height;
    unsigned short planes;
    unsigned short bitsPerPixel;
    unsigned int compression;
    unsigned int imageSize;
    int horizontalResolution;
    int verticalResolution;
    unsigned int colorsUsed;
    unsigned int colorsImportant;
};
static_assert(sizeof(GDIBITMAPINFOHEADERtag) == 40);

struct QELDPOINTtag {
    double x;
    double y;

    bool operator==(QELDPOINTtag const&) const = default;
};
static_assert(sizeof(QELDPOINTtag) == 16);

/// Who made a component and what it is called. Any text may be null; none is owned.
struct UQIDENTIFIERtag {
    char const* uid;
    unsigned short const* name;
    unsigned short const* description;
    unsigned short const* version;
    unsigned short const* company;
};
static_assert(sizeof(UQIDENTIFIERtag) == 40);
