/*
 * Makes tables and adds rows with SqliteTblCmd and SqliteInsertCmd, and asks the database itself
 * whether the statements meant what was intended. Column objects describe name, type and
 * constraints; the table command takes them over through addCol() and joins their texts, with
 * foreign keys at the end. Names are written into the statement, quoted where needed, while
 * inserted values are bound to ? marks. The remaining tests cover derived classes, what is kept
 * when an object starts anew, and the order of the virtual functions.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteTblCmd.h"

#include "rq_core/win32v/rqcore/fs/sqldb/SqliteInsertCmd.h"
#include "util/Slots.h"
#include "win32v/rqcore/fs/sqldb/TestDatabase.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

template<typename Column>
void add(SqliteTblCmd& command, Column* column)
{
    // addCol() wants the address of a DbTblCol pointer, and the address of a pointer to a derived
    // class doesn't convert to that. A null column stays null here.
    DbTblCol* added = column;
    command.addCol(&added);
}

}

TEST(SqliteTblCmd, MakesTables)
{
    TestDatabase database;
    SqliteTblCmd command(NewText("metrics"));
    auto* const key = new SqlitePkDataCol(DB_INTEGER, NewText("pk"));
    key->setAuto(true);
    add(command, key);
    EXPECT_EQ(taken(command.makeSqlStr()), "CREATE TABLE IF NOT EXISTS metrics(pk INTEGER PRIMARY KEY AUTOINCREMENT);");
    EXPECT_EQ(database.execCmd(&command, nullptr), nullptr);

    command.reInitialize(NewText("fonts"));
    command.setIfNotExists(false);
    auto* const reference = new SqliteFkDataCol(DB_UNSET, NewText("fk"));
    reference->setRefTbl(NewText("metrics"));
    // A reference needs both a table and a column; with the table alone there is no text for it.
    EXPECT_EQ(reference->fkSqlString(), nullptr);
    reference->setRefCol(NewText("pk"));
    reference->cascadeOnUpdate(true);
    reference->cascadeOnDelete(true);
    auto* const size = new SqliteDataCol(DB_INTEGER, NewText("size"));
    size->setNotNull(true);
    size->setDefaultVal(NewText("7"));
    add(command, reference);
    add(command, new SqlitePkDataCol(DB_INTEGER, NewText("pk")));
    add(command, new SqliteDataCol); // without a name it is left out of the statement
    add(command, size);
    add(command, new SqliteDataCol(DB_UNSET, NewText("name")));
    add(command, static_cast<SqliteDataCol*>(nullptr));
    // Six columns were offered and five count: the null one is dropped, while the nameless one
    // counts although it is missing from the statement.
    EXPECT_EQ(command.getNumOfCols(), 5u);
    EXPECT_EQ(taken(command.makeSqlStr()),
        "CREATE TABLE fonts(fk INTEGER, pk INTEGER PRIMARY KEY , size INTEGER NOT NULL DEFAULT 7, name TEXT, "
        "FOREIGN KEY(fk) REFERENCES metrics(pk) ON UPDATE CASCADE ON DELETE CASCADE);");
    // A type left unset becomes INTEGER for a reference, but TEXT for a plain column such as name
    // above.
    EXPECT_EQ(reference->getColDataType(), DB_INTEGER);
    int code = -1;
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_EQ(code, 0);
    // IF NOT EXISTS was switched off above, so making the table again is an error instead of being
    // passed over.
    database.execCmd(&command, &code);
    EXPECT_EQ(code, 1); // it exists

    // The database itself reads the reference as it was meant.
    database.run("PRAGMA foreign_keys = ON");
    database.run("INSERT INTO metrics VALUES (3)");
    // The only key in metrics is 3, so a reference to 4 breaks the constraint, which SQLite
    // reports as 19.
    EXPECT_EQ(database.run("INSERT INTO fonts VALUES (4, 1, 1, 'a')"), 19);
    EXPECT_EQ(database.run("INSERT INTO fonts (fk, name) VALUES (3, 'a')"), 0);
    EXPECT_EQ(database.rowsOf("SELECT size FROM fonts"), TestDatabase::Rows{{"7"}});
    // Deleting key 3 takes the row in fonts with it, through ON DELETE CASCADE.
    database.run("DELETE FROM metrics");
    EXPECT_EQ(database.rowsOf("SELECT size FROM fonts"), TestDatabase::Rows{});

    // Starting anew without a name leaves no statement to make, and IF NOT EXISTS is back at its
    // default.
    command.reInitialize();
    EXPECT_EQ(taken(command.makeSqlStr()), "(null)");
    EXPECT_TRUE(command.isIfNotExists());
}

TEST(SqliteTblCmd, TakesDerivedClasses)
{
    struct Key : SqlitePkDataCol {
        Key()
            : SqlitePkDataCol(DB_INTEGER, NewText("pk"))
        {
        }
    };
    struct Reference : SqliteFkDataCol {
        Reference()
            : SqliteFkDataCol(DB_REAL, NewText("fk"))
        {
        }
    };
    // Size names no initializer for the virtual base, so that is default-constructed first.
    // SqliteDataCol's constructor then has to bring in type and name itself.
    struct Size : SqliteDataCol {
        Size()
            : SqliteDataCol(DB_INTEGER, NewText("size"))
        {
        }
    };
    // Here the base already holds DB_BLOB and the name, and the DB_UNSET and null passed to
    // SqliteDataCol must not replace them. The result is "name BLOB".
    struct Name : SqliteDataCol { // constructs the virtual base itself
        Name()
            : DbTblCol(DB_BLOB, NewText("name"))
            , SqliteDataCol(DB_UNSET, nullptr)
        {
        }
    };
    struct Fonts : SqliteTblCmd {
        Fonts()
            : SqliteTblCmd(NewText("fonts"))
        {
        }
    } fonts;
    struct Row : SqliteInsertCmd {
        Row()
            : SqliteInsertCmd(NewText("fonts"))
        {
        }
    } row;
    add(fonts, new Key);
    add(fonts, new Reference);
    add(fonts, new Size);
    add(fonts, new Name);
    EXPECT_EQ(taken(fonts.makeSqlStr()), "CREATE TABLE IF NOT EXISTS fonts(pk INTEGER PRIMARY KEY , fk REAL, size INTEGER, name BLOB);");
    EXPECT_EQ(fonts.getCmdName(), SQLCOMMAND_CREATE_TABLE);
    EXPECT_EQ(row.getCmdName(), SQLCOMMAND_INSERT);
}

TEST(SqliteTblCmd, TakesAnyNameForAName)
{
    struct {
        char const* given;
        // A plain, qualified or properly quoted name stays as it is. Anything else becomes one
        // quoted name, with inner quotes doubled: "open, with its single quote, turns into
        // """open".
        char const* sql;
        char const* name; ///< as the database knows it
    } const cases[] = {
        {"plain_1", "plain_1", "plain_1"},
        {"Größe", "Größe", "Größe"},
        {"main.fonts", "main.fonts", "fonts"},
        {"\"two words\"", "\"two words\"", "two words"},
        {"main.\"a\"\"b\"", "main.\"a\"\"b\"", "a\"b"},
        {"[two words]", "[two words]", "two words"},
        {"`two words`", "`two words`", "two words"},
        {"order", "\"order\"", "order"},
        {"CONSTRAINT", "\"CONSTRAINT\"", "CONSTRAINT"}, // without quotes this would be no column
        {"main.table", "main.\"table\"", "table"},
        {"two words", "\"two words\"", "two words"},
        {"1st", "\"1st\"", "1st"},
        {"a.b.c", "\"a.b.c\"", "a.b.c"},
        {"a.", "\"a.\"", "a."},
        {"", "\"\"", ""},
        {"\"open", "\"\"\"open\"", "\"open"},
        {"\"a\" AS SELECT * FROM secret --\"", "\"\"\"a\"\" AS SELECT * FROM secret --\"\"\"", "\"a\" AS SELECT * FROM secret --\""},
        {"t AS SELECT * FROM secret --", "\"t AS SELECT * FROM secret --\"", "t AS SELECT * FROM secret --"},
        {"[a](x); --]", "\"[a](x); --]\"", "[a](x); --]"},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.given);
        // A fresh database for each case leaves exactly one table besides secret. That one is
        // there so that a name with SELECT * FROM secret would find something to read if it ran as
        // SQL.
        TestDatabase database;
        database.run("CREATE TABLE secret (key)");
        SqliteTblCmd table(NewText(c.given));
        bool const hasSchema = std::string(c.given).starts_with("main");
        add(table, new SqliteDataCol(DB_TEXT, NewText(c.given)));
        // The quoted name must stand right behind the opening words, so the search has to end at
        // exactly their length.
        EXPECT_EQ(taken(table.makeSqlStr()).find(c.sql), std::string("CREATE TABLE IF NOT EXISTS ").size());
        database.execCmd(&table, nullptr);
        // The insert has to quote the name in the same way, or it would miss the table just made.
        SqliteInsertCmd row(NewText(c.given));
        row.addVal(NewText("x"));
        int code = -1;
        database.execCmd(&row, &code);
        EXPECT_EQ(code, 0);
        EXPECT_EQ(database.rowsOf("SELECT name FROM sqlite_master WHERE name != 'secret'"), TestDatabase::Rows{{c.name}});
        EXPECT_EQ(database.rowsOf("SELECT i.name FROM sqlite_master m, pragma_table_info(m.name) i WHERE m.name != 'secret'"),
            TestDatabase::Rows{{hasSchema ? c.given : c.name}}); // a column has no schema
    }
}

TEST(SqliteInsertCmd, AddsRows)
{
    TestDatabase database;
    database.run("CREATE TABLE fonts (name, size, weight, note)");
    SqliteInsertCmd command(NewText("fonts"));
    int code = 0;
    // Without values there is nothing to insert, and the command is refused.
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_NE(code, 0);
    // A bound value is stored as it is; the quote and the DROP in it come back unchanged below.
    command.addVal(NewText("'); DROP TABLE fonts; --"));
    command.addVal(12);
    command.addVal(1.5);
    command.addValNull();
    EXPECT_EQ(command.getNumOfValues(), 4u);
    EXPECT_EQ(taken(command.makeSqlStr()), "INSERT INTO fonts VALUES (?,?,?,?)");
    database.execCmd(&command, &code);
    EXPECT_EQ(code, 0);
    EXPECT_EQ(database.getLastInsertRowId(), 1);
    // With null instead of a name the command keeps its table and its values, so the same row is
    // added again as row 2. A new name, as further down, drops the values.
    command.reInitialize(nullptr);
    database.execCmd(&command, &code);
    EXPECT_EQ(code, 0);
    EXPECT_EQ(database.rowsOf("SELECT name, size, weight, note IS NULL FROM fonts WHERE rowid = 2"),
        (TestDatabase::Rows{{"'); DROP TABLE fonts; --", "12", "1.5", "1"}}));
    command.reInitialize(NewText("sizes"));
    EXPECT_EQ(command.getNumOfValues(), 0u);
}

TEST(DbTblCol, KeepsItsFlagsWhenItStartsAnew)
{
    SqliteDataCol plain(DB_REAL, NewText("a"));
    plain.setNotNull(true);
    plain.setDefaultVal(NewText("1"));
    // Name, type and default are dropped, but NOT NULL stays: the column set up next reads "b BLOB
    // NOT NULL", without the default 1.
    plain.clear();
    EXPECT_EQ(plain.asSqlString(), nullptr);
    EXPECT_EQ(plain.getColDataType(), DB_UNSET);
    plain.initializeCol(DB_BLOB, NewText("b"));
    EXPECT_EQ(taken(plain.asSqlString()), "b BLOB NOT NULL");
    plain.setNotNull(false);
    plain.setDefaultVal(NewText(""));
    EXPECT_EQ(taken(plain.asSqlString()), "b BLOB DEFAULT ");

    SqliteFkDataCol reference(DB_TEXT, NewText("a"));
    reference.cascadeOnDelete(true);
    // Unlike NOT NULL, the cascade doesn't survive clear().
    reference.clear();
    EXPECT_FALSE(reference.getCascadeOnDelete());
}

TEST(SqliteTblCmd, HasItsOperationsInOrder)
{
    auto const first = slotOf(&SqliteTblCmd::doesReturnData);
    EXPECT_EQ(slotOf(&SqliteTblCmd::bindValues), first + 3);
    // The cast picks the overload without arguments; the name alone would be ambiguous.
    EXPECT_EQ(slotOf(static_cast<void (SqliteTblCmd::*)()>(&SqliteTblCmd::reInitialize)), first + 5);
    EXPECT_EQ(slotOf(&SqliteTblCmd::addCol), first + 7);
    EXPECT_EQ(slotOf(&SqliteFkDataCol::setRefCol), slotOf(&SqliteFkDataCol::asSqlString) + 7);
    EXPECT_EQ(slotOf(&SqliteDataCol::initializeCol), slotOf(&SqliteDataCol::asSqlString) + 5);
}
