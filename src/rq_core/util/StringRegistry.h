#pragma once

#include "rq_core/util/ArrayList.h"
#include "rq_core/util/WString.h"

namespace qel {

/// A text of a StringRegistry, equal only to itself.
class RegisteredString : public WString {
public:
    RegisteredString(unsigned short const* text)
        : WString(text)
    {
    }
    RegisteredString(RegisteredString const&) = delete;
    RegisteredString& operator=(RegisteredString const&) = delete;

    using WString::equals;
    bool equals(Object const& other) const override { return this == &other; }
    // Without this one the base would compare the texts.
    bool equals(AbstractString const& other) const { return this == &other; }

private:
    friend class StringRegistry;

    // Where the tree goes on: places in the registry's list, -1 for none.
    int m_next[2] = {-1, -1};
};

/// Keeps one object for each text: registerString() returns the same one for equal texts, so that comparing pointers is enough.
/// The strings live as long as the registry. One thread at a time may register; any thread may read the strings.
class StringRegistry {
public:
    StringRegistry() = default;
    virtual ~StringRegistry() = default;

    RegisteredString const& registerString(unsigned short const* text);
    RegisteredString const& registerString(WString const& text) { return registerString(text.value()); }

private:
    // A search tree with its root at place 0. Each level goes by one bit of the text's hash, so it is flat even when sorted texts come in.
    OwningList<RegisteredString> m_strings;
    RegisteredString m_empty{nullptr};
};

}
