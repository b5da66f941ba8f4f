#pragma once

namespace qel {

class Element3D;
class Factory3D;
class Style3D;
class Vertex3D;

// The sides of solids.

/// Adds a face to a solid. One without an area is left out: a value of 0 must not cost the chart.
void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Style3D& style);
void addFace(Element3D& solid, Vertex3D& a, Vertex3D& b, Vertex3D& c, Vertex3D& d, Style3D& style);
/// The same style, which outlines figures in their own fill.
Style3D& styleWithoutPen(Factory3D& factory, Style3D& style);

}
