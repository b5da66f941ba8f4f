#pragma once

#include "rq_core/font/sanitiser/Table.h"
#include "rq_core/util/ArrayList.h"

namespace qel::sanitiser {

/// Checks a cmap table: whether its subtables are in order and inside the table. The owner must have read the table maxp before.
class Cmap : public Table {
public:
    struct EncodingRecord {
        unsigned short platformID;
        unsigned short encodingID;
        unsigned int offset; ///< from the start of the table
        unsigned short format;
        unsigned int length; ///< 0 for formats whose length isn't checked
    };

    using Table::Table;
    ~Cmap() override;

    int read() override;
    int write(BinaryOutputStream&) override;

    /// In spite of its name this only checks that the subtable begins inside the font. Just the first argument is used.
    int parseFormat4(EncodingRecord&, unsigned short platform, unsigned short encoding, unsigned short numGlyphs);

private:
    int readRecords();
    int checkPlaces() const;
    int readFormat(EncodingRecord&);
    int checkLength(EncodingRecord const&) const;

    ArrayList<EncodingRecord> m_records{4};
};

}
