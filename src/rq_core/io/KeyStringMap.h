#pragma once

namespace qel {

/// The key alphabet of an IntegerTrie: the bytes that a key may hold, and a code for each. To the trie, bytes with the same code are the
/// same. One byte that no key may hold, the terminator, has a code as well: the trie puts it behind every key.
class KeyStringMap {
public:
    /// Every byte from 2 on, each with a code of its own.
    static KeyStringMap const defaultMap;
    /// Every byte from the blank on, upper and lower case being the same. Bytes beyond ASCII count as Latin-1: not for UTF-8.
    static KeyStringMap const caseInsensitive;
    /// ASCII digits and letters.
    static KeyStringMap const lettersAndNumbers;
    /// ASCII digits and letters, "-" and ":".
    static KeyStringMap const urnMap;

    /// `table` holds the codes, from 1 on, of the bytes from `first` to `last`; -1 forbids a byte. Null makes another defaultMap.
    KeyStringMap(int const* table, unsigned char first, unsigned char last);

    /// -1 for a byte that no key may hold. Zero is such a byte.
    int charToCode(char c) const { return m_codes[static_cast<unsigned char>(c)]; }
    /// The lowest byte with this code, or 0.
    char codeToChar(int code) const;
    /// The lowest and the highest code, the terminator's included.
    int minCode() const { return m_minCode; }
    int maxCode() const { return m_maxCode; }
    char terminator() const { return static_cast<char>(m_terminator); }

private:
    constexpr KeyStringMap() = default;
    static constexpr KeyStringMap build(int const* table, int first, int last);
    constexpr void chooseTerminator(int lowest, int highest);

    int m_codes[256] = {};
    int m_minCode = 0;
    int m_maxCode = 0;
    unsigned char m_terminator = 0;
};

}
