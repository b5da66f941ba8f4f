#pragma once

#include "rq_core/iface/DocumentRecords.h"
#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/UQCSS.h"
#include "rq_core/style/RenderEffect.h"
#include "rq_core/style/StyleProperty.h"
#include "rq_core/util/SettableValue.h"

#include <memory>
#include <variant>
#include <vector>

struct VMRDGENINFOtag;

namespace qel {

class Palette;
class TransformStack;

/// How an area is filled: not at all, or with one colour, a hatch, a pattern, a gradient or a tiled object of the document. Colours are
/// words (0x00BBGGRR); a transparency of 0 is opaque and 255 invisible: Brush(0x0000FF) is a solid red. The brush owns copies of all
/// records but the generator of a tile, which must outlive it. Setters may be given parts of this very brush.
class Brush : public StyleProperty, public UQCSS::Visitor {
public:
    /// Fills nothing.
    Brush() = default;
    explicit Brush(unsigned int color, unsigned char alpha = 0) { setSolidBrush(color, alpha); }
    /// Brush(0) is black, not a null pointer.
    explicit Brush(int color)
        : Brush(static_cast<unsigned int>(color))
    {
    }
    explicit Brush(GDICOLORtag color) { setSolidBrush(color.word & 0xFFFFFF); }
    explicit Brush(GDILOGBRUSHtag const& record) { setLogBrush(record); }
    /// A copy, or a brush that fills nothing for null.
    explicit Brush(Brush const* other);
    Brush(Brush const& other) = default;
    Brush& operator=(Brush const& other);

    bool equals(Brush const& other) const;
    bool equals(Object const& other) const override;
    String const& toString() const override;
    unsigned int calculateHashCode() const override;
    /// Writes the colour of a brush that a single colour can stand for, "none" or "transparent" for one that fills nothing, and no colour
    /// for others. For "fill" it also writes the fill rule.
    void toCSS(UQCSSPropertytag property, bool important, char const* comment, UQCSS::Properties& out) const override;

    UQBrushStyletag style() const { return m_style; }
    unsigned int foregroundColor() const { return m_foreground; }
    unsigned int backgroundColor() const { return m_background; }
    unsigned char foregroundAlpha() const { return m_foregroundAlpha; }
    SettableValue<unsigned char> const& backgroundAlpha() const { return m_backgroundAlpha; }
    UQPolyFillModetag polyFillMode() const { return m_polyFillMode; }
    UQVectorDrawModetag vectorDrawMode() const { return m_vectorDrawMode; }
    /// One colour in place of this brush, for output that can't draw the rest. Gradients and tiles have none of their own: for a gradient
    /// take gradientAverageColor().
    unsigned int solidColor() const;

    // The following throw code 18 on a brush of another style.

    UQBrushHatchtag hatch() const;
    /// The rows follow the record in memory. There are as many as it says.
    SOPATTERNtag const& pattern() const;
    /// Of the record with its rows, in bytes.
    unsigned int patternSize() const;
    SOGRADIENTtag const& gradient() const;
    unsigned int gradientStopCount() const;
    /// Stops are sorted by position; a wrong index throws code 15.
    unsigned int gradientStopPercent(unsigned int i) const { return gradientStop(i).position; }
    unsigned int gradientStopColor(unsigned int i) const { return gradientStop(i).color; }
    unsigned int gradientAverageColor() const;
    VMRDGENINFOtag* playtagGen() const;
    SOEMBEDDEDOBJECTtag const& playtagObject() const;
    SOTILEINFOtag const& playtagTile() const;
    unsigned int playtagUniqueId() const;
    /// Null when there is none.
    RenderEffect const* playtagRenderEffect() const;
    void setPlaytagRenderEffect(RenderEffect const& effect);

    /// Fills nothing from now on; colours and modes stay.
    void setNull();
    void setSolidBrush(unsigned int color, unsigned char alpha = 0);
    /// Colours and transparencies stay.
    void setHatch(UQBrushHatchtag hatch);
    /// Lines on an invisible background.
    void setHatchedBrush(unsigned int color, UQBrushHatchtag hatch, unsigned char alpha = 0);
    void setHatchedBrush(unsigned int foreground, unsigned int background, UQBrushHatchtag hatch, unsigned char alpha = 0);
    /// `size` is that of the record with its rows, in bytes. Rows that the record announces but doesn't have are dropped from it.
    void setPatternBrush(unsigned int color, SOPATTERNtag const& pattern, unsigned int size, unsigned char alpha = 0);
    void setPatternBrush(
        unsigned int foreground, unsigned int background, SOPATTERNtag const& pattern, unsigned int size, unsigned char alpha = 0);
    /// The stops may come in any order. The transparencies of the first and the last one become those of the brush.
    void setGradientBrush(SOGRADIENTtag const& gradient, GRADIENT_STOPtag const* stops, unsigned int count);
    void setPlaytagBrush(VMRDGENINFOtag* generator, SOEMBEDDEDOBJECTtag const& object, SOTILEINFOtag const& tile, unsigned int uniqueId,
        unsigned char alpha = 0);
    /// From a hatched record the colours aren't taken, from a solid one the transparency isn't.
    void setLogBrush(GDILOGBRUSHtag const& record);

    // In a gradient each of these two changes the first and the last stop, so set both colours. The palette is for colours from documents.
    void setForegroundColor(unsigned int color, Palette const* palette = nullptr) { setColor(m_foreground, color, palette); }
    void setBackgroundColor(unsigned int color, Palette const* palette = nullptr) { setColor(m_background, color, palette); }
    void setForegroundAlpha(unsigned char alpha) { change(m_foregroundAlpha, alpha); }
    void setBackgroundAlpha(unsigned char alpha);
    void setPolyFillMode(UQPolyFillModetag mode) { change(m_polyFillMode, mode); }
    void setVectorDrawMode(UQVectorDrawModetag mode) { change(m_vectorDrawMode, mode); }
    /// Calls setColorLighting() for every colour.
    void setBrushLighting(unsigned int light, unsigned int ambient);

    /// Gives `out` this brush's tile, scaled by the stack, and its transparency, but not its colours, modes and render effect. Returns
    /// false, and leaves `out` alone, when there is nothing to scale.
    bool transform(TransformStack const* stack, Brush& out) const;

    /// The colour as this light shows it: each channel times that of `light`, plus that of `ambient`.
    static unsigned int setColorLighting(unsigned int color, unsigned int light, unsigned int ambient);
    /// Darker with a factor below 1, greyer above.
    static unsigned int shadeColor(unsigned int color, float factor);

private:
    struct Pattern {
        Pattern(SOPATTERNtag const& source, unsigned int size);
        SOPATTERNtag const& record() const { return *reinterpret_cast<SOPATTERNtag const*>(bytes.data()); }
        /// Calls `visit(row, length)` with the part of each row that belongs to the picture.
        template<typename Visit>
        void forEachRow(Visit visit) const;
        bool operator==(Pattern const& other) const;
        /// Whether it is 8 x 8 monochrome pixels that are all 0.
        bool isBlank() const;
        unsigned int hash() const;

        std::vector<unsigned char> bytes;
    };
    struct Gradient {
        bool operator==(Gradient const& other) const;
        unsigned int hash() const;

        SOGRADIENTtag record;
        std::vector<GRADIENT_STOPtag> stops;
    };
    struct TileRecords {
        VMRDGENINFOtag* generator;
        SOEMBEDDEDOBJECTtag object;
        SOTILEINFOtag tile;
        unsigned int uniqueId; ///< doesn't count when brushes are compared
    };
    struct Tile {
        explicit Tile(TileRecords const& source)
            : records(std::make_shared<TileRecords const>(source))
        {
        }
        Tile(Tile const& other);
        Tile(Tile&&) = default;
        Tile& operator=(Tile&&) = default;
        bool operator==(Tile const& other) const;
        unsigned int hash() const;

        std::shared_ptr<TileRecords const> records; ///< shared between copies of the brush, for it never changes
        std::unique_ptr<RenderEffect const> effect;
    };
    /// What only brushes of one style have.
    using Data = std::variant<std::monostate, UQBrushHatchtag, Pattern, Gradient, Tile>;

    template<typename T>
    T const& data() const;
    GRADIENT_STOPtag const& gradientStop(unsigned int i) const;
    void become(UQBrushStyletag style, Data data = {});
    void setColors(unsigned int foreground, unsigned char foregroundAlpha, unsigned int background, unsigned char backgroundAlpha);
    void setColor(unsigned int& own, unsigned int color, Palette const* palette);

    UQBrushStyletag m_style = UQBRUSHSTYLE_NONE;
    unsigned int m_foreground = 0;
    unsigned int m_background = 0xFFFFFF;
    unsigned char m_foregroundAlpha = 0;
    SettableValue<unsigned char> m_backgroundAlpha{255};
    UQPolyFillModetag m_polyFillMode = UQPOLYFILLMODE_EVEN_ODD;
    UQVectorDrawModetag m_vectorDrawMode = UQVECTORDRAWMODE_COPY;
    Data m_data;
};

}
