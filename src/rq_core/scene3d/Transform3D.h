#pragma once

struct GDIPOINTtag;

namespace qel {

class Point3D;
class TransformStack;

/// Maps points of the view to the page. Only the results lose their fractions.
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
