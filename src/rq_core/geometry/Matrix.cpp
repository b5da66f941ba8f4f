/*
 * Maps points by one step: subtract the origin, apply scales and skews, then add the translation
 * and the origin again. The setters pass through set(), which clears m_identity as soon as a term
 * really changes, and the transform methods and TransformStack use that flag to skip or drop steps
 * without effect. RelativePointTracker is separate: it keeps a running position that
 * relatePoints() moves along and relatePoint() only reads.
 */
#include "rq_core/geometry/Matrix.h"

#include "rq_core/util/Math.h"
#include "rq_core/util/String.h"
#include "rq_core/util/Truncate.h"

#include <algorithm>
#include <bit>

namespace qel {

namespace {

/// Sums of relative points wrap around.
int wrappedSum(int a, int b)
{
    // The sum is made in 64 bits because overflow of a signed int is undefined. INT_MAX + 1
    // becomes INT_MIN.
    return static_cast<int>(1LL * a + b);
}

// The function name brings its own opening bracket. Each function ends in a blank, and
// TransformStack::toString() relies on that when it cuts off the last character.
void writePair(String& text, char const* function, float first, float second, char const* unit)
{
    text.append(function).appendDouble(first).append(unit).append(",").appendDouble(second).append(unit).append(") ");
}

void writeOne(String& text, char const* function, float value, int decimals = -1)
{
    text.append(function).appendDouble(value, decimals).append(") ");
}

}

Matrix& Matrix::operator=(SOTRANSFORMtag const& record)
{
    reset();
    auto const has = [&](unsigned int bit) { return (record.flags & bit) != 0; };
    m_stop = has(SOTRANSFORM_STOP);
    m_absoluteOrigin = has(SOTRANSFORM_ABSOLUTE_ORIGIN);
    // This must stand between reset() and the setters, which can only clear the flag. A matrix
    // with m_stop counts as a change even with default terms, or TransformStack would drop it and
    // older matrices would apply again.
    m_identity = !m_stop && !(m_absoluteOrigin && (record.originX != 0 || record.originY != 0));
    setOrigin(static_cast<float>(record.originX), static_cast<float>(record.originY));
    if (has(SOTRANSFORM_OFFSET_X))
        setXTranslate(static_cast<float>(record.offsetX));
    if (has(SOTRANSFORM_OFFSET_Y))
        setYTranslate(static_cast<float>(record.offsetY));
    // Record angles are in tenths of a degree: 900 * PI / 1800 is a quarter turn. A rotation fills
    // the scale and skew terms itself, so the record's scales and skews are passed over.
    if (has(SOTRANSFORM_ROTATION)) {
        setRotation(static_cast<float>(record.rotation) * Math::PI / 1800);
        return *this;
    }
    if (has(SOTRANSFORM_SCALE_X))
        setXScale(record.scaleX);
    if (has(SOTRANSFORM_SCALE_Y))
        setYScale(record.scaleY);
    if (has(SOTRANSFORM_SKEW_X))
        setXSkew(record.skewX);
    if (has(SOTRANSFORM_SKEW_Y))
        setYSkew(record.skewY);
    return *this;
}

void Matrix::reset()
{
    int const xSense = m_xSense;
    int const ySense = m_ySense;
    *this = Matrix();
    m_xSense = xSense;
    m_ySense = ySense;
}

int Matrix::hashCode() const
{
    // The hash takes in the axis directions, m_rotation and the bits of each float, whereas
    // equals() ignores the first two and finds 0 and -0 equal.
    unsigned int hash = combinedHash(m_xSense, m_ySense, m_stop, m_absoluteOrigin);
    for (float term : {m_originX, m_originY, m_xScale, m_xSkew, m_xTranslate, m_ySkew, m_yScale, m_yTranslate, m_rotation})
        hash = combinedHash(hash, std::bit_cast<unsigned int>(term));
    return static_cast<int>(hash);
}

bool Matrix::equals(Object const& other) const
{
    auto const* const matrix = dynamic_cast<Matrix const*>(&other);
    return matrix && equals(*matrix);
}

bool Matrix::equals(Matrix const& other) const
{
    // Origins aren't compared here, since an origin alone moves no point.
    if (m_identity)
        return other.m_identity;
    return m_stop == other.m_stop && m_absoluteOrigin == other.m_absoluteOrigin && m_originX == other.m_originX
        && m_originY == other.m_originY && m_xScale == other.m_xScale && m_xSkew == other.m_xSkew && m_xTranslate == other.m_xTranslate
        && m_ySkew == other.m_ySkew && m_yScale == other.m_yScale && m_yTranslate == other.m_yTranslate;
}

String const& Matrix::toString() const
{
    String& text = getToStringBuf();
    // The last function of the text applies first, so it takes the origin away, and this first one
    // adds the origin and the translation. An absolute origin is itself scaled and skewed before
    // it is added, as in apply().
    float const x = (m_absoluteOrigin ? m_xSkew * m_originY + m_xScale * m_originX : m_originX) + m_xTranslate;
    float const y = (m_absoluteOrigin ? m_originY * m_yScale + m_originX * m_ySkew : m_originY) + m_yTranslate;
    if (x != 0 || y != 0)
        writePair(text, "translate(", x, y, "px");
    if (m_rotation != 0) {
        // CSS turns clockwise for positive angles where y grows downwards. With equal directions a
        // stored quarter turn is therefore written as 270 degrees.
        float const angle = m_xSense == m_ySense ? Math::TWO_PI - m_rotation : m_rotation;
        writeOne(text, "rotate(", angle * 180 / Math::PI, 1);
    } else {
        if (m_xSkew != 0)
            writeOne(text, "skewX(", m_xSkew);
        if (m_ySkew != 0)
            writeOne(text, "skewY(", m_ySkew);
        if (m_xScale != 1 || m_yScale != 1)
            writePair(text, "scale(", m_xScale, m_yScale, "");
    }
    if (m_originX != 0 || m_originY != 0)
        writePair(text, "translate(", -m_originX, -m_originY, "px");
    return text;
}

void Matrix::setOrigin(float x, float y)
{
    m_originX = x;
    m_originY = y;
}

void Matrix::setRotation(float radians)
{
    if (radians == 0)
        return;
    set(m_rotation, radians, 0);
    // Assigned directly, since set() would skip a cosine of 1 and leave an earlier scale standing.
    // m_identity has already been cleared through m_rotation. The sine changes its sign when just
    // one axis is reversed; two reversed axes cancel out.
    m_xScale = m_yScale = Math::cos(radians);
    m_xSkew = static_cast<float>(m_xSense * m_ySense) * Math::sin(radians);
    m_ySkew = -m_xSkew;
}

GDIRECTtag Matrix::rectBetween(GDIPOINTtag const& a, GDIPOINTtag const& b)
{
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

void Matrix::set(float& term, float value, float unchanged)
{
    if (value == unchanged)
        return;
    term = value;
    m_identity = false;
}

void Matrix::setRatio(float& term, unsigned int ratio, float unchanged)
{
    // The upper half is a signed numerator, the lower half an unsigned denominator: 0x00030002
    // gives 1.5 and 0xFFFF0002 gives -0.5.
    auto const numerator = static_cast<float>(static_cast<short>(ratio >> 16));
    auto const denominator = static_cast<float>(ratio & 0xFFFF);
    if (numerator == denominator)
        set(term, 1, unchanged);
    else if (denominator != 0)
        set(term, numerator / denominator, unchanged);
}

void Matrix::transformPoint(int* x, int* y) const
{
    // Besides saving time this keeps large numbers exact: 16777217 has no exact float and would
    // come back changed.
    if (m_identity)
        return;
    auto newX = static_cast<float>(*x);
    auto newY = static_cast<float>(*y);
    apply(&newX, &newY, 1);
    *x = truncateTo<int>(newX);
    *y = truncateTo<int>(newY);
}

void Matrix::transformPoint(double* x, double* y) const
{
    if (!m_identity)
        apply(x, y, 1);
}

void Matrix::transformPoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count) const
{
    for (int i = 0; i < count; ++i) {
        out[i] = in[i];
        transformPoint(&out[i].x, &out[i].y);
    }
}

void Matrix::transformRect(GDIRECTtag const& in, GDIRECTtag& out) const
{
    // A negative scale swaps the corners: 10 and 20 scaled by -1 become -10 and -20, and
    // rectBetween() puts them in order again.
    GDIPOINTtag corners[] = {{in.left, in.top}, {in.right, in.bottom}};
    transformPoints(corners, corners, 2);
    out = rectBetween(corners[0], corners[1]);
}

void RelativePointTracker::reset()
{
    m_currentX = 0;
    m_currentY = 0;
}

void RelativePointTracker::relatePoint(int* x, int* y) const
{
    *x = wrappedSum(*x, m_currentX);
    *y = wrappedSum(*y, m_currentY);
}

void RelativePointTracker::relatePoint(double* x, double* y) const
{
    *x += m_currentX;
    *y += m_currentY;
}

void RelativePointTracker::relatePoints(GDIPOINTtag const* in, GDIPOINTtag* out, int count)
{
    for (int i = 0; i < count; ++i) {
        // The input is read before out[i] is written, which allows work in place. From (10, 10)
        // the steps (5, 0) and (0, 5) give (15, 10) and (15, 15), and the next call goes on from
        // there.
        m_currentX = wrappedSum(m_currentX, in[i].x);
        m_currentY = wrappedSum(m_currentY, in[i].y);
        out[i] = {m_currentX, m_currentY};
    }
}

}
