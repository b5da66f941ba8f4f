#include "rq_core/font/FontFaceTTF.h"

#include "font/SmallFont.h"
#include "util/ScarceMemory.h"

TEST(FontFaceTTF, MeasuresWithoutMemory)
{
    BuiltFont const font(smallFont({triangle(2), triangle(10)}, cmap({{3, 1, format4({{'A', 'A', 1 - 'A'}})}})));
    qel::FontFaceTTF face(nullptr, font.get(), 0, 1);
    unsigned short const text[] = {'A', 'A'};
    short widths[0x300];
    face.getCharWidths('A', 'A', widths, 12); // the font reads its tables
    for (int blocks = 0; blocks < 5; ++blocks) {
        std::fill(std::begin(widths), std::end(widths), 0);
        auto const size = static_cast<short>(1000 + 1000 * blocks);
        EXPECT_FALSE(runsOutOfMemory(blocks, [&] { face.getCharWidths(0, 0x2FF, widths, size); }));
        EXPECT_FALSE(runsOutOfMemory(blocks, [&] { EXPECT_EQ(face.getTextWidth(text, 2, size), 2 * widths['A']); }));
        EXPECT_EQ(widths['A'], 501 * (1 + blocks));
    }
    EXPECT_GT(refusals, 0);
}
