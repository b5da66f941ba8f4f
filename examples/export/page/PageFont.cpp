/*
 * Finds a font by name and weight, notes which characters the page shows with it, and writes it as
 * a WOFF file. Each text has to go through show() before write().
 */
#include "PageFont.h"

#include "formatted.h"

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/util/Exception.h"

using namespace qel;

PageFont::PageFont(FontLibrary& library, unsigned int weight)
{
    GDIFONTINFOtag request{};
    setFaceName(request.faceName, "Arial");
    setFaceName(request.defaultFaceName, "Liberation Sans");
    request.charset = CHARSET_UNICODE;
    request.weight = weight;
    FontStrike const* const strike = library.fontMap()->provideFontStrike(&request);
    m_font = m_fonts.getFontFace(m_fonts.addFontFace(strike->face()))->getWhiteInterface();
}

// Returns the text unchanged, so a call can stand where the text is printed. The pointer belongs
// to `text` and is valid only as long as that is.
char const* PageFont::show(String const& text)
{
    WString const units = decoded(text);
    for (int i = 0; i < units.length(); ++i)
        m_font->setUsedCharacter(units.value()[i]);
    return text.value();
}

void PageFont::write(OutputStream& output) const
{
    if (unsigned int const code = m_font->write(output, TTFFile::FORMAT_WOFF))
        throw Exception(code, "The font can't be read any more");
}
