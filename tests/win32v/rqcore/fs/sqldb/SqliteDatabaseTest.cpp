/*
 * Runs SQL through SqliteDatabase, in files and in memory, and fixes the result codes and
 * ownership that its callers rely on. Commands go in through execCmd, which hands back a record
 * set standing on its first row, or null with a code; queryCreate gives the code alone. A record
 * set keeps its statement alive, so it must go before close() can succeed. The last two tests
 * cover the factory that creates databases by number, and the order of the virtual functions.
 */
#include "rq_core/win32v/rqcore/fs/sqldb/SqliteDatabase.h"

#include "rq_core/win32v/rqcore/fs/sqldb/dbFactory.h"
#include "util/ScratchDirectory.h"
#include "util/Slots.h"
#include "util/Texts.h"
#include "win32v/rqcore/fs/sqldb/TestDatabase.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace qel;

namespace {

constexpr int BUSY = 5;
constexpr int READ_ONLY = 8;
constexpr int CANT_OPEN = 14;
constexpr int MISUSE = 21;

/// A connection with these flags.
std::unique_ptr<SqliteDatabase> connect(std::string const& path, unsigned int flags)
{
    return std::make_unique<SqliteDatabase>(path.c_str(), "", "", "", 0, "", flags);
}

}

TEST(SqliteDatabase, OpensOnlyWhatIsThere)
{
    ScratchDirectory const directory;
    std::string const path = directory / "fonts.db";
    // This object outlives its failed open: it opens the same file further down, once another
    // connection has made it.
    auto missing = connect(path, 0);
    EXPECT_FALSE(missing->validDatabase());
    EXPECT_EQ(missing->open(), CANT_OPEN);

    // With 6 the missing file is created and can be written; with 0 it is neither created nor
    // writable.
    auto const writable = connect(path, 6);
    EXPECT_FALSE(writable->isReadOnly());
    String const sql("CREATE TABLE fonts (name)");
    EXPECT_EQ(writable->queryCreate(&sql), 0);
    EXPECT_EQ(writable->queryCreate(&sql), 1); // it exists
    EXPECT_EQ(writable->close(), 0);
    EXPECT_EQ(writable->close(), 0);

    EXPECT_EQ(missing->open(), 0);
    EXPECT_TRUE(missing->isReadOnly());
    String const another("CREATE TABLE sizes (size)");
    EXPECT_EQ(missing->queryCreate(&another), READ_ONLY);
    missing->close();
}

TEST(SqliteDatabase, ReportsHowACommandEnded)
{
    TestDatabase database;
    database.run("CREATE TABLE fonts (size)");
    struct {
        char const* sql;
        bool findsRows;
        int code;
    } const cases[] = {
        {"SELECT 1", true, DB_ROW}, {"SELECT 1 FROM fonts", false, 0}, {"INSERT INTO fonts VALUES (7)", false, 0}, {"SELECT", false, 1},
        {"SELECT abs(-9223372036854775808)", false, 1}, // fails on its way
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.sql);
        PlainCommand command(c.sql);
        int code = -1;
        std::unique_ptr<DbRecSet> const rows(database.execCmd(&command, &code));
        EXPECT_EQ(rows != nullptr, c.findsRows);
        EXPECT_EQ(code, c.code);
        // Runs the statement a second time, without asking for a code. So the INSERT adds two
        // rows, and the last row id below is 2.
        delete database.execCmd(&command, nullptr);
    }
    EXPECT_EQ(database.getLastInsertRowId(), 2);
    EXPECT_EQ(database.run("SELECT 1"), DB_ROW);
}

TEST(SqliteDatabase, WaitsAMomentForOthers)
{
    ScratchDirectory const directory;
    std::string const path = directory / "fonts.db";
    auto const writer = connect(path, 6);
    auto const execute = [&](char const* sql) {
        String const text(sql);
        EXPECT_EQ(writer->queryCreate(&text), 0);
    };
    execute("CREATE TABLE fonts (size)");
    auto const reader = connect(path, 0);
    PlainCommand command("SELECT count(*) FROM fonts");
    int code = 0;

    execute("BEGIN EXCLUSIVE");
    // Ends the transaction while the reader below waits: its query meets the lock at once and gets
    // its row after the COMMIT, about 50 ms later.
    std::thread ending([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        execute("COMMIT");
    });
    // The record set has to go at once. Its open statement would keep a read lock, and the next
    // BEGIN EXCLUSIVE would fail.
    delete reader->execCmd(&command, &code);
    EXPECT_EQ(code, DB_ROW);
    ending.join();

    // After it waited in vain, it doesn't wait again until it gets an answer.
    execute("BEGIN EXCLUSIVE");
    for (int i = 0; i < 100; ++i) {
        EXPECT_EQ(reader->execCmd(&command, &code), nullptr);
        EXPECT_EQ(code, BUSY);
    }
    execute("COMMIT");
    delete reader->execCmd(&command, &code);
    EXPECT_EQ(code, DB_ROW);
    reader->close();
    writer->close();
}

TEST(SqliteDatabase, CanBeUsedAfterAThreadWasStoppedInIt)
{
    ScratchDirectory const directory;
    std::string const path = directory / "fonts.db";
    auto const writer = connect(path, 6);
    auto const shared = connect(path, 6);
    String const create("CREATE TABLE fonts (size)");
    String const lock("BEGIN EXCLUSIVE");
    String const unlock("COMMIT");
    writer->queryCreate(&create);
    PlainCommand command("INSERT INTO fonts VALUES (7)");
    String const insert("INSERT INTO fonts VALUES (8)");
    for (bool const isCommand : {true, false}) {
        writer->queryCreate(&lock);
        // The loop has no end of its own, so join() returns only because the cancellation takes
        // effect inside one of the calls.
        std::thread adding([&] {
            while (true)
                isCommand ? void(shared->execCmd(&command, nullptr)) : void(shared->queryCreate(&insert));
        });
        std::this_thread::sleep_for(std::chrono::milliseconds(20)); // until it waits for the lock
        // The writer still holds the lock here, so no insert of this thread can have gone through
        // before the request.
        pthread_cancel(adding.native_handle());
        writer->queryCreate(&unlock);
        adding.join();
        // This would hang or fail if the stopped thread had left the connection locked. Likewise
        // close() below would give 5 for a statement left behind.
        EXPECT_EQ(shared->queryCreate(&insert), 0);
    }
    EXPECT_EQ(shared->close(), 0);
    EXPECT_EQ(writer->close(), 0);
}

TEST(SqliteDatabase, CanBeAskedAfterItsEnd)
{
    TestDatabase database;
    PlainCommand command("SELECT 1");
    std::unique_ptr<DbRecSet> rows(database.execCmd(&command, nullptr));
    // With an open record set close() would answer BUSY and leave the connection open.
    rows.reset();
    database.close();
    int code = 0;
    EXPECT_EQ(database.execCmd(&command, &code), nullptr);
    EXPECT_EQ(code, MISUSE);
    EXPECT_EQ(database.run("SELECT 1"), MISUSE);
    EXPECT_EQ(database.getLastInsertRowId(), 0);
    EXPECT_EQ(database.open(), 0);
    EXPECT_EQ(database.rowsOf(command), TestDatabase::Rows{{"1"}});
}

TEST(DbRecSet, GivesEachRowOnce)
{
    TestDatabase database;
    // The second row has other types than the first: '7' is text where 1 was an integer, yet it is
    // read as the integer 7.
    PlainCommand command("VALUES (1, 2.5, 'a\u20AC', x'00FF', NULL), ('7', 8, 9, 'x', 11)");
    std::unique_ptr<DbRecSet> const rows(database.execCmd(&command, nullptr));
    // The first row decides, also when the second is read.
    for (int row = 0; row < 2; ++row) {
        std::unique_ptr<ArrayList<DB_DATATYPE>> const types(rows->getRowSignature());
        // NULL in the last column is reported as a blob.
        EXPECT_EQ(std::vector<DB_DATATYPE>(types->begin(), types->end()),
            (std::vector<DB_DATATYPE>{DB_INTEGER, DB_REAL, DB_TEXT, DB_BLOB, DB_BLOB}));
        int integer = 0;
        double real = 0;
        float shortReal = 0;
        rows->getDataAtRowIndex(0, &integer);
        rows->getDataAtRowIndex(1, &real);
        rows->getDataAtRowIndex(1, &shortReal);
        EXPECT_EQ(integer, row ? 7 : 1);
        EXPECT_EQ(real, row ? 8 : 2.5);
        EXPECT_EQ(shortReal, row ? 8 : 2.5F);
        // These are read before skipRow() moves on to the second row. The caller deletes the
        // texts, but not the blob.
        if (row == 0) {
            void const* blob = nullptr;
            rows->getDataAtRowIndex(3, &blob);
            EXPECT_EQ(static_cast<unsigned char const*>(blob)[1], 0xFF);
            String* text = nullptr;
            rows->getDataAtRowIndex(2, &text);
            EXPECT_EQ(taken(text), "a\u20AC");
            WString* wide = nullptr;
            rows->getDataAtRowIndex(2, &wide);
            EXPECT_EQ(textOf(*wide), u"a\u20AC");
            delete wide;
            rows->getDataAtRowIndex(4, &text);
            EXPECT_EQ(taken(text), "");
            EXPECT_EQ(rows->skipRow(), DB_ROW);
        }
    }
    EXPECT_EQ(rows->skipRow(), DB_DONE);
    EXPECT_EQ(rows->skipRow(), DB_DONE);

    auto& sqliteRows = dynamic_cast<DbSqliteRecSet&>(*rows);
    // After a reset skipRow() gives the first row again. The statement lives until finalizeSet(),
    // and close() is refused until then.
    EXPECT_EQ(sqliteRows.resetRecSet(), 0);
    EXPECT_EQ(rows->skipRow(), DB_ROW);
    EXPECT_EQ(database.close(), BUSY);
    EXPECT_EQ(sqliteRows.finalizeSet(), 0);
    EXPECT_EQ(rows->skipRow(), 1);
    int integer = 1;
    rows->getDataAtRowIndex(0, &integer);
    EXPECT_EQ(integer, 0);
    EXPECT_EQ(DbSqliteRecSet::New(nullptr), nullptr);
}

TEST(DbFactory, KnowsItsTypes)
{
    // Counts the allocators that are alive, which shows when the factory deletes one.
    struct Allocator : dbCreatorTemplate<SqliteDatabase> {
        explicit Allocator(int& living)
            : count(living)
        {
            ++count;
        }
        ~Allocator() override { --count; }
        int& count;
    };
    int living = 0;
    {
        dbFactory factory;
        std::unique_ptr<SqlDatabase> const database(factory.createObj(1, ":memory:", "", "", "", 0, "", 2));
        EXPECT_TRUE(database->validDatabase());
        EXPECT_EQ(database->close(), 0);
        for (unsigned int const type : {0u, 2u, 999u, 5000u, 0xFFFFFFFFu})
            EXPECT_EQ(factory.createObj(type), nullptr) << type;

        auto* const allocator = new Allocator(living);
        EXPECT_EQ(factory.registerType(1500, allocator), 0);
        // Registering the same object again must not delete it as the one being replaced.
        EXPECT_EQ(factory.registerType(1500, allocator), 0);
        EXPECT_EQ(living, 1);
        std::unique_ptr<SqlDatabase> const other(factory.createObj(1500, ":memory:"));
        EXPECT_EQ(other->close(), 0);
        // A new object for a taken number replaces the old one, which is deleted: one made, one
        // gone, and the count stays 1.
        EXPECT_EQ(factory.registerType(1500, new Allocator(living)), 0);
        EXPECT_EQ(living, 1);
        EXPECT_EQ(factory.createObj(1999), nullptr);

        // Lies on the stack, so the factory must not take it over when it refuses the number. The
        // two alive are this one and the one registered for 1500.
        Allocator refused(living);
        EXPECT_EQ(factory.registerType(0xFFFFFFFF, &refused), 1);
        EXPECT_EQ(living, 2);
    }
    EXPECT_EQ(living, 0);
}

TEST(SqlDatabase, HasItsOperationsInOrder)
{
    // Positions count from close(), so a virtual function put between it and version() would move
    // the latter to first + 2 and fail the test.
    auto const first = slotOf(&SqlDatabase::close);
    EXPECT_EQ(slotOf(&SqlDatabase::version), first + 1);
    EXPECT_EQ(slotOf(static_cast<bool (SqlDatabase::*)(SqlDatabase const&) const>(&SqlDatabase::equals)), first + 5);
    EXPECT_EQ(slotOf(&SqlDatabase::open), first + 10);
    EXPECT_EQ(slotOf(&DbRecSet::skipRow), slotOf(&DbRecSet::getRowSignature) + 8);
}
