#pragma once

// Enumerations that every subsystem and the sibling libraries pass to one another. They are plain 32-bit numbers: any value may
// arrive, also one that is not listed. Where no value is listed, only the sibling libraries know what the numbers mean.

enum UQLinearUnitstag : int {
    UQLINEARUNITS_NONE = 0,
    UQLINEARUNITS_EM = 1,
    UQLINEARUNITS_EX = 2,
    UQLINEARUNITS_CH = 3,
    UQLINEARUNITS_REM = 4,
    UQLINEARUNITS_VW = 11,
    UQLINEARUNITS_VH = 12,
    UQLINEARUNITS_VMIN = 13,
    UQLINEARUNITS_VMAX = 14,
    UQLINEARUNITS_CM = 21,
    UQLINEARUNITS_MM = 22,
    UQLINEARUNITS_IN = 23,
    UQLINEARUNITS_PX = 24,
    UQLINEARUNITS_PT = 25,
    UQLINEARUNITS_PC = 26,
};

/// Where the other end of an interface stands, seen from the component: a writer publishes its UQDocument on SOURCE, and the reader that
/// comes before it binds it on SINK.
enum UQComponentPorttag : int {
    UQCOMPONENTPORT_SERVICE = 1,        ///< for what services offer to all
    UQCOMPONENTPORT_SERVICE_CALLER = 2, ///< for what stages offer to services
    UQCOMPONENTPORT_SOURCE = 10,        ///< towards the source of the pipeline
    UQCOMPONENTPORT_SINK = 11,          ///< towards its sink
    UQCOMPONENTPORT_PIPELINE = 12,      ///< for what stages offer to one another and to the pipeline
};

/// How the two ends of a connection talk.
enum UQProtocoltag : int {
    UQPROTOCOL_ANY = 0xF001, ///< in spite of its name it matches only itself
    UQPROTOCOL_PASSTHROUGH = 0xF002,
    UQPROTOCOL_STREAMINPUT = 0xF010,
    UQPROTOCOL_STREAMOUTPUT = 0xF011,
    UQPROTOCOL_CHUNKER = 0xF020,
    UQPROTOCOL_CHUNKERSO = 0xF021,
    UQPROTOCOL_XTREEPRODUCER = 0xF030,
    UQPROTOCOL_XTREECONSUMER = 0xF031,
    UQPROTOCOL_IFACE = 0xF040,
    UQPROTOCOL_DUSMAVELBINARY = 0xF050,
};

/// The kind of a parameter's value; a list is the single form plus 1000.
enum UQOptionTypetag : int {
    UQOPTIONTYPE_BOOLEAN = 1,
    UQOPTIONTYPE_INTEGER = 2,
    UQOPTIONTYPE_FLOATING_POINT = 3,
    UQOPTIONTYPE_STRING = 4,
    UQOPTIONTYPE_WIDE_STRING = 5,
    UQOPTIONTYPE_POINTER = 6,
    UQOPTIONTYPE_STRUCTURE = 7,
    UQOPTIONTYPE_BOOLEAN_LIST = 1001,
    UQOPTIONTYPE_INTEGER_LIST = 1002,
    UQOPTIONTYPE_FLOATING_POINT_LIST = 1003,
    UQOPTIONTYPE_STRING_LIST = 1004,
    UQOPTIONTYPE_WIDE_STRING_LIST = 1005,
    UQOPTIONTYPE_POINTER_LIST = 1006,
};

/// The part of a document that text belongs to.
enum UQContextTag : int {
    UQCONTEXT_UNKNOWN = 0,
    UQCONTEXT_PAGE = 1,
    UQCONTEXT_HEADER = 2,
    UQCONTEXT_FOOTER = 3,
    UQCONTEXT_FRAME = 4,
    UQCONTEXT_SUBDOC = 5,
    UQCONTEXT_SPAN = 6,
    UQCONTEXT_HYPER = 7,
    UQCONTEXT_WATERMARK = 8,
    UQCONTEXT_FOOTNOTE = 9,
    UQCONTEXT_BODY = 10,
    UQCONTEXT_BOOKMARK = 11,
    UQCONTEXT_EMBEDDING = 12,
};

enum UQHorizAligntag : int {
    UQHORIZALIGN_NOT_SET = 0,
    UQHORIZALIGN_LEFT = 1,
    UQHORIZALIGN_RIGHT = 2,
    UQHORIZALIGN_CENTER = 3,
    UQHORIZALIGN_JUSTIFY = 4,
};

enum UQVertAligntag : int {
    UQVERTALIGN_NOT_SET = 0,
    UQVERTALIGN_TOP = 0x10000,
    UQVERTALIGN_BOTTOM = 0x20000,
    UQVERTALIGN_MIDDLE = 0x30000,
    UQVERTALIGN_SPREAD = 0x40000,
    UQVERTALIGN_BASELINE = 0x50000,
};

/// How the text of a table cell is turned.
enum UQOrientationtag : int {
    UQORIENTATION_NOT_SET = 0,
};

/// In which direction boxes follow each other in a line.
enum UQLinearDirectiontag : int {
    UQLINEARDIRECTION_LEFT_TO_RIGHT = 0,
    UQLINEARDIRECTION_RIGHT_TO_LEFT = 1,
    UQLINEARDIRECTION_TOP_TO_BOTTOM = 2,
    UQLINEARDIRECTION_BOTTOM_TO_TOP = 3,
};

/// In which direction boxes follow each other in a line, then lines on a page.
enum UQFlowDirectiontag : int {
    UQFLOWDIRECTION_RIGHT_DOWN = 0,
    UQFLOWDIRECTION_RIGHT_UP = 1,
    UQFLOWDIRECTION_LEFT_DOWN = 2,
    UQFLOWDIRECTION_LEFT_UP = 3,
    UQFLOWDIRECTION_DOWN_RIGHT = 4,
    UQFLOWDIRECTION_DOWN_LEFT = 5,
    UQFLOWDIRECTION_UP_RIGHT = 6,
    UQFLOWDIRECTION_UP_LEFT = 7,
};

/// A corner, edge or centre of a box: a vertical alignment with a horizontal one.
enum UQAlignPointtag : int {
    UQALIGNPOINT_TOP_LEFT = 0x10001,
    UQALIGNPOINT_TOP_RIGHT = 0x10002,
    UQALIGNPOINT_TOP_CENTER = 0x10003,
    UQALIGNPOINT_BOTTOM_LEFT = 0x20001,
    UQALIGNPOINT_BOTTOM_RIGHT = 0x20002,
    UQALIGNPOINT_BOTTOM_CENTER = 0x20003,
    UQALIGNPOINT_MIDDLE_LEFT = 0x30001,
    UQALIGNPOINT_MIDDLE_RIGHT = 0x30002,
    UQALIGNPOINT_MIDDLE_CENTER = 0x30003,
    UQALIGNPOINT_BASELINE_LEFT = 0x50001,
    UQALIGNPOINT_BASELINE_RIGHT = 0x50002,
    UQALIGNPOINT_BASELINE_CENTER = 0x50003,
};

enum UQHotspotTypetag : int {
    UQHOTSPOTTYPE_TOOLTIP = 1,
    UQHOTSPOTTYPE_BORDER = 2,
    UQHOTSPOTTYPE_MARKER = 3,
    UQHOTSPOTTYPE_ANNOTATION = 4,
    UQHOTSPOTTYPE_TEXT_FRAME = 5,
    UQHOTSPOTTYPE_TEXT_SELECTION = 6,
};

enum UQBrushStyletag : int {
    UQBRUSHSTYLE_SOLID = 0,
    UQBRUSHSTYLE_NONE = 1,
    UQBRUSHSTYLE_HATCHED = 2,
    UQBRUSHSTYLE_PATTERN = 3,
    UQBRUSHSTYLE_GRADIENT = 6,
    UQBRUSHSTYLE_TILE = 8,
};

/// The lines of a hatch. Documents have two sets of the same six; those of the second end in 2.
enum UQBrushHatchtag : int {
    UQBRUSHHATCH_BACKGROUND = 0, ///< no lines: the background colour alone; but a GdiLayer draws a diagonal cross
    UQBRUSHHATCH_HORIZONTAL = 1,
    UQBRUSHHATCH_VERTICAL = 2,
    UQBRUSHHATCH_FALLING = 3, ///< from the upper left to the lower right
    UQBRUSHHATCH_RISING = 4,
    UQBRUSHHATCH_CROSS = 5,
    UQBRUSHHATCH_DIAGONAL_CROSS = 6,
    UQBRUSHHATCH_HORIZONTAL2 = 7,
    UQBRUSHHATCH_VERTICAL2 = 8,
    UQBRUSHHATCH_FALLING2 = 9,
    UQBRUSHHATCH_RISING2 = 10,
    UQBRUSHHATCH_CROSS2 = 11,
    UQBRUSHHATCH_DIAGONAL_CROSS2 = 12,
    UQBRUSHHATCH_BLEND = 13, ///< no lines: both colours, as their transparencies mix them; but a GdiLayer draws a diagonal cross
};

enum UQPenStyletag : int {
    UQPENSTYLE_SOLID = 0,
    UQPENSTYLE_DASH = 1,
    UQPENSTYLE_DOT = 2,
    UQPENSTYLE_DASH_DOT = 3,
    UQPENSTYLE_DASH_DOT_DOT = 4,
    UQPENSTYLE_NONE = 5,
    UQPENSTYLE_INSIDE_FRAME = 6,
};

enum UQPenEndcaptag : int {
    UQPENENDCAP_ROUND = 0,
    UQPENENDCAP_SQUARE = 0x100,
    UQPENENDCAP_FLAT = 0x200,
};

enum UQPenJointag : int {
    UQPENJOIN_ROUND = 0,
    UQPENJOIN_BEVEL = 0x1000,
    UQPENJOIN_MITER = 0x2000,
};

/// A hint to the output: how it may smooth edges.
enum UQShapeRenderingtag : int {
    UQSHAPERENDERING_NOT_SET = 0,
};

/// Bits of a border record, used one at a time. Thick and thin lines are named from left to right and from top to bottom.
enum UQBorderStyletag : int {
    UQBORDERSTYLE_SOLID = 0,
    UQBORDERSTYLE_NONE = 0x1,
    UQBORDERSTYLE_DOUBLE = 0x2,
    UQBORDERSTYLE_HAIRLINE = 0x4,
    UQBORDERSTYLE_SINGLE = 0x8, ///< solid as well, as documents say it
    UQBORDERSTYLE_RIDGE = 0x10,
    UQBORDERSTYLE_DOTTED = 0x20,
    UQBORDERSTYLE_DASHED = 0x80,
    UQBORDERSTYLE_DASH_DOT = 0x100,
    UQBORDERSTYLE_DASH_DOT_DOT = 0x200,
    UQBORDERSTYLE_THICK_THIN = 0x400,
    UQBORDERSTYLE_THIN_THICK = 0x800,
    UQBORDERSTYLE_THIN_THICK_THIN = 0x1000,
    UQBORDERSTYLE_THICK_THIN_THICK = 0x2000,
    UQBORDERSTYLE_DOUBLE_THICK = 0x4000,
};

enum UQFontStyletag : int {
    UQFONTSTYLE_NORMAL = 1,
    UQFONTSTYLE_ITALIC = 2,
    UQFONTSTYLE_OBLIQUE = 3,
};

/// A font keeps a set of them: a word with the bit 1 << value for each.
enum UQTextDecorationtag : int {
    UQTEXTDECORATION_NONE = 0,
    UQTEXTDECORATION_UNDERLINE = 1,
    UQTEXTDECORATION_DOT_UNDERLINE = 2,
    UQTEXTDECORATION_BLINK = 3,
    UQTEXTDECORATION_WORD_UNDERLINE = 4,
    UQTEXTDECORATION_DOUBLE_UNDERLINE = 5,
    UQTEXTDECORATION_OVERLINE = 6,
    UQTEXTDECORATION_LINETHROUGH = 7,
};

enum UQTextTransformtag : int {
    UQTEXTTRANSFORM_NONE = 1,
};

/// 100 to 900, as in style sheets.
enum UQFontWeighttag : int {
    UQFONTWEIGHT_NORMAL = 400,
    UQFONTWEIGHT_BOLD = 700,
};

enum UQPolyFillModetag : int {
    UQPOLYFILLMODE_EVEN_ODD = 1,
};

/// How new pixels join those that are there, bit by bit.
enum UQVectorDrawModetag : int {
    UQVECTORDRAWMODE_BLACK = 1,       ///< 0
    UQVECTORDRAWMODE_NOT_OR = 2,      ///< ~(new | old)
    UQVECTORDRAWMODE_NOT_NEW_AND = 3, ///< ~new & old
    UQVECTORDRAWMODE_NOT_COPY = 4,    ///< ~new
    UQVECTORDRAWMODE_AND_NOT_OLD = 5, ///< new & ~old
    UQVECTORDRAWMODE_INVERT = 6,      ///< ~old; drawn once more it is gone, as with XOR
    UQVECTORDRAWMODE_XOR = 7,         ///< new ^ old
    UQVECTORDRAWMODE_NOT_AND = 8,     ///< ~(new & old)
    UQVECTORDRAWMODE_AND = 9,         ///< new & old
    UQVECTORDRAWMODE_NOT_XOR = 10,    ///< ~(new ^ old)
    UQVECTORDRAWMODE_NOTHING = 11,    ///< old
    UQVECTORDRAWMODE_NOT_NEW_OR = 12, ///< ~new | old
    UQVECTORDRAWMODE_COPY = 13,       ///< new
    UQVECTORDRAWMODE_OR_NOT_OLD = 14, ///< new | ~old
    UQVECTORDRAWMODE_OR = 15,         ///< new | old
    UQVECTORDRAWMODE_WHITE = 16,      ///< 1
};

/// Objects that every output solution has ready; they are never deleted.
enum GDISTOCKOBJECT : int {
    GDISTOCKOBJECT_WHITE_BRUSH = 0,
    GDISTOCKOBJECT_NULL_BRUSH = 5,
    GDISTOCKOBJECT_WHITE_PEN = 6,
    GDISTOCKOBJECT_BLACK_PEN = 7,
    GDISTOCKOBJECT_NULL_PEN = 8,
    GDISTOCKOBJECT_FIXED_FONT = 11,
    GDISTOCKOBJECT_SYSTEM_FONT = 13,
    GDISTOCKOBJECT_DEFAULT_GUI_FONT = 17,
};

/// What one logical unit is. Only for the last two the extents of window and viewport count, which the program sets.
enum GDIMAPMODE : int {
    GDIMAPMODE_TEXT = 1,        ///< pixels, with y downwards; in the next five y runs upwards
    GDIMAPMODE_LOMETRIC = 2,    ///< 0.1 mm
    GDIMAPMODE_HIMETRIC = 3,    ///< 0.01 mm
    GDIMAPMODE_LOENGLISH = 4,   ///< 0.01 inch
    GDIMAPMODE_HIENGLISH = 5,   ///< 0.001 inch
    GDIMAPMODE_TWIPS = 6,       ///< 1/1440 inch
    GDIMAPMODE_ISOTROPIC = 7,   ///< the extents given, with one of the viewport's made smaller, so that circles stay round
    GDIMAPMODE_ANISOTROPIC = 8, ///< the extents given
};

enum GDIPOLYFILLMODE : int {
    GDIPOLYFILLMODE_ALTERNATE = 1,
    GDIPOLYFILLMODE_WINDING = 2,
};

/// How two regions become one.
enum GDICOMBINEMODE : int {
    GDICOMBINEMODE_INTERSECT = 1,
    GDICOMBINEMODE_UNION = 2,
    GDICOMBINEMODE_XOR = 3,
    GDICOMBINEMODE_DIFFERENCE = 4, ///< the first without the second
    GDICOMBINEMODE_COPY = 5,       ///< the first alone
};

/// The id of a character set, or the place of one among the process's default sets.
enum CHARSETID : unsigned int { };

/// The corner of space, 1 to 8, from which a scene is seen.
enum UQProjectionOctanttag : int { };

enum UQCornertag : int { };
enum UQClipModetag : int { };
enum UQPenEndStyletag : int { };
enum UQ3DPlanetag : int { };
enum UQAxisTypetag : int { };
enum UQChartTicktag : int { };
enum UQGraphTypetag : int { };
enum UQGraphSubtypetag : int { };
enum UQGraphFormtag : int { };
enum UQSeriesTypetag : int { };
enum UQAxisPositiontag : int { };
enum UQChartTitleTypetag : int { };
