#pragma once

#include "rq_core/font/FontFace.h"
#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/UQFontFaceWhite.h"
#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/xml/XmlOutputStream.h"
#include "rq_core/style/CSSFontStack.h"
#include "rq_core/style/Style.h"
#include "rq_core/vector/VRect.h"
#include "svg/Base64.h"
#include "svg/SvgPage.h"
#include "svg/TextLines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

/// Draws texts on an SvgPage, in lines that wrap, in the closest font that the font library has. Characters that this font lacks come from
/// others. The picture contains these fonts, so it looks the same in every browser; other viewers may show fonts of their own. So do
/// browsers for letters that join or combine, such as Arabic and Hindi ones, and for characters beyond U+FFFF.
///
///     #include "rq_core/composition/TextGlyph.h"
///     #include "rq_core/util/Utf16Literal.h"
///     #include "svg/SvgVect.h"
///
///     std::unique_ptr<qel::FontLibrary> const fonts(qel::FontLibrary::New({}, nullptr));
///     SvgVect page;
///     SvgText text(page, *fonts);
///     qel::TextGlyph words(qel::utf16<u"Grüße aus Köln">, qel::TextObject::NO_LENGTH, text, 1, 1, 1, 0, 0);
///     words.text().enableWrap();
///     words.setWidth(70);
///     words.render(10, 10, UQALIGNPOINT_TOP_LEFT);
///     text.embedFonts();
///     page.save("page.svg", 90, 50);
class SvgText : public qel::UQTextProxy {
public:
    /// `page` and `fonts` must outlive this object.
    SvgText(SvgPage& page, qel::FontLibrary& fonts)
        : m_page(page)
        , m_fonts(fonts)
    {
    }

    void* createTextAtPoint(int width, unsigned short const* units, unsigned int length, qel::VRect& extent, qel::CharStyle const& style,
        UQHorizAligntag align) override
    {
        // Faces measure up to 1,638 pt, so larger texts are measured at a fraction of their size.
        int const parts = 1 + style.font().absSize() / 0x8000;
        auto const size = static_cast<short>(style.font().absSize() / parts);
        double const pixelsPerTwip = parts / TWIPS_PER_PIXEL;
        GDIFONTINFOtag const request = requestFor(style.font());
        Faces faces = {m_fonts.findFontFace(&request)};
        GDITEXTMETRICtag metrics;
        if (!faces[0] || !faces[0]->getTextMetrics(&metrics, size))
            return nullptr;

        std::vector<double> widths(length);
        std::transform(units, units + length, widths.begin(), [&](unsigned short unit) {
            if (unit == '\n' || qel::isLowSurrogate(unit))
                return 0.0;
            if (qel::isHighSurrogate(unit)) // A pair is as wide as high.
                return pixelsPerTwip * metrics.height;
            qel::FontFace& face = faceFor(unit, request, faces);
            // So are Chinese, Japanese and Korean characters that no font here has. Most from U+FE00 to U+FEFF have no width.
            bool const isSquare = unit >= 0x2E80 && unit >> 8 != 0xFE && !face.hasCharacter(unit);
            return pixelsPerTwip * (isSquare ? metrics.height : face.getTextWidth(&unit, 1, size));
        });
        TextLines const broken({units, length}, widths, width);

        auto text = std::make_unique<Text>();
        for (auto const& line : broken.lines)
            text->lines.emplace_back(line.data(), 0, static_cast<int>(line.size()));
        if (text->lines.size() > 1)
            markDirections({units, length}, broken, text->lines);
        text->lineHeight = rounded(pixelsPerTwip * metrics.height);
        text->ascent = rounded(pixelsPerTwip * metrics.ascent);
        text->align = align;
        text->faces = std::move(faces);
        extent.setSize(rounded(broken.width), textAtPointLineCount(text.get()) * text->lineHeight);
        extent.setAscent(text->ascent);
        return text.release();
    }
    int textAtPointLineCount(void* text) override { return static_cast<int>(static_cast<Text*>(text)->lines.size()); }
    int textAtPointLineHeight(void* text, int) override { return static_cast<Text*>(text)->lineHeight; }
    void displayTextAtPoint(void* handle, qel::VRect const& box, qel::CharStyle const& style) override
    {
        Text const& text = *static_cast<Text*>(handle);
        bool const isCentred = text.align == UQHORIZALIGN_CENTER;
        bool const isRight = text.align == UQHORIZALIGN_RIGHT;
        int const x = box.corners()[0].x + (isCentred ? box.width() / 2 : isRight ? box.width() : 0);
        int y = box.corners()[0].y + text.ascent;
        qel::StringOutputStream elements;
        qel::XmlOutputStream xml(elements);
        xml.startElement("g");
        xml.attribute("xml", "space", "preserve");
        xml.attribute("", "text-anchor", isCentred ? "middle" : isRight ? "end" : "start");
        qel::VRect upright(box);
        if (box.rotationAngle() != 0)
            writeTurn(upright, xml);
        writeLook(style, text.faces, upright, xml);
        for (qel::WString const& line : text.lines) {
            for (int i = 0; i < line.length(); ++i)
                show(line.value()[i], text.faces);
            xml.startElement("text");
            xml.attribute("", "x", qel::WString::valueOf(x));
            xml.attribute("", "y", qel::WString::valueOf(y));
            xml.attribute("", "text-decoration", decorationOf(style.font()));
            xml.text(line.value());
            xml.endElement("text");
            y += text.lineHeight;
        }
        xml.endElement("g");
        xml.close();
        m_page.draw(elements.text().value());
    }
    void destroyTextAtPoint(void* text) override { delete static_cast<Text*>(text); }

    /// Adds the fonts to the picture, cut down to the characters that it shows. Fonts whose licence forbids that are left out. Throws when
    /// a font can't be read. Call it once, when everything is drawn.
    void embedFonts()
    {
        qel::FontTrackerTTF embedded; // for copies: the faces of the library are there for all pictures
        std::string css;
        for (auto const& [id, characters] : m_shown) {
            qel::FontFace* const face = m_fonts.fontMap()->getFontFace(id);
            if (!face->isEmbeddable())
                continue;
            qel::UQFontFaceWhite& font = *embedded.getFontFace(embedded.addFontFace(face))->getWhiteInterface();
            for (unsigned short const character : characters)
                font.setUsedCharacter(character);
            qel::StringOutputStream file;
            if (unsigned int const code = font.write(file, TTFFile::FORMAT_WOFF))
                throw qel::Exception(code, "A font of the picture can't be read any more");
            std::string_view const bytes(file.text().value(), static_cast<std::size_t>(file.text().length()));
            css += "@font-face{font-family:" + nameOf(id) + ";src:url(data:font/woff;base64," + base64(bytes) + ")}";
        }
        m_page.draw("<style>text{white-space:pre;font-synthesis:none;unicode-bidi:plaintext}" + css + "</style>");
    }

private:
    /// Browsers take each character from the first face that has it.
    using Faces = std::vector<qel::FontFace*>;
    struct Text {
        std::vector<qel::WString> lines;
        int lineHeight;
        int ascent;
        UQHorizAligntag align;
        Faces faces;
    };
    static constexpr double TWIPS_PER_PIXEL = 15;

    static int rounded(double pixels) { return static_cast<int>(std::lround(pixels)); }
    static std::string nameOf(unsigned int fontId) { return "font" + std::to_string(fontId); }
    /// Whether the character belongs to a script, from Arabic to Mongolian, whose letters join or combine. Those of embedded fonts don't.
    static bool isJoined(unsigned short character)
    {
        constexpr unsigned short RANGES[][2] = {{0x600, 0x109F}, {0x1780, 0x18AF}};
        return std::any_of(
            std::begin(RANGES), std::end(RANGES), [=](auto& range) { return range[0] <= character && character <= range[1]; });
    }
    /// -1 for letters that run to the left, such as Hebrew and Arabic ones, 1 for others, and 0 for digits and signs.
    static int directionOf(unsigned short character)
    {
        constexpr struct {
            unsigned short first;
            unsigned short last;
            int direction;
        } RANGES[] = {{'A', 'Z', 1}, {'a', 'z', 1}, {0xC0, 0xD6, 1}, {0xD8, 0xF6, 1}, {0xF8, 0x2B8, 1}, {0x370, 0x589, 1},
            {0x5D0, 0x5F4, -1}, {0x61B, 0x64A, -1}, {0x66E, 0x6EF, -1}, {0x6FA, 0x8FF, -1}, {0x900, 0x1FFF, 1}, {0x200E, 0x200E, 1},
            {0x200F, 0x200F, -1}, {0x2C00, 0x2DFF, 1}, {0x3041, 0xD7FF, 1}, {0xF900, 0xFB17, 1}, {0xFB1D, 0xFDFC, -1}, {0xFE70, 0xFEFC, -1},
            {0xFF21, 0xFF3A, 1}, {0xFF41, 0xFF5A, 1}, {0xFF66, 0xFFDC, 1}};
        auto const range = std::find_if(std::begin(RANGES), std::end(RANGES), [=](auto& it) { return character <= it.last; });
        return range != std::end(RANGES) && range->first <= character ? range->direction : 0;
    }
    /// Viewers go by the first letter of each line, but that of the paragraph decides. So lines with letters of both directions get a mark.
    static void markDirections(std::span<unsigned short const> text, TextLines const& broken, std::vector<qel::WString>& lines)
    {
        bool runsToLeft = false;
        for (std::size_t i = 0; i < lines.size(); ++i) {
            auto const& line = broken.lines[i];
            if (line.data() == text.data() || line.data()[-1] == '\n') {
                auto const end = text.data() + text.size();
                auto const letter = std::find_if(line.data(), end, [](unsigned short it) { return it == '\n' || directionOf(it) != 0; });
                runsToLeft = letter != end && directionOf(*letter) < 0;
            }
            auto const has = [&](int direction) {
                return std::any_of(line.begin(), line.end(), [=](unsigned short it) { return directionOf(it) == direction; });
            };
            if (has(-1) && has(1))
                lines[i] = qel::WString::valueOf(runsToLeft ? u'\u202B' : u'\u200E').append(lines[i]);
        }
    }
    static GDIFONTINFOtag requestFor(qel::Font const& font)
    {
        GDIFONTINFOtag request{};
        qel::setFaceName(request.faceName, font.name().value());
        request.charset = CHARSET_UNICODE;
        request.weight = font.weight();
        request.style = font.style() != UQFONTSTYLE_NORMAL;
        return request;
    }
    /// The first face that has the character, or null.
    static qel::FontFace* faceWith(unsigned short character, Faces const& faces)
    {
        auto const face = std::find_if(faces.begin(), faces.end(), [=](qel::FontFace* it) { return it->hasCharacter(character); });
        return face == faces.end() ? nullptr : *face;
    }
    /// When no face has the character, one is added; when no font here has it, the first face has to do.
    qel::FontFace& faceFor(unsigned short character, GDIFONTINFOtag const& request, Faces& faces)
    {
        if (qel::FontFace* const known = faceWith(character, faces))
            return *known;
        GDIFONTINFOtag other = request;
        other.requiredCharacter = character;
        qel::FontFace* const face = m_fonts.findFontFace(&other);
        if (!face || !face->hasCharacter(character))
            return *faces[0];
        faces.push_back(face);
        return *face;
    }
    /// Notes the character for embedFonts(), unless the reader's own fonts show it better.
    void show(unsigned short character, Faces const& faces)
    {
        qel::FontFace* const face = faceWith(character, faces);
        if (face && !isJoined(character))
            m_shown[face->getFontId()].insert(character);
    }
    /// Lets the element turn around the first corner of the box, and makes the box upright.
    static void writeTurn(qel::VRect& box, qel::XmlOutputStream& xml)
    {
        auto const [x, y] = box.corners()[0];
        qel::WString turn("rotate(");
        turn.appendDouble(-box.rotationAngle() * 180 / qel::Math::PI).append(' ').appendInteger(x).append(' ').appendInteger(y);
        xml.attribute("", "transform", turn.append(')'));
        box.setRotationAngle(0);
        box.setAlignPoint(UQALIGNPOINT_TOP_LEFT);
        box.setOrigin(x, y);
    }
    void writeLook(qel::CharStyle const& style, Faces const& faces, qel::VRect const& box, qel::XmlOutputStream& xml)
    {
        qel::Font const& font = style.font();
        qel::String const slant(font.style() == UQFONTSTYLE_NORMAL ? "normal" : "italic");
        qel::String const weight = qel::String::valueOf(font.weight());
        qel::String const size = qel::String::valueOf(font.absSize() / TWIPS_PER_PIXEL);
        // For office programs, which don't know the "font" of the style.
        xml.attribute("", "font-family", font.name());
        xml.attribute("", "font-size", size);
        xml.attribute("", "font-weight", weight);
        xml.attribute("", "font-style", slant);

        std::string embedded;
        for (qel::FontFace* const face : faces)
            embedded += nameOf(face->getFontId()) + ",";
        GDIRECTtag bounds;
        box.getBoundingRect(bounds);
        qel::String css("font:");
        css.append(slant).append(' ').append(weight).append(' ').append(size).append("px ");
        qel::CSSFontStack::fontFamilyToFontStack(font.name(), embedded.c_str(), css);
        css.append(';').append(m_page.fillOf(*style.textBrush(), bounds).c_str());
        xml.attribute("", "style", css);
    }
    static char const* decorationOf(qel::Font const& font)
    {
        constexpr unsigned int UNDERLINES = 1 << UQTEXTDECORATION_UNDERLINE | 1 << UQTEXTDECORATION_DOT_UNDERLINE
            | 1 << UQTEXTDECORATION_WORD_UNDERLINE | 1 << UQTEXTDECORATION_DOUBLE_UNDERLINE;
        bool const isStruck = font.textDecoration() & 1 << UQTEXTDECORATION_LINETHROUGH;
        if (font.textDecoration() & UNDERLINES)
            return isStruck ? "underline line-through" : "underline";
        return isStruck ? "line-through" : "none";
    }

    SvgPage& m_page;
    qel::FontLibrary& m_fonts;
    std::map<unsigned int, std::set<unsigned short>> m_shown; ///< the characters of each font that the picture shows, by font id
};
