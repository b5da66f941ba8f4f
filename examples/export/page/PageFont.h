#pragma once

namespace qel {
class FontLibrary;
class OutputStream;
class UQFontFaceWhite;
}

/// A font that goes with the page: the closest to Georgia that is installed here, cut down to the characters that the page shows.
class PageFont {
public:
    /// Without a library there is no font.
    PageFont(qel::FontLibrary*, unsigned int weight);
    bool isThere() const { return m_font; }
    /// Keeps the text's characters. Returns the text.
    char const* show(char const* text);
    void write(qel::OutputStream&) const;

private:
    qel::UQFontFaceWhite* m_font = nullptr;
};
