/*
 * Turns values of the shared enumerations into names, finds a linear unit by its name, and prints
 * points and rectangles into a String. Five enumerations have tables, which one search template
 * goes through; for the others a macro makes functions that ignore the value and return the
 * enumeration's name. The table of linear units serves both directions, so the text of a listed
 * unit reads back as that unit.
 */
#include "rq_core/util/EnumText.h"

#include <cstddef>
#include <cstring>

namespace qel {

namespace {

// The enumeration is part of the type, so a value paired with another enumeration's table doesn't
// compile.
template<typename Enum>
struct Named {
    Enum value;
    char const* text;
};

// Keep the texts distinct: toUQLinearUnits() takes the first row that matches.
constexpr Named<UQLinearUnitstag> LINEAR_UNITS[] = {
    {UQLINEARUNITS_EM, "em"},
    {UQLINEARUNITS_EX, "ex"},
    {UQLINEARUNITS_CH, "ch"},
    {UQLINEARUNITS_REM, "rem"},
    {UQLINEARUNITS_VW, "vw"},
    {UQLINEARUNITS_VH, "vh"},
    {UQLINEARUNITS_VMIN, "vmin"},
    {UQLINEARUNITS_VMAX, "vmax"},
    {UQLINEARUNITS_CM, "cm"},
    {UQLINEARUNITS_MM, "mm"},
    {UQLINEARUNITS_IN, "in"},
    {UQLINEARUNITS_PX, "px"},
    {UQLINEARUNITS_PT, "pt"},
    {UQLINEARUNITS_PC, "pc"},
};

constexpr Named<UQComponentPorttag> COMPONENT_PORTS[] = {
    {UQCOMPONENTPORT_SERVICE, "service"},
    {UQCOMPONENTPORT_SERVICE_CALLER, "service-caller"},
    {UQCOMPONENTPORT_SOURCE, "source"},
    {UQCOMPONENTPORT_SINK, "sink"},
    {UQCOMPONENTPORT_PIPELINE, "pipeline"},
};

constexpr Named<UQProtocoltag> PROTOCOLS[] = {
    {UQPROTOCOL_ANY, "any"},
    {UQPROTOCOL_PASSTHROUGH, "passthrough"},
    {UQPROTOCOL_STREAMINPUT, "streaminput"},
    {UQPROTOCOL_STREAMOUTPUT, "streamoutput"},
    {UQPROTOCOL_CHUNKER, "chunker"},
    {UQPROTOCOL_CHUNKERSO, "chunkerso"},
    {UQPROTOCOL_XTREEPRODUCER, "xtreeproducer"},
    {UQPROTOCOL_XTREECONSUMER, "xtreeconsumer"},
    {UQPROTOCOL_IFACE, "iface"},
    {UQPROTOCOL_DUSMAVELBINARY, "dusmavelbinary"},
};

constexpr Named<UQOptionTypetag> OPTION_TYPES[] = {
    {UQOPTIONTYPE_BOOLEAN, "boolean"},
    {UQOPTIONTYPE_INTEGER, "integer"},
    {UQOPTIONTYPE_FLOATING_POINT, "floating-point"},
    {UQOPTIONTYPE_STRING, "string"},
    {UQOPTIONTYPE_WIDE_STRING, "wide-string"},
    {UQOPTIONTYPE_POINTER, "pointer"},
    {UQOPTIONTYPE_STRUCTURE, "structure"},
    {UQOPTIONTYPE_BOOLEAN_LIST, "boolean-list"},
    {UQOPTIONTYPE_INTEGER_LIST, "integer-list"},
    {UQOPTIONTYPE_FLOATING_POINT_LIST, "floating-point-list"},
    {UQOPTIONTYPE_STRING_LIST, "string-list"},
    {UQOPTIONTYPE_WIDE_STRING_LIST, "wide-string-list"},
    {UQOPTIONTYPE_POINTER_LIST, "pointer-list"},
};

constexpr Named<UQContextTag> CONTEXTS[] = {
    {UQCONTEXT_PAGE, "page"},
    {UQCONTEXT_HEADER, "header"},
    {UQCONTEXT_FOOTER, "footer"},
    {UQCONTEXT_FRAME, "frame"},
    {UQCONTEXT_SUBDOC, "subdoc"},
    {UQCONTEXT_SPAN, "span"},
    {UQCONTEXT_HYPER, "hyper"},
    {UQCONTEXT_WATERMARK, "watermark"},
    {UQCONTEXT_FOOTNOTE, "footnote"},
    {UQCONTEXT_BODY, "body"},
    {UQCONTEXT_BOOKMARK, "bookmark"},
    {UQCONTEXT_EMBEDDING, "embedding"},
};

// Stops at the first match. N comes from the table itself, so a new row needs no change here.
template<typename Enum, std::size_t N>
char const* textOf(Enum value, Named<Enum> const (&table)[N])
{
    for (auto const& entry : table) {
        if (entry.value == value)
            return entry.text;
    }
    return "unknown";
}

// Brings `s` to at least `column` + 1 characters: with "l=5" and column 7 the length goes from 3
// to 8. A longer string is not cut, so a wide number moves what follows instead of losing digits.
void fillTo(String& s, int column)
{
    if (s.length() <= column)
        s.setLength(column + 1);
}

/// Sums of coordinates are 32 bits wide and wrap around.
int wrapped(long long sum)
{
    // Keeps the low 32 bits: 2147483648 becomes -2147483648.
    return static_cast<int>(sum);
}

}

char const* tostring(UQLinearUnitstag value)
{
    return textOf(value, LINEAR_UNITS);
}

char const* tostring(UQComponentPorttag value)
{
    return textOf(value, COMPONENT_PORTS);
}

char const* tostring(UQProtocoltag value)
{
    return textOf(value, PROTOCOLS);
}

char const* tostring(UQOptionTypetag value)
{
    return textOf(value, OPTION_TYPES);
}

char const* tostring(UQContextTag value)
{
    return textOf(value, CONTEXTS);
}

// #Name is the argument without "tag": UQCorner gives a function for UQCornertag that returns
// "UQCorner". A new enumeration also needs its declaration in the header, or operator<< won't
// accept it in other sources.
#define RQ_PRINT_AS_NAME(Name)                                                                                                             \
    char const* tostring(Name##tag)                                                                                                        \
    {                                                                                                                                      \
        return #Name;                                                                                                                      \
    }
RQ_PRINT_AS_NAME(UQHorizAlign)
RQ_PRINT_AS_NAME(UQVertAlign)
RQ_PRINT_AS_NAME(UQCorner)
RQ_PRINT_AS_NAME(UQClipMode)
RQ_PRINT_AS_NAME(UQHotspotType)
RQ_PRINT_AS_NAME(UQBrushHatch)
RQ_PRINT_AS_NAME(UQBrushStyle)
RQ_PRINT_AS_NAME(UQPenStyle)
RQ_PRINT_AS_NAME(UQPenEndcap)
RQ_PRINT_AS_NAME(UQPenJoin)
RQ_PRINT_AS_NAME(UQPenEndStyle)
RQ_PRINT_AS_NAME(UQBorderStyle)
RQ_PRINT_AS_NAME(UQFontStyle)
RQ_PRINT_AS_NAME(UQFontWeight)
RQ_PRINT_AS_NAME(UQTextDecoration)
RQ_PRINT_AS_NAME(UQTextTransform)
RQ_PRINT_AS_NAME(UQVectorDrawMode)
RQ_PRINT_AS_NAME(UQPolyFillMode)
RQ_PRINT_AS_NAME(UQ3DPlane)
RQ_PRINT_AS_NAME(UQAxisType)
RQ_PRINT_AS_NAME(UQChartTick)
RQ_PRINT_AS_NAME(UQGraphType)
RQ_PRINT_AS_NAME(UQGraphSubtype)
RQ_PRINT_AS_NAME(UQGraphForm)
RQ_PRINT_AS_NAME(UQSeriesType)
RQ_PRINT_AS_NAME(UQAxisPosition)
RQ_PRINT_AS_NAME(UQChartTitleType)
RQ_PRINT_AS_NAME(UQAlignPoint)
#undef RQ_PRINT_AS_NAME

String& operator<<(String& s, GDIPOINTtag const& p)
{
    // The blank at the end keeps points apart when several are printed in a row.
    return s.append("(").appendInteger(p.x).append(",").appendInteger(p.y).append(") ");
}

String& operator<<(String& s, GDIRECTtag const& r)
{
    // In an empty string the parts start at indices 0, 8, 17, 28, 37, 48, 57 and 68. That leaves
    // room for six characters per number, sign included, and five for hc.
    s.append("l=").appendInteger(r.left);
    fillTo(s, 7);
    s.append(" r=").appendInteger(r.right);
    fillTo(s, 16);
    s.append(" | t=").appendInteger(r.top);
    fillTo(s, 27);
    s.append(" b=").appendInteger(r.bottom);
    fillTo(s, 36);
    // 1LL makes the subtraction 64 bits wide; in `int` it could overflow, which is undefined.
    s.append(" | w=").appendInteger(wrapped(1LL * r.right - r.left));
    fillTo(s, 47);
    s.append(" h=").appendInteger(wrapped(1LL * r.bottom - r.top));
    fillTo(s, 56);
    // The sum is cut to 32 bits before it is halved, and halving rounds towards zero: edges 10 and
    // 21 give 15, edges -10 and 7 give -1.
    s.append(" | hc=").appendInteger(wrapped(1LL * r.right + r.left) / 2);
    fillTo(s, 67);
    return s.append(" vc=").appendInteger(wrapped(1LL * r.bottom + r.top) / 2);
}

UQLinearUnitstag toUQLinearUnits(char const* text)
{
    // strcmp() must not get null. It compares exactly, so "PX" and "10px" find no unit.
    if (!text)
        return UQLINEARUNITS_NONE;
    for (auto const& unit : LINEAR_UNITS) {
        if (std::strcmp(text, unit.text) == 0)
            return unit.value;
    }
    return UQLINEARUNITS_NONE;
}

}
