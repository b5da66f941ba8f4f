#pragma once

#include "rq_core/geometry/Matrix.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

class TransformStack;

/// Something that is drawn through transforms, such as a drawing with others inside.
class TransformedObject {
public:
    virtual ~TransformedObject() = default;
    virtual TransformStack const& transform() const = 0;
};

/// The transforms that a drawing call carries along. What is pushed last applies first to a point:
///
///     TransformStack transforms;
///     transforms.pushTranslationTransform(100, 0);
///     transforms.pushScaleTransform({0, 0}, 2, 2);
///     int x = 5, y = 3;
///     transforms.transformPoint(&x, &y); // 110, 6
///     transforms.popTransforms();        // the scale
///
/// Each pop takes away what one push has added, also when that changed nothing. After the oldest transform those of the outer object apply,
/// if there is one. One thread at a time.
class TransformStack : public Object2, public TransformedObject {
public:
    TransformStack() = default;
    /// Copies the transforms and shares the outer object.
    TransformStack(TransformStack const& other);
    TransformStack& operator=(TransformStack const& other);
    ~TransformStack() override;
    /// Takes all transforms away.
    void reset();

    /// The object around this one, whose transforms apply afterwards, or null. It belongs to the caller, must outlive the stack and its
    /// copies, and its own outer objects may not lead back here.
    void setOuter(TransformedObject const* outer) { m_outer = outer; }
    /// Pass -1 for an axis that runs to the left or upwards on the page, else 1. Rotations that are pushed from now on are then
    /// counter-clockwise there, too.
    void setDirections(int x, int y);

    int hashCode() const override;
    bool equals(Object const& other) const override;
    /// As in CSS, the outer objects' included: "translate(10px,0px) scale(2,2)". But rotations and skews have no unit, and browsers refuse
    /// them: for those map three points and write a matrix(), as examples/svg/SvgPage.h does.
    String const& toString() const override;
    /// A line for each matrix in the order of application; with `all` also for those behind one that ends the transform.
    String const& toString(bool all, int indent) const;
    /// The outer objects don't count.
    bool equals(TransformStack const& other) const;
    TransformStack const& transform() const override { return *this; }

    /// A new matrix with the stack's directions; it belongs to the caller.
    Matrix* createMatrix() const;

    void pushIdentityTransform();
    void pushTranslationTransform(int dx, int dy) { pushTranslationTransform(static_cast<float>(dx), static_cast<float>(dy)); }
    void pushTranslationTransform(float dx, float dy);
    void pushTranslationTransform(double dx, double dy) { pushTranslationTransform(static_cast<float>(dx), static_cast<float>(dy)); }
    /// Counter-clockwise on the page, see setDirections(). An integer angle is in tenths of a degree.
    void pushRotationTransform(GDIPOINTtag const& centre, int angle);
    void pushRotationTransform(GDIPOINTtag const& centre, float radians);
    void pushRotationTransform(GDIPOINTtag const& centre, double radians) { pushRotationTransform(centre, static_cast<float>(radians)); }
    void pushScaleTransform(GDIPOINTtag const& origin, float xFactor, float yFactor);
    /// The matrix keeps its own directions. Names are for diagnostics and not kept.
    void pushTransform(Matrix const& matrix, char const* name = nullptr);
    /// All of the other stack's own transforms as one group.
    void pushTransforms(TransformStack const& other, char const* name = nullptr);
    /// The first record applies first to a point. If it has the flag SOTRANSFORM_KEEP_POSITION, what is drawn keeps its size and direction,
    /// and all transforms only move it.
    void pushTransforms(SOTRANSFORMtag const* records, int count, char const* name = nullptr);
    /// Takes away what the last push has added, and returns how many matrices that were.
    int popTransforms();

    /// Whether points stay as they are, through the outer objects too.
    bool isIdentity() const;
    void transformPoint(int* x, int* y) const;
    /// Results keep their fractions.
    void transformPoint(float* x, float* y) const;
    void transformPoint(double* x, double* y) const;
    // In all of these `out` may be `in` itself.
    void transformPoint(GDIPOINTtag const& in, GDIPOINTtag& out) const
    {
        out = in;
        transformPoint(&out.x, &out.y);
    }
    /// With `skipRotated` rotations are left out.
    void transformPoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count, bool skipRotated = false) const;
    void transformPoints(QELDPOINTtag const* in, QELDPOINTtag* out, int count) const;
    /// The rectangle between two mapped corners, the upper left and the lower right one. A rotated rectangle reaches further.
    void transformRect(GDIRECTtag const& in, GDIRECTtag& out) const;

private:
    template<typename AddMatrices>
    void pushGroup(AddMatrices addMatrices);
    template<typename SetUp>
    void push(SetUp setUp);
    template<typename SetUp>
    void add(SetUp setUp);
    void keepPosition();
    void shrink(int count);
    template<typename Visit>
    void walk(Visit visit) const;
    template<typename Number, typename Point>
    void mapPoints(Point const* in, Point* out, int count, bool skipRotated) const;

    /// Oldest first, and null between two groups. They are owned, and each changes something.
    ArrayList<Matrix*> m_matrices;
    int m_xDirection = 1;
    int m_yDirection = 1;
    bool m_identity = true; ///< There are no matrices.
    TransformedObject const* m_outer = nullptr;
};

}
