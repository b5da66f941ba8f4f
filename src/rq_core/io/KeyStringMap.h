#pragma once

namespace qel {

/// The key alphabet of an integer trie: which bytes a key may hold, and the code that each of them has there. Bytes with the same code
/// make equal keys. One byte outside the alphabet, the terminator, has a code of its own: with it the trie ends every key.
class KeyStringMap {
public:
    /// Every byte from 2 on, each by itself.
    static KeyStringMap const defaultMap;
    /// From the blank on, letters without their case. Letters beyond ASCII are folded as Latin-1, also in UTF-8 text.
    static KeyStringMap const caseInsensitive;
    /// ASCII digits and letters.
    static KeyStringMap const lettersAndNumbers;
    /// ASCII digits and letters, "-" and ":".
    static KeyStringMap const urnMap;

    /// `table` holds the codes of the bytes from `first` to `last`; -1 forbids a byte. Null makes another defaultMap.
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
