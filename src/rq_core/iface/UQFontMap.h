#pragma once

#include "rq_core/iface/FontRecords.h"

class TTFFont;

namespace qel {

class FontFace;
class FontStrike;

/// Finds fonts: provideFontStrike() answers a request with a strike, which is a face in the size that was asked for. Faces and strikes
/// belong to the map. Only one thread at a time may use a map and the font library behind it.
class UQFontMap {
public:
    /// Copies a face of another map and returns its font id. A face with this id that is there already stays as it is.
    virtual unsigned int addFontFace(FontFace*) = 0;
    /// Null when there is no face with this font id.
    virtual FontFace* getFontFace(unsigned int id) = 0;
    /// Only a strike that was provided before; else null.
    virtual FontStrike* getFontStrike(GDIFONTINFOtag const*) = 0;
    /// Gives the request a strike of this face. The strike that it had before is deleted.
    virtual FontStrike* swapFontStrike(GDIFONTINFOtag const*, FontFace*) = 0;
    virtual FontFace* findFontFace(GDIFONTINFOtag const*) = 0;
    /// The answer to a request. Null when there is no face at all.
    virtual FontStrike* provideFontStrike(GDIFONTINFOtag const*) = 0;
    virtual unsigned int sizeFontFace() = 0;
    virtual unsigned int sizeFontStrike() = 0;
    // In the maps of this library these two and deleteFontFace() do nothing: see FontLibrary::removeFont().
    virtual unsigned int embedFonts() = 0;
    virtual unsigned short removeFont(unsigned int uniqueFontId) = 0;

    /// Keeps a copy for getFontOptions(). Neither the map nor its font library goes by it.
    virtual void setFontOptions(FONTOPTIONSOStag* options) { m_options = *options; }
    /// Returns the map's own record. The argument isn't used.
    virtual FONTOPTIONSOStag* getFontOptions(FONTOPTIONSOStag*) { return &m_options; }

    virtual unsigned int deleteFontFace(FontFace*) = 0;
    virtual ~UQFontMap() = default;
    virtual unsigned short peekFontFace(unsigned int id) = 0;
    /// False for a map that brings its own fonts: its font library then searches no directories.
    virtual bool needsFontEnumeration() = 0;
    virtual unsigned short enumerate() = 0;
    virtual FontFace* newFontFace(GDIFONTINFOtag const*, TTFFont*, int cmapIndex, int id) = 0;
    virtual FontStrike* newFontStrike(GDIFONTINFOtag const*, FontFace*) = 0;
    /// The map owns the strike from now on, unless its request has one already: then the new one stays the caller's. Returns its key,
    /// 0xFFFFFFFF for null.
    virtual unsigned int addFontStrike(FontStrike*) = 0;
    virtual unsigned short peekFontStrike(unsigned int hash) = 0;

private:
    FONTOPTIONSOStag m_options{};
};

}
