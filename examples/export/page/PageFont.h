#pragma once

#include "rq_core/font/FontTrackerTTF.h"

namespace qel {
class FontLibrary;
class OutputStream;
class UQFontFaceWhite;
}

/// A font that goes with the page: the closest to Arial that is installed here, cut down to the characters that the page shows.
class PageFont {
public:
    PageFont(qel::FontLibrary&, unsigned int weight);
    /// Adds the characters of `text` to the font, and returns its bytes.
    char const* show(qel::String const& text);
    void write(qel::OutputStream&) const;

private:
    /// Has a copy of the font, with no characters but those of this page.
    qel::FontTrackerTTF m_fonts;
    qel::UQFontFaceWhite* m_font;
};
