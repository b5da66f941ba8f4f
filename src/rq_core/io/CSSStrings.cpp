#include "rq_core/io/CSSStrings.h"

#include "rq_core/io/NameTries.h"
#include "rq_core/io/StringTable.h"

#include <iterator>

namespace qel {

namespace {

#define NAME(id, ...) constexpr STRTBL_VARIANTtag AT_RULE_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/CSSAtRules.inc"
#define NAME(id, ...) constexpr STRTBL_VARIANTtag PROPERTY_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/CSSProperties.inc"
#define NAME(id, ...) constexpr STRTBL_VARIANTtag VALUE_##id[] = {__VA_ARGS__};
#include "rq_core/io/names/CSSValues.inc"

constexpr STRTBL_ENTRYtag AT_RULES[] = {
    {},
#define NAME(id, ...) {std::size(AT_RULE_##id), AT_RULE_##id},
#include "rq_core/io/names/CSSAtRules.inc"
};
constexpr STRTBL_ENTRYtag PROPERTIES[] = {
    {},
#define NAME(id, ...) {std::size(PROPERTY_##id), PROPERTY_##id},
#include "rq_core/io/names/CSSProperties.inc"
};
constexpr STRTBL_ENTRYtag VALUES[] = {
    {},
#define NAME(id, ...) {std::size(VALUE_##id), VALUE_##id},
#include "rq_core/io/names/CSSValues.inc"
};

// Loaded by the first lookup.
constinit IntegerTrie* s_atRuleTrie = nullptr;
constinit IntegerTrie* s_propertyTrie = nullptr;
constinit IntegerTrie* s_valueTrie = nullptr;

}

char const* CSSStrings::atRuleToString(UQCSSAtRuletag rule, int variant)
{
    return StringTable::toString(rule, variant, AT_RULES, std::size(AT_RULES));
}

UQCSSAtRuletag CSSStrings::atRuleFromString(char const* name)
{
    return static_cast<UQCSSAtRuletag>(StringTable::fromString(name, &s_atRuleTrie, CSS_AT_RULE_TRIE, CSSStringsDeinit));
}

char const* CSSStrings::propertyToString(UQCSSPropertytag property, int variant)
{
    return StringTable::toString(property, variant, PROPERTIES, std::size(PROPERTIES));
}

char const* CSSStrings::propertyComment(UQCSSPropertytag property, int variant)
{
    return StringTable::toComment(property, variant, PROPERTIES, std::size(PROPERTIES));
}

UQCSSPropertytag CSSStrings::propertyFromString(char const* name)
{
    return static_cast<UQCSSPropertytag>(StringTable::fromString(name, &s_propertyTrie, CSS_PROPERTY_TRIE, CSSStringsDeinit));
}

char const* CSSStrings::valueToString(UQCSSValuetag value, int variant)
{
    return StringTable::toString(value, variant, VALUES, std::size(VALUES));
}

UQCSSValuetag CSSStrings::valueFromString(char const* name)
{
    return static_cast<UQCSSValuetag>(StringTable::fromString(name, &s_valueTrie, CSS_VALUE_TRIE, CSSStringsDeinit));
}

void CSSStrings::staticDeinit()
{
    StringTable::destroyTrie(&s_atRuleTrie);
    StringTable::destroyTrie(&s_propertyTrie);
    StringTable::destroyTrie(&s_valueTrie);
}

void CSSStringsDeinit()
{
    CSSStrings::staticDeinit();
}

}
