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

/// One step of a transform. A ratio is a signed numerator in the high half and an unsigned denominator in the low one.
struct SOTRANSFORMtag {
    unsigned int flags; ///< which fields count: see Matrix
    int originX;
    int originY;
    int offsetX;
    int offsetY;
    unsigned int scaleX;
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

struct SOGRADIENTtag {
    unsigned int kind; ///< the low 28 bits: 0 linear, 1 radial, 2 rectangular; bit 31 exchanges the ends
    unsigned int first;
    unsigned int second;
    unsigned int angle; ///< in degrees
    unsigned int fifth;

    bool operator==(SOGRADIENTtag const&) const = default;
};
static_assert(sizeof(SOGRADIENTtag) == 20);

struct SOTILEINFOtag {
    unsigned int flags;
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
    unsigned short nesting; ///< how many have lent it a device context
    unsigned char unused7698[6];
};
static_assert(offsetof(VMRDCONTEXTtag, dc) == 7528 && offsetof(VMRDCONTEXTtag, nesting) == 7696 && sizeof(VMRDCONTEXTtag) == 7704);

/// Asks that engine about an object inside a document.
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

/// How that engine is reached.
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

/// The head of a line. A ratio is the high half divided by the low half, both unsigned.
struct tagSOLINEEND {
    unsigned int unused0;
    unsigned int kind;
    unsigned int size;   ///< a ratio
    unsigned int aspect; ///< a ratio
    unsigned int flags;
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

/// One side of a border.
struct SOBORDERtag {
    unsigned int width;
    unsigned int color;
    unsigned int flags; ///< UQBorderStyletag, and 0x40 for priority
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

/// A frame with text in it.
struct SOFRAMEINFOtag {
    GDIRECTtag rectangle;
    unsigned int flags;
    unsigned int unused20;
    int rotation; ///< tenths of a degree
    int centerX;  ///< of the rotation
    int centerY;
    unsigned int unused36;
    GDIRECTtag insets; ///< count with flag 0x100000
};
static_assert(sizeof(SOFRAMEINFOtag) == 56);

/// The head of a picture; pixels and palette come beside it.
struct tagSOBITMAPHEADER {
    unsigned int unused0;
    unsigned int flags; ///< 1: the rows run bottom-up
    unsigned int unused8;
    int width;
    int height;
    unsigned int unused20[2];
    unsigned int bitsPerPixel;
    unsigned int planes;
    unsigned int unused36[3];
    unsigned int colorFlags; ///< 16: there is a transparent colour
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
