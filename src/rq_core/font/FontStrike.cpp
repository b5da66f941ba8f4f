/*
 * Ties a face to one request. Each strike keeps a plain pointer to the face and its own copy of
 * the request, and the width and metrics calls go on to the face with the copy's size. The face
 * isn't owned, so it must outlive the measuring.
 */
#include "rq_core/font/FontStrike.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/win32v/rqcore/hash_functions.h"

#include <new>

namespace qel {

constinit unsigned int FontStrike::m_initval = 0xABCDEF34;

FontStrike::FontStrike(FontFace* face, GDIFONTINFOtag const* request)
    : m_face(face)
{
    if (request)
        m_info = *request;
    // Hashes the copy, so a null request gets the hash of an all-zero record. A font map may
    // replace the number with setHash().
    m_hash = MakeHash(&m_info);
}

FontStrike* FontStrike::New(FontFace* face, GDIFONTINFOtag const* request)
{
    return new (std::nothrow) FontStrike(face, request);
}

unsigned int FontStrike::MakeHash(GDIFONTINFOtag const* request)
{
    return SPHashMemory(request, sizeof *request, m_initval);
}

void FontStrike::CopyFontInfo(GDIFONTINFOtag* info) const
{
    if (info)
        *info = m_info;
}

int FontStrike::getTextWidth(unsigned short const* text, unsigned short count)
{
    return m_face->getTextWidth(text, count, m_info.size);
}

unsigned short FontStrike::getTextMetrics(GDITEXTMETRICtag* metrics)
{
    return m_face->getTextMetrics(metrics, m_info.size);
}

unsigned short FontStrike::getCharWidths(unsigned short first, unsigned short last, short* widths)
{
    return m_face->getCharWidths(first, last, widths, m_info.size);
}

unsigned short FontStrike::hasCharacter(unsigned short character)
{
    return m_face->hasCharacter(character);
}

unsigned short FontStrike::isOutline()
{
    constexpr unsigned int OUTLINE = 0x800;
    return (m_info.style & OUTLINE) != 0;
}

}
