#pragma once

enum UQHTMLElementtag : int {
    UQHTMLELEMENT_UNKNOWN,
#define NAME(id, ...) UQHTMLELEMENT_##id,
#include "rq_core/io/names/HTMLElements.inc"
};

enum UQHTMLAttributetag : int {
    UQHTMLATTRIBUTE_UNKNOWN,
#define NAME(id, ...) UQHTMLATTRIBUTE_##id,
#include "rq_core/io/names/HTMLAttributes.inc"
};

namespace qel {

/// The names of HTML: UQHTMLELEMENT_DIV is "div", and back. `variant` is always 0. What is not there is null, and an unknown name gives 0.
/// Names are in lower case: "DIV" is unknown. All threads may look names up, except while the runtime ends.
class HTMLStrings {
public:
    static char const* elementToString(UQHTMLElementtag element, int variant);
    static UQHTMLElementtag elementFromString(char const* name);
    static char const* attributeToString(UQHTMLAttributetag attribute, int variant);
    static UQHTMLAttributetag attributeFromString(char const* name);

    /// Frees the memory of the lookups by name. The next lookup takes it again.
    static void staticDeinit();
};

/// Calls HTMLStrings::staticDeinit() when the runtime ends.
void HTMLStringsDeinit();

}
