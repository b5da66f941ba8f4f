#include "rq_core/io/HTMLStrings.h"

#define STRINGS HTMLStrings
#define DEINIT HTMLStringsDeinit
#define ELEMENT UQHTMLElementtag
#define ELEMENT_NAMES "rq_core/io/names/HTMLElements.inc"
#define ELEMENT_TRIE HTML_ELEMENT_TRIE
#define ATTRIBUTE UQHTMLAttributetag
#define ATTRIBUTE_NAMES "rq_core/io/names/HTMLAttributes.inc"
#define ATTRIBUTE_TRIE HTML_ATTRIBUTE_TRIE
#include "rq_core/io/MarkupStrings.inc"
