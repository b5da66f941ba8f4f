/*
 * Gives MarkupStrings.inc the class, enums, name lists and other identifiers for SVG; the macros
 * must precede the include.
 */
#include "rq_core/io/SVGStrings.h"

#define STRINGS SVGStrings
#define DEINIT SVGStringsDeinit
#define ELEMENT UQSVGElementtag
#define ELEMENT_NAMES "rq_core/io/names/SVGElements.inc"
#define ELEMENT_TRIE SVG_ELEMENT_TRIE
#define ATTRIBUTE UQSVGAttributetag
#define ATTRIBUTE_NAMES "rq_core/io/names/SVGAttributes.inc"
#define ATTRIBUTE_TRIE SVG_ATTRIBUTE_TRIE
#include "rq_core/io/MarkupStrings.inc"
