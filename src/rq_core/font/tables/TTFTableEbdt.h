#pragma once

#include "rq_core/font/tables/TTFTable.h"

class TTFTableEblc;
struct indexSubTableRecord;

/// The images of embedded bitmaps. They are where the font's table EBLC says, which TTFTableEblc tells more about.
class TTFTableEbdt : public TTFTableParsed {
public:
    static constexpr unsigned int HEADER_SIZE = 4;

    /// Null when the font has no EBLC, which must have been made as a TTFTableEblc.
    static TTFTableEbdt* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the images that EBLC refers to, once that has been updated. Returns 0, or 9 when they can't be read.
    unsigned int Update();

    /// Copies image `g` of index subtable `t` of size `s`. Returns its length, 0 when it isn't there.
    unsigned int FetchImageData(unsigned char* to, unsigned short s, unsigned short t, unsigned int g);
    /// In bytes.
    static unsigned long long CalcImageSize(unsigned short width, unsigned short height, unsigned short bitDepth, unsigned short unused);

protected:
    using TTFTableParsed::TTFTableParsed;
    void readFields(TTFTableReader&) override;
    void writeFields(TTFTableWriter&) const override;

private:
    TTFTableEblc const* locations() const;
    TTFTableReader image(indexSubTableRecord const&, unsigned int g) const;

    std::vector<unsigned char> m_source; ///< the table as the font's file has it
};
