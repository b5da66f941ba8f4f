/*
 * Walks a name table through its `...ToString` function, puts each wanted name into a trie and
 * writes that trie out as bytes. `rebuiltNameTries()` does this for the CSS, HTML and SVG tables
 * and pairs the bytes with the library's trie of the same name, so that a caller can compare the
 * two. Nothing is cached: each call builds all of them again.
 */
#pragma once

#include "rq_core/io/CSSStrings.h"
#include "rq_core/io/HTMLStrings.h"
#include "rq_core/io/IntegerTrie.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/NameTries.h"
#include "rq_core/io/SVGStrings.h"

#include <functional>
#include <string>
#include <vector>

/// The trie of a name table in its stream form, made from the names as they are now, as far as `isWanted(id, variant)`.
template<typename Id>
std::string trieOf(char const* (*nameOf)(Id id, int variant), std::function<bool(int, int)> const& isWanted = [](int, int) { return true; })
{
    qel::IntegerTrie trie(0, qel::KeyStringMap::defaultMap, nullptr);
    // Ids must run from 1 without gaps, and so must variants from 0: a null name ends the walk,
    // and whatever came after it would be missing from the trie.
    for (int id = 1; nameOf(static_cast<Id>(id), 0); ++id) {
        for (int variant = 0; char const* const name = nameOf(static_cast<Id>(id), variant); ++variant) {
            if (isWanted(id, variant))
                trie.put(name, id);
        }
    }
    qel::StringOutputStream stream;
    trie.write(stream);
    // The length is passed along because the stream form may contain zero bytes, which would cut
    // the string short.
    return std::string(stream.text().value(), static_cast<std::size_t>(stream.text().length()));
}

struct RebuiltNameTrie {
    char const* name;
    // Only a reference, so the trie must outlive this entry; `bytes` is its own copy.
    qel::NameTrie const& committed;
    std::string bytes;
};

inline std::vector<RebuiltNameTrie> rebuiltNameTries()
{
    return {
        {"CSS_AT_RULE_TRIE", qel::CSS_AT_RULE_TRIE, trieOf(qel::CSSStrings::atRuleToString)},
        {"CSS_PROPERTY_TRIE", qel::CSS_PROPERTY_TRIE, trieOf(qel::CSSStrings::propertyToString)},
        {"CSS_VALUE_TRIE", qel::CSS_VALUE_TRIE, trieOf(qel::CSSStrings::valueToString)},
        {"HTML_ELEMENT_TRIE", qel::HTML_ELEMENT_TRIE, trieOf(qel::HTMLStrings::elementToString)},
        {"HTML_ATTRIBUTE_TRIE", qel::HTML_ATTRIBUTE_TRIE, trieOf(qel::HTMLStrings::attributeToString)},
        {"SVG_ELEMENT_TRIE", qel::SVG_ELEMENT_TRIE, trieOf(qel::SVGStrings::elementToString)},
        {"SVG_ATTRIBUTE_TRIE", qel::SVG_ATTRIBUTE_TRIE, trieOf(qel::SVGStrings::attributeToString)},
    };
}
