/*
 * Runs fonts built in memory through the Sanitiser and compares its messages and its result with
 * what each kind of damage should give. check() wraps the bytes in an AnyFile and collects what
 * validate() prints, and findings() shortens that for comparison. fontWith() supplies a font that
 * passes, so a test changes a single table and knows where a finding comes from. Warnings leave
 * the result at 0, failures don't. The later tests look at the corrected values, the copied tables
 * and what one Sanitiser keeps between fonts.
 */
#include "rq_core/font/sanitiser/Sanitiser.h"

#include "font/BuiltFont.h"
#include "rq_core/font/sanitiser/Maxp.h"
#include "rq_core/font/sanitiser/Os2.h"
#include "util/Throws.h"

using namespace qel;
using namespace qel::sanitiser;

namespace {

/// A font file with any bytes, also those that TTFFile::New() refuses, and with any length.
class AnyFile : public TTFFile {
public:
    // A length above the number of bytes makes the file claim more than it can deliver, so the 1
    // GB limit is tested without a gigabyte of memory. A smaller one, like the default of 0, gives
    // way to the real size.
    explicit AnyFile(std::string bytes, unsigned int length = 0)
        : TTFFile(DISK)
        , m_bytes(std::move(bytes))
        , m_length(std::max<std::size_t>(length, m_bytes.size()))
    {
    }

    unsigned int Open() override
    {
        ++opened;
        m_position = 0;
        return 0;
    }
    void Close() override { --opened; }
    unsigned int Seek(int offset, SeekType origin) override
    {
        m_position = offset + (origin == FROM_START ? 0 : origin == FROM_CURRENT ? m_position : m_length);
        return 0;
    }
    unsigned int Tell() override { return static_cast<unsigned int>(m_position); }
    unsigned int Read(unsigned char*, unsigned int, unsigned int) override { return 0; }
    unsigned int ReadDirect(unsigned char* buffer, unsigned int itemSize, unsigned int count) override
    {
        // Besides standing for a closed file and the end of the data, this keeps substr() from
        // throwing when the position lies beyond the bytes. Further down the position moves over
        // all bytes copied, but only whole items count: with 6 bytes left and two items of 4
        // wanted, the answer is 1 and the position is at the end.
        if (opened == 0 || m_position >= static_cast<long long>(m_bytes.size()))
            return 0;
        std::string const part = m_bytes.substr(static_cast<std::size_t>(m_position), itemSize * count);
        std::copy(part.begin(), part.end(), buffer);
        m_position += static_cast<long long>(part.size());
        return static_cast<unsigned int>(part.size() / itemSize);
    }
    unsigned char const* GetHash() override { return nullptr; }
    unsigned int SeekToTable(TABLEDIRECTORY*) override { return 1; }

    int opened = 0;

private:
    std::string m_bytes;
    long long m_length;
    long long m_position = 0;
};

/// What was printed, without the frames of the messages: "W9 text" for a warning with code 9, "F9 text" for a failure.
std::string findings(String const& printed)
{
    std::string text = textOf(printed);
    for (auto const& [from, to] : std::initializer_list<std::pair<std::string, std::string>>{
             {"Failure: VMRERR(", "F"}, {"Warning: VMRERR(", "W"}, {"):\n    ", " "}}) {
        // Comes to an end because no replacement contains the text it replaces. A failure with
        // code 9 first turns into "F9):" with its line break and blanks, and the last pair makes
        // "F9 " of that.
        for (std::size_t at; (at = text.find(from)) != std::string::npos;)
            text.replace(at, from.size(), to);
    }
    // Drops one note of each kind. If a table were read twice, its second note would stay in the
    // text and the comparison would fail.
    for (std::string const note : {"Message: Maxp read.\n", "Message: OS/2 read.\n", "Message: Cmap read.\n"}) {
        if (std::size_t const at = text.find(note); at != std::string::npos)
            text.erase(at, note.size());
    }
    return text;
}

struct Checked {
    int result;
    std::string findings;
};

Checked check(std::string const& font, unsigned int length = 0)
{
    String printed;
    StringOutputStream output(printed);
    PrintStream errors(output);
    Sanitiser sanitiser;
    sanitiser.errorStream = &errors;
    AnyFile file(font, length);
    int const result = sanitiser.validate(&file);
    // Opening and closing must balance, whether validate() succeeds or gives up halfway.
    EXPECT_EQ(file.opened, 0);
    return {result, findings(printed)};
}

std::string const MAXP = dwords(0x00005000) + words(5);
// Version 0, average width 500, weight 400 and width class 5, then zeros up to the 78 bytes of a
// version 0 table.
std::string const OS2 = words(0, 500, 400, 5) + std::string(70, '\0');
// One record for platform 3, encoding 1, with its subtable at 12, right behind the 4 bytes of
// header and the 8 of the record. The subtable is no more than format 4, its own length of 6 and a
// language of 0.
std::string const CMAP = words(0, 1, 3, 1) + dwords(12) + words(4, 6, 0);

/// A sound font, with one table replaced.
FontTables fontWith(std::string const& tag, std::string const& data)
{
    FontTables tables = {{"OS/2", OS2}, {"cmap", CMAP}, {"head", "head"}, {"hhea", "hhea"}, {"hmtx", "hmtx"}, {"maxp", MAXP},
        {"name", "name"}, {"post", "post"}};
    for (auto& table : tables) {
        if (table.first == tag)
            table.second = data;
    }
    return tables;
}

struct TableCase {
    char const* kind;
    std::string data;
    std::string findings; // without the frame of a failure's message
};

void expectFindings(char const* tag, std::vector<TableCase> const& cases)
{
    for (TableCase const& c : cases) {
        SCOPED_TRACE(c.kind);
        Checked const checked = check(builtFont(fontWith(tag, c.data)));
        EXPECT_EQ(checked.findings, c.findings);
        // The expected result follows from the text: an F9 in it means 9, while W9 lines and plain
        // messages, such as the warning about another cmap version, still mean 0.
        EXPECT_EQ(checked.result, c.findings.find("F9") == std::string::npos ? 0 : 9);
    }
}

}

TEST(Sanitiser, ChecksTheDirectory)
{
    constexpr std::size_t FIRST_ENTRY = 12, SECOND_ENTRY = 28, OFFSET = 8, LENGTH = 12;
    std::string const font = builtFont(fontWith("", ""));
    // Read as a directory entry, these letters give the offset 0x61616161, which is odd. So 4095
    // tables get past the check of the count and fail at an entry, while 4096 are refused for
    // their number.
    std::string const many(16 * 4095, 'a');
    // The directory of eight tables ends at 12 + 8 * 16 = 140: an offset of 142 isn't aligned, and
    // 136 is aligned but still inside the directory. A length of 0xFFFFFFF0 would wrap to a small
    // number if it were added to the offset in 32 bits. The two tables of 1,000 bytes fit in the
    // enlarged file one by one, but not together.
    struct {
        std::string font;
        int result;
        std::string findings;
    } const cases[] = {
        {font, 0, ""},
        {patched(font, 6, words(1, 2, 3)), 0,
            "W0 Bad expected search range in header. Fixing.\nW0 Bad Entry Selector in header. Fixing.\n"
            "W0 Bad expected range shift in header. Fixing.\n"},
        {"abc", 9, "F9 Could not read file start tag.\n"},
        {font.substr(0, 5), 9, "F9 Could not read number of tables.\n"},
        {font.substr(0, 11), 9, "F9 Error reading file header.\n"},
        {"OTTO" + font, 14, "F14 Only TTF is currently supported by the sanitiser.\n"},
        {"true" + font, 14, "F14 Only TTF is currently supported by the sanitiser.\n"},
        {"ttcf" + font, 9, "F9 Not a valid OpenType identifier.\n"},
        {patched(font, 4, words(0)), 9, "F9 Bad number of tables in file header.\n"},
        {patched(font, 4, words(4096)), 9, "F9 Bad number of tables in file header.\n"},
        {dwords(0x00010000) + words(4095, 32768, 11, 32752) + many, 9, "F9 Table offset must be four byte aligned.\n"},
        {dwords(0x00010000) + words(1, 16, 0, 0), 9, "F9 Could not read table directory entry.\n"},
        {patched(font, FIRST_ENTRY,
             "OS\x7F"
             "2"),
            9, "F9 Table directory tag must contain printable ascii characters.\n"},
        {patched(font, FIRST_ENTRY + OFFSET, dwords(142)), 9, "F9 Table offset must be four byte aligned.\n"},
        {patched(font, FIRST_ENTRY + OFFSET, dwords(136)), 9, "F9 Table offset must in the file and after the directory table.\n"},
        {patched(font, FIRST_ENTRY + OFFSET, dwords(font.size())), 9, "F9 Table offset must in the file and after the directory table.\n"},
        {patched(font, FIRST_ENTRY + LENGTH, dwords(0xFFFFFFF0)), 9, "F9 Tables should not go past the end of the file.\n"},
        {patched(patched(font, FIRST_ENTRY + LENGTH, dwords(1000)), SECOND_ENTRY + LENGTH, dwords(1000)) + std::string(1000, 'x'), 9,
            "F9 Together the tables should not be larger than the file.\n"},
        {patched(font, FIRST_ENTRY, "OS/3"), 9, "F9 Required table missing.\n"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.findings);
        Checked const checked = check(c.font);
        EXPECT_EQ(checked.result, c.result);
        EXPECT_EQ(checked.findings, c.findings);
    }
    // Exactly 1 GB still passes without a word, and one byte more brings the warning.
    EXPECT_EQ(check(font, 1u << 30).findings, "");
    EXPECT_EQ(check(font, (1u << 30) + 1).findings, "W0 File is larger that 1G. Browser will likely reject.\n");
}

TEST(Sanitiser, ChecksMaxp)
{
    // With the 26 zeros the version 1 table has its full 32 bytes. As a signed 16.16 number
    // 0xFFFF0000 is -1, so a check for versions above 1 alone would let it through.
    expectFindings("maxp",
        {
            {"version 0.5 has no more fields", MAXP, ""},
            {"version 1", dwords(0x00010000) + words(5) + std::string(26, '\0'), ""},
            {"version 2", dwords(0x00020000) + words(5), "F9 Bad maxp version.\n"},
            {"a negative version", dwords(0xFFFF0000) + words(5), "F9 Bad maxp version.\n"},
            {"no glyphs", dwords(0x00010000) + words(0), "F9 maxp numGlyphs is zero.\n"},
        });
}

TEST(Sanitiser, ChecksCmap)
{
    // A table with these records, each a platform, an encoding and an offset behind the records, and then the subtables.
    auto const cmap = [](std::vector<std::array<unsigned int, 3>> const& records, std::string const& subtables, int version = 0) {
        std::string table = words(version, records.size());
        // Offsets count from the end of the records: with one record, 0 is stored as 4 + 8 + 0 =
        // 12. Thus 0u - 1 wraps to 11, the last byte of the record, and 6 gives 18, just behind a
        // table whose subtable has 6 bytes.
        for (auto const& [platform, encoding, offset] : records)
            table += words(platform, encoding) + dwords(4 + 8 * records.size() + offset);
        return table + subtables;
    };
    std::string const format4 = words(4, 6, 0);
    // Format 6 gets no check of its length, so the 9999 in its case passes with this message
    // alone.
    std::string const unmeasured = "Message: cmap: bailing on size sanity check since length = 0\n";
    std::vector<std::array<unsigned int, 3>> many;
    // More records than a signed 16-bit count could hold. Their encodings rise, as the order is
    // checked, and they all share one subtable.
    for (unsigned int i = 0; i < 40'000; ++i)
        many.push_back({3, i, 0});
    expectFindings("cmap",
        {
            {"another version", cmap({{3, 1, 0}}, format4, 1), "W9 Cmap version not zero.\n"},
            {"no subtable", cmap({}, ""), "F9 No table in cmap.\n"},
            {"an offset into the records", cmap({{3, 1, 0u - 1}}, format4), "F9 Cmap subtable with bad offset.\n"},
            {"an offset behind the table", cmap({{3, 1, 6}}, format4), "F9 Cmap subtable with bad offset.\n"},
            {"an offset beyond 1 GB", cmap({{3, 1, 1u << 30}}, format4), "F9 Cmap subtable too big.\n"},
            {"platforms that fall", cmap({{3, 1, 0}, {0, 3, 0}}, format4), "F9 Cmap subtable out of order.\n"},
            {"platforms that rise", cmap({{0, 3, 0}, {3, 1, 0}, {3, 10, 0}}, format4), ""},
            {"(0, 0) twice", cmap({{0, 0, 0}, {0, 0, 0}}, format4), ""},
            {"a large subtable", cmap({{3, 1, 0}}, words(4, 40'000) + std::string(39'996, '\0')), ""},
            {"one that is too large", cmap({{3, 1, 0}}, words(4, 7, 0)), "F9 Cmap subtable has bad length.\n"},
            {"format 6", cmap({{3, 1, 0}}, words(6, 9999)), unmeasured},
            {"format 12", cmap({{3, 10, 0}}, words(12, 0) + dwords(8)), ""},
            {"format 12, too large", cmap({{3, 10, 0}}, words(12, 0) + dwords(9)), "F9 Cmap subtable has bad length.\n"},
            {"format 14 beyond 1 GB", cmap({{0, 5, 0}}, words(14) + dwords((1u << 30) + 1)), "F9 Cmap subtable too big.\n"},
            {"40,000 records", cmap(many, format4), ""},
        });
}

TEST(Sanitiser, ChecksAndCorrectsOs2)
{
    constexpr std::size_t WEIGHT = 4, WIDTH = 6, TYPE = 8, SUBSCRIPT = 10, SELECTION = 62, FIRST = 64, LINE_GAP = 72, X_HEIGHT = 86;
    // Version 4 adds 18 bytes to the 78 of version 0, which makes 96. Version 3 has the same
    // layout, so just the number differs.
    std::string const version4 = patched(OS2, 0, words(4)) + std::string(18, '\0');
    std::string const version3 = patched(version4, 0, words(3));
    // Where field is null, reading must fail. Of bits 1 to 3 in fsType only the lowest stays:
    // 0x000E becomes 0x0002 and 0x000C becomes 0x0004. In fsSelection 0x0061 claims regular, bold
    // and italic at once, and regular wins with 0x0040. A table of 86 bytes that calls itself
    // version 3 is taken down to version 1, whose fields it does hold.
    struct {
        std::string table;
        std::string findings;
        unsigned short Os2::* field;
        int value;
    } const cases[] = {
        {patched(OS2, WEIGHT, words(450)), "W9 os/2 bad weight class.\n", &Os2::usWeightClass, 400},
        {patched(OS2, WEIGHT, words(1000)), "W9 os/2 bad weight class.\n", &Os2::usWeightClass, 400},
        {patched(OS2, WEIGHT, words(900)), "", &Os2::usWeightClass, 900},
        {patched(OS2, WIDTH, words(0)), "W9 os/2 bad width class.\n", &Os2::usWidthClass, 1},
        {patched(OS2, WIDTH, words(12)), "W9 os/2 bad width class.\n", &Os2::usWidthClass, 9},
        {patched(OS2, TYPE, words(0x000E)), "", &Os2::fsType, 0x0002}, {patched(OS2, TYPE, words(0x000C)), "", &Os2::fsType, 0x0004},
        {patched(OS2, TYPE, words(0x0009)), "", &Os2::fsType, 0x0009}, {patched(OS2, TYPE, words(0xFFFF)), "", &Os2::fsType, 0x0303},
        {patched(version4, SELECTION, words(0x0061)), "", &Os2::fsSelection, 0x0040},
        {patched(version4, SELECTION, words(0x0100)), "", &Os2::fsSelection, 0x0100},
        {patched(version3, SELECTION, words(0x0100)), "F9 os/2 error, fsSelection bad value.\n", nullptr, 0},
        {patched(version4, 0, words(5)), "F9 os/2 bad version.\n", nullptr, 0},
        {patched(OS2, FIRST, words(2, 1)), "F9 os/2 firsCharIndex > lastCharIndex.\n", nullptr, 0},
        {patched(patched(OS2, SUBSCRIPT, words(-1, -1)), LINE_GAP, words(-1)),
            "W9 os/2 bad subscript x size.\nW9 os/2 bad subscript y size.\nW9 os/2 typoLineGap < 0.\n", &Os2::version, 0},
        {patched(version4, X_HEIGHT, words(-1)), "W9 os/2 bad sxHeight\n", &Os2::version, 4},
        {version3.substr(0, 86), "W9 os/2 bad version number\n", &Os2::version, 1},
        {patched(OS2, 0, words(2)).substr(0, 68), "", &Os2::version, 0}, // the rest is read from the next table
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.findings);
        String printed;
        StringOutputStream output(printed);
        PrintStream errors(output);
        // Works on the model directly, because the corrected values can be looked up there. The
        // headers come first, since they tell where the tables are.
        OpenTypeFile font(&errors);
        AnyFile file(builtFont(fontWith("OS/2", c.table)));
        TTFInputStream input(&file, 0);
        input.open();
        ASSERT_EQ(font.readHeaders(input), 0);
        EXPECT_EQ(font.readTables(input), c.field ? 0 : 9);
        EXPECT_EQ(findings(printed), c.findings);
        if (c.field) {
            EXPECT_EQ(static_cast<Os2*>(font.getTable('O', 'S', '/', '2'))->*c.field, c.value);
        }
        // Even where OS/2 failed, maxp can be looked up. For a table that the font lacks,
        // getTable() throws instead of giving null.
        EXPECT_EQ(static_cast<Maxp*>(font.getTable('m', 'a', 'x', 'p'))->numGlyphs, 5);
        expectException(25, "item could not be found", [&] { font.getTable('g', 'l', 'y', 'f'); });
    }
}

TEST(Sanitiser, CopiesTheTablesAsTheyCame)
{
    std::string const wrong = patched(OS2, 4, words(450)); // corrected in the model only
    AnyFile file(builtFont({{"post", "1"}, {"post", "22"}, {"zero", ""}, {"OS/2", wrong}, {"cmap", CMAP}, {"head", "3"}, {"hhea", "4"},
        {"hmtx", "5"}, {"maxp", MAXP}, {"name", std::string(10'000, 'n')}}));
    TTFInputStream input(&file, 0);
    input.open();
    StringOutputStream copy;
    BinaryOutputStream output(copy);
    Sanitiser sanitiser;
    ASSERT_EQ(sanitiser.sanitise(input, output), 0);
    // The tables follow one another in the order of the directory, with no header or padding: "1"
    // and "22" from the two post tables, nothing from the empty one, then the others. OS/2 keeps
    // its weight of 450.
    EXPECT_EQ(textOf(copy.text()), "122" + wrong + CMAP + "345" + MAXP + std::string(10'000, 'n'));
}

TEST(Sanitiser, ChecksOneFontAfterTheOther)
{
    Sanitiser sanitiser;
    std::string const sound = builtFont(fontWith("", ""));
    auto const validate
        = [&](std::string const& font) { return sanitiser.validate(fontBlock(font), static_cast<unsigned int>(font.size())); };
    EXPECT_EQ(validate(sound), 0);
    // The tables of the first font don't stand in for those that the second lacks.
    EXPECT_EQ(validate(builtFont({{"maxp", MAXP}})), 9);
    EXPECT_EQ(validate("OTTO" + sound), 9); // no font in memory
    // The cast picks the overload for files, as a bare nullptr could mean a block of memory too.
    EXPECT_EQ(sanitiser.validate(static_cast<TTFFile*>(nullptr)), 9);

    // Its block has gone: nothing is read from it any more.
    EXPECT_EQ(validate(sound), 0);
    StringOutputStream copy;
    BinaryOutputStream output(copy);
    EXPECT_EQ(sanitiser.write(output), 9);
    EXPECT_EQ(copy.text().length(), 0);

    HVMEM__* block = nullptr;
    unsigned int size = 7;
    EXPECT_EQ(sanitiser.sanitise(fontBlock(sound), static_cast<unsigned int>(sound.size()), block, size), 0);
    EXPECT_FALSE(block);
    EXPECT_EQ(size, 7u);
}

TEST(Sanitiser, OpensTheFileAndClosesIt)
{
    // Installed fonts, read through a real TTFFile whose opening and closing AnyFile merely
    // imitates.
    for (char const* const path :
        {"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf"}) {
        std::unique_ptr<TTFFile> const file(TTFFile::New(path));
        EXPECT_EQ(Sanitiser().validate(file.get()), 0);
        EXPECT_EQ(file->Tell(), 0xFFFFFFFF); // closed again
    }
}
