#pragma once

#include "rq_core/font/tables/TTFTable.h"

class TTFTableEblc;
struct indexSubTableRecord;

/// The images of embedded bitmaps: see TTFTableEblc.
class TTFTableEbdt : public TTFTableParsed {
public:
    static constexpr unsigned int HEADER_SIZE = 4;

    /// Null when the font has no TTFTableEblc: add that first.
    static TTFTableEbdt* New(TTFFont*, TABLEDIRECTORY);

    /// Leaves the images that the table EBLC still has after its Update(). Returns 0, or 9 when they can't be read.
    unsigned int Update();

    /// Copies image `g` of index subtable `t` of size `s`, all from 0 on. Returns its length, or 0 when there is no such image.
    unsigned int FetchImageData(unsigned char* to, unsigned short s, unsigned short t, unsigned int g);
    /// The size of an image in bytes, `bitDepth` being the bits of a pixel. The last argument isn't used.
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
