/*
 * Tests TTFFile on files in a scratch directory and on blocks of memory: which bytes get a file
 * object, how reading and seeking behave at the edges, how a block is named and when a changed
 * file is refused. The last test reads tables of a WOFF file, where positions count as if the
 * tables were unpacked. TTFFile::New() gives null for what it refuses, and a file is opened before
 * it is read.
 */
#include "rq_core/font/TTFFile.h"

#include "font/BuiltFont.h"
#include "util/ScratchDirectory.h"
#include "util/Slots.h"

namespace {

std::unique_ptr<TTFFile> inMemory(std::string const& bytes, unsigned int id = 1)
{
    return std::unique_ptr<TTFFile>(TTFFile::New(fontBlock(bytes), static_cast<unsigned int>(bytes.size()), id));
}

// Reads from the current position. With items of one byte the result of ReadDirect() is a number
// of bytes, so a read that meets the end gives a shorter string.
std::string readAll(TTFFile& file, unsigned int size)
{
    std::string bytes(size, '\0');
    bytes.resize(file.ReadDirect(reinterpret_cast<unsigned char*>(bytes.data()), 1, size));
    return bytes;
}

}

// The expected slots are plain numbers, so a virtual function added before one of these, or a
// change of their order, fails here.
TEST(TTFFile, SiblingsFindItsOperations)
{
    EXPECT_EQ(slotOf(&TTFFile::Open), 2u);
    EXPECT_EQ(slotOf(&TTFFile::Seek), 3u);
    EXPECT_EQ(slotOf(&TTFFile::GetHash), 8u);
    EXPECT_EQ(slotOf(&TTFFile::SeekToTable), 10u);
}

TEST(TTFFile, KnowsFontsByTheirFirstBytes)
{
    ScratchDirectory const directory;
    struct {
        std::string bytes;
        unsigned int identity; // 0: no file object
        // A block is accepted for a single font and refused for a collection or a WOFF file,
        // though both are accepted from disk.
        bool isTakenFromMemory;
    } const cases[] = {
        {dwords(0x00010000), TTFFile::SINGLE_FONT, true},
        {"true", TTFFile::SINGLE_FONT, true},
        {"ttcf", TTFFile::COLLECTION, false},
        {"wOFF", TTFFile::WOFF_FONT, false},
        {"OTTO", 0, false},
        {"tru", 0, false},
        {"", 0, false},
    };
    for (auto const& c : cases) {
        SCOPED_TRACE(c.bytes);
        std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("font", c.bytes)));
        EXPECT_EQ(file ? file->FileId() : 0u, c.identity);
        if (file) {
            EXPECT_EQ(file->GetFileType(), c.identity == TTFFile::WOFF_FONT ? 2u : 0u);
            EXPECT_EQ(std::unique_ptr<TTFFile>(TTFFile::New(file.get()))->FileId(), c.identity);
        }
        EXPECT_EQ(inMemory(c.bytes) != nullptr, c.isTakenFromMemory);
    }
    EXPECT_FALSE(TTFFile::New(directory / "missing"));
    // A path of 8189 characters gives no file object either.
    EXPECT_FALSE(TTFFile::New(std::string(8185, '/') + "font"));
}

TEST(TTFFile, ReadsTheSameFromDiskAndMemory)
{
    // These are 8 + 2 + 600 + 3 = 613 bytes, so "end" begins at 610.
    std::string const bytes = dwords(0x00010000, 0x01020304) + words(0x0506) + std::string(600, 'x') + "end";
    unsigned int const size = static_cast<unsigned int>(bytes.size());
    ScratchDirectory const directory;
    std::unique_ptr<TTFFile> const files[] = {std::unique_ptr<TTFFile>(TTFFile::New(directory.write("font", bytes))), inMemory(bytes)};
    for (auto const& file : files) {
        SCOPED_TRACE(file->GetFileType());
        ASSERT_EQ(file->Open(), 0u);
        unsigned int items[2];
        auto* const buffer = reinterpret_cast<unsigned char*>(items);
        // Items of 4 bytes are turned from the file's big-endian order into numbers of this
        // machine.
        EXPECT_EQ(file->Read(buffer, 4, 2), 2u);
        EXPECT_EQ(items[1], 0x01020304u);
        EXPECT_EQ(file->Tell(), 8u);
        EXPECT_EQ(file->Seek(-4, TTFFile::FROM_CURRENT), 0u);
        EXPECT_EQ(file->Read(buffer, 3, 1), 1u); // no number, so the bytes stay
        EXPECT_EQ(std::string(buffer, buffer + 3), "\x01\x02\x03");
        EXPECT_EQ(file->Seek(-3, TTFFile::FROM_END), 0u);
        EXPECT_EQ(file->Length(), size);
        // Length() hasn't moved the position, which is still 610. Of the 10 bytes asked for, 3 are
        // left.
        EXPECT_EQ(readAll(*file, 10), "end");
        EXPECT_EQ(file->Read(buffer, 1, 1), 0u);
        EXPECT_EQ(file->Seek(static_cast<int>(size) - 2, TTFFile::FROM_START), 0u);
        // At 611 two bytes are left and four are asked for; the one item that would fit isn't
        // counted.
        EXPECT_EQ(file->Read(buffer, 2, 2), 0u); // all or nothing
        EXPECT_NE(file->Seek(-1, TTFFile::FROM_START), 0u);
        EXPECT_EQ(file->Seek(0, TTFFile::FROM_END), 0u);
        file->Close();
    }
    EXPECT_EQ(files[0]->Tell(), 0xFFFFFFFF);
    EXPECT_EQ(files[0]->Seek(0, TTFFile::FROM_START), 0xFFFFFFFF);
    // For the block, offset 613 from the start is refused, though Seek(0, FROM_END) succeeded
    // while it was open.
    EXPECT_NE(files[1]->Seek(static_cast<int>(size), TTFFile::FROM_START), 0u);
}

TEST(TTFFile, ABlockOfMemoryIsNamedByItsDigestAndId)
{
    std::string const bytes = dwords(0x00010000) + "font";
    auto const file = inMemory(bytes, 0x01020304);
    std::unique_ptr<TTFFile> const copy(TTFFile::New(file.get()));
    // As md5sum says.
    std::string const digest = "782189817B4771A1B35165B63C0D74E3";
    // The name contains zero bytes, so it is taken by its size: 32 digits, 4 zero bytes and the id
    // in this machine's byte order. A copy has 0 in place of the id.
    auto const nameOf = [](TTFFile& named) { return std::string(named.GetHash(), named.GetHash() + TTFMemoryFile::KEY_SIZE); };
    EXPECT_EQ(nameOf(*file), digest + dwords(0) + "\x04\x03\x02\x01");
    EXPECT_EQ(nameOf(*copy), digest + dwords(0, 0));
}

TEST(TTFFile, ReadsNothingOfAnUpdatedFile)
{
    ScratchDirectory const directory;
    for (std::string const& bytes : {dwords(0x00010000), std::string("wOFF")}) {
        std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("font", bytes)));
        // Renaming keeps the file itself, so that it can come back below. While it is missing it
        // can't be opened, but that doesn't count as outdated.
        std::filesystem::rename(directory / "font", directory / "away");
        EXPECT_NE(file->Open(), 0u);
        EXPECT_FALSE(file->isOutdated());
        directory.write("font", bytes + "new");
        EXPECT_NE(file->Open(), 0u);
        EXPECT_TRUE(file->isOutdated());
        // This replaces the newer file by the one that the object was made for, and that one is
        // accepted again.
        std::filesystem::rename(directory / "away", directory / "font");
        EXPECT_EQ(file->Open(), 0u);
        EXPECT_FALSE(file->isOutdated());
        file->Close();
    }
}

TEST(TTFWoff1File, ReadsTablesAsIfNothingWereCompressed)
{
    std::string const text(5000, 'a');
    std::string const packed = deflated(text);
    // The packed table begins at 12, behind the header; the other one is stored as it is.
    std::string const bytes = "wOFF" + dwords(0, 0) + packed + "plain";
    unsigned int const packedSize = static_cast<unsigned int>(packed.size());
    ScratchDirectory const directory;
    std::unique_ptr<TTFFile> const file(TTFFile::New(directory.write("font", bytes)));
    ASSERT_EQ(file->Open(), 0u);

    TABLEDIRECTORY compressed = {tableTag("glyf"), 0, 12, 5000, 0, 0, packedSize};
    // Equal lengths mean that the table isn't compressed.
    TABLEDIRECTORY plain = {tableTag("cvt "), 0, 12 + packedSize, 5, 0, 0, 5};
    ASSERT_EQ(file->SeekToTable(&compressed), 0u);
    EXPECT_EQ(readAll(*file, 6000), text);
    EXPECT_EQ(file->Tell(), 12u + 5000);
    EXPECT_EQ(file->Seek(12 + 4999, TTFFile::FROM_START), 0u);
    EXPECT_EQ(readAll(*file, 2), "a");
    // The unpacked table reaches from 12 to 12 + 5000, so 5600 lies behind it. Seeking from the
    // end is refused as well, although Length() still gives the size of the packed file.
    EXPECT_EQ(file->Seek(12 + 5600, TTFFile::FROM_START), 1u);
    EXPECT_EQ(file->Seek(0, TTFFile::FROM_END), 1u);
    EXPECT_EQ(file->Length(), bytes.size());
    ASSERT_EQ(file->SeekToTable(&plain), 0u);
    EXPECT_EQ(readAll(*file, 6000), "plain");
    // An offset before the table is one of the file.
    ASSERT_EQ(file->SeekToTable(&compressed), 0u);
    EXPECT_EQ(file->Seek(0, TTFFile::FROM_START), 0u);
    EXPECT_EQ(readAll(*file, 4), "wOFF");

    // Offset 14 starts inside the packed data, and a length of 100 is less than the 5000 bytes
    // that come out.
    struct {
        char const* what;
        TABLEDIRECTORY entry;
    } const refused[] = {
        {"more than deflate can do", {tableTag("prep"), 0, 12, 0xFFFFFFF0, 0, 0, packedSize}},
        {"behind the end of the file", {tableTag("prep"), 0, 12, 5000, 0, 0, 0xFFFFFFF0}},
        {"damaged", {tableTag("prep"), 0, 14, 5000, 0, 0, packedSize}},
        {"longer than it says", {tableTag("prep"), 0, 12, 100, 0, 0, packedSize}},
    };
    for (auto const& r : refused) {
        TABLEDIRECTORY entry = r.entry;
        EXPECT_EQ(file->SeekToTable(&entry), 1u) << r.what;
    }
    file->Close();
}
