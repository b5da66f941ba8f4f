#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/util/ArrayList.h"

namespace qel::sanitiser {

/// The check of a cmap table: whether its subtables lie in it, in order. It asks the owner for the maxp table, which must be read first.
class Cmap : public Table {
public:
    struct EncodingRecord {
        unsigned short platformID;
        unsigned short encodingID;
        unsigned int offset; ///< from the start of the table
        unsigned short format;
        unsigned int length; ///< 0 for formats whose length isn't looked at
    };

    using Table::Table;
    ~Cmap() override;

    int read() override;
    int write(BinaryOutputStream&) override;

    /// Only looks whether the subtable can be read; the platform, the encoding and the font's glyph count aren't used.
    int parseFormat4(EncodingRecord&, unsigned short platform, unsigned short encoding, unsigned short numGlyphs);

private:
    int readRecords();
    int checkPlaces() const;
    int readFormat(EncodingRecord&);
    int checkLength(EncodingRecord const&) const;

    ArrayList<EncodingRecord> m_records{4};
};

}
