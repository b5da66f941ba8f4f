#pragma once

#include "rq_core/font/FontTracker.h"

namespace qel {

/// The font map of a font library: it makes the faces of TrueType fonts, and asks the library for a request that is new.
class FontTrackerTTF : public FontTracker {
public:
    FontStrike* provideFontStrike(GDIFONTINFOtag const*) override;

    /// Registers a face for one cmap record of a font, with the next free font id. Null without a font library.
    FontFace* takeFont(GDIFONTINFOtag*, TTFFont*, int cmapIndex);
    /// A strike for a font that is not among the library's, or null. The caller owns the strike; each call registers new faces, which other
    /// requests may find, too.
    FontStrike* getStrikeFromFile(unsigned char const* path, short size);
};

}
