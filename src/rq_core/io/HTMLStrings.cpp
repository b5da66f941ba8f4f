#include "rq_core/io/HTMLStrings.h"

#include "rq_core/io/NameTries.h"
#include "rq_core/io/StringTable.h"

#include <iterator>

namespace qel {

namespace {

#define NAME(id, ...) constexpr STRTBL_VARIANTtag ELEMENT_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/HTMLElements.inc"
#define NAME(id, ...) constexpr STRTBL_VARIANTtag ATTRIBUTE_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/HTMLAttributes.inc"

constexpr STRTBL_ENTRYtag ELEMENTS[] = {
    {},
#define NAME(id, ...) {std::size(ELEMENT_##id), ELEMENT_##id},
#include "rq_core/io/names/HTMLElements.inc"
};
constexpr STRTBL_ENTRYtag ATTRIBUTES[] = {
    {},
#define NAME(id, ...) {std::size(ATTRIBUTE_##id), ATTRIBUTE_##id},
#include "rq_core/io/names/HTMLAttributes.inc"
};

// Loaded by the first lookup.
constinit IntegerTrie* s_elementTrie = nullptr;
constinit IntegerTrie* s_attributeTrie = nullptr;

}

char const* HTMLStrings::elementToString(UQHTMLElementtag element, int variant)
{
    return StringTable::toString(element, variant, ELEMENTS, std::size(ELEMENTS));
}

UQHTMLElementtag HTMLStrings::elementFromString(char const* name)
{
    return static_cast<UQHTMLElementtag>(StringTable::fromString(name, &s_elementTrie, HTML_ELEMENT_TRIE, HTMLStringsDeinit));
}

char const* HTMLStrings::attributeToString(UQHTMLAttributetag attribute, int variant)
{
    return StringTable::toString(attribute, variant, ATTRIBUTES, std::size(ATTRIBUTES));
}

UQHTMLAttributetag HTMLStrings::attributeFromString(char const* name)
{
    return static_cast<UQHTMLAttributetag>(StringTable::fromString(name, &s_attributeTrie, HTML_ATTRIBUTE_TRIE, HTMLStringsDeinit));
}

void HTMLStrings::staticDeinit()
{
    StringTable::destroyTrie(&s_elementTrie);
    StringTable::destroyTrie(&s_attributeTrie);
}

void HTMLStringsDeinit()
{
    HTMLStrings::staticDeinit();
}

}
