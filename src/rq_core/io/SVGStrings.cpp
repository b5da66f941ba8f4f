#include "rq_core/io/SVGStrings.h"

#include "rq_core/io/NameTries.h"
#include "rq_core/io/StringTable.h"

#include <iterator>

namespace qel {

namespace {

#define NAME(id, ...) constexpr STRTBL_VARIANTtag ELEMENT_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/SVGElements.inc"
#define NAME(id, ...) constexpr STRTBL_VARIANTtag ATTRIBUTE_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/SVGAttributes.inc"

constexpr STRTBL_ENTRYtag ELEMENTS[] = {
    {},
#define NAME(id, ...) {std::size(ELEMENT_##id), ELEMENT_##id},
#include "rq_core/io/names/SVGElements.inc"
};
constexpr STRTBL_ENTRYtag ATTRIBUTES[] = {
    {},
#define NAME(id, ...) {std::size(ATTRIBUTE_##id), ATTRIBUTE_##id},
#include "rq_core/io/names/SVGAttributes.inc"
};

// Loaded by the first lookup.
constinit IntegerTrie* s_elementTrie = nullptr;
constinit IntegerTrie* s_attributeTrie = nullptr;

}

char const* SVGStrings::elementToString(UQSVGElementtag element, int variant)
{
    return StringTable::toString(element, variant, ELEMENTS, std::size(ELEMENTS));
}

UQSVGElementtag SVGStrings::elementFromString(char const* name)
{
    return static_cast<UQSVGElementtag>(StringTable::fromString(name, &s_elementTrie, SVG_ELEMENT_TRIE, SVGStringsDeinit));
}

char const* SVGStrings::attributeToString(UQSVGAttributetag attribute, int variant)
{
    return StringTable::toString(attribute, variant, ATTRIBUTES, std::size(ATTRIBUTES));
}

UQSVGAttributetag SVGStrings::attributeFromString(char const* name)
{
    return static_cast<UQSVGAttributetag>(StringTable::fromString(name, &s_attributeTrie, SVG_ATTRIBUTE_TRIE, SVGStringsDeinit));
}

void SVGStrings::staticDeinit()
{
    StringTable::destroyTrie(&s_elementTrie);
    StringTable::destroyTrie(&s_attributeTrie);
}

void SVGStringsDeinit()
{
    SVGStrings::staticDeinit();
}

}
