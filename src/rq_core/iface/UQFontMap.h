#pragma once

#include "rq_core/iface/FontRecords.h"

class TTFFont;

namespace qel {

class FontFace;
class FontStrike;

/// Who needs fonts asks here: for a face, or for a strike, which is a face at one request. All of them stay the map's. One thread at a time
/// uses a map and the font library behind it.
class UQFontMap {
public:
    /// Copies a face of another map and returns its font id. A face with this id that is there already stays as it is.
    virtual unsigned int addFontFace(FontFace*) = 0;
    /// Null when there is no face with this font id.
    virtual FontFace* getFontFace(unsigned int id) = 0;
    /// Only a strike that was provided before; else null.
    virtual FontStrike* getFontStrike(GDIFONTINFOtag const*) = 0;
    /// Gives the request a strike of this face, in place of one that it may have had, which is deleted.
    virtual FontStrike* swapFontStrike(GDIFONTINFOtag const*, FontFace*) = 0;
    virtual FontFace* findFontFace(GDIFONTINFOtag const*) = 0;
    /// The answer to a request. Null when there is no face at all.
    virtual FontStrike* provideFontStrike(GDIFONTINFOtag const*) = 0;
    virtual unsigned int sizeFontFace() = 0;
    virtual unsigned int sizeFontStrike() = 0;
    virtual unsigned int embedFonts() = 0;
    virtual unsigned short removeFont(unsigned int uniqueFontId) = 0;

    /// The options are the map's users' own: neither the map nor its font library reads them here.
    virtual void setFontOptions(FONTOPTIONSOStag* options) { m_options = *options; }
    /// The map's own record; the argument stays as it is.
    virtual FONTOPTIONSOStag* getFontOptions(FONTOPTIONSOStag*) { return &m_options; }

    virtual unsigned int deleteFontFace(FontFace*) = 0;
    virtual ~UQFontMap() = default;
    virtual unsigned short peekFontFace(unsigned int id) = 0;
    /// False for a map that brings its own fonts: its font library then searches no directories.
    virtual bool needsFontEnumeration() = 0;
    virtual unsigned short enumerate() = 0;
    virtual FontFace* newFontFace(GDIFONTINFOtag const*, TTFFont*, int cmapIndex, int id) = 0;
    virtual FontStrike* newFontStrike(GDIFONTINFOtag const*, FontFace*) = 0;
    /// Takes the strike over and returns the key that it is filed under, 0xFFFFFFFF for null. When its request has a strike already, the
    /// new one stays the caller's.
    virtual unsigned int addFontStrike(FontStrike*) = 0;
    virtual unsigned short peekFontStrike(unsigned int hash) = 0;

private:
    FONTOPTIONSOStag m_options{};
};

}
