#pragma once

#include "rq_core/iface/SharedRecords.h"

// Records of the document stream, as the sibling libraries hand them over: in host byte order, and with whatever a document says. Lengths
// are twips (1/20 pt) unless it says otherwise. Nothing is owned.

struct HVDC__;

/// A place in a document. Only the sibling libraries read it.
struct VMRPOStag {
    unsigned char bytes[16];

    bool operator==(VMRPOStag const&) const = default;
};
static_assert(sizeof(VMRPOStag) == 16);

namespace qel {

/// A ratio as the records have it: the numerator in the high half and the denominator in the low one. Only transforms know negative ones.
constexpr unsigned int ratioWord(int numerator, int denominator)
{
    return static_cast<unsigned int>(numerator) << 16 | (static_cast<unsigned int>(denominator) & 0xFFFF);
}

}

/// Bits of SOTRANSFORMtag::flags. A field without its flag doesn't count; the origin always does.
enum SOTRANSFORMFLAG : unsigned int {
    SOTRANSFORM_ROTATION = 0x2, ///< instead of scales and skews
    SOTRANSFORM_OFFSET_X = 0x4,
    SOTRANSFORM_OFFSET_Y = 0x8,
    SOTRANSFORM_SCALE_X = 0x10,
    SOTRANSFORM_SCALE_Y = 0x20,
    SOTRANSFORM_SKEW_X = 0x40,
    SOTRANSFORM_SKEW_Y = 0x80,
    SOTRANSFORM_ABSOLUTE_ORIGIN = 0x20000000, ///< scales, skews and rotations are about (0, 0)
    SOTRANSFORM_KEEP_POSITION = 0x40000000, ///< in the first of several records: what is drawn keeps its size and direction and only moves
    SOTRANSFORM_STOP = 0x80000000,          ///< transforms from further outside don't count
};

/// One step of a transform. The ratios are made by ratioWord().
struct SOTRANSFORMtag {
    unsigned int flags; ///< SOTRANSFORMFLAG
    int originX;
    int originY;
    int offsetX;
    int offsetY;
    unsigned int scaleX; ///< a ratio, as the next three
    unsigned int scaleY;
    unsigned int skewX;
    unsigned int skewY;
    int rotation; ///< tenths of a degree
};
static_assert(sizeof(SOTRANSFORMtag) == 40);

/// The head of a bitmap that fills shapes. The rows follow it, `bytesPerRow` apart.
struct SOPATTERNtag {
    unsigned int type;
    unsigned int width;
    unsigned int height;
    unsigned int bytesPerRow;
    unsigned int planes;
    unsigned int bitsPerPixel;
};
static_assert(sizeof(SOPATTERNtag) == 24);

enum SOGRADIENTKIND : unsigned int {
    SOGRADIENT_LINEAR = 0,
    SOGRADIENT_RADIAL = 1,            ///< from far outside to the centre
    SOGRADIENT_RECTANGULAR = 2,       ///< from the edges to the centre
    SOGRADIENT_KIND = 0x0FFFFFFF,     ///< the bits of the above
    SOGRADIENT_REVERSED = 0x80000000, ///< a brush's foreground colour belongs to the last stop and its background colour to the first
};

/// The course of a gradient; its colours come beside it. Places are percentages.
struct SOGRADIENTtag {
    unsigned int kind;           ///< SOGRADIENTKIND
    unsigned int focusOrCenterX; ///< linear: 0 runs one way, 100 the other, 50 from both ends to the middle
    unsigned int centerY;        ///< from the top
    unsigned int angle;          ///< linear, in degrees: 0 runs to the left, 90 upwards, 180 to the right
    unsigned int unknown16;

    bool operator==(SOGRADIENTtag const&) const = default;
};
static_assert(sizeof(SOGRADIENTtag) == 20);

/// Bits of SOTILEINFOtag::flags.
enum SOTILEINFOFLAG : unsigned int {
    SOTILEINFO_WIDTH_FROM_OBJECT = 0x1, ///< by the object's proportions; with both flags the tile is as large as the object
    SOTILEINFO_HEIGHT_FROM_OBJECT = 0x2,
    SOTILEINFO_FIT_HEIGHT = 0x10, ///< as high as the area
    SOTILEINFO_FIT_WIDTH = 0x20,
    SOTILEINFO_DEVICE_UNITS = 0x40, ///< the tile's own size
};

/// How an object is repeated over an area.
struct SOTILEINFOtag {
    unsigned int flags; ///< SOTILEINFOFLAG
    unsigned int width;
    unsigned int height;
    unsigned int offsetX;
    unsigned int offsetY;

    bool operator==(SOTILEINFOtag const&) const = default;
};
static_assert(sizeof(SOTILEINFOtag) == 20);

/// An object inside a document. Only the engine that plays it reads the record.
struct SOEMBEDDEDOBJECTtag {
    unsigned char bytes[196];

    bool operator==(SOEMBEDDEDOBJECTtag const&) const = default;
};
static_assert(sizeof(SOEMBEDDEDOBJECTtag) == 196);

/// What the engine that displays a document keeps while it draws.
struct VMRDCONTEXTtag {
    unsigned char unused0[7528];
    HVDC__* dc; ///< drawn on now
    unsigned char unused7536[160];
    unsigned short nesting; ///< how many device contexts are lent to the engine
    unsigned char unused7698[6];
};
static_assert(offsetof(VMRDCONTEXTtag, dc) == 7528 && offsetof(VMRDCONTEXTtag, nesting) == 7696 && sizeof(VMRDCONTEXTtag) == 7704);

/// A question to the engine that displays the document, about an object inside it.
struct VMRDREQUESTtag {
    // The beginning is a copy of the object's record.
    unsigned char object0[12];
    unsigned int object12; ///< 0
    unsigned char object16[4];
    int height; ///< answers VMRDREQUEST_SIZE, in device units
    int width;
    unsigned char object28[168];
    unsigned int uniqueId;
    GDIRECTtag firstTile;
    GDIRECTtag area; ///< to fill with tiles
    unsigned char unused232[8];
    VMRDCONTEXTtag* context;
    unsigned long long generatorValue;
    unsigned int unknown256; ///< 4
    unsigned char unused260[4];
    unsigned short unknown264; ///< 1
    unsigned char unused266[22];
};
static_assert(offsetof(VMRDREQUESTtag, height) == 20 && offsetof(VMRDREQUESTtag, uniqueId) == sizeof(SOEMBEDDEDOBJECTtag)
    && offsetof(VMRDREQUESTtag, context) == 240 && offsetof(VMRDREQUESTtag, unknown264) == 264 && sizeof(VMRDREQUESTtag) == 288);

enum VMRDREQUESTCODE : unsigned int {
    VMRDREQUEST_PLAY = 10407, ///< in tiles
    VMRDREQUEST_SIZE = 10409,
};

/// How the engine that displays the document is reached.
struct VMRDGENINFOtag {
    unsigned char unused0[8];
    unsigned long long value; ///< goes along with every request
    unsigned char unused16[88];
    /// Returns 0 when it is done.
    unsigned int (*callback)(VMRDGENINFOtag*, unsigned int code, unsigned int, VMRDREQUESTtag*);
    unsigned char unused112[40];
    VMRDCONTEXTtag* context;
};
static_assert(
    offsetof(VMRDGENINFOtag, value) == 8 && offsetof(VMRDGENINFOtag, callback) == 104 && offsetof(VMRDGENINFOtag, context) == 152);

enum SOLINEENDKIND : unsigned int {
    SOLINEEND_NONE = 0,
    SOLINEEND_FILLED_ARROW = 1,
    SOLINEEND_OPEN_ARROW = 2,
    SOLINEEND_NOTCHED_ARROW = 3,
    SOLINEEND_DIAMOND = 4,
    SOLINEEND_CIRCLE = 5,
    SOLINEEND_SQUARE = 6,
    SOLINEEND_TRIANGLE = 7, ///< points to the side
    SOLINEEND_BAR_AND_FILLED_ARROW = 8,
    SOLINEEND_BAR_AND_NOTCHED_ARROW = 9,
    SOLINEEND_BAR_AND_OPEN_ARROW = 10,
    SOLINEEND_BAR = 11,
    SOLINEEND_SLASH = 12,
    SOLINEEND_TWO_FILLED_ARROWS = 13,
    SOLINEEND_TWO_OPEN_ARROWS = 14,
};

/// Bits of tagSOLINEEND::flags.
enum SOLINEENDFLAG : unsigned int {
    SOLINEEND_NOT_TURNED = 0x1,                ///< the head points to the right, whatever the line does
    SOLINEEND_SHORTENS_LINE = 0x40,            ///< the line ends where its head begins
    SOLINEEND_MOVED_BY_HALF_THICKNESS = 0x100, ///< beyond the end of the line
    SOLINEEND_FIXED_SIZE = 0x200,              ///< whatever the width of the pen
    SOLINEEND_NO_SHAPE = 0x400,
};

/// The head of a line. The ratios are made by ratioWord().
struct tagSOLINEEND {
    unsigned int unused0;
    unsigned int kind;   ///< SOLINEENDKIND
    unsigned int size;   ///< a ratio; heads of size 1 are 72 units across
    unsigned int aspect; ///< a ratio: of length to thickness, on top of the size
    unsigned int flags;  ///< SOLINEENDFLAG
};
static_assert(sizeof(tagSOLINEEND) == 20);

struct SOLOGPENtag {
    unsigned int style; ///< UQPenStyletag with UQPenEndcaptag and UQPenJointag
    unsigned int width;
    unsigned int height;
    unsigned int color;
};
static_assert(sizeof(SOLOGPENtag) == 16);

struct SOLOGPENEXtag {
    SOLOGPENtag pen;
    unsigned int transparency; ///< the low byte
};
static_assert(sizeof(SOLOGPENEXtag) == 20);

/// Bits of SOBORDERtag::flags, beside those of UQBorderStyletag.
enum SOBORDERFLAG : unsigned int {
    SOBORDER_PRIORITY = 0x40,
};

/// One side of a border.
struct SOBORDERtag {
    unsigned int width;
    unsigned int color;
    unsigned int flags; ///< UQBorderStyletag and SOBORDERFLAG
    unsigned int padding;
    unsigned int margin;
};
static_assert(sizeof(SOBORDERtag) == 20);

struct SORECTBORDERtag {
    SOBORDERtag top;
    SOBORDERtag left;
    SOBORDERtag bottom;
    SOBORDERtag right;
};
static_assert(sizeof(SORECTBORDERtag) == 80);

struct SOFRAMEBORDERtag {
    unsigned char unused0[16];
    SORECTBORDERtag border;
};
static_assert(sizeof(SOFRAMEBORDERtag) == 96);

/// Bits of SOFRAMEINFOtag::flags. Others are for the text service.
enum SOFRAMEINFOFLAG : unsigned int {
    SOFRAMEINFO_HEIGHT_FOLLOWS_TEXT = 0x2,
    SOFRAMEINFO_NO_WRAP = 0x4,
    SOFRAMEINFO_FIXED_SIZE = 0x8, ///< whatever the text needs
    SOFRAMEINFO_WRAP_ON_WORD = 0x20000,
    SOFRAMEINFO_HAS_INSETS = 0x100000,
};

/// A frame with text in it.
struct SOFRAMEINFOtag {
    GDIRECTtag rectangle;
    unsigned int flags; ///< SOFRAMEINFOFLAG
    unsigned int unused20;
    int rotation; ///< tenths of a degree
    int centerX;  ///< of the rotation
    int centerY;
    unsigned int unused36;
    GDIRECTtag insets; ///< count with their flag
};
static_assert(sizeof(SOFRAMEINFOtag) == 56);

enum SOBITMAPFLAG : unsigned int {
    SOBITMAP_BOTTOM_UP = 0x1,              ///< in the flags: the last row comes first
    SOBITMAP_HAS_TRANSPARENT_COLOR = 0x10, ///< in the colour flags
};

/// The head of a picture; pixels and palette come beside it.
struct tagSOBITMAPHEADER {
    unsigned int unused0;
    unsigned int flags; ///< SOBITMAPFLAG
    unsigned int unused8;
    int width;
    int height;
    unsigned int unused20[2];
    unsigned int bitsPerPixel;
    unsigned int planes;
    unsigned int unused36[3];
    unsigned int colorFlags; ///< SOBITMAPFLAG
    unsigned int unused52;
    unsigned int transparentIndex;
};
static_assert(offsetof(tagSOBITMAPHEADER, bitsPerPixel) == 28 && offsetof(tagSOBITMAPHEADER, colorFlags) == 48
    && offsetof(tagSOBITMAPHEADER, transparentIndex) == 56);

namespace qel {

struct GRADIENT_STOPtag {
    unsigned int position; ///< in percent
    unsigned int color;
    unsigned char transparency;
    unsigned char unused9[3];
};
static_assert(sizeof(GRADIENT_STOPtag) == 12);

}
