#pragma once

#include "rq_core/iface/FontRecords.h"

namespace qel {

class FontFace;

/// A font at one size: it measures texts. You get one from a font map for each request; see FontLibrary for an example. Widths and heights
/// are in the unit of the request's size, which is often a twentieth of a point.
///
/// The strike and its face belong to the map. When you ask the map for the strike again, it may have a better face by then.
///
/// Measuring throws the number 25, as an `unsigned int`, when the font lacks a table that it needs. Fonts of a font library have them all
/// but for one: getTextMetrics() needs the table post, which some documents leave out of their fonts.
class FontStrike {
public:
    /// Keeps a copy of the request. For null that is all 0.
    FontStrike(FontFace*, GDIFONTINFOtag const*);
    /// Null when there is no memory.
    static FontStrike* New(FontFace*, GDIFONTINFOtag const*);
    virtual ~FontStrike() = default;

    /// At most 65,535 units: for longer texts ask face()->getTextWidth().
    virtual int getTextWidth(unsigned short const* text, unsigned short count);
    /// The height of a line and more. Returns 1, or 0 when the face has no font.
    virtual unsigned short getTextMetrics(GDITEXTMETRICtag*);
    /// Writes the width of each character from `first` to `last`, and returns 1; 0 when there are none.
    virtual unsigned short getCharWidths(unsigned short first, unsigned short last, short* widths);
    /// For characters below 256 this is 1 whether the font has them or not.
    virtual unsigned short hasCharacter(unsigned short character);
    /// Whether the request asks for outlined letters.
    virtual unsigned short isOutline();

    void CopyFontInfo(GDIFONTINFOtag*) const;
    GDIFONTINFOtag const& fontInfo() const { return m_info; }
    FontFace* face() const { return m_face; }

    /// It goes by all bytes of the request.
    static unsigned int MakeHash(GDIFONTINFOtag const*);
    /// The font map keeps the strike under this number: the request's hash, or the next one that is free.
    unsigned int hash() const { return m_hash; }
    void setHash(unsigned int hash) { m_hash = hash; }

    // For the font map that chose the face.

    /// `edition` is FontLibrary::edition() when the face was chosen.
    void setFace(FontFace* face, unsigned int edition)
    {
        m_face = face;
        m_edition = edition;
    }
    /// False when the map has to look for a face again. A face that setFace() didn't set always stays.
    bool isCurrent(unsigned int edition) const { return m_edition == 0 || m_edition == edition; }

    static unsigned int m_initval; ///< the seed of the hash

private:
    FontFace* m_face;
    GDIFONTINFOtag m_info{};
    unsigned int m_hash;
    unsigned int m_edition = 0;
};

}
