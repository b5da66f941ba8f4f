/*
 * Finds names in a font and builds a small name table for a font without one. InitialRead() takes
 * in only the records; the text of a record is fetched by EnsureLoaded() when a lookup hits it.
 * GetName() wants an exact match, GetNameDB() tries ever looser ones, and GetNameSB() falls back
 * on GetNameDB() and stores the converted text as a further record. Both kinds of table, read and
 * built, go through InitialRead(), so lookups work the same on them.
 */
#include "rq_core/font/tables/TTFTableName.h"

#include "rq_core/font/TTFFont.h"
#include "rq_core/font/tables/TTFTableOs2.h"

namespace {

constexpr unsigned int HEADER_SIZE = 6;
constexpr unsigned int RECORD_SIZE = 12;
constexpr unsigned int FIRST_FEATURE_NAME = 256; // the names from here on belong to features of the font
constexpr int MOST_NAMES = 2048;                 // of each kind; real fonts have at most a thousand

constexpr unsigned short ROMAN = 0; // an encoding of the platform MACINTOSH
constexpr unsigned short MACINTOSH_ENGLISH = 0;
constexpr unsigned short AMERICAN_ENGLISH = 0x0409;

/// United States, Great Britain, Australia, Canada, New Zealand, Ireland.
constexpr unsigned short ENGLISH_LANGUAGES[] = {AMERICAN_ENGLISH, 0x0809, 0x0C09, 0x1009, 0x1409, 0x1809};

/// The names of regular, italic, bold, and bold italic fonts.
struct Standard14Family {
    char const* family;
    // Indexed by 1 for italic plus 2 for bold.
    char const* names[4];
};
constexpr Standard14Family STANDARD_14_FAMILIES[] = {
    {"Arial", {"Arial", "Arial,Italic", "Arial,Bold", "Arial,BoldItalic"}},
    {"Times New Roman", {"TimesNewRoman", "TimesNewRoman,Italic", "TimesNewRoman,Bold", "TimesNewRoman,BoldItalic"}},
    {"Courier New", {"CourierNew", "CourierNew,Italic", "CourierNew,Bold", "CourierNew,BoldItalic"}},
    {"Symbol", {"Symbol", "Symbol", "Symbol", "Symbol"}},
    {"ZapfDingbats", {"ZapfDingbats", "ZapfDingbats", "ZapfDingbats", "ZapfDingbats"}},
    {"Helvetica", {"Helvetica", "Helvetica-Oblique", "Helvetica-Bold", "Helvetica-BoldOblique"}},
    {"Courier", {"Courier", "Courier-Oblique", "Courier-Bold", "Courier-BoldOblique"}},
    {"Times", {"Times-Roman", "Times-Italic", "Times-Bold", "Times-BoldItalic"}},
    {"Times-Roman", {"Times-Roman", "Times-Italic", "Times-Bold", "Times-BoldItalic"}},
};

}

TTFTableName* TTFTableName::New(TTFFont* font, TABLEDIRECTORY entry)
{
    auto table = std::unique_ptr<TTFTableName>(new TTFTableName(font, entry));
    table->InitialRead();
    return table.release();
}

TTFTableName* TTFTableName::New(TTFFont* font, qel::WString& faceName)
{
    auto table = std::unique_ptr<TTFTableName>(new TTFTableName(font, {tableTag("name")}));
    table->Init(faceName);
    return table.release();
}

// Appends to m_records without clearing it, so it must run once for a table; a second run would
// list the names twice.
void TTFTableName::InitialRead()
{
    std::vector<unsigned char> const header = readPart(0, HEADER_SIZE);
    TTFTableReader(header).read(format, count, stringOffset);
    std::vector<unsigned char> const records = readPart(HEADER_SIZE, count * RECORD_SIZE);
    TTFTableReader reader(records);
    int nameCount = 0, featureNameCount = 0;
    // A last record that is cut off is dropped.
    while (reader.left() >= RECORD_SIZE) {
        NAMENameRecord record;
        reader.read(record.platformID, record.encodingID, record.languageID, record.nameID, record.length, record.offset);
        // The two kinds are counted apart, so thousands of feature names take no room from the
        // ordinary ones. The 2048th name of a kind is still kept, the 2049th isn't.
        if (++(record.nameID < FIRST_FEATURE_NAME ? nameCount : featureNameCount) <= MOST_NAMES)
            m_records.push_back(std::move(record));
    }
}

void TTFTableName::Init(qel::WString const& faceName)
{
    // With 16380 units the family and the unique id take 32760 bytes each and "Regular" 14, so the
    // last name starts at 65534. One more unit would make that 65538, which 16 bits can't hold.
    constexpr int MOST_UNITS = 16'380; // so that 16 bits hold all offsets
    std::vector<unsigned short> const face(faceName.value(), faceName.value() + std::min(faceName.length(), MOST_UNITS));
    std::vector<unsigned short> const regular = {'R', 'e', 'g', 'u', 'l', 'a', 'r'};
    // An empty face name gives a table of just the header, without records.
    unsigned short const recordCount = face.empty() ? 0 : 4;

    std::vector<unsigned char> bytes;
    std::vector<unsigned char> strings;
    TTFTableWriter writer(bytes);
    TTFTableWriter stringWriter(strings);
    // Takes the present end of the strings as the offset, so it must be called before the text of
    // that name is added.
    auto const writeRecord = [&](unsigned short platform, unsigned short encoding, unsigned short language, unsigned short nameID,
                                 std::size_t size) {
        writer.write(platform, encoding, language, nameID, static_cast<unsigned short>(size), static_cast<unsigned short>(strings.size()));
    };
    // With 4 records the strings start at 6 + 4 * 12 = 54.
    writer.write(format, recordCount, static_cast<unsigned short>(HEADER_SIZE + recordCount * RECORD_SIZE));
    if (recordCount > 0) {
        for (NameID const nameID : {FAMILY, SUBFAMILY, UNIQUE_ID}) {
            std::vector<unsigned short> const& name = nameID == SUBFAMILY ? regular : face;
            writeRecord(FontPlatform::WINDOWS, WindowsEncoding::UNICODE, AMERICAN_ENGLISH, nameID, 2 * name.size());
            stringWriter.writeArray(name);
        }
        writeRecord(FontPlatform::MACINTOSH, ROMAN, MACINTOSH_ENGLISH, POSTSCRIPT_NAME, face.size());
        // Only the low 8 bits of a unit are kept, so this name is right just for letters up to
        // U+00FF.
        for (unsigned int const unit : face)
            stringWriter.write(static_cast<unsigned char>(unit));
        stringWriter.writeZeros(face.size()); // the space is as large as for the other names
    }
    writer.writeArray(strings);
    // The bytes must be in place before InitialRead() below, which gets the records from them.
    keepBytes(std::move(bytes));
    m_dirty = 1;
    InitialRead();
}

void TTFTableName::EnsureLoaded(NAMENameRecord* record)
{
    if (!record || record->string)
        return;
    std::vector<unsigned char> const bytes = readPart(0u + stringOffset + record->offset, record->length);
    // The string stays null in this case, so the next call tries again. An empty name in a file
    // that opens gets a string of two zeros instead, and isn't read again.
    if (bytes.empty() && !TTFFileOpener(m_file)) // a file that can't be opened now may be there later
        return;
    // make_unique() fills the array with zeros. They end the text, whether it has 8 or 16 bits a
    // character, and stand in for bytes that couldn't be read.
    record->string = std::make_unique<unsigned char[]>(record->length + 2u);
    std::copy(bytes.begin(), bytes.end(), record->string.get());
}

void TTFTableName::PushNameRecord(NAMENameRecord& record)
{
    m_records.push_back(std::move(record));
}

unsigned char const* TTFTableName::stringOf(NAMENameRecord* record, unsigned short& length)
{
    if (!record)
        return nullptr;
    EnsureLoaded(record);
    // The length is set even when the string couldn't be loaded and null is returned.
    length = record->length;
    return record->string.get();
}

unsigned char const* TTFTableName::GetName(
    unsigned short nameID, unsigned short& length, unsigned short platform, unsigned short encoding, unsigned short language)
{
    auto const record = std::find_if(m_records.begin(), m_records.end(), [&](NAMENameRecord const& r) {
        return r.nameID == nameID && r.platformID == platform && r.encodingID == encoding && r.languageID == language;
    });
    return record == m_records.end() ? nullptr : stringOf(&*record, length);
}

NAMENameRecord* TTFTableName::FindNameRecord(unsigned short nameID, short anyKind)
{
    auto const record = std::find_if(m_records.begin(), m_records.end(), [&](NAMENameRecord const& r) {
        if (r.nameID != nameID)
            return false;
        bool const isEnglish
            = std::find(std::begin(ENGLISH_LANGUAGES), std::end(ENGLISH_LANGUAGES), r.languageID) != std::end(ENGLISH_LANGUAGES);
        return anyKind || (r.platformID == FontPlatform::WINDOWS && r.encodingID == WindowsEncoding::UNICODE && isEnglish);
    });
    return record == m_records.end() ? nullptr : &*record;
}

// Tries American English in Unicode, then in the symbol encoding, then any other English in
// Unicode, and last the first record with this id. Only that last step clears m_isUtf16, since its
// bytes may have any encoding.
unsigned char const* TTFTableName::GetNameDB(unsigned short nameID, unsigned short& length)
{
    m_isUtf16 = true;
    for (unsigned short const encoding : {WindowsEncoding::UNICODE, WindowsEncoding::SYMBOL}) {
        if (unsigned char const* const name = GetName(nameID, length, FontPlatform::WINDOWS, encoding, AMERICAN_ENGLISH))
            return name;
    }
    if (NAMENameRecord* const record = FindNameRecord(nameID, 0))
        return stringOf(record, length);
    m_isUtf16 = false;
    return stringOf(FindNameRecord(nameID, 1), length);
}

char const* TTFTableName::GetNameSB(unsigned short nameID)
{
    unsigned short length;
    unsigned char const* name = GetName(nameID, length, FontPlatform::MACINTOSH, ROMAN, MACINTOSH_ENGLISH);
    if (!name) {
        unsigned char const* const units = GetNameDB(nameID, length);
        // Bytes in an unknown encoding can't be converted, so they count as no name.
        if (!units || !m_isUtf16)
            return nullptr;
        // Keep it for the next call.
        length /= 2;
        NAMENameRecord record{
            FontPlatform::MACINTOSH, ROMAN, MACINTOSH_ENGLISH, nameID, length, 0, std::make_unique<unsigned char[]>(length + 2u)};
        // The high byte comes first: 00 41 becomes "A", while 04 16 becomes "?".
        for (unsigned int i = 0; i < length; ++i)
            record.string[i] = units[2 * i] == 0 ? units[2 * i + 1] : '?';
        // The pointer is taken before the push, which empties this record. It stays valid
        // afterwards, since moving a record hands over its buffer without copying the text, even
        // when m_records grows.
        name = record.string.get();
        PushNameRecord(record);
    }
    return reinterpret_cast<char const*>(name);
}

char const* TTFTableName::GetStandard14Name(TTFFont* font)
{
    char const* const family = font && font->m_name ? font->m_name->GetNameSB(FAMILY) : nullptr;
    if (!family)
        return nullptr;
    unsigned int const selection = requiredTable(font->m_os2).fsSelection;
    // Bold and italic together give 1 + 2 = 3, the last name in the row.
    int const style = (selection & TTFTableOs2::ITALIC ? 1 : 0) + (selection & TTFTableOs2::BOLD ? 2 : 0);
    for (Standard14Family const& row : STANDARD_14_FAMILIES) {
        // The whole family name must match, with case: "Arial Narrow" finds nothing.
        if (std::strcmp(row.family, family) == 0)
            return row.names[style];
    }
    return nullptr;
}
