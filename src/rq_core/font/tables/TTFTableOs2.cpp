/*
 * Reads OS/2 at once, or fills it with fixed values for a font without it, and sets the range of
 * characters anew on update().
 */
#include "rq_core/font/tables/TTFTableOs2.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableCmap.h"

namespace {

constexpr unsigned short LATEST_VERSION = 5;

}

TTFTableOs2* TTFTableOs2::New(TTFFont* font, TABLEDIRECTORY entry)
{
    auto table = std::unique_ptr<TTFTableOs2>(new TTFTableOs2(font, entry));
    table->InitialRead();
    return table.release();
}

TTFTableOs2* TTFTableOs2::New(TTFFont* font)
{
    auto table = std::unique_ptr<TTFTableOs2>(new TTFTableOs2(font, {tableTag("OS/2")}));
    table->Init();
    return table.release();
}

void TTFTableOs2::Init()
{
    version = 2;
    xAvgCharWidth = 1;
    usWeightClass = 800;
    usWidthClass = 5;
    usWinAscent = 1600;
    usWinDescent = 1600;
    m_isParsed = 1;
    rebuild();
    m_dirty = 1;
}

void TTFTableOs2::readFields(TTFTableReader& reader)
{
    readDescribed(*this, reader);
    // Drops bits that have no meaning in the table's version, so that later code can test
    // fsSelection without looking at the version.
    fsSelection &= version < 4 ? SELECTION_BITS & ~SELECTION_BITS_SINCE_VERSION_4 : SELECTION_BITS;
    constexpr unsigned int UPPER_SIZE_END = 100;
    // A table that ends before byte 100 lacks the whole upper size, so it gets the field's
    // default.
    if (reader.size() < UPPER_SIZE_END)
        usUpperOpticalPointSize = 0xFFFF;
}

void TTFTableOs2::writeFields(TTFTableWriter& writer) const
{
    std::size_t const start = writer.size();
    writeDescribed(*this, writer);
    // Only the number is changed: version 6 writes the fields of version 5 and then 5 as its
    // version.
    writer.patch(start, std::min(version, LATEST_VERSION));
}

unsigned int TTFTableOs2::update()
{
    InitialRead();
    unsigned short first, last;
    // The last character comes first in this call. When it fails, the font's old range stays.
    if (m_font->m_cmap && m_font->m_cmap->GetHighLowUnicode(&last, &first)) {
        usFirstCharIndex = first;
        usLastCharIndex = last;
    }
    return rebuild();
}
