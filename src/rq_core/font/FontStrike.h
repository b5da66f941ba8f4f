#pragma once

#include "rq_core/iface/FontRecords.h"

namespace qel {

class FontFace;

/// A face at one request: the answer that a font map gives. It measures at the request's size. The face belongs to the map, which may put
/// a better one in its place when it is asked for the strike again.
///
/// Measuring throws the number 25, as an `unsigned int`, when the font lacks a table that it needs. The faces of a font library have all
/// that widths need; getTextMetrics() also needs the table post, which some documents leave out of their fonts.
class FontStrike {
public:
    /// Without a request its copy is all 0.
    FontStrike(FontFace*, GDIFONTINFOtag const*);
    /// Null when it can't be made.
    static FontStrike* New(FontFace*, GDIFONTINFOtag const*);
    virtual ~FontStrike() = default;

    virtual int getTextWidth(unsigned short const* text, unsigned short count);
    virtual unsigned short getTextMetrics(GDITEXTMETRICtag*);
    /// The widths of all characters from `first` to `last`. 0 when there are none.
    virtual unsigned short getCharWidths(unsigned short first, unsigned short last, short* widths);
    virtual unsigned short hasCharacter(unsigned short character);
    virtual unsigned short isOutline();

    void CopyFontInfo(GDIFONTINFOtag*) const;
    GDIFONTINFOtag const& fontInfo() const { return m_info; }
    FontFace* face() const { return m_face; }

    /// Of all the request's bytes.
    static unsigned int MakeHash(GDIFONTINFOtag const*);
    /// The key under which the map files the strike: the request's hash, or the next one that is free.
    unsigned int hash() const { return m_hash; }
    void setHash(unsigned int hash) { m_hash = hash; }

    /// For the map that chose the face: `edition` is that of its font library's answers.
    void setFace(FontFace* face, unsigned int edition)
    {
        m_face = face;
        m_edition = edition;
    }
    /// False when the map has to look for the face again. A face that somebody else chose stays.
    bool isCurrent(unsigned int edition) const { return m_edition == 0 || m_edition == edition; }

    static unsigned int m_initval; ///< the seed of the hash

private:
    FontFace* m_face;
    GDIFONTINFOtag m_info{};
    unsigned int m_hash;
    unsigned int m_edition = 0;
};

}
