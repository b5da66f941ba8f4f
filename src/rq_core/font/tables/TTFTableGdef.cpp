/*
 * Reads a font's GDEF table into m_content, cuts it down to the used glyphs and packs it again.
 * Update() builds a second TABLEGDEF beside the first: class definitions go through classesOf(),
 * lists with a coverage through recordsOf(). The result then replaces m_content, which
 * PlayDataToBuffer() packs. The used glyphs must come in ascending order, because the coverages
 * made from them are searched by halves.
 */
#include "rq_core/font/tables/TTFTableGdef.h"

#include "rq_core/font/TTFFont.h"

namespace {

constexpr unsigned int VERSION_1_0 = 0x00010000;

/// The class of a glyph, or -1 when the glyph isn't listed.
int classOf(ClassDefinitionTable const& classes, unsigned int glyph)
{
    if (classes.format == 1) {
        // A glyph below startGlyphID wraps round to a huge number, so the comparison in the next
        // line turns it away too. With a start of 10, glyph 12 gives place 2 and glyph 7 fails.
        std::size_t const i = glyph - std::size_t{classes.startGlyphID};
        return i < classes.classValues.size() ? classes.classValues[i] : -1;
    }
    for (auto const& range : classes.ranges) {
        if (range.startGlyphID <= glyph && glyph <= range.endGlyphID)
            return range.glyphClass;
    }
    return -1;
}

/// Moves a table into its place and returns its size; 0 for null.
template<typename Table>
unsigned int place(TableAt<Table>& place, std::unique_ptr<Table> table)
{
    place.table = std::move(table);
    std::vector<unsigned char> bytes;
    if (place.table)
        packLayoutTable(*place.table, bytes);
    return static_cast<unsigned int>(bytes.size());
}

std::unique_ptr<ClassDefinitionTable> classesOf(std::vector<unsigned int> const& glyphs, ClassDefinitionTable const* source)
{
    auto kept = std::make_unique<ClassDefinitionTable>();
    kept->format = 2;
    for (unsigned int const glyph : glyphs) {
        int const glyphClass = source ? classOf(*source, glyph) : -1;
        auto const id = static_cast<unsigned short>(glyph);
        // Neighbours aren't merged: glyphs 4, 5 and 6 of class 1 become three ranges of one glyph,
        // so the part can outgrow its source. A glyph listed with class 0 stays listed.
        if (glyphClass >= 0)
            kept->ranges.push_back({id, id, static_cast<unsigned short>(glyphClass)});
    }
    return kept->ranges.empty() ? nullptr : std::move(kept);
}

/// Copies the records of these glyphs from a list that has one for each covered glyph.
template<typename List, typename Record>
std::unique_ptr<List> recordsOf(std::vector<unsigned int> const& glyphs, List const* source, std::vector<TableAt<Record>> List::* records)
{
    auto kept = std::make_unique<List>();
    auto coverage = std::make_unique<CoverageTable>();
    coverage->format = 1;
    for (unsigned int const glyph : glyphs) {
        int const i = source ? TTFTableGdef::GetIndexFromCoverageTable(source->coverage.table.get(), glyph) : -1;
        auto const index = static_cast<std::size_t>(i);
        if (i < 0 || index >= (source->*records).size() || !(source->*records)[index].table)
            continue;
        // Both lists grow in step, so that a glyph's place in the coverage is also that of its
        // record.
        coverage->glyphs.push_back(static_cast<unsigned short>(glyph));
        (kept.get()->*records).push_back((source->*records)[index]);
    }
    if (coverage->glyphs.empty())
        return nullptr;
    kept->coverage.table = std::move(coverage);
    return kept;
}

}

TTFTableGdef* TTFTableGdef::New(TTFFont* font, TABLEDIRECTORY entry)
{
    std::unique_ptr<TTFTableGdef> table(new TTFTableGdef(font, entry));
    table->InitialRead();
    return table.release();
}

void TTFTableGdef::InitialRead()
{
    if (m_isRead)
        return;
    std::vector<unsigned char> const source = readSource();
    // A failed read leaves nothing half-filled behind, but the table still counts as read if it
    // had bytes. An empty source leaves m_isRead false, so the next call tries again.
    if (!LayoutReader(TTFTableReader(source)).read(m_content, 0, 0))
        m_content = {};
    m_isRead = !source.empty();
}

unsigned int TTFTableGdef::ReadReset()
{
    TTFTableGeneric::ReadReset();
    return 1;
}

unsigned int TTFTableGdef::Update()
{
    InitialRead();
    std::vector<unsigned int> const& glyphs = m_font->getUsedGlyphsSorted();
    if (glyphs.empty() || !m_isRead)
        return 0;
    // The four steps read m_content while they fill this one, so the swap has to wait until the
    // last is done.
    TABLEGDEF kept;
    UpdateGlyphClassDef(&kept, glyphs);
    UpdateAttachListTable(&kept, glyphs);
    UpdateLigCaretListTable(&kept, glyphs);
    UpdateMarkAttachmentClassDef(&kept, glyphs);
    CopyDataFromTempToMain(&kept);
    PlayDataToBuffer(nullptr); // this sets the offsets
    TTFTableGeneric::ReadReset();
    m_dirty = 1;
    CalcChecksum();
    return 0;
}

unsigned int TTFTableGdef::UpdateGlyphClassDef(TABLEGDEF* kept, std::vector<unsigned int> const& glyphs) const
{
    return place(kept->glyphClassDef, classesOf(glyphs, m_content.glyphClassDef.table.get()));
}

unsigned int TTFTableGdef::UpdateAttachListTable(TABLEGDEF* kept, std::vector<unsigned int> const& glyphs) const
{
    return place(kept->attachList, recordsOf(glyphs, m_content.attachList.table.get(), &AttachListTable::attachPoints));
}

unsigned int TTFTableGdef::UpdateLigCaretListTable(TABLEGDEF* kept, std::vector<unsigned int> const& glyphs) const
{
    return place(kept->ligCaretList, recordsOf(glyphs, m_content.ligCaretList.table.get(), &LigatureCaretListTable::ligatureGlyphs));
}

unsigned int TTFTableGdef::UpdateMarkAttachmentClassDef(TABLEGDEF* kept, std::vector<unsigned int> const& glyphs) const
{
    return place(kept->markAttachClassDef, classesOf(glyphs, m_content.markAttachClassDef.table.get()));
}

void TTFTableGdef::CopyDataFromTempToMain(TABLEGDEF* content)
{
    m_content = std::exchange(*content, {});
}

unsigned int TTFTableGdef::PlayDataToBuffer(unsigned char* buffer)
{
    InitialRead();
    m_content.version = VERSION_1_0; // the fields of later versions aren't kept
    std::vector<unsigned char> bytes;
    packLayoutTable(m_content, bytes);
    // Rounds up to a multiple of 4 and fills with zeros: 13 bytes become 16, and 12 stay 12.
    bytes.resize((bytes.size() + 3) / 4 * 4);
    if (buffer)
        std::copy(bytes.begin(), bytes.end(), buffer);
    return static_cast<unsigned int>(bytes.size());
}

int TTFTableGdef::GetIndexFromCoverageTable(CoverageTable const* coverage, unsigned int glyph)
{
    // Without the second test the cast below would cut glyph 0x10005 down to 5 and look for the
    // wrong one.
    if (!coverage || glyph > 0xFFFF)
        return -1;
    if (coverage->format == 1)
        return SearchList(coverage->glyphs.data(), static_cast<int>(coverage->glyphs.size()), static_cast<unsigned short>(glyph));
    for (auto const& range : coverage->ranges) {
        // A range from 20 to 25 with startCoverageIndex 4 puts glyph 22 at 6. Callers must compare
        // that with the length of their list, as recordsOf() does.
        if (range.startGlyphID <= glyph && glyph <= range.endGlyphID)
            return static_cast<int>(range.startCoverageIndex + glyph - range.startGlyphID);
    }
    return -1;
}

int TTFTableGdef::SearchList(unsigned short const* list, int count, unsigned short value)
{
    auto const* const found = std::lower_bound(list, list + count, value);
    // The search stops at the first value that isn't smaller, so a hit must be confirmed. In 3, 7,
    // 9 the value 7 gives 1, while 8 stops at 9 and gives -1.
    return found != list + count && *found == value ? static_cast<int>(found - list) : -1;
}
