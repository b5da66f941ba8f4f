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

/// The names of SVG: UQSVGELEMENT_RECT is "rect", and back. `variant` is always 0. What is not there is null, and an unknown name gives 0.
/// All threads may look names up, except while the runtime ends.
class SVGStrings {
public:
    static char const* elementToString(UQSVGElementtag element, int variant);
    static UQSVGElementtag elementFromString(char const* name);
    static char const* attributeToString(UQSVGAttributetag attribute, int variant);
    static UQSVGAttributetag attributeFromString(char const* name);

    /// Frees the memory of the lookups by name. The next lookup takes it again.
    static void staticDeinit();
};

/// Calls SVGStrings::staticDeinit() when the runtime ends.
void SVGStringsDeinit();

}
