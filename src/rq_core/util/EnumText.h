#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/String.h"

#include <type_traits>

namespace qel {

// Names for the values of the shared enumerations, such as "pt". They are never freed.

/// "unknown" for a value that is not listed.
char const* tostring(UQLinearUnitstag value);
char const* tostring(UQComponentPorttag value);
char const* tostring(UQProtocoltag value);
char const* tostring(UQOptionTypetag value);
char const* tostring(UQContextTag value);

/// These have no texts for their values: each gives the name of the enumeration.
char const* tostring(UQHorizAligntag);
char const* tostring(UQVertAligntag);
char const* tostring(UQCornertag);
char const* tostring(UQClipModetag);
char const* tostring(UQHotspotTypetag);
char const* tostring(UQBrushHatchtag);
char const* tostring(UQBrushStyletag);
char const* tostring(UQPenStyletag);
char const* tostring(UQPenEndcaptag);
char const* tostring(UQPenJointag);
char const* tostring(UQPenEndStyletag);
char const* tostring(UQBorderStyletag);
char const* tostring(UQFontStyletag);
char const* tostring(UQFontWeighttag);
char const* tostring(UQTextDecorationtag);
char const* tostring(UQTextTransformtag);
char const* tostring(UQVectorDrawModetag);
char const* tostring(UQPolyFillModetag);
char const* tostring(UQ3DPlanetag);
char const* tostring(UQAxisTypetag);
char const* tostring(UQChartTicktag);
char const* tostring(UQGraphTypetag);
char const* tostring(UQGraphSubtypetag);
char const* tostring(UQGraphFormtag);
char const* tostring(UQSeriesTypetag);
char const* tostring(UQAxisPositiontag);
char const* tostring(UQChartTitleTypetag);
char const* tostring(UQAlignPointtag);

template<typename Enum>
    requires std::is_enum_v<Enum> && requires(Enum value) { tostring(value); }
String& operator<<(String& s, Enum value)
{
    return s.append(tostring(value));
}

/// "(x,y) "
String& operator<<(String& s, GDIPOINTtag const& p);
/// Edges, size and centre, in columns that are counted from the beginning of `s`.
String& operator<<(String& s, GDIRECTtag const& r);

/// The unit with exactly this name, or 0.
UQLinearUnitstag toUQLinearUnits(char const* text);

}
