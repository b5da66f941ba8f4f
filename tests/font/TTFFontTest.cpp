#include "font/TTFFont.h"

#include <gtest/gtest.h>

namespace {

unsigned char const* path(char const* text)
{
    return reinterpret_cast<unsigned char const*>(text);
}

TEST(TTFFont, KeepsTheTablesThatEmbeddingNeeds)
{
    std::unique_ptr<TTFFile> const file(TTFFile::New(path("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf")));
    ASSERT_TRUE(file);
    std::unique_ptr<TTFFont> const font(TTFFont::New(file.get(), 0, nullptr));
    ASSERT_TRUE(font);
    for (unsigned int const tag : {tableTag("cmap"), tableTag("glyf"), tableTag("cvt "), tableTag("prep")})
        EXPECT_TRUE(font->getTable(tag));
    for (unsigned int const tag : {tableTag("kern"), tableTag("GSUB")})
        EXPECT_FALSE(font->getTable(tag));
}

}
