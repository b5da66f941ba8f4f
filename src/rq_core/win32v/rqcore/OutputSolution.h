#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Handles.h"

// An output solution is a back end that draws. It comes from a library of its own and stands in for a Windows device: its operations are
// named after the drawing calls that they do. Colours are 0x00BBGGRR. The library exports the functions at the end of this file, and one
// that gives its host the first surface to draw on:
//
//     #include "rq_core/win32v/rqcore/handle_pool.h"
//
//     #include <algorithm>
//
//     OutputSolutionInfo* GNGetOutputSolutionInfoAt(unsigned int index)
//     {
//         static OutputSolutionInfo info{};
//         info.type = info.id = 7;
//         auto const nothing = reinterpret_cast<UnusedOperation>(+[]() -> void* { return nullptr; });
//         std::fill(reinterpret_cast<UnusedOperation*>(&info.output), reinterpret_cast<UnusedOperation*>(&info + 1), nothing);
//         info.dc.GDILineTo = [](HVDC__* dc, int x, int y) { ... }; // and so on
//         return index == 0 ? &info : nullptr;
//     }
//     extern "C" HVDC__* createSurface(HVOUTPUT__* output)
//     {
//         return static_cast<HVDC__*>(Win32VCreateHandle(output, HANDLE_DC));
//     }
//
// No operation that has a name may be null: one that does nothing returns 0. Begin with those for lines and text: GDICreatePenIndirect(),
// GDIDeleteObject(), GDIGetStockObject(), GDISelectObject(), GDIMoveToEx(), GDILineTo(), GDISetTextColor() and GDITextOut(). Text of
// several lines also needs GDIGetTextMetrics(), aligned text GDISetTextAlign().
//
// The host calls GdiFactory::createLayer() with that device context. Device contexts and regions (HANDLE_REGION) have to be such handles,
// for their functions are found through them; Win32VSetHandleUserData() keeps your own record with each. Pens, brushes, fonts and bitmaps
// are only handed back to you: plain pointers will do. Logical coordinates become pixels with the rounding of qel::MappingMode. With
// another one, clip regions and edges are a pixel off.

struct FontObjectEntry;
struct GDITEXTMETRICtag;

// Numbers that the operations are called with.

/// Codes of GDIEscape(), which a back end may ignore with a result of 0.
enum OutputEscape : int {
    OUTPUTESCAPE_PATTERN_BRUSH = 269, ///< a pattern brush was made: `in` points to its foreground colour, `out` is the brush
    /// The device context `in` gets a transparency from 0, opaque, to 255. The result is the one that it had. Half-transparent drawing
    /// begins and ends with it.
    OUTPUTESCAPE_TRANSPARENCY = 277,
};

/// What GDIGetDeviceCaps() is asked for.
enum DeviceCapability : int {
    DEVICECAPABILITY_TECHNOLOGY = 2,
};
/// The technology of devices for which half-transparent colours are drawn opaque. For all others they are mixed here, in bitmaps that the
/// device makes: see GDICreateCompatibleDC() and GDICreateDIBSection().
constexpr int TECHNOLOGY_WITHOUT_BLENDING = 74;
/// The id of output solutions whose GDIGetObject() gives the address of a bitmap's pixels, with 24 or 32 bits each. The top row comes
/// first, also in bitmaps of GDICreateDIBSection(), whatever the sign of their height. For all other output solutions the whole surface is
/// copied with GDIGetDIBits() and GDISetDIBits() for each half-transparent shape, which takes much longer.
constexpr unsigned int OUTPUTID_DIRECT_PIXELS = 1;

/// Whether the gaps of hatches, patterns, dashes and text are filled.
enum BackgroundMode : int {
    BACKGROUNDMODE_TRANSPARENT = 1,
    BACKGROUNDMODE_OPAQUE = 2,
};

/// How pixels that are copied join those that are there.
enum RasterOperation : unsigned int {
    RASTEROPERATION_COPY = 0xCC0020,
    RASTEROPERATION_XOR = 0x660046,
    RASTEROPERATION_AND = 0x8800C6,
};

/// An operation that this library never calls.
using UnusedOperation = void (*)();

/// Making, asking and deleting drawing objects.
struct OutputVtable {
    UnusedOperation unused0;
    HVBITMAP__* (*GDICreateBitmapIndirect)(HVOUTPUT__*, GDIBITMAPtag const*);
    /// A hatch. Its lines are 0 horizontal, 1 vertical, 2 falling to the right, 3 rising to the right, 4 a cross, 5 a diagonal cross.
    HVBRUSH__* (*GDICreateBrushIndirect)(HVOUTPUT__*, GDILOGBRUSHtag const*);
    UnusedOperation unused3[7];
    /// The bitmap has a bit for each pixel: 0 takes the text colour that is set when the brush is used, 1 the background. It may be deleted
    /// afterwards.
    HVBRUSH__* (*GDICreatePatternBrush)(HVOUTPUT__*, HVBITMAP__*);
    HVPEN__* (*GDICreatePenIndirect)(HVOUTPUT__*, GDILOGPENtag const*);
    HVREGION__* (*GDICreatePolygonRgn)(HVOUTPUT__*, GDIPOINTtag const* points, unsigned int count, GDIPOLYFILLMODE);
    HVREGION__* (*GDICreatePolyPolygonRgn)(
        HVOUTPUT__*, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons, GDIPOLYFILLMODE);
    HVREGION__* (*GDICreateRectRgn)(HVOUTPUT__*, int left, int top, int right, int bottom);
    UnusedOperation unused15;
    HVBRUSH__* (*GDICreateSolidBrush)(HVOUTPUT__*, unsigned int color);
    int (*GDIDeleteObject)(HVOUTPUT__*, void* object);
    UnusedOperation unused18[2];
    /// Returns the number of bytes written.
    int (*GDIGetObject)(HVOUTPUT__*, HVBITMAP__*, int size, GDIBITMAPtag*);
    void* (*GDIGetStockObject)(HVOUTPUT__*, GDISTOCKOBJECT);
    UnusedOperation unused22[8];
    /// What is done and which arguments count depends on the OutputEscape.
    int (*GDIEscape)(HVOUTPUT__*, int code, int value, void const* in, void* out);
    UnusedOperation unused31[5];
};

struct WindowVtable {
    UnusedOperation unused0[15];
};

/// Drawing on a device context, in its logical units unless an operation says otherwise.
struct DCVtable {
    // Arcs, chords and pies are parts of the ellipse in the rectangle. They run counter-clockwise from the direction of (x1, y1) to that of
    // (x2, y2), as it looks with logical y downwards. So where the mapping mode turns y round they run clockwise on the surface. Two points
    // on one pixel mean the whole ellipse.

    void (*GDIArc)(HVDC__*, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
    /// Both areas begin at their lowest logical coordinates. Where y runs upwards, those are at the bottom.
    void (*GDIBitBlt)(HVDC__*, int x, int y, int width, int height, HVDC__* source, int sourceX, int sourceY, unsigned int rasterOperation);
    void (*GDIChord)(HVDC__*, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
    HVBITMAP__* (*GDICreateCompatibleBitmap)(HVDC__*, int width, int height);
    HVDC__* (*GDICreateCompatibleDC)(HVDC__*);
    /// `header` is given twice; it is followed by its colour table.
    HVBITMAP__* (*GDICreateDIBSection)(
        HVDC__*, GDIBITMAPINFOHEADERtag const* header, unsigned int usage, void** bits, GDIBITMAPINFOHEADERtag const*, unsigned int offset);
    UnusedOperation unused6;
    void (*GDIDeleteDC)(HVDC__*);
    /// Device to logical coordinates, in place.
    void (*GDIDPtoLP)(HVDC__*, GDIPOINTtag* points, unsigned int count);
    UnusedOperation unused9[2];
    void (*GDIEllipse)(HVDC__*, int left, int top, int right, int bottom);
    UnusedOperation unused12[3];
    /// Fills from the point on with the brush, up to pixels of this colour.
    void (*GDIFloodFill)(HVDC__*, int x, int y, unsigned int color);
    UnusedOperation unused16[5];
    /// Copies the clip region into `region` and returns 1, or returns 0 when there is none.
    short (*GDIGetClipRgn)(HVDC__*, HVREGION__* region);
    int (*GDIGetDeviceCaps)(HVDC__*, int index);
    UnusedOperation unused23;
    /// Without a buffer only the header is filled: 1 plane, 24 bits a pixel, a height above 0 and the image size. With any other answer
    /// half-transparent shapes are missing, and nothing says so.
    int (*GDIGetDIBits)(
        HVDC__*, HVBITMAP__*, unsigned int firstLine, unsigned int lines, void* buffer, GDIBITMAPINFOHEADERtag* header, unsigned int usage);
    GDIMAPMODE (*GDIGetMapMode)(HVDC__*);
    UnusedOperation unused26[2];
    int (*GDIGetROP2)(HVDC__*);
    UnusedOperation unused29[4];
    void (*GDIGetViewportExtEx)(HVDC__*, GDISIZEtag*);
    void (*GDIGetViewportOrgEx)(HVDC__*, GDIPOINTtag*);
    void (*GDIGetWindowExtEx)(HVDC__*, GDISIZEtag*);
    void (*GDIGetWindowOrgEx)(HVDC__*, GDIPOINTtag*);
    UnusedOperation unused37;
    void (*GDIInvertRect)(HVDC__*, GDIRECTtag const*);
    void (*GDILineTo)(HVDC__*, int x, int y);
    /// Logical to device coordinates, in place.
    void (*GDILPtoDP)(HVDC__*, GDIPOINTtag* points, unsigned int count);
    UnusedOperation unused41;
    void (*GDIMoveToEx)(HVDC__*, int x, int y, GDIPOINTtag* previous);
    UnusedOperation unused43;
    void (*GDIPie)(HVDC__*, int left, int top, int right, int bottom, int x1, int y1, int x2, int y2);
    void (*GDIPolygon)(HVDC__*, GDIPOINTtag const* points, unsigned int count);
    void (*GDIPolyline)(HVDC__*, GDIPOINTtag const* points, unsigned int count);
    void (*GDIPolyPolygon)(HVDC__*, GDIPOINTtag const* points, unsigned int const* counts, unsigned int polygons);
    UnusedOperation unused48[2];
    /// Leaves out its right and bottom edges, and without a pen also the last pixels before them.
    void (*GDIRectangle)(HVDC__*, int left, int top, int right, int bottom);
    void (*GDIRestoreDC)(HVDC__*, int state);
    void (*GDIRoundRect)(HVDC__*, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);
    /// Returns the number under which the state was saved.
    int (*GDISaveDC)(HVDC__*);
    /// The region is copied; null removes clipping.
    void (*GDISelectClipRgn)(HVDC__*, HVREGION__*);
    /// Returns the object of the same kind that was selected before.
    void* (*GDISelectObject)(HVDC__*, void* object);
    UnusedOperation unused56;
    void (*GDISetBkColor)(HVDC__*, unsigned int color);
    void (*GDISetBkMode)(HVDC__*, int backgroundMode);
    UnusedOperation unused59[2];
    int (*GDISetDIBits)(HVDC__*, HVBITMAP__*, unsigned int firstLine, unsigned int lines, void const* buffer,
        GDIBITMAPINFOHEADERtag const* header, unsigned int usage);
    UnusedOperation unused62[2];
    void (*GDISetMapMode)(HVDC__*, GDIMAPMODE);
    void (*GDISetPixel)(HVDC__*, int x, int y, unsigned int color);
    void (*GDISetPolyFillMode)(HVDC__*, GDIPOLYFILLMODE);
    void (*GDISetROP2)(HVDC__*, int drawMode);
    UnusedOperation unused68;
    /// 0 left, 2 right, 6 centre with 0 top, 8 bottom, 24 baseline.
    void (*GDISetTextAlign)(HVDC__*, unsigned int flags);
    UnusedOperation unused70;
    void (*GDISetTextColor)(HVDC__*, unsigned int color);
    void (*GDISetViewportExtEx)(HVDC__*, int width, int height, GDISIZEtag* previous);
    void (*GDISetViewportOrgEx)(HVDC__*, int x, int y, GDIPOINTtag* previous);
    void (*GDISetWindowExtEx)(HVDC__*, int width, int height, GDISIZEtag* previous);
    void (*GDISetWindowOrgEx)(HVDC__*, int x, int y, GDIPOINTtag* previous);
    UnusedOperation unused76;
    void (*GDIStretchDIBits)(HVDC__*, int x, int y, int width, int height, int sourceX, int sourceY, int sourceWidth, int sourceHeight,
        void const* bits, GDIBITMAPINFOHEADERtag const* header, unsigned int usage, unsigned int rasterOperation);
    UnusedOperation unused78;
    /// The last two are null.
    void (*GDITextOut)(HVDC__*, void* font, int x, int y, unsigned short const* text, unsigned short length, void const*, void const*);
    UnusedOperation unused80[4];
    void (*GDIGetTextMetrics)(HVDC__*, GDITEXTMETRICtag*);
    int (*GDIGetTextWidth)(HVDC__*, unsigned short const* text, unsigned short length);
    UnusedOperation unused86[22];
};

struct FontBankVtable {
    UnusedOperation unused0;
};

struct PaletteVtable {
    UnusedOperation unused0[3];
};

struct RegionVtable {
    void (*GDICombineRgn)(HVREGION__* to, HVREGION__* first, HVREGION__* second, GDICOMBINEMODE);
    UnusedOperation unused1[4];
};

struct PrinterVtable {
    UnusedOperation unused0[14];
};

/// The place of an operation in its table.
#define OPERATION_PLACE(table, operation) (offsetof(table, operation) / sizeof(UnusedOperation))
static_assert(OPERATION_PLACE(OutputVtable, GDICreatePatternBrush) == 10 && OPERATION_PLACE(OutputVtable, GDICreateSolidBrush) == 16
    && OPERATION_PLACE(OutputVtable, GDIDeleteObject) == 17 && OPERATION_PLACE(OutputVtable, GDIGetObject) == 20
    && OPERATION_PLACE(OutputVtable, GDIEscape) == 30);
static_assert(OPERATION_PLACE(DCVtable, GDIDeleteDC) == 7 && OPERATION_PLACE(DCVtable, GDIEllipse) == 11
    && OPERATION_PLACE(DCVtable, GDIFloodFill) == 15 && OPERATION_PLACE(DCVtable, GDIGetClipRgn) == 21
    && OPERATION_PLACE(DCVtable, GDIGetDIBits) == 24 && OPERATION_PLACE(DCVtable, GDIGetROP2) == 28
    && OPERATION_PLACE(DCVtable, GDIGetViewportExtEx) == 33 && OPERATION_PLACE(DCVtable, GDIInvertRect) == 38
    && OPERATION_PLACE(DCVtable, GDIMoveToEx) == 42 && OPERATION_PLACE(DCVtable, GDIPie) == 44
    && OPERATION_PLACE(DCVtable, GDIRectangle) == 50 && OPERATION_PLACE(DCVtable, GDISetBkColor) == 57
    && OPERATION_PLACE(DCVtable, GDISetDIBits) == 61 && OPERATION_PLACE(DCVtable, GDISetMapMode) == 64
    && OPERATION_PLACE(DCVtable, GDISetTextAlign) == 69 && OPERATION_PLACE(DCVtable, GDISetTextColor) == 71
    && OPERATION_PLACE(DCVtable, GDIStretchDIBits) == 77 && OPERATION_PLACE(DCVtable, GDITextOut) == 79
    && OPERATION_PLACE(DCVtable, GDIGetTextMetrics) == 84);
#undef OPERATION_PLACE

/// What a library says about one of its output solutions.
struct OutputSolutionInfo {
    unsigned short name[32];
    unsigned short description[128];
    unsigned int type;
    unsigned int id; ///< solutions of different types with the same id are siblings
    unsigned char unused328[8];
    HVHASH__* capabilities; ///< by number; null when there are none
    HVHASH__* helperData;   ///< by number; belongs to the record, not to the library
    OutputVtable output;
    WindowVtable window;
    DCVtable dc;
    FontBankVtable fontBank;
    PaletteVtable palette;
    RegionVtable region;
    PrinterVtable printer;
};
static_assert(offsetof(OutputSolutionInfo, type) == 320 && offsetof(OutputSolutionInfo, id) == 324
    && offsetof(OutputSolutionInfo, capabilities) == 336 && offsetof(OutputSolutionInfo, helperData) == 344
    && offsetof(OutputSolutionInfo, output) == 352 && offsetof(OutputSolutionInfo, window) == 640 && offsetof(OutputSolutionInfo, dc) == 760
    && offsetof(OutputSolutionInfo, fontBank) == 1624 && offsetof(OutputSolutionInfo, palette) == 1632
    && offsetof(OutputSolutionInfo, region) == 1656 && offsetof(OutputSolutionInfo, printer) == 1696 && sizeof(OutputSolutionInfo) == 1808);

/// The native fonts that an output solution has made; they belong to the font code.
struct FontObjectCache {
    unsigned int capacity;
    unsigned int count;
    FontObjectEntry* entries;
    unsigned char reserved[56];
};

/// The runtime's record of an output solution: user word 0 of its handle.
struct OutputSolution {
    HVOUTPUT__* handle;
    HVLIBRARY__* library; ///< where the solution comes from
    OutputSolutionInfo info;
    FontObjectCache fontObjects;
};
static_assert(offsetof(OutputSolution, info) == 16 && offsetof(OutputSolution, fontObjects) == 1824 && sizeof(OutputSolution) == 1896);

extern "C" {

// What the library of an output solution exports.

unsigned short GNGetOutputSolutionCount();
/// Null when there is no solution with this index.
OutputSolutionInfo* GNGetOutputSolutionInfoAt(unsigned int index);
/// The library's kind code for mode 1, its capability bits for mode 2. The other arguments are null.
unsigned int GNProc(void*, unsigned int mode, void*, void*, void*);
/// The last call before the library is unloaded, which those loaded with OUTPUTKIND_ALL never are.
void GNDeInit();

// What a helper library exports: it is told of every output solution that comes and goes.

void ZMInit(OutputSolution*);
void ZMDeInit(OutputSolution*);
}
