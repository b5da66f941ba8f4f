/*
 * Checks how font records are read from an SQL database. The fixture is itself a small database,
 * and fsProcessQelDbInfoSetCharSet gathers from it the names, metrics, panose and post rows of the
 * fonts with one character set. Errors travel as thrown ints, which failure() turns into a return
 * value. The later tests call the single queries and row readers directly; there the caller owns
 * the row set and must delete it after reading.
 */
#include "rq_core/win32v/rqcore/fs/font_database.h"

#include "rq_core/win32v/rqcore/hash_tables.h"
#include "util/Texts.h"
#include "win32v/rqcore/Runtime.h"
#include "win32v/rqcore/fs/sqldb/TestDatabase.h"

#include <gtest/gtest.h>

using qel::ArrayList;
using qel::DbRecSet;

namespace {

constexpr int CHARSET = 0x14E40100;

/// "PREFIX1, PREFIX2" and so on.
std::string list(std::string const& prefix, int count)
{
    // The first entry takes no comma, so it stands outside the loop, and the text has one entry
    // even if count is 0.
    std::string text = prefix + '1';
    for (int i = 2; i <= count; ++i)
        text += ", " + prefix + std::to_string(i);
    return text;
}

/// Has four fonts: all rows of the first, and only the metrics of the second. The value of each column is its number, counted behind the
/// keys.
class FontDatabase : public TestDatabase {
public:
    FontDatabase()
    {
        // The braces need a single element type, hence the std::string around plain literals. The
        // order matters: the character sets are selected from font_names_tbl, which must be filled
        // by then. The panose and post rows have 7 as their pk and 1 as their fk, so a lookup by
        // the wrong key would miss them.
        for (std::string const& sql : {
                 std::string("CREATE TABLE font_names_tbl (fontName, fk)"),
                 std::string("INSERT INTO font_names_tbl VALUES ('One', 1), ('Two', 2), ('Three', 3), (NULL, 4)"),
                 std::string("CREATE TABLE qel_charsets_tbl (fk, charset)"),
                 "INSERT INTO qel_charsets_tbl SELECT fk, " + std::to_string(CHARSET) + " FROM font_names_tbl",
                 "CREATE TABLE metric_tbl (pk, " + list("c", 32) + ")",
                 "INSERT INTO metric_tbl VALUES (1, " + list("", 32) + "), (2, " + list("", 32) + ")",
                 "CREATE TABLE panose_tbl (pk, fk, " + list("c", 10) + ")",
                 "INSERT INTO panose_tbl VALUES (7, 1, " + list("", 10) + ")",
                 "CREATE TABLE post_tbl (pk, fk, " + list("c", 9) + ")",
                 "INSERT INTO post_tbl VALUES (7, 1, " + list("", 9) + ")",
             })
            EXPECT_EQ(run(sql), 0) << sql;
    }

    using Fonts = std::unique_ptr<ArrayList<QELDBINFOSETtag*>, decltype(&fsFreeFontQelDbInfoSets)>;

    // A null result is fine, as unique_ptr doesn't call its deleter for it. Without a table of
    // available fonts, none is left out for not being installed.
    Fonts fonts(HVHASH__* available = nullptr) { return {fsProcessQelDbInfoSetCharSet(CHARSET, this, available), fsFreeFontQelDbInfoSets}; }
    /// What fonts() throws, or 0.
    int failure()
    {
        // The fonts are freed at once. 0 says that nothing was thrown, not that fonts were found.
        try {
            fonts();
            return 0;
        } catch (int code) {
            return code;
        }
    }
};

}

TEST(FontDatabase, TellsWhatItKnows)
{
    FontDatabase database;
    FontDatabase::Fonts const fonts = database.fonts();
    // Font 3 and the nameless font 4 have no metrics and are left out.
    ASSERT_EQ(fonts->size(), 2);
    QELDBINFOSETtag const& one = *fonts->get(0);
    EXPECT_EQ(textOf(one.font.faceName), u"One");
    EXPECT_EQ(one.metrics->id, 1);
    // Column c15 holds 15, as pk isn't counted. In the same way vendor is c20 and capHeight the
    // last one, c32.
    EXPECT_EQ(one.metrics->familyClass, 15);
    EXPECT_EQ(textOf(*one.metrics->vendor), "20");
    EXPECT_EQ(one.metrics->selection, 21);
    EXPECT_EQ(one.metrics->capHeight, 32);
    EXPECT_EQ(one.panose->familyKind, 1);
    EXPECT_EQ(one.panose->xHeight, 10);
    EXPECT_EQ(one.post->memory[3], 9);
    QELDBINFOSETtag const& two = *fonts->get(1);
    EXPECT_EQ(textOf(two.font.faceName), u"Two");
    EXPECT_EQ(two.metrics->id, 2);
    EXPECT_EQ(two.panose, nullptr);
    EXPECT_EQ(two.post, nullptr);
}

TEST(FontDatabase, KnowsWhatIsInstalled)
{
    Runtime const runtime(THREADMODEL_NONE, 0);
    FontDatabase database;
    HVHASH__* const available = SPHashCreate(SPKEY_WIDE);
    // An empty table means that nothing is installed, and the answer is null, not an empty list.
    EXPECT_EQ(database.fonts(available), nullptr);
    AVAILABLEFONTtag const font{77, {'T', 'w', 'o'}};
    SPHashAddByString(available, font.faceName, &font, sizeof font, nullptr);
    FontDatabase::Fonts const fonts = database.fonts(available);
    ASSERT_EQ(fonts->size(), 1);
    // The id comes from the table of available fonts, the metrics from the database.
    EXPECT_EQ(fonts->get(0)->font.id, 77u);
    EXPECT_EQ(fonts->get(0)->metrics->id, 2);
    SPHashDestroy(available);
}

TEST(FontDatabase, RefusesWhatItDoesNotUnderstand)
{
    // A wrong number of columns or a value of the wrong type throws, while tables without matching
    // rows give 0. The columns have no declared type, so SQLite keeps '1' as text, which isn't
    // accepted as a number.
    struct {
        char const* change;
        int code;
    } const cases[] = {
        {"ALTER TABLE metric_tbl ADD COLUMN more", FS_UNEXPECTED_COLUMNS},
        {"ALTER TABLE metric_tbl DROP COLUMN c32", FS_UNEXPECTED_COLUMNS},
        {"ALTER TABLE panose_tbl ADD COLUMN more", FS_UNEXPECTED_COLUMNS},
        {"ALTER TABLE post_tbl ADD COLUMN more", FS_UNEXPECTED_COLUMNS},
        {"UPDATE font_names_tbl SET fontName = NULL WHERE fk = 1", FS_UNEXPECTED_COLUMNS},
        {"UPDATE qel_charsets_tbl SET fk = '1' WHERE fk = 1", FS_UNEXPECTED_COLUMNS},
        {"DELETE FROM qel_charsets_tbl", 0},
        {"DELETE FROM metric_tbl", 0},
        // A question that fails throws, so that it isn't taken for one without an answer.
        {"DROP TABLE qel_charsets_tbl", FS_UNEXPECTED_COLUMNS},
        {"DROP TABLE post_tbl", FS_UNEXPECTED_COLUMNS},
        {"UPDATE font_names_tbl SET fk = -1", 0},
    };
    for (auto const& c : cases) {
        // A change lasts as long as its database, so each case gets a new one.
        FontDatabase database;
        EXPECT_EQ(database.run(c.change), 0);
        EXPECT_EQ(database.failure(), c.code) << c.change;
    }
}

TEST(FontDatabase, FindsFacesByTheLowBytesOfTheirName)
{
    FontDatabase database;
    // The low bytes of U+014F, U+016E and U+0165 are 4F, 6E and 65, which spell "One". U+0100 has
    // the low byte 0, which ends the name, so "more" is ignored. The text with the quote must be
    // compared as a name; as part of the SQL it would match other rows.
    struct {
        char16_t const* name;
        bool isFound;
    } const cases[]
        = {{u"One", true}, {u"one", false}, {u"\u014F\u016E\u0165", true}, {u"One\u0100more", true}, {u"' OR 1 --", false}, {u"", false}};
    for (auto const& c : cases) {
        qel::SqliteSelectCmd command;
        DbRecSet* rows = nullptr;
        // This start value shows whether the call sets the code when nothing is found, too.
        int code = -1;
        std::unique_ptr<DbRecSet> const found(fsFontInDB(&command, units(c.name), &database, &rows, &code));
        EXPECT_EQ(found.get(), rows);
        EXPECT_EQ(found != nullptr, c.isFound) << textOf(qel::WString(units(c.name)).toString());
        EXPECT_EQ(code, c.isFound ? qel::DB_ROW : 0);
    }
}

TEST(FontDatabase, NamesAnyNumberOfFonts)
{
    FontDatabase database;
    database.run("WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 5000) "
                 "INSERT INTO font_names_tbl SELECT 'Font', 100 + i FROM n");
    // One OR term for each of 5000 fonts would exceed SQLite's default expression depth of 1000,
    // so long lists can't be asked for in that way. The counts also step from 500 to 501.
    for (int const count : {0, 1, 2, 500, 501, 1000, 5000}) {
        SCOPED_TRACE(count);
        ArrayList<int> ids;
        for (int i = 1; i <= count; ++i)
            ids.add(100 + i);
        qel::SqliteSelectCmd command;
        DbRecSet* rows = nullptr;
        fsFontNameAndFkByKey(&command, &ids, &database, &rows);
        std::unique_ptr<DbRecSet> const owner(rows);
        // The set arrives standing on its first row, so that row is counted before skipRow moves
        // on. Without fonts there must be no set.
        int found = rows ? 1 : 0;
        while (rows && rows->skipRow() == qel::DB_ROW)
            ++found;
        EXPECT_EQ(found, count);
        if (count == 2) {
            EXPECT_EQ(taken(command.makeSqlStr()), "SELECT fontName, fk FROM font_names_tbl WHERE fk = ? OR fk = ?");
        }
    }
}

TEST(FontDatabase, ReadsRowsToTheirEnd)
{
    FontDatabase database;
    qel::SqliteSelectCmd command;
    DbRecSet* rows = nullptr;
    fsFontsOfCharset(&command, CHARSET, &database, &rows);
    std::unique_ptr<ArrayList<int>> const ids(fsProcessOneIntRows(rows));
    // The ids come from the character sets alone, so fonts without metrics or a name are among
    // them.
    EXPECT_EQ(std::vector<int>(ids->begin(), ids->end()), (std::vector<int>{1, 2, 3, 4}));
    EXPECT_EQ(rows->skipRow(), qel::DB_DONE);
    delete rows;
    EXPECT_EQ(fsProcessMetricTblRows(nullptr), nullptr);
    QELDBINFOSETtag font{};
    // Missing metric rows give null, but missing panose rows throw.
    EXPECT_THROW(fsProcessPanoseTblRows(&font, nullptr), int);
}
