/*
 * Answers questions about a typeface from the tables of its TrueType font: licence, style, names,
 * line metrics and character widths. A Ruler gathers what a measurement needs at one size, after
 * isReadyToMeasure() has had the tables read. Widths of single characters come straight from it,
 * while ranges and texts go through pages of rounded widths, cached by size. The font behind a
 * face can be replaced during its life, and goOnWith() then drops whatever was derived from the
 * old one.
 */
#include "rq_core/font/FontFaceTTF.h"

#include "rq_core/font/FontLibrary.h"
#include "rq_core/font/tables/TTFTableCmap.h"
#include "rq_core/font/tables/TTFTableHead.h"
#include "rq_core/font/tables/TTFTableHhea.h"
#include "rq_core/font/tables/TTFTableHmtx.h"
#include "rq_core/font/tables/TTFTableName.h"
#include "rq_core/font/tables/TTFTableOs2.h"
#include "rq_core/font/tables/TTFTablePost.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>

namespace qel {

namespace {

constexpr unsigned short USUAL_UNITS_PER_EM = 2048;

// Reads the table before it looks at the field. An em of 0 units counts as 2048, so callers can
// divide by the result.
unsigned short unitsPerEm(TTFFont& font)
{
    TTFTableHead& head = requiredTable(font.m_head);
    head.InitialRead();
    return head.unitsPerEm ? head.unitsPerEm : USUAL_UNITS_PER_EM;
}

// Widened to int first, because the positive counterpart of -32768 doesn't fit in a short.
short withoutSign(short size)
{
    return truncateTo<short>(std::abs(int{size}));
}

}

/// Measures characters at one size. The face must have a font.
class FontFaceTTF::Ruler {
public:
    Ruler(FontFaceTTF& face, short size)
        : m_isReady(face.isReadyToMeasure()) // first: it may give the face a newer font
        , m_font(*face.m_font)
        , m_size(withoutSign(size))
        , m_unitsPerEm(unitsPerEm(m_font))
        , m_cmap(requiredTable(m_font.m_cmap))
        , m_hmtx(requiredTable(m_font.m_hmtx))
        , m_platform(face.m_platform)
        , m_encoding(face.m_encoding)
        , m_addedBits(m_font.m_isFromDisk && face.isSymbolEncoding() ? WindowsEncoding::SYMBOL_BITS : 0)
    {
    }

    bool isReady() const { return m_isReady; }
    short size() const { return m_size; }
    /// Cast the result to an integer: that is the rounded width.
    float widthPlusHalf(unsigned int character) const
    {
        unsigned int const glyph = m_cmap.GetGlyphIdForChar(character | m_addedBits, m_platform, m_encoding);
        // For size 240 and a glyph of 1139 units in an em of 2048, 240 * 1139 / 2048 + 0.5 is
        // about 133.98, which a cast turns into 133.
        float const product = static_cast<float>(m_size) * static_cast<float>(static_cast<short>(m_hmtx.GetWidthForGlyph(glyph)));
        return static_cast<float>(double{product} / m_unitsPerEm + 0.5);
    }
    short width(unsigned int character) const { return truncateTo<short>(widthPlusHalf(character)); }

private:
    // Must stay the first member: members are initialised in the order of their declaration, and
    // those below read the font that the readiness check may have replaced.
    bool m_isReady;
    TTFFont& m_font;
    short m_size;
    unsigned short m_unitsPerEm;
    TTFTableCmap& m_cmap;
    TTFTableHmtx& m_hmtx;
    unsigned short m_platform;
    unsigned short m_encoding;
    unsigned int m_addedBits;
};

// Without a request the description keeps its defaults, and without a font nothing more is set. A
// negative cmapIndex leaves platform and encoding at their defaults, too.
FontFaceTTF::FontFaceTTF(GDIFONTINFOtag const* request, TTFFont* font, int cmapIndex, int fontId)
    : m_fontId(static_cast<unsigned int>(fontId))
    , m_cmapIndex(cmapIndex)
    , m_font(font)
{
    if (request)
        m_info = *request;
    if (!font)
        return;
    TTFTableCmap const& cmap = requiredTable(font->m_cmap);
    // Called only for its check: a font without this table is refused here and not at the first
    // question about it.
    requiredTable(font->m_os2);
    if (cmapIndex >= 0)
        cmap.GetPlatformEncoding(static_cast<unsigned short>(cmapIndex), m_platform, m_encoding);
    m_isUnicode = cmap.hasUnicode();
    m_info.uniqueFontId = font->m_uniqueID;
}

FontFaceTTF::~FontFaceTTF() = default;

// The table is checked before anything changes, so a font without one leaves the face as it was.
// Platform and encoding stay, but their record may have another index in the new font. The cached
// widths and the name iterator belong to the old font and have to go.
void FontFaceTTF::goOnWith(TTFFont* font)
{
    TTFTableCmap const& cmap = requiredTable(font->m_cmap);
    m_font = font;
    m_cmapIndex = cmap.findRecord(m_platform, m_encoding);
    m_isUnicode = cmap.hasUnicode();
    m_usedLowCharacters.reset();
    m_widths.clear();
    m_names.reset();
}

unsigned char const* FontFaceTTF::nextFontName(unsigned short& length)
{
    if (!getTTFFont())
        return nullptr;
    // Made at the first request, so resetting before that has nothing to do.
    if (!m_names)
        m_names = std::make_unique<TTFFontNameIterator>(getTTFFont(), static_cast<unsigned short>(m_cmapIndex));
    return m_names->nextFontName(length);
}

void FontFaceTTF::resetNameIter(unsigned short cmapIndex)
{
    if (m_names)
        m_names->reset(cmapIndex);
}

void FontFaceTTF::resetNameIter()
{
    if (m_names)
        m_names->reset();
}

unsigned short FontFaceTTF::isEmbeddable()
{
    Os2Fields const* const fields = os2Fields();
    return fields && fields->allowsEmbedding();
}

unsigned short FontFaceTTF::isInstallable()
{
    // A type of 0 means that the font sets no restriction. The font is asked for first, so a face
    // without one never counts as installable.
    return getTTFFont() && getFSType() == 0;
}

unsigned short FontFaceTTF::isPreviewAndPrintable()
{
    return (getFSType() & TTFTableOs2::PREVIEW_AND_PRINT) != 0;
}

unsigned short FontFaceTTF::isEditable()
{
    return (getFSType() & TTFTableOs2::EDITABLE) != 0;
}

unsigned short FontFaceTTF::isMetricComplete()
{
    return getTTFFont() ? getTTFFont()->m_isMetricsComplete : 0;
}

unsigned short FontFaceTTF::getFontTableMissing()
{
    return getTTFFont() ? getTTFFont()->m_isTableMissing : 0;
}

unsigned char const* FontFaceTTF::filePathname()
{
    TTFFont* const font = getTTFFont();
    return font && font->m_isFromDisk ? font->m_file->GetHash() : nullptr;
}

unsigned char const* FontFaceTTF::getHash()
{
    return getTTFFont() ? reinterpret_cast<unsigned char const*>(getTTFFont()->m_key.c_str()) : nullptr;
}

unsigned short FontFaceTTF::isSymbolEncoding()
{
    // The character set of the description is enough by itself, even when the face has no font.
    return (m_font && m_platform == FontPlatform::WINDOWS && m_encoding == WindowsEncoding::SYMBOL) || isSymbolCharset(m_info.charset);
}

unsigned short FontFaceTTF::isSymbolFont()
{
    Os2Fields const* const fields = os2Fields();
    return fields && fields->hasOnlySymbols();
}

unsigned short FontFaceTTF::isBold()
{
    return (getSelectionFlags() & TTFTableOs2::BOLD) != 0;
}

unsigned short FontFaceTTF::isItalic()
{
    return (getSelectionFlags() & TTFTableOs2::ITALIC) != 0;
}

unsigned short FontFaceTTF::getTextMetrics(GDITEXTMETRICtag* metrics, short size)
{
    if (!metrics)
        return 0;
    return ask([=, this](TTFFont& font) -> unsigned short {
        fillTextMetrics(*metrics, size, font);
        return 1;
    });
}

void FontFaceTTF::fillTextMetrics(GDITEXTMETRICtag& metrics, short size, TTFFont& font)
{
    TTFTableOs2 const& os2Table = requiredTable(font.m_os2);
    TTFTableHhea& hhea = requiredTable(font.m_hhea);
    TTFTablePost& post = requiredTable(font.m_post);
    // Sizes and metrics are in twentieths of a point, so this is just the size divided by the units of an em. But a shorter formula would
    // round some halves another way.
    double const scale = withoutSign(size) / 20.0 * 1440.0 / (unitsPerEm(font) * 72.0);
    hhea.InitialRead();
    post.InitialRead();
    // Adding 0.5 before the cut rounds positive values to the nearest: 217.3 becomes 217, and
    // 217.5 becomes 218.
    auto const scaled = [=](int units) { return truncateTo<int>(units * scale + 0.5); };

    constexpr int BOLD = 700, REGULAR = 400;
    constexpr unsigned int ANY_PITCH = 14;
    // unitsPerEm() above has already checked this table and had it read.
    TTFTableHead const& head = *font.m_head;
    int const winAscent = static_cast<short>(os2Table.usWinAscent);
    int const winDescent = static_cast<short>(os2Table.usWinDescent);
    metrics = {};
    metrics.ascent = scaled(winAscent);
    metrics.descent = scaled(winDescent);
    metrics.height = metrics.ascent + metrics.descent;
    // What the line height of hhea has beyond the Windows ascent and descent. With 1854, -434 and
    // a gap of 67 against 1854 and 434, 67 units are left; a negative difference counts as 0.
    metrics.externalLeading = scaled(std::max(0, hhea.ascender - hhea.descender + hhea.lineGap - (winAscent + winDescent)));
    metrics.maximumWidth = scaled(font.getTable(tableTag("vhea")) ? head.yMax - head.yMin : head.xMax - head.xMin);
    int const average = os2Table.xAvgCharWidth;
    // A font that states no average is judged by its letter x. If the scaled result is still 0,
    // three fifths of the height stand in: a height of 20 gives 12.
    metrics.averageWidth = scaled(average ? average : font.getCharWidth('x', m_platform, m_encoding));
    if (metrics.averageWidth == 0)
        metrics.averageWidth = static_cast<int>(metrics.height * 3.0 / 5.0);
    metrics.weight = isBold() ? BOLD : REGULAR;
    metrics.italic = isItalic();
    metrics.firstCharacter = os2Table.usFirstCharIndex;
    metrics.lastCharacter = os2Table.usLastCharIndex;
    metrics.defaultCharacter = os2Table.usDefaultChar;
    metrics.breakCharacter = os2Table.usBreakChar;
    metrics.pitchAndFamily = ANY_PITCH | (post.isFixedPitch ? 1 : 0);
    metrics.charset = FontLibrary::getSOEncoding(&font, m_platform, m_encoding);
}

bool FontFaceTTF::isReadyToMeasure()
{
    return ask([this](TTFFont& font) {
        return requiredTable(font.m_head).InitialRead() && requiredTable(font.m_hmtx).InitialRead()
            && requiredTable(font.m_cmap).InitialRead(m_platform, m_encoding);
    });
}

// Returns the rounded widths of one page of characters, or null when memory runs out; callers then
// measure each character themselves. The 65th size empties the whole cache, so a page is good only
// until another size is asked for or the font is replaced.
short const* FontFaceTTF::widthPage(unsigned int index, Ruler const& ruler)
{
    constexpr std::size_t MOST_SIZES = 64;
    try {
        if (m_widths.size() == MOST_SIZES && !m_widths.contains(ruler.size()))
            m_widths.clear();
        std::unique_ptr<short[]>& page = m_widths[ruler.size()][index];
        if (!page) {
            std::unique_ptr<short[]> widths(new short[PAGE_SIZE]);
            for (unsigned int i = 0; i < PAGE_SIZE; ++i)
                widths[i] = ruler.width(index * PAGE_SIZE + i);
            // Stored only once it is full, so a failure on the way leaves no half-filled page to
            // be found later.
            page = std::move(widths);
        }
        return page.get();
    } catch (std::bad_alloc const&) {
        return nullptr;
    }
}

unsigned short FontFaceTTF::getCharWidths(unsigned short first, unsigned short last, short* widths, short size)
{
    return first > last ? 0 : getFontCharWidths(first, last, widths, size);
}

unsigned short FontFaceTTF::getFontCharWidths(unsigned short first, unsigned short last, short* widths, short size)
{
    if (!getTTFFont())
        return 0;
    Ruler const ruler(*this, size);
    if (!ruler.isReady())
        return 0;
    if (first == last) {
        *widths = ruler.width(first);
        return 1;
    }
    // The counter is wider than a character: with a last of 65535 the end is 65536, which an
    // unsigned short could not reach, and the loop would not stop.
    for (unsigned int character = first; character <= last;) {
        unsigned int const index = character / PAGE_SIZE;
        unsigned int const end = std::min((index + 1) * PAGE_SIZE, last + 1u);
        short const* const page = widthPage(index, ruler);
        for (; character < end; ++character)
            *widths++ = page ? page[character % PAGE_SIZE] : ruler.width(character);
    }
    return 1;
}

float FontFaceTTF::getFontCharWidth(unsigned short character, short size)
{
    // Bypasses the pages, since they hold widths that have already lost their fraction.
    return getTTFFont() ? Ruler(*this, size).widthPlusHalf(character) : 0;
}

void FontFaceTTF::getFontInfo(GDIFONTINFOtag* info)
{
    if (info)
        *info = m_info;
}

int FontFaceTTF::getTextWidth(unsigned short const* text, int count, short size)
{
    if (!getTTFFont() || count < 1)
        return 0;
    Ruler const ruler(*this, size);
    if (!ruler.isReady()) {
        GDITEXTMETRICtag metrics;
        getTextMetrics(&metrics, size);
        // Multiplied as long long, because a long text times its average width can exceed an int.
        return truncateTo<int>(1ll * count * metrics.averageWidth);
    }
    short const* const low = widthPage(0, ruler);
    long long sum = 0;
    // Adds up widths that are each rounded, so the sum agrees with what getCharWidths() gives for
    // the same characters. Only the first page is looked up, once for the whole text; characters
    // beyond it are measured one by one.
    for (unsigned short const* const end = text + count; text < end; ++text)
        sum += low && *text < PAGE_SIZE ? low[*text] : ruler.width(*text);
    return truncateTo<int>(sum);
}

char const* FontFaceTTF::getFamilyName() const
{
    return m_font ? requiredTable(m_font->m_name).GetNameSB(TTFTableName::FAMILY) : nullptr;
}

WString* FontFaceTTF::outputSinkString()
{
    return getTTFFont() ? &getTTFFont()->m_outputSinkString : nullptr;
}

}
