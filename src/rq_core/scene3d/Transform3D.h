#pragma once

struct GDIPOINTtag;

namespace qel {

class Point3D;
class TransformStack;

/// Takes aligned points to the output. Each goes through the whole stack before it is cut to a whole number.
class Transform3D {
public:
    /// The stack must outlive the transform.
    explicit Transform3D(TransformStack const& stack)
        : m_stack(&stack)
    {
    }

    void transformPoint(Point3D const& point, GDIPOINTtag& out) const;
    void transformPoints(Point3D const* in, GDIPOINTtag* out, int count) const;

private:
    TransformStack const* m_stack;
};

}
