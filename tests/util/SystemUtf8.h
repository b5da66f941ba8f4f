/*
 * Has iconv turn code points into UTF-8, as a yardstick for tests.
 */
#pragma once

#include <gtest/gtest.h>

#include <iconv.h>

#include <string>

/// The UTF-8 that the system's own converter makes of the characters.
inline std::string systemUtf8(std::u32string characters)
{
    // The characters are read as little-endian, which must be the machine's own byte order.
    iconv_t const converter = iconv_open("UTF-8", "UCS-4LE");
    // UTF-8 needs at most four bytes for a character, so the output always fits; the unused rest
    // is cut off afterwards.
    std::string bytes(characters.size() * 4, '#');
    char* in = reinterpret_cast<char*>(characters.data());
    char* out = bytes.data();
    std::size_t inLeft = characters.size() * 4;
    std::size_t outLeft = bytes.size();
    EXPECT_EQ(iconv(converter, &in, &inLeft, &out, &outLeft), 0u);
    iconv_close(converter);
    bytes.resize(bytes.size() - outLeft);
    return bytes;
}
