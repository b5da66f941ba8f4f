/*
 * Builds SELECT statements with SqliteSelectCmd and runs them on a small table in memory. Table
 * names, column names and text values are handed over to the command. Values stand as ? in the
 * statement and are bound when it runs, so what they contain isn't read as SQL. The later tests
 * show who owns what after a call, and which incomplete commands are refused.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"

#include "util/Throws.h"
#include "win32v/rqcore/fs/sqldb/TestDatabase.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

/// SELECT name FROM fonts, without a condition yet.
void selectNames(SqliteSelectCmd& command)
{
    // One command serves many cases, so what the last one added has to go first.
    command.reInitialize();
    command.addTblName(NewText("fonts"));
    command.addColName(NewText("name"));
}

}

TEST(SqliteSelectCmd, FindsWhatItsConditionsSay)
{
    TestDatabase database;
    database.run("CREATE TABLE fonts (name, size, weight)");
    database.run("INSERT INTO fonts VALUES ('Serif', 10, 0.5), ('Sans', 12, 1.5), ('', 14, 2.5)");
    SqliteSelectCmd command;
    struct {
        void (*addConditions)(SqliteSelectCmd&);
        char const* sql;
        TestDatabase::Rows rows;
    } const cases[] = {
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("size"), SQL_EQUAL, 12); }, "size = ?", {{"Sans"}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("size"), SQL_GREATER, 12); }, "size > ?", {{""}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("size"), SQL_GREATER_OR_EQUAL, 12); }, "size >= ?", {{"Sans"}, {""}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("weight"), SQL_LESS, 1.5); }, "weight < ?", {{"Serif"}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("weight"), SQL_LESS_OR_EQUAL, 1.5); }, "weight <= ?", {{"Serif"}, {"Sans"}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("name"), SQL_NOT_EQUAL, NewText("Sans")); }, "name != ?", {{"Serif"}, {""}}},
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("name"), SQL_EQUAL, NewText("")); }, "name = ?", {{""}}}, // not NULL
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("name"), SQL_EQUAL); }, "name = ?", {}},                  // nothing equals NULL
        // Whatever a value holds, it is only compared.
        {[](SqliteSelectCmd& c) { c.addWhereVal(NewText("name"), SQL_EQUAL, NewText("' OR 1 --")); }, "name = ?", {}},
        {[](SqliteSelectCmd& c) {
             // The brackets matter, because AND binds tighter than OR. With them, sizes 10 and 14
             // pass the first part, and only 14 has a weight over 1.0, so the nameless font is
             // left. Without them 'Serif' would be found too, by its size alone.
             c.atomicCmdBegin();
             c.addWhereVal(NewText("size"), SQL_EQUAL, 10);
             c.orClause();
             c.addWhereVal(NewText("size"), SQL_EQUAL, 14);
             c.atomicCmdEnd();
             c.andClause();
             c.addWhereVal(NewText("weight"), SQL_GREATER, 1.0);
         },
            "( size = ? OR size = ? ) AND weight > ?", {{""}}},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.sql);
        selectNames(command);
        c.addConditions(command);
        // Making the text uses nothing up: the same command runs right after it.
        EXPECT_EQ(taken(command.makeSqlStr()), std::string("SELECT name FROM fonts WHERE ") + c.sql);
        EXPECT_EQ(database.rowsOf(command), c.rows);
    }
}

TEST(SqliteSelectCmd, TakesWhatItIsGiven)
{
    auto* columns = new ArrayList<String*>;
    columns->add(new String("name"));
    columns->add(new String("size"));
    auto* tables = new ArrayList<String*>;
    tables->add(new String("fonts"));
    // The command takes both lists with their texts and sets the caller's pointers to null, so
    // nothing is deleted twice.
    SqliteSelectCmd command(&columns, &tables);
    EXPECT_EQ(columns, nullptr);
    EXPECT_EQ(tables, nullptr);
    auto* table = new String("sizes");
    command.addTblName(&table);
    EXPECT_EQ(table, nullptr);
    EXPECT_EQ(taken(command.makeSqlStr()), "SELECT name, size FROM fonts, sizes");

    // Without a column the value isn't taken either.
    auto* value = new String("x");
    command.addWhereVal(nullptr, SQL_EQUAL, &value);
    command.addWhereVal(nullptr, SQL_EQUAL, 1);
    EXPECT_EQ(command.getNumOfValues(), 0u);
    EXPECT_EQ(taken(value), "x");

    // Both pointers are null by now, so the command starts anew with neither columns nor tables.
    // Selecting all columns doesn't help while there is no table.
    command.reInitialize(&columns, &tables);
    EXPECT_EQ(taken(command.makeSqlStr()), "(null)");
    command.selectAll();
    EXPECT_EQ(taken(command.makeSqlStr()), "(null)");
    // An OR follows the last condition; without one the exception of the empty list comes through.
    expectException(137, "ArrayList.last(): ArrayList is empty", [&] { command.orClause(); });
}

TEST(SqliteSelectCmd, RunsOnlyWhenItIsComplete)
{
    TestDatabase database;
    database.run("CREATE TABLE fonts (name)");
    int code = 0;
    SqliteSelectCmd command;
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_EQ(code, 1);
    selectNames(command);
    // Table and column are enough for a text, but execCmd still refuses a command without a
    // condition.
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_EQ(code, 1);
    // A null text adds a condition whose value can't be bound. That differs from addWhereVal
    // without a value, which compares with NULL and runs.
    String* none = nullptr;
    command.addWhereVal(NewText("name"), SQL_EQUAL, &none);
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_EQ(code, -1);
    EXPECT_EQ(command.bindValues(nullptr), -1);
}
