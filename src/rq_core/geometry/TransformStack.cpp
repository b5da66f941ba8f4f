/*
 * Keeps the matrices of nested drawing calls in one list, oldest first, with a null between groups
 * so that a pop knows where to end. The pushes go through pushGroup() and add(), which drop
 * matrices that change nothing and undo a group that fails halfway. The mapping methods go through
 * walk(), which visits matrices from the newest to the oldest and then those of the outer objects,
 * until a matrix with m_stop ends it. The list never starts with a null, so m_identity is true
 * exactly when it is empty.
 */
#include "rq_core/geometry/TransformStack.h"

#include "rq_core/util/Math.h"
#include "rq_core/util/String.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <cstring>

namespace qel {

namespace {

// mapPoints() picks one of these two by its number type: whole-number points lose their fraction
// here, after the last matrix, and double points keep it.
void store(float x, float y, GDIPOINTtag& out)
{
    out = {truncateTo<int>(x), truncateTo<int>(y)};
}

void store(double x, double y, QELDPOINTtag& out)
{
    out = {x, y};
}

}

TransformStack::TransformStack(TransformStack const& other)
    : AbstractObject()
    , Object2()
    , TransformedObject()
{
    *this = other;
}

TransformStack& TransformStack::operator=(TransformStack const& other)
{
    if (&other == this)
        return *this;
    // The copies come first, so that the stack stays as it was when there is no memory for them.
    int const oldCount = m_matrices.size();
    try {
        // Separators are copied as well, so the copy can be popped group by group.
        for (Matrix const* matrix : other.m_matrices)
            addOwned(m_matrices, matrix ? std::make_unique<Matrix>(*matrix) : nullptr);
    } catch (...) {
        shrink(oldCount);
        throw;
    }
    // With A and B old and C copied, the list goes from A B C to C A B, and shrink() then deletes
    // A and B. Neither step needs memory. shrink() also sets m_identity.
    std::rotate(m_matrices.begin(), m_matrices.begin() + oldCount, m_matrices.end());
    shrink(other.m_matrices.size());
    m_xDirection = other.m_xDirection;
    m_yDirection = other.m_yDirection;
    m_outer = other.m_outer;
    return *this;
}

TransformStack::~TransformStack()
{
    reset();
}

// The directions and the outer object stay.
void TransformStack::reset()
{
    shrink(0);
}

void TransformStack::setDirections(int x, int y)
{
    m_xDirection = x;
    m_yDirection = y;
}

int TransformStack::hashCode() const
{
    unsigned int hash = combinedHash(m_xDirection, m_yDirection, m_identity);
    for (Matrix const* matrix : m_matrices)
        hash = combinedHash(hash, matrix ? matrix->hashCode() : 0);
    return static_cast<int>(hash);
}

bool TransformStack::equals(Object const& other) const
{
    auto const* const stack = dynamic_cast<TransformStack const*>(&other);
    return stack && (stack == this || equals(*stack));
}

bool TransformStack::equals(TransformStack const& other) const
{
    // A null equals only a null, so grouping counts: two matrices pushed separately differ from
    // the same two pushed as one group, although both map points alike.
    auto const same = [](Matrix const* a, Matrix const* b) { return a && b ? a->equals(*b) : a == b; };
    return m_xDirection == other.m_xDirection && m_yDirection == other.m_yDirection
        && std::equal(m_matrices.begin(), m_matrices.end(), other.m_matrices.begin(), other.m_matrices.end(), same);
}

String const& TransformStack::toString() const
{
    // In CSS the last function applies first.
    ArrayList<Matrix const*> applied;
    // A matrix with m_stop is still added before the walk ends, because it applies itself and only
    // cuts off the older ones.
    walk([&](Matrix const& matrix) {
        applied.add(&matrix);
        return !matrix.m_stop;
    });
    String& text = getToStringBuf();
    for (int i = applied.size() - 1; i >= 0; --i)
        text.append(applied[i]->toString());
    text.setLength(std::max(text.length() - 1, 0)); // without the blank behind the last function
    return text;
}

String const& TransformStack::toString(bool all, int indent) const
{
    String& text = getToStringBuf();
    int number = 0;
    walk([&](Matrix const& matrix) {
        for (int i = 0; i < indent; ++i)
            text.append(" ");
        text.appendInteger(++number).append(": ").append(matrix.toString()).append("\n");
        return all || !matrix.m_stop;
    });
    return text;
}

Matrix* TransformStack::createMatrix() const
{
    auto* const matrix = new Matrix();
    matrix->m_xSense = m_xDirection < 0 ? -1 : 1;
    matrix->m_ySense = m_yDirection < 0 ? -1 : 1;
    return matrix;
}

/// Adds the marker, if one is needed, and whatever `addMatrices` adds; nothing at all when that fails.
template<typename AddMatrices>
void TransformStack::pushGroup(AddMatrices addMatrices)
{
    int const oldCount = m_matrices.size();
    try {
        // An empty stack gets no separator, even if a push has already added nothing to it. The
        // pops still match: after an identity and a translation the first pop takes the
        // translation, and the second finds an empty list and returns 0.
        if (oldCount > 0)
            m_matrices.add(nullptr);
        addMatrices();
    } catch (...) {
        // Takes away the separator together with the matrices that were added before the failure.
        shrink(oldCount);
        throw;
    }
}

/// Sets up a new matrix and keeps it if it changes anything.
template<typename SetUp>
void TransformStack::add(SetUp setUp)
{
    std::unique_ptr<Matrix> matrix(createMatrix());
    setUp(*matrix);
    // The group then stays empty, with at most its separator, and its pop returns 0.
    if (matrix->m_identity)
        return;
    addOwned(m_matrices, std::move(matrix));
    m_identity = false;
}

template<typename SetUp>
void TransformStack::push(SetUp setUp)
{
    pushGroup([&] { add(setUp); });
}

void TransformStack::shrink(int count)
{
    // Deleting a separator is harmless, as it is null.
    while (m_matrices.size() > count)
        delete m_matrices.remove(m_matrices.size() - 1);
    m_identity = count == 0;
}

void TransformStack::pushIdentityTransform()
{
    // On a stack with matrices this leaves just a separator for the matching pop to take.
    pushGroup([] { });
}

void TransformStack::pushTranslationTransform(float dx, float dy)
{
    push([&](Matrix& matrix) {
        matrix.setXTranslate(dx);
        matrix.setYTranslate(dy);
    });
}

void TransformStack::pushRotationTransform(GDIPOINTtag const& centre, int angle)
{
    pushRotationTransform(centre, static_cast<float>(Math::normalizeAngle(angle, 0)) * Math::PI / 1800);
}

void TransformStack::pushRotationTransform(GDIPOINTtag const& centre, float radians)
{
    push([&](Matrix& matrix) {
        matrix.setOrigin(static_cast<float>(centre.x), static_cast<float>(centre.y));
        matrix.setRotation(radians);
    });
}

void TransformStack::pushScaleTransform(GDIPOINTtag const& origin, float xFactor, float yFactor)
{
    // The origin stays in place: with origin 10 and factor 2, x = 15 goes to 20. Factors of 1 are
    // ignored by the setters, so if both are 1 no matrix is added.
    push([&](Matrix& matrix) {
        matrix.setOrigin(static_cast<float>(origin.x), static_cast<float>(origin.y));
        matrix.setXScale(xFactor);
        matrix.setYScale(yFactor);
    });
}

void TransformStack::pushTransform(Matrix const& matrix, char const*)
{
    // The assignment replaces the directions that createMatrix() has set and also brings m_stop
    // along.
    push([&](Matrix& copy) { copy = matrix; });
}

void TransformStack::pushTransforms(TransformStack const& other, char const*)
{
    int const count = other.m_matrices.size(); // which grows if it is this very stack
    pushGroup([&] {
        for (int i = 0; i < count; ++i) {
            // The other stack's separators are left out, so that a single pop takes all of its
            // matrices away.
            if (Matrix const* const matrix = other.m_matrices[i])
                add([&](Matrix& copy) { copy = *matrix; });
        }
    });
}

void TransformStack::pushTransforms(SOTRANSFORMtag const* records, int count, char const*)
{
    pushGroup([&] {
        // The newest matrix applies first, so the records go in backwards and records[0] ends up
        // on top. Only its flag is looked at, and keepPosition() must come last because its matrix
        // has to be newer than the ones it replaces.
        for (int i = count - 1; i >= 0; --i)
            add([&](Matrix& matrix) { matrix = records[i]; });
        if (count > 0 && (records[0].flags & SOTRANSFORM_KEEP_POSITION))
            keepPosition();
    });
}

/// Ends the transform at a matrix that moves (0, 0) to where it is now.
void TransformStack::keepPosition()
{
    float x = 0;
    float y = 0;
    // Follows (0, 0) through scales and translations, the outer objects' included. A translation
    // by 5 and then a scale of 2 give 0 + 5 = 5 and 5 * 2 = 10. The new matrix then moves x = 3 to
    // 13, where the full transform would give 16.
    walk([&](Matrix const& matrix) {
        x = x * matrix.m_xScale + matrix.m_xTranslate;
        y = y * matrix.m_yScale + matrix.m_yTranslate;
        return !matrix.m_stop;
    });
    add([&](Matrix& matrix) {
        matrix.m_stop = true;
        // Set by hand, because with x and y both 0 the setters change nothing and add() would drop
        // the matrix, although it still has to stop the older ones.
        matrix.m_identity = false;
        matrix.setXTranslate(x);
        matrix.setYTranslate(y);
    });
}

int TransformStack::popTransforms()
{
    int count = 0;
    while (m_matrices.size() > 0) {
        // The separator goes too, but isn't counted. The oldest group has none and ends with the
        // list.
        std::unique_ptr<Matrix> const matrix(m_matrices.remove(m_matrices.size() - 1));
        if (!matrix)
            break;
        ++count;
    }
    m_identity = m_matrices.size() == 0;
    return count;
}

bool TransformStack::isIdentity() const
{
    // Goes outwards while the stacks are empty; the first one with a matrix ends the search.
    // Matrices that cancel each other still count as a change.
    for (TransformStack const* stack = this; stack->m_identity; stack = &stack->m_outer->transform()) {
        if (!stack->m_outer)
            return true;
    }
    return false;
}

/// Visits the matrices in the order in which they apply, as long as `visit` returns true.
template<typename Visit>
void TransformStack::walk(Visit visit) const
{
    // When `visit` returns false, the outer stacks are left out as well. The loop ends only at a
    // stack without an outer object, so a circle of them would never end.
    for (TransformStack const* stack = this;; stack = &stack->m_outer->transform()) {
        for (int i = stack->m_matrices.size() - 1; i >= 0; --i) {
            Matrix const* const matrix = stack->m_matrices.begin()[i];
            if (matrix && !visit(*matrix))
                return;
        }
        if (!stack->m_outer)
            return;
    }
}

void TransformStack::transformPoint(int* x, int* y) const
{
    if (isIdentity())
        return;
    // Fractions are kept from one matrix to the next and dropped only at the end: 1 scaled by 1.5
    // and then by 2 gives 3, not 2.
    auto newX = static_cast<float>(*x);
    auto newY = static_cast<float>(*y);
    transformPoint(&newX, &newY);
    *x = truncateTo<int>(newX);
    *y = truncateTo<int>(newY);
}

void TransformStack::transformPoint(float* x, float* y) const
{
    walk([&](Matrix const& matrix) {
        matrix.apply(x, y, 1);
        return !matrix.m_stop;
    });
}

void TransformStack::transformPoint(double* x, double* y) const
{
    walk([&](Matrix const& matrix) {
        matrix.apply(x, y, 1);
        return !matrix.m_stop;
    });
}

/// Applies each matrix to a block of points, so that the compiler can use instructions for several points at once.
template<typename Number, typename Point>
void TransformStack::mapPoints(Point const* in, Point* out, int count, bool skipRotated) const
{
    if (count <= 0)
        return;
    if (isIdentity()) {
        // memmove() allows the two arrays to overlap.
        if (in != out)
            std::memmove(out, in, static_cast<std::size_t>(count) * sizeof(Point));
        return;
    }
    constexpr int BLOCK = 256;
    Number x[BLOCK];
    Number y[BLOCK];
    for (; count > 0; count -= BLOCK, in += BLOCK, out += BLOCK) {
        // 600 points go in blocks of 256, 256 and 88. Each block is read completely before any of
        // it is written, so `out` may be `in`.
        int const n = std::min(count, BLOCK);
        for (int i = 0; i < n; ++i) {
            x[i] = static_cast<Number>(in[i].x);
            y[i] = static_cast<Number>(in[i].y);
        }
        walk([&](Matrix const& matrix) {
            // A skipped rotation doesn't end the walk, even if it has m_stop.
            if (skipRotated && matrix.m_rotation != 0)
                return true;
            matrix.apply(x, y, n);
            return !matrix.m_stop;
        });
        for (int i = 0; i < n; ++i)
            store(x[i], y[i], out[i]);
    }
}

void TransformStack::transformPoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count, bool skipRotated) const
{
    mapPoints<float>(in, out, count, skipRotated);
}

void TransformStack::transformPoints(QELDPOINTtag const* in, QELDPOINTtag* out, int count) const
{
    mapPoints<double>(in, out, count, false);
}

void TransformStack::transformRect(GDIRECTtag const& in, GDIRECTtag& out) const
{
    // The corners are put in order only after the last matrix, so two mirrorings cancel out.
    GDIPOINTtag corners[] = {{in.left, in.top}, {in.right, in.bottom}};
    transformPoints(corners, corners, 2);
    out = Matrix::rectBetween(corners[0], corners[1]);
}

}
