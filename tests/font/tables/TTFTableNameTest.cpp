/*
 * Builds TrueType name tables byte by byte, puts them into fonts and checks which names
 * TTFTableName finds, how it converts them and what it writes back. Records are given as Name
 * values, nameTable lays them out and BuiltFont turns the bytes into a font. GetNameDB is compared
 * with the stored bytes, GetNameSB with single-byte text. Further tests cut tables short, overfill
 * them, move the file away, ask for standard font names and make a table from a face name.
 */
#include "rq_core/font/tables/TTFTableName.h"

#include "font/BuiltFont.h"
#include "font/FontTools.h"

#include "util/ScratchDirectory.h"

namespace {

struct Name {
    int platform;
    int encoding;
    int language;
    int id;
    std::string bytes;
};

std::string utf16(std::u16string const& text)
{
    std::string bytes;
    for (char16_t const unit : text)
        bytes += words(unit);
    return bytes;
}

// The header takes 6 bytes and a record 12, so with two names the strings start at 6 + 12 * 2 =
// 30, which the third header field tells.
std::string nameTable(std::vector<Name> const& names)
{
    std::string records = words(0, names.size(), 6 + 12 * names.size());
    std::string strings;
    for (Name const& name : names) {
        // The size of strings is read before the new bytes are appended, so it is the offset of
        // this string: "Inside", "Halfway" and "Out" get 0, 6 and 13.
        records += words(name.platform, name.encoding, name.language, name.id, name.bytes.size(), strings.size());
        strings += name.bytes;
    }
    return records + strings;
}

// The selection lands at byte 62 of a table of 62 + 2 + 14 = 78 bytes.
std::string os2With(int selection)
{
    return std::string(62, '\0') + words(selection) + std::string(14, '\0');
}

std::string textOr(char const* text)
{
    return text ? text : "(null)";
}

}

TEST(TTFTableName, FindsTheNameThatSuitsBest)
{
    Name const roman = {1, 0, 0, 1, "Roman"};
    // U+00E9 fits into one byte and stays 0xE9, while U+0141 doesn't and is expected as a question
    // mark.
    Name const american = {3, 1, 0x0409, 1, utf16(u"America\u00E9\u0141")};
    Name const symbol = {3, 0, 0x0409, 1, utf16(u"Symbol")};
    Name const british = {3, 1, 0x0809, 1, utf16(u"Britain")};
    Name const japanese = {3, 1, 0x0411, 1, utf16(u"\u65E5\u672C")};
    struct {
        std::vector<Name> names;
        std::string singleByte;
        std::string doubleByte;
        bool isUtf16;
    } const cases[] = {
        {{roman, american}, "Roman", american.bytes, true},
        {{japanese, british, american}, "America\xE9?", american.bytes, true},
        {{british, symbol}, "Symbol", symbol.bytes, true},
        {{japanese, british}, "Britain", british.bytes, true},
        {{japanese}, "(null)", japanese.bytes, false},
        {{roman}, "Roman", "Roman", false},
        {{{3, 1, 0x0409, 4, "\0x"}}, "(null)", "(null)", false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.singleByte);
        BuiltFont const font(FontTables{{"name", nameTable(c.names)}});
        TTFTableName& table = *font->m_name;
        unsigned short length = 0;
        auto const* const name = reinterpret_cast<char const*>(table.GetNameDB(1, length));
        EXPECT_EQ(name ? std::string(name, length) : "(null)", c.doubleByte);
        EXPECT_EQ(table.m_isUtf16, c.isUtf16);
        char const* const text = table.GetNameSB(1);
        EXPECT_EQ(textOr(text), c.singleByte);
        // A second lookup must return the same pointer, not just equal text, so callers may hold
        // on to the first one.
        EXPECT_EQ(table.GetNameSB(1), text);
        // Names that were made for lookups aren't the font's own.
        EXPECT_EQ(writtenBy(table), nameTable(c.names));
    }
}

TEST(TTFTableName, HasZerosForWhatLiesOutsideTheTable)
{
    std::string const names = nameTable({{1, 0, 0, 1, "Inside"}, {1, 0, 0, 2, "Halfway"}, {1, 0, 0, 3, "Out"}});
    // Of the 16 bytes of strings 9 remain: "Inside" and "Hal". "Out" would start at 13, behind the
    // end. The second table puts letters into the file that must not turn up in a name.
    BuiltFont const font(FontTables{{"name", names.substr(0, names.size() - 7)}, {"zzzz", "ABCDEFGH"}});
    EXPECT_STREQ(font->m_name->GetNameSB(1), "Inside");
    EXPECT_STREQ(font->m_name->GetNameSB(2), "Hal");
    EXPECT_STREQ(font->m_name->GetNameSB(3), "");
    // Of 1,000 records, two are there.
    BuiltFont const short_(FontTables{{"name", words(0, 1000, 6) + std::string(30, '\0')}});
    // The 30 bytes behind the header hold two whole records of 12, and the 6 left over don't count
    // as a third.
    EXPECT_EQ(short_->m_name->m_records.size(), 2u);
}

TEST(TTFTableName, KeepsNoMoreNamesThanRealFontsHave)
{
    std::vector<Name> names(2500, {1, 0, 0, 256, "Feature"});
    names.push_back({1, 0, 0, 1, "Family"});
    // "Family" stands at index 2500, behind more than 2,048 others, and must still be found. All
    // 5,000 names are written back, though only 4,096 records are kept.
    names.resize(5000, {1, 0, 0, 255, "Other"});
    BuiltFont const font(FontTables{{"name", nameTable(names)}});
    EXPECT_EQ(font->m_name->m_records.size(), 2 * 2048u);
    EXPECT_STREQ(font->m_name->GetNameSB(1), "Family");
    EXPECT_EQ(writtenBy(*font->m_name), nameTable(names));
}

TEST(TTFTableName, IsAskedAgainWhenTheFileIsBack)
{
    ScratchDirectory const directory;
    std::string const path = directory.write("font.ttf", builtFont({{"name", nameTable({{3, 1, 0x0409, 1, std::string("\0N", 2)}})}}));
    std::unique_ptr<TTFFile> const file(TTFFile::New(path));
    std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
    std::filesystem::rename(path, directory / "away");
    // The failed read must not be remembered as a missing name, or the lookup after the file's
    // return would give null too.
    EXPECT_FALSE(font->m_name->GetNameSB(1));
    std::filesystem::rename(directory / "away", path);
    EXPECT_STREQ(font->m_name->GetNameSB(1), "N");
}

TEST(TTFTableName, KnowsTheFontsThatEachPrinterHas)
{
    constexpr int REGULAR = 0x40, ITALIC = 0x01, BOLD = 0x20;
    struct {
        char const* family;
        int selection;
        char const* standardName;
    } const cases[] = {
        {"Arial", BOLD | ITALIC, "Arial,BoldItalic"},
        {"Arial Narrow", REGULAR, "(null)"},
        {"arial", REGULAR, "(null)"},
        {"Times New Roman", REGULAR, "TimesNewRoman"},
        {"Times", BOLD, "Times-Bold"},
        {"Courier", ITALIC, "Courier-Oblique"},
        {"Symbol", BOLD, "Symbol"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.family);
        // Name 21 is the family of a font with many styles.
        BuiltFont const font(
            FontTables{{"name", nameTable({{1, 0, 0, 1, c.family}, {1, 0, 0, 21, "Own"}})}, {"OS/2", os2With(c.selection)}});
        EXPECT_EQ(textOr(TTFTableName::GetStandard14Name(font.get())), c.standardName);
        EXPECT_EQ(textOr(TTFTableName::GetStandard14Name(font.get())), c.standardName);
        EXPECT_STREQ(font->m_name->GetNameSB(21), "Own");
    }
    EXPECT_FALSE(TTFTableName::GetStandard14Name(nullptr));
    BuiltFont const font(FontTables{{"name", nameTable({{1, 0, 0, 1, "Arial"}})}});
    try {
        TTFTableName::GetStandard14Name(font.get());
        ADD_FAILURE() << "the style comes from OS/2";
    } catch (unsigned int code) {
        // Without OS/2 the style is unknown, so the call throws an unsigned int instead of
        // returning null as it does for an unknown family.
        EXPECT_EQ(code, 25u);
    }
}

TEST(TTFTableName, CanBeMadeUp)
{
    BuiltFont const font(FontTables{{"OS/2", os2With(0)}});
    qel::WString faceName(units(u"Ab\u65E5"));
    std::unique_ptr<TTFTableName> const table(TTFTableName::New(font.get(), faceName));
    std::string const name = utf16(u"Ab\u65E5");
    // Four records put the strings at 6 + 12 * 4 = 54. They take 6 + 14 + 6 + 3 = 29 bytes, and
    // three zeros bring the table to 86. In the single-byte name U+65E5 leaves only its low byte,
    // 0xE5.
    EXPECT_EQ(writtenBy(*table),
        words(0, 4, 54) + words(3, 1, 0x0409, 1, 6, 0) + words(3, 1, 0x0409, 2, 14, 6) + words(3, 1, 0x0409, 3, 6, 20)
            + words(1, 0, 0, 6, 3, 26) + name + utf16(u"Regular") + name + "Ab\xE5" + std::string(3, '\0'));
    EXPECT_EQ(table->m_directory.length, 86u);
    unsigned short length = 0;
    EXPECT_EQ(std::string(reinterpret_cast<char const*>(table->GetNameDB(1, length)), 6), name);
    EXPECT_STREQ(table->GetNameSB(2), "Regular");
    EXPECT_STREQ(table->GetNameSB(6), "Ab\xE5");

    qel::WString empty;
    std::unique_ptr<TTFTableName> const nameless(TTFTableName::New(font.get(), empty));
    EXPECT_EQ(writtenBy(*nameless), words(0, 0, 6));
    EXPECT_FALSE(nameless->GetNameSB(1));
}
