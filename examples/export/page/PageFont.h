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
    /// Keeps the text's characters. Returns the text.
    char const* show(char const* text);
    void write(qel::OutputStream&) const;

private:
    /// Has a copy of the font, so that the characters of other documents stay out.
    qel::FontTrackerTTF m_fonts;
    qel::UQFontFaceWhite* m_font;
};
