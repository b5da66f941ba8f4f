/*
 * Repeats a SELECT with a growing allowance of memory until it runs through, and then checks that
 * the failed attempts left nothing open.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteSelectCmd.h"
#include "util/ScarceMemory.h"
#include "win32v/rqcore/fs/sqldb/TestDatabase.h"

#include <gtest/gtest.h>

using namespace qel;

TEST(SqliteDatabase, KeepsNoStatementWhenMemoryRunsOut)
{
    TestDatabase database;
    database.run("CREATE TABLE fonts (name, size)");
    database.run("INSERT INTO fonts VALUES ('Serif', 10)");
    auto const ask = [&] {
        SqliteSelectCmd command;
        command.selectAll();
        command.addTblName(NewText("fonts"));
        command.addWhereVal(NewText("size"), SQL_EQUAL, 10);
        std::unique_ptr<DbRecSet> const rows(database.execCmd(&command, nullptr));
        EXPECT_TRUE(rows);
    };
    int blocks = 0;
    while (runsOutOfMemory(blocks, ask))
        ++blocks;
    EXPECT_GT(blocks, 10);
    // A statement left behind by a failed attempt would make this 5 instead of 0.
    EXPECT_EQ(database.close(), 0);
}
