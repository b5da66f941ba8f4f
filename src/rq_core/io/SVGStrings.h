#pragma once

enum UQSVGElementtag : int {
    UQSVGELEMENT_UNKNOWN,
#define NAME(id, ...) UQSVGELEMENT_##id,
#include "rq_core/io/names/SVGElements.inc"
};

enum UQSVGAttributetag : int {
    UQSVGATTRIBUTE_UNKNOWN,
#define NAME(id, ...) UQSVGATTRIBUTE_##id,
#include "rq_core/io/names/SVGAttributes.inc"
};

namespace qel {

/// The names of SVG and their numbers. They have no variants but 0. What is not there is null, and unknown names have the number 0.
/// Any thread may look names up, but none while the runtime ends.
class SVGStrings {
public:
    static char const* elementToString(UQSVGElementtag element, int variant);
    static UQSVGElementtag elementFromString(char const* name);
    static char const* attributeToString(UQSVGAttributetag attribute, int variant);
    static UQSVGAttributetag attributeFromString(char const* name);

    /// Frees what the lookups by name have loaded. They go on to work.
    static void staticDeinit();
};

/// Calls SVGStrings::staticDeinit() when the runtime ends.
void SVGStringsDeinit();

}
