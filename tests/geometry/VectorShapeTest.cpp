/*
 * Checks that a vector shape, given as a list of instructions, is replayed on a renderer and
 * measured correctly. Shape supplies the list through shapeDef(), and RecordedShape holds the
 * resulting calls as text. Measuring reads the same list for the bounding box and the default
 * size.
 */
#include "rq_core/geometry/VectorShape.h"

#include "geometry/RecordedShape.h"
#include "util/Slots.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using namespace qel::shape;

class Shape : public qel::VectorShape {
public:
    Shape(std::initializer_list<qel::VECTORSHAPEDEFtag> program)
        : m_program(program)
    {
    }
    // An empty program is given as null, which replaying and measuring must accept.
    qel::VECTORSHAPEDEFtag const* shapeDef() const override { return m_program.empty() ? nullptr : m_program.data(); }

private:
    std::vector<qel::VECTORSHAPEDEFtag> m_program;
};

}

TEST(VectorShape, ReplaysItsProgram)
{
    // The offset (10, 20) is added to positions, so move 1,2 becomes 11,22, but not to the values
    // of ellipse 5,6. Instruction 99 is unknown and passed over.
    Shape const shape = {
        PEN, NO_BRUSH, {9, 0x100, 0}, {10, 0x1000, 0}, BEGIN_PATH, move(1, 2), line(3, 4), {7, 5, 6}, {99, 1, 1}, {8, 7, 8}, END_PATH, END};
    EXPECT_EQ(RecordedShape(shape, 10, 20).text,
        "<; pen 0; brush -1; cap 256; join 4096; begin; move 11,22; line 13,24; ellipse 5,6; ellipse to 17,28; end; >");
    EXPECT_EQ(RecordedShape(Shape{END}, 0, 0).text, "<; >");
    EXPECT_EQ(RecordedShape(Shape{}, 0, 0).text, "");
    EXPECT_EQ(slotOf(&qel::VectorShape::shapeDef), 7u);
    EXPECT_EQ(slotOf(&qel::VectorShapeRenderer::ellipseTo), 13u);
}

TEST(VectorShape, MeasuresLines)
{
    // The size is the distance of the edges plus one: 7 - 5 + 1 = 3. In the last case move 9,9 is
    // left out of the box because another move follows at once, and {7, 100, 100} does not count
    // either.
    struct {
        Shape shape;
        GDIRECTtag box;
        GDISIZEtag size;
    } const cases[] = {
        {{}, {0, 0, 0, 0}, {1, 1}},
        {{END}, {0, 0, 0, 0}, {1, 1}},
        {{move(-1000, -1000), line(1000, -1000), line(1000, 1000), END}, {-1000, -1000, 1000, 1000}, {2001, 2001}},
        {{move(9, 9), move(5, 6), {8, 7, 8}, {7, 100, 100}, END}, {5, 6, 7, 8}, {3, 3}},
    };
    for (auto const& c : cases) {
        EXPECT_EQ(c.shape.boundingBox(), c.box);
        GDISIZEtag size;
        c.shape.defaultSize(&size.width, &size.height);
        EXPECT_EQ(size, c.size);
        c.shape.defaultSize(nullptr, nullptr);
    }
}
