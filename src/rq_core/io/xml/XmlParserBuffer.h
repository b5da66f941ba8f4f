#pragma once

#include <algorithm>
#include <memory>

namespace qel {

class InputStream;
class UTF8DecoderInputStream;

/// The text of a document for XmlParser, in UTF-16. Only a part of it is in memory, the window, which moves on or grows as text further on
/// is asked for. A position counts units from the start of the document and stays good; a pointer into the text is good until more is read.
/// Text that is not as required throws an XmlParserException.
class XmlParserBuffer {
public:
    /// Reads nothing yet. The stream stays with the caller and is not closed.
    explicit XmlParserBuffer(InputStream& input);
    XmlParserBuffer(XmlParserBuffer const&) = delete;
    XmlParserBuffer& operator=(XmlParserBuffer const&) = delete;
    virtual ~XmlParserBuffer();

    /// Whether the document has a unit at the position, which is read if need be.
    bool hasUnit(int position) { return position - m_windowStart < length() || readTo(position); }
    /// The unit at the position; 0 at the end of the document.
    unsigned short unitAt(int position) { return hasUnit(position) ? *textAt(position) : 0; }
    /// The text from the position on, or null when the window has left it behind.
    unsigned short* textAt(int position) const { return position < m_windowStart ? nullptr : m_window.get() + (position - m_windowStart); }
    /// Replaces a unit in the window and returns the old one. With it the parser puts a zero behind names and values.
    unsigned short setChar(int position, unsigned short unit);
    /// Text before the position may be dropped from now on. The position must not be smaller than the last one (code 15).
    void setSaveOffset(int position);
    /// The line feeds from `begin` up to `end`; the column is carried on over the same units.
    int countLineEnders(int begin, int end, int* column) const;

    // Each of these reads from the position on and returns the position behind what it has read. Sets and strings are ASCII.
    /// Up to the first unit for which `stops(unit)` is true, or to the end of the document.
    template<typename Stops>
    int findUnit(int position, Stops stops);
    /// Up to the first unit that is in the set, or with `inSet` false to the first that is not.
    int skipChars(int position, char const* set, bool inSet);
    int skipOptionalWhitespace(int position);
    int skipRequiredWhitespace(int position);
    int skipRequiredChar(int position, unsigned short unit);
    int skipRequiredChar(int position, char const* set);
    int skipRequiredString(int position, char const* text);
    /// Returns the place of the string itself.
    int findRequiredString(int position, char const* text);
    bool matchString(int position, char const* text);
    /// Whether the string is all there is between the positions.
    bool matchString(int begin, int end, char const* text);
    /// A value in quotes of either kind. `begin` and `end` receive its place; `required` is what it must be. All three may be null.
    int parseQuotedString(int position, int* begin, int* end, char const* required);
    /// The message gets the line and column of the position.
    [[noreturn]] void throwParserException(char const* message, int position) const;

    /// Begins to read. The document must begin with the byte order mark of UTF-8 or with "<?xm", else it throws code 15.
    void initializeBuffer();
    /// Reads more. `place` lies at or behind the end of the data; returns where that place is now, or null when it is no longer there.
    unsigned short* addToBuffer(unsigned short* place);

private:
    int length() const { return static_cast<int>(m_dataEnd - m_window.get()); }
    bool readTo(int position);
    void makeRoom();
    [[noreturn]] void throwExpected(char const* before, char const* expected, char const* after, int position) const;

    InputStream& m_input;
    std::unique_ptr<UTF8DecoderInputStream> m_decoder;
    /// Has room for one unit more than its capacity: a 0 always follows the data.
    std::unique_ptr<unsigned short[]> m_window;
    unsigned short* m_dataEnd = nullptr;
    int m_capacity = 32768;
    int m_windowStart = 0;
    int m_saveOffset = 0;
    bool m_isEndOfInput = false;
    // Where the save offset stands.
    int m_line = 0;
    int m_column = 0;
};

template<typename Stops>
int XmlParserBuffer::findUnit(int position, Stops stops)
{
    while (hasUnit(position)) {
        unsigned short const* const begin = textAt(position);
        unsigned short const* const end = m_dataEnd;
        unsigned short const* const found = std::find_if(begin, end, stops);
        position += static_cast<int>(found - begin);
        if (found != end)
            break;
    }
    return position;
}

}
