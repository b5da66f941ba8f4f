#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

#include <string_view>

/// The slant and the underline of a font, what it needs in a printer, and the names of its glyphs. The fields are named as in the OpenType
/// standard; InitialRead() reads them.
class TTFTablePost : public TTFTableParsed {
public:
    static TTFTablePost* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it, without names.
    static TTFTablePost* New(TTFFont*);

    /// Cuts the names down to those of the glyphs that are kept. Tables of version 1 and 2.5 become version 2, since their names depend on
    /// the old glyph ids.
    unsigned int update() override;

    unsigned int version = 0;
    unsigned int italicAngle = 0;
    short underlinePosition = 0;
    short underlineThickness = 0;
    unsigned int isFixedPitch = 0;
    unsigned int minMemType42 = 0;
    unsigned int maxMemType42 = 0;
    unsigned int minMemType1 = 0;
    unsigned int maxMemType1 = 0;
    unsigned short numGlyphs = 0;               ///< in versions 2 and 2.5
    std::vector<unsigned short> glyphNameIndex; ///< in version 2, by glyph: a standard name, or from 258 on one of the font's own
    std::vector<signed char> offset;            ///< in version 2.5, by glyph: add it to the glyph id to get the standard name

    /// The fields of all versions
    void describe(auto& fields)
    {
        fields(version, italicAngle, underlinePosition, underlineThickness, isFixedPitch, minMemType42, maxMemType42, minMemType1,
            maxMemType1);
    }

protected:
    using TTFTableParsed::TTFTableParsed;
    void Init();
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    /// The font's own names as the file has them: a byte with the length, then the name.
    struct Names {
        unsigned int count() const { return static_cast<unsigned int>(starts.size()); }
        std::string_view operator[](unsigned int i) const;
        void add(std::string_view name);

        std::vector<unsigned char> bytes;
        std::vector<unsigned int> starts;
    };

    void readNames(TTFTableReader&);
    unsigned int nameIndexOf(unsigned int glyph) const;
    void keepNames(std::vector<unsigned short> const& glyphs);

    Names m_names;
};
