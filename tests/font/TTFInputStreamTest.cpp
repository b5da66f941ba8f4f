/*
 * Reads the same 16 bytes once from a file on disk and once from memory, and expects equal answers
 * from both kinds of stream. Each is opened, moved about with seeks and reads that build on the
 * position left by the step before, and closed.
 */
#include "rq_core/font/TTFInputStream.h"

#include "font/BuiltFont.h"
#include "util/ScratchDirectory.h"

TEST(TTFInputStream, ReadsAFontFile)
{
    std::string const bytes = dwords(0x00010000, 7, 8, 9);
    ScratchDirectory const directory;
    std::string const path = directory.write("font", bytes);
    std::unique_ptr<TTFInputStream> const streams[] = {
        std::unique_ptr<TTFInputStream>(TTFInputStream::New(path)),
        std::unique_ptr<TTFInputStream>(TTFInputStream::New(fontBlock(bytes), 16)),
    };
    EXPECT_EQ(streams[0]->length(), 0u); // closed; the next answer is right all the same
    for (auto const& stream : streams) {
        ASSERT_EQ(stream->open(), 0u);
        EXPECT_EQ(stream->length(), 16u);
        // From 4 the dword leads to 8 and the skip to 11, where the last byte of the big-endian 8
        // lies; one step back from 12 is 11 again. seekFromEnd() counts backwards: 16 - 2 = 14.
        EXPECT_EQ(stream->seekFromStart(4), 4u);
        unsigned int value;
        EXPECT_TRUE(stream->readDword(&value));
        EXPECT_EQ(value, 7u);
        EXPECT_EQ(stream->available(), 8);
        EXPECT_EQ(stream->skip(3), 3);
        EXPECT_EQ(stream->read(), 8);
        EXPECT_EQ(stream->seekFromCurrent(-1), 11u);
        EXPECT_EQ(stream->seekFromEnd(2), 14u);
        EXPECT_EQ(stream->seekFromStart(1ull << 32), 14u); // not 0
        unsigned char rest[8];
        EXPECT_EQ(stream->read(rest, 8), 2);
        EXPECT_EQ(stream->read(rest, 8), -1);
        EXPECT_EQ(stream->read(), -1);
        stream->seekFromStart(99); // a file on disk takes that
        EXPECT_EQ(stream->available(), 0);
        stream->close();
    }
    EXPECT_FALSE(TTFInputStream::New(fontBlock("no font at all"), 14));
    unsigned char tooShort[12] = {};
    EXPECT_FALSE(TTFInputStream::New(tooShort, sizeof tooShort));
}
