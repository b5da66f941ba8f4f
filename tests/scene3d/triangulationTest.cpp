/*
 * Splits outlines into triangles and checks the result by its sums, not by the triangles
 * themselves, so that any correct division passes. Each outline is turned and scaled in several
 * ways, triangulated, and measured: the area of the triangles, the length of their visible edges
 * and the length of the separate lines. Divided by the scale, these must match the values in the
 * table.
 */
#include "rq_core/scene3d/triangulation.h"

#include "rq_core/scene3d/VertexList3D.h"
#include "rq_core/util/Math.h"

#include <gtest/gtest.h>

#include <cmath>

using qel::Point3D;

TEST(triangulation, CoversTheInsideAndKeepsTheOutline)
{
    // The bow tie shows how the values arise: its two triangles have a base of 4 and a height of
    // 2, so the area is 4 + 4. Its border is two sides of 4 and two diagonals of 5.65685, together
    // 19.31371.
    struct {
        char const* what;
        std::vector<Point3D> outline;
        double area;
        double length;    ///< of the outline around all areas
        double lines = 0; ///< the length of those that lie outside
    } const cases[] = {
        // Both as shapely's polygons have them.
        {"equal values", {{0, 0}, {0, 4}, {1, 4}, {2, 4}, {3, 2}, {4, 2}, {5, 5}, {5, 0}}, 16.5, 22.39835},
        {"steps", {{0, 0}, {0, 3}, {2, 3}, {2, 3}, {4, 3}, {4, 6}, {6, 6}, {6, 1}, {8, 1}, {8, 0}}, 26, 28},
        {"down to the base line", {{0, 0}, {0, 3}, {2, 0}, {4, 5}, {6, 0}, {8, 2}, {8, 0}}, 15, 30.20430},
        {"below the base line", {{0, 0}, {0, 4}, {2, -4}, {4, 2}, {6, -6}, {8, -1}, {10, 3}, {10, 0}}, 21.83333, 49.67428},
        {"comb", {{0, 0}, {9, 0}, {9, 5}, {8, 5}, {8, 1}, {6, 1}, {6, 5}, {5, 5}, {5, 1}, {0, 1}}, 17, 36},
        {"bow tie", {{0, 0}, {4, 4}, {4, 0}, {0, 4}}, 8, 19.31371},
        {"between lines that meet", {{0, 24}, {1, 16}, {2, 8}, {2, 0}, {1, 16}, {0, 8}}, 12, 64.21800},
        {"between lines that nearly cross", {{0, 0}, {1, 1.000026f}, {2, 1.5f}, {2, 0.5f}, {1, 0.9999972f}, {0, 2}}, 1.5, 8.06450},
        {"a narrow neck", {{0, 3}, {1, 1.000023f}, {2, 1}, {2, 0}, {1, 0.9999895f}, {0, 0}}, 2, 10.06450},
        {"zeros at both ends", {{0, 0}, {0, 0}, {1, 0}, {2, 5}, {3, 0}, {4, 0}, {4, 0}}, 5, 12.19804, 2},
        {"all zeros", {{0, 0}, {0, 0}, {1, 0}, {3, 0}, {3, 0}}, 0, 0, 3},
        {"a hole that touches the border", {{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {4, 2}, {2, 4}}, 75, 47.77270},
        // The way to the hole is drawn from both sides.
        {"a ring", {{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {3, 3}, {6, 3}, {6, 6}, {3, 6}, {3, 3}}, 72, 48 + 2 * 4.24264},
        {"a ring, the other way", {{0, 0}, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {3, 3}, {3, 6}, {6, 6}, {6, 3}, {3, 3}}, 72, 48 + 2 * 4.24264},
        {"a spur out of a triangle", {{3, 4}, {2, 0}, {1, 2}, {2, 0}, {0, 0}}, 4, 11.12311 + 2 * 1.78885, 0.44721},
        {"missing values", {{0, 0}, {0, 4}, {1, std::nanf("")}, {2, INFINITY}, {4, 4}, {4, 0}}, 16, 16},
        {"on one line", {{1, 1}, {2, 2}, {4, 4}}, 0, 0, 4.24264},
        {"no corners", {}, 0, 0},
    };
    struct View {
        float turn;
        float scale;
    };
    for (auto const& c : cases) {
        // The extreme scales show whether a tolerance inside follows the size of the figure.
        for (auto const& [turn, scale] : {View{0, 1}, {qel::Math::PI / 4, 1}, {1, 1}, {0, 3000}, {1, 1e7f}, {0, 1e-4f}, {1, 1e-4f}}) {
            SCOPED_TRACE(testing::Message() << c.what << ", turned by " << turn << ", " << scale << " times as large");
            qel::Matrix3D matrix;
            matrix.scale(scale, scale, scale);
            // A turn of exactly 1 also tilts the outline around x, so it lies in none of the
            // planes between the axes.
            matrix.rotateX(turn == 1 ? 1.0f : 0.0f);
            matrix.rotateY(turn);
            qel::VertexList3D vertices;
            qel::ArrayList<qel::Vertex3D*> outline;
            // The point is a copy, because *= changes it and the table is needed again for the
            // next view.
            for (Point3D point : c.outline)
                outline.add(vertices.addVertex(point *= matrix));
            // Areas are added without a sign, so overlapping triangles make the sum too large
            // instead of cancelling out.
            double area = 0;
            double length = 0;
            auto const parts = qel::triangulate(outline, vertices);
            for (auto const& triangle : parts.triangles) {
                // The index wraps, so that at(3) closes the triangle at corner 0.
                auto const at = [&](int i) { return triangle.corners[i % 3]->world; };
                area += Point3D::crossProduct(at(1) - at(0), at(2) - at(0)).vectorLength() / 2;
                // Bit i hides the edge from corner i to the next one. With hiddenEdges 5 only the
                // edge from corner 1 to corner 2 counts.
                for (int i = 0; i < 3; ++i)
                    length += triangle.hiddenEdges >> i & 1 ? 0 : at(i).distanceToPoint(at(i + 1));
            }
            // An area grows with the square of the scale, hence two divisions.
            EXPECT_NEAR(area / scale / scale, c.area, 1e-3);
            EXPECT_NEAR(length / scale, c.length, 1e-3);
            double lines = 0;
            for (auto const& [start, end] : parts.lines)
                lines += start->world.distanceToPoint(end->world);
            EXPECT_NEAR(lines / scale, c.lines, 1e-3);
        }
    }
}
