#pragma once

#include "rq_core/font/tables/LayoutFields.h"
#include "rq_core/font/tables/TTFTable.h"

#include <string_view>

/// What a printer wants to know, and the names of the glyphs. The fields are named as in the OpenType standard; InitialRead() reads them.
class TTFTablePost : public TTFTableParsed {
public:
    static TTFTablePost* New(TTFFont*, TABLEDIRECTORY);
    /// The table for a font that lacks it, without names.
    static TTFTablePost* New(TTFFont*);

    /// Each glyph keeps its name. Tables of versions 1 and 2.5, which name glyphs by their place, become version 2.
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
    std::vector<unsigned short> glyphNameIndex; ///< in version 2: a standard name, or from 258 on one of the font's own
    std::vector<signed char> offset;            ///< in version 2.5: from a glyph's id to its standard name

    /// What all versions have.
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
    /// The font's own names as they are stored: the length in a byte, then the name.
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
