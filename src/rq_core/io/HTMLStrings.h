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

/// The names of HTML and their numbers. They have no variants but 0. What is not there is null, and unknown names have the number 0.
/// Any thread may look names up, but none while the runtime ends.
class HTMLStrings {
public:
    static char const* elementToString(UQHTMLElementtag element, int variant);
    static UQHTMLElementtag elementFromString(char const* name);
    static char const* attributeToString(UQHTMLAttributetag attribute, int variant);
    static UQHTMLAttributetag attributeFromString(char const* name);

    /// Frees what the lookups by name have loaded. They go on to work.
    static void staticDeinit();
};

/// Calls HTMLStrings::staticDeinit() when the runtime ends.
void HTMLStringsDeinit();

}
