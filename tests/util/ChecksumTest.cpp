/*
 * Compares the checksums and the Base32 encoder with known values. Input goes in through update()
 * and the result comes out as text through getValue(); the helpers do both with a fresh object.
 * Further tests split the input into pieces and go on after a value was taken, where MD5 behaves
 * differently from the others.
 */
#include "rq_core/util/Checksum.h"
#include "rq_core/util/Base32Encoder.h"

#include "util/Texts.h"

#include <gtest/gtest.h>

using namespace qel;

namespace {

void feed(Checksum& checksum, std::string_view text)
{
    checksum.update(reinterpret_cast<unsigned char const*>(text.data()), static_cast<int>(text.size()));
}

template<typename Algorithm>
std::string digestOf(std::string_view text)
{
    Algorithm checksum;
    feed(checksum, text);
    return textOf(checksum.getValue());
}

std::string base32Of(std::string_view bytes)
{
    Base32Encoder encoder;
    encoder.update(bytes.data(), static_cast<int>(bytes.size()));
    return textOf(encoder.getValue());
}

// 80 digits exceed one 64-byte block. The 62 letters fit into one but leave no room for the
// padding, so that spills into a second block.
std::string const DIGITS = "12345678901234567890123456789012345678901234567890123456789012345678901234567890";
std::string const LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
std::string const MILLION(1'000'000, 'a');

}

TEST(Checksum, GivesThePublishedDigests)
{
    // RFC 1321
    EXPECT_EQ(digestOf<MD5Checksum>(""), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(digestOf<MD5Checksum>("a"), "0CC175B9C0F1B6A831C399E269772661");
    EXPECT_EQ(digestOf<MD5Checksum>("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(digestOf<MD5Checksum>("message digest"), "F96B697D7CB7938D525A2F31AAF161D0");
    EXPECT_EQ(digestOf<MD5Checksum>("abcdefghijklmnopqrstuvwxyz"), "C3FCD3D76192E4007DFB496CCA67E13B");
    EXPECT_EQ(digestOf<MD5Checksum>(LETTERS), "D174AB98D277D9F5A5611C2C9F419D9F");
    EXPECT_EQ(digestOf<MD5Checksum>(DIGITS), "57EDF4A22BE3C955AC49DA2E2107B67A");
    // FIPS 180
    EXPECT_EQ(digestOf<SHA1Checksum>("abc"), "A9993E364706816ABA3E25717850C26C9CD0D89D");
    // These 56 bytes are the shortest input whose padding no longer fits into the same block.
    EXPECT_EQ(
        digestOf<SHA1Checksum>("abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq"), "84983E441C3BD26EBAAE4AA1F95129E5E54670F1");
    EXPECT_EQ(digestOf<SHA1Checksum>(MILLION), "34AA973CD4C4DAA4F61EEB2BDBAD27316534016F");
}

TEST(Checksum, SpellsTheDigitsOfNumbers)
{
    CRC32Checksum crc;
    feed(crc, "123456789");
    EXPECT_EQ(crc.value32(), 0xCBF43926);
    // The text is the hex form of the hex digits: "CBF43926" begins with "C" and "B", which are
    // 0x43 and 0x42.
    EXPECT_EQ(textOf(crc.getValue()), "4342463433393236");
    Adler32Checksum adler;
    feed(adler, "abc");
    // The low half is 1 + 97 + 98 + 99 = 295 = 0x127. The high half adds up the sums on the way,
    // 98 + 196 + 295 = 589 = 0x24D.
    EXPECT_EQ(adler.value32(), 0x024D0127u);
    EXPECT_EQ(textOf(adler.getValue()), "3032344430313237");
}

TEST(Checksum, TakesItsInputInPieces)
{
    std::string text;
    while (text.size() < 5000)
        text += LETTERS;
    MD5Checksum md5;
    SHA1Checksum sha1;
    // The pieces have 0, 1, 2 and so on up to 149 bytes, then start over, so they end at many
    // different places within a block. substr() shortens the last one.
    for (std::size_t i = 0, size = 0; i < text.size(); i += size, size = (size + 1) % 150) {
        feed(md5, text.substr(i, size));
        feed(sha1, text.substr(i, size));
    }
    EXPECT_EQ(textOf(md5.getValue()), digestOf<MD5Checksum>(text));
    EXPECT_EQ(textOf(sha1.getValue()), digestOf<SHA1Checksum>(text));
}

TEST(Checksum, GoesOnAfterAValue)
{
    SHA1Checksum sha1;
    CRC32Checksum crc;
    Adler32Checksum adler;
    for (Checksum* const checksum : {static_cast<Checksum*>(&sha1), static_cast<Checksum*>(&crc), static_cast<Checksum*>(&adler)}) {
        feed(*checksum, "ab");
        // The value is dropped on purpose: taking it must not disturb the state, or the "c" that
        // follows would give a wrong result.
        checksum->getValue();
        checksum->update('c');
    }
    EXPECT_EQ(textOf(sha1.getValue()), digestOf<SHA1Checksum>("abc"));
    EXPECT_EQ(textOf(crc.getValue()), digestOf<CRC32Checksum>("abc"));
    EXPECT_EQ(textOf(adler.getValue()), digestOf<Adler32Checksum>("abc"));
    crc.reset();
    EXPECT_EQ(textOf(crc.getValue()), digestOf<CRC32Checksum>(""));

    // Only MD5 begins anew, and not before there is input.
    MD5Checksum md5;
    feed(md5, "ab");
    std::string const value = textOf(md5.getValue());
    // Neither null nor empty text counts as input, so the finished value stays.
    md5.update(nullptr, 5);
    feed(md5, "");
    EXPECT_EQ(textOf(md5.getValue()), value);
    feed(md5, "abc");
    md5.setValueForm(Checksum::BASE32);
    // This is the digest of "abc" alone; the earlier "ab" is gone. 128 bits take 26 characters of
    // five bits.
    EXPECT_EQ(textOf(md5.getValue()), "saavbgb20jh1bvuwh34sryl5oi");
}

TEST(CRC32Checksum, ReversesBits)
{
    EXPECT_EQ(CRC32Checksum::reflect(0x04C11DB7, 32), 0xEDB88320);
    // Bits above the given width are dropped: the low byte 0x01 turns into 0x80.
    EXPECT_EQ(CRC32Checksum::reflect(0xF01, 8), 0x80u);
    EXPECT_EQ(CRC32Checksum::reflect(1, 0), 0u);
}

TEST(Base32Encoder, SpellsFiveBitsACharacter)
{
    using namespace std::string_view_literals;
    EXPECT_EQ(base32Of(""), "");
    EXPECT_EQ(base32Of("abc"), "mfrgg");
    // The letters stand for 0 to 25 and the digits 0 to 5 for 26 to 31. 0xFF splits into 11111 and
    // 111, filled up to 11100: 31 is "5" and 28 is "2".
    EXPECT_EQ(base32Of("\xFF"), "52");
    // The sv suffix keeps the zero byte, which would end a plain C string.
    EXPECT_EQ(base32Of("\0"sv), "aa");
    EXPECT_EQ(base32Of("\0\1\2\3\4"sv), "aaaqeaye");

    Base32Encoder encoder;
    encoder.update('a');
    encoder.getValue();
    // Takes two bytes from offset 1, "bc". The fill bits of the value taken before must not remain
    // in the stream.
    encoder.update("abc", 1, 2);
    EXPECT_EQ(textOf(encoder.getValue()), "mfrgg");
    encoder.reset();
    EXPECT_EQ(encoder.getValue().length(), 0);
}
