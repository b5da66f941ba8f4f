#pragma once

#include <algorithm>
#include <memory>

namespace qel {

class InputStream;
class UTF8DecoderInputStream;

/// The text of a document for its parser: a window of UTF-16 units that slides or grows as the parser asks for what lies further on.
/// A position counts units from the start of the document and outlives every change of the window; a pointer into the text holds
/// until something more is read. What does not fit the grammar throws an XmlParserException.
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
    /// Replaces a unit in the window and returns the old one. That is how names and values are terminated in place.
    unsigned short setChar(int position, unsigned short unit);
    /// What lies before the position may be dropped from now on. It never moves back.
    void setSaveOffset(int position);
    /// The line feeds from `begin` up to `end`; the column is carried on over the same units.
    int countLineEnders(int begin, int end, int* column) const;

    // Reading along. Each returns the position behind what it has read. Sets and strings are ASCII.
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

    /// Begins to read. Only UTF-8 is accepted, by its byte order mark or by the start of an XML declaration.
    void initializeBuffer();
    /// Reads on. `place` lies at or behind the end of the data; returns where it is now, or null when the window has left it behind.
    unsigned short* addToBuffer(unsigned short* place);

private:
    int length() const { return static_cast<int>(m_dataEnd - m_window.get()); }
    bool readTo(int position);
    void makeRoom();
    [[noreturn]] void throwExpected(char const* before, char const* expected, char const* after, int position) const;

    InputStream& m_input;
    std::unique_ptr<UTF8DecoderInputStream> m_decoder;
    /// Has one place more than its capacity, for the 0 that always follows the data.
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
