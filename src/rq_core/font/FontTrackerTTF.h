#pragma once

#include "rq_core/font/FontTracker.h"

namespace qel {

/// The font map of a font library: ask it for fonts with provideFontStrike(). One without a library keeps the fonts that a document embeds;
/// both are shown at FontLibrary.
class FontTrackerTTF : public FontTracker {
public:
    /// The strike for a request, which stays the map's. Null when there is no font at all. Without a font library only strikes are found
    /// that the map has already.
    FontStrike* provideFontStrike(GDIFONTINFOtag const*) override;

    /// Registers a face that goes by one record of the font's table cmap, and gives it the next free font id. The font stays yours and must
    /// live as long as the map. Null without a font library.
    FontFace* takeFont(GDIFONTINFOtag*, TTFFont*, int cmapIndex);
    /// A strike for a font file that the library hasn't searched. You own it. Null when that is no font, or without a font library; throws
    /// the number 25 when the font lacks the table cmap, name or OS/2. Each call registers new faces, which other requests may get, too.
    FontStrike* getStrikeFromFile(unsigned char const* path, short size);
};

}
