#pragma once

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/FontStrike.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/xml/XmlOutputStream.h"
#include "rq_core/style/CSSFontStack.h"
#include "rq_core/style/Style.h"
#include "rq_core/vector/VRect.h"
#include "svg/Base64.h"
#include "svg/SvgPage.h"

#include <algorithm>
#include <cmath>
#include <set>

/// Draws texts on an SvgPage, each as one upright line, in the closest fonts that the font library has. Characters that such a font lacks
/// come from others. The picture contains all these fonts, so that it looks the same everywhere. Only letters that join or combine, such as
/// Arabic and Hindi ones, and characters beyond U+FFFF are shown in fonts of the reader.
///
///     #include "rq_core/composition/TextGlyph.h"
///     #include "rq_core/util/Utf16Literal.h"
///     #include "svg/SvgVect.h"
///
///     std::unique_ptr<qel::FontLibrary> const fonts(qel::FontLibrary::New({}, nullptr));
///     SvgVect page;
///     SvgText text(page, *fonts);
///     qel::TextGlyph words(qel::utf16<u"Grüße">, qel::TextObject::NO_LENGTH, text, 1, 1, 1, 0, 0);
///     words.render(10, 10, UQALIGNPOINT_TOP_LEFT);
///     text.embedFonts();
///     page.save("page.svg", 100, 40);
class SvgText : public qel::UQTextProxy {
public:
    /// `page` and `fonts` must outlive this object.
    SvgText(SvgPage& page, qel::FontLibrary& fonts)
        : m_page(page)
        , m_fonts(fonts)
    {
    }

    void* createTextAtPoint(
        int, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const& style, UQHorizAligntag) override
    {
        GDIFONTINFOtag const request = requestFor(style.font());
        Strikes strikes = {m_fonts.fontMap()->provideFontStrike(&request)};
        GDITEXTMETRICtag metrics;
        if (!strikes[0] || !strikes[0]->getTextMetrics(&metrics))
            return nullptr;
        extent.setSize(pixels(widthOf(text, length, request, strikes)), pixels(metrics.height));
        extent.setAscent(pixels(metrics.ascent));
        auto line = std::make_unique<Line>(Line{{text, 0, static_cast<int>(length)}, extent.ascent().value(), {}});
        for (qel::FontStrike const* const strike : strikes)
            line->fontIds.push_back(m_embedded.addFontFace(strike->face()));
        return line.release();
    }
    void displayTextAtPoint(void* text, qel::VRect const& box, qel::CharStyle const& style) override
    {
        auto const& [words, ascent, fontIds] = *static_cast<Line*>(text);
        for (int i = 0; i < words.length(); ++i)
            embed(words.value()[i], fontIds);
        std::string families;
        for (unsigned int const id : fontIds)
            families += nameOf(id) + ",";

        qel::Font const& font = style.font();
        qel::String css(font.style() == UQFONTSTYLE_NORMAL ? "font:" : "font:italic ");
        css.appendInteger(font.weight()).append(' ').appendDouble(font.absSize() / TWIPS_PER_PIXEL).append("px ");
        qel::CSSFontStack::fontFamilyToFontStack(font.name(), families.c_str(), css);
        css.append(';').append(writtenCSS(UQCSSPROPERTY_FILL, *style.textBrush()).c_str());
        auto const [x, y] = box.corners()[0];
        qel::StringOutputStream element;
        qel::XmlOutputStream xml(element);
        xml.startElement("text");
        xml.attribute("", "x", qel::WString::valueOf(x));
        xml.attribute("", "y", qel::WString::valueOf(y + ascent));
        xml.attribute("", "style", css);
        xml.text(words.value());
        xml.endElement("text");
        xml.close();
        m_page.draw(element.text().value());
    }
    void destroyTextAtPoint(void* text) override { delete static_cast<Line*>(text); }

    /// Adds the fonts to the picture, cut down to the characters that it shows. Call it once, when everything is drawn.
    void embedFonts()
    {
        std::string css;
        for (unsigned int const id : m_shownFonts) {
            qel::StringOutputStream file;
            if (!embeddedFont(id).isEmbeddable() || embeddedFont(id).write(file, TTFFile::FORMAT_WOFF) != 0)
                continue;
            std::string_view const bytes(file.text().value(), static_cast<std::size_t>(file.text().length()));
            css += "@font-face{font-family:" + nameOf(id) + ";src:url(data:font/woff;base64," + base64(bytes) + ")}";
        }
        m_page.draw("<style>text{white-space:pre;font-synthesis:none}" + css + "</style>");
    }

private:
    struct Line {
        qel::WString words;
        int ascent;
        std::vector<unsigned int> fontIds; ///< browsers take each character from the first font that has it
    };
    using Strikes = std::vector<qel::FontStrike*>;
    static constexpr double TWIPS_PER_PIXEL = 15;

    static int pixels(int twips) { return static_cast<int>(std::lround(twips / TWIPS_PER_PIXEL)); }
    static std::string nameOf(unsigned int fontId) { return "font" + std::to_string(fontId); }
    /// Whether letters of this script, from Arabic to Mongolian, join or combine. Those of embedded fonts don't, so readers' own fonts show
    /// them.
    static bool isJoined(unsigned short character)
    {
        constexpr unsigned short RANGES[][2] = {{0x600, 0xDFF}, {0xF00, 0x109F}, {0x1780, 0x18AF}};
        return std::any_of(
            std::begin(RANGES), std::end(RANGES), [=](auto& range) { return range[0] <= character && character <= range[1]; });
    }
    static GDIFONTINFOtag requestFor(qel::Font const& font)
    {
        GDIFONTINFOtag request{};
        qel::setFaceName(request.faceName, font.name().value());
        request.charset = CHARSET_UNICODE;
        request.size = static_cast<short>(font.absSize());
        request.weight = font.weight();
        request.style = font.style() != UQFONTSTYLE_NORMAL;
        return request;
    }
    /// Each character counts in the first font that has it.
    int widthOf(unsigned short const* text, unsigned int length, GDIFONTINFOtag const& request, Strikes& strikes)
    {
        int width = 0;
        for (unsigned int begin = 0; begin < length;) {
            qel::FontStrike* const strike = strikeFor(text[begin], request, strikes);
            unsigned int end = begin + 1;
            while (end < length && strikeFor(text[end], request, strikes) == strike)
                ++end;
            width += strike->getTextWidth(text + begin, static_cast<unsigned short>(end - begin));
            begin = end;
        }
        return width;
    }
    /// When no strike has the character, one is added that does. When no font here has it, the first strike has to do.
    qel::FontStrike* strikeFor(unsigned short character, GDIFONTINFOtag const& request, Strikes& strikes)
    {
        if (isJoined(character))
            return strikes[0];
        for (qel::FontStrike* const strike : strikes) {
            if (strike->hasCharacter(character))
                return strike;
        }
        GDIFONTINFOtag other = request;
        other.requiredCharacter = character;
        qel::FontStrike* const strike = m_fonts.fontMap()->provideFontStrike(&other);
        if (!strike || !strike->hasCharacter(character))
            return strikes[0];
        strikes.push_back(strike);
        return strike;
    }
    /// Adds a character to the font that a browser takes it from.
    void embed(unsigned short character, std::vector<unsigned int> const& fontIds)
    {
        auto const id = std::find_if(
            fontIds.begin(), fontIds.end(), [&](unsigned int font) { return m_embedded.getFontFace(font)->hasCharacter(character); });
        if (id == fontIds.end() || isJoined(character))
            return;
        embeddedFont(*id).setUsedCharacter(character);
        m_shownFonts.insert(*id);
    }
    qel::UQFontFaceWhite& embeddedFont(unsigned int id) { return *m_embedded.getFontFace(id)->getWhiteInterface(); }

    SvgPage& m_page;
    qel::FontLibrary& m_fonts;
    /// Copies of the library's fonts, with the characters that this picture shows.
    qel::FontTrackerTTF m_embedded;
    std::set<unsigned int> m_shownFonts;
};
