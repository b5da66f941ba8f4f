#pragma once

enum UQCSSAtRuletag : int {
    UQCSSATRULE_UNKNOWN,
#define NAME(id, ...) UQCSSATRULE_##id,
#include "rq_core/io/names/CSSAtRules.inc"
};

enum UQCSSPropertytag : int {
    UQCSSPROPERTY_UNKNOWN,
#define NAME(id, ...) UQCSSPROPERTY_##id,
#include "rq_core/io/names/CSSProperties.inc"
};

enum UQCSSValuetag : int {
    UQCSSVALUE_UNKNOWN,
#define NAME(id, ...) UQCSSVALUE_##id,
#include "rq_core/io/names/CSSValues.inc"
};

namespace qel {

/// The names of CSS: UQCSSPROPERTY_COLOR is "color", and back. Variant 0 is the standard name. From 1 on a property can have names for
/// single browsers, each with a comment that says which. What is not there is null, and an unknown name gives 0. Names are in lower case:
/// "COLOR" is unknown. All threads may look names up, except while the runtime ends.
class CSSStrings {
public:
    static char const* atRuleToString(UQCSSAtRuletag rule, int variant);
    static UQCSSAtRuletag atRuleFromString(char const* name);
    static char const* propertyToString(UQCSSPropertytag property, int variant);
    static char const* propertyComment(UQCSSPropertytag property, int variant);
    static UQCSSPropertytag propertyFromString(char const* name);
    static char const* valueToString(UQCSSValuetag value, int variant);
    static UQCSSValuetag valueFromString(char const* name);

    /// Frees the memory of the lookups by name. The next lookup takes it again.
    static void staticDeinit();
};

/// Calls CSSStrings::staticDeinit() when the runtime ends.
void CSSStringsDeinit();

}
