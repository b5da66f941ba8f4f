/*
 * Converts between client and outside sizes by asking the box style in pixels and cutting the
 * results to whole numbers. The way inwards has no direct formula: it starts from an estimate and
 * corrects it with the outward conversion, so that both directions agree.
 */
#include "rq_core/composition/BorderInsets.h"

#include "rq_core/util/Truncate.h"

namespace qel {

namespace {

constexpr int DPI = 96;
/// From here on a float can't tell one pixel from the next.
constexpr int FLOAT_LIMIT = 1 << 24;

template<typename OutsideSize>
int largestClientSize(int outside, OutsideSize outsideSize)
{
    // The insets at size 0 give the estimate. If they total 2.5 pixels, outside 10 gives 10 - 2 =
    // 8; 8 fits as 10.5 is cut to 10, while 9 would need 11.
    int const size = truncateTo<int>(static_cast<long long>(outside) - outsideSize(0));
    if (size <= 0)
        return 0;
    // Returning here also keeps size + 1 from overflowing when outside is INT_MAX and the insets
    // are 0.
    if (outside >= FLOAT_LIMIT)
        return size;
    // With another size the insets add up to a sum that may be rounded differently.
    if (outsideSize(size) > outside)
        return size - 1;
    return outsideSize(size + 1) > outside ? size : size + 1;
}

}

int BorderInsets::left() const
{
    return m_style ? truncateTo<int>(m_style->leftClientInset(UQLINEARUNITS_PX, DPI)) : 0;
}

int BorderInsets::top() const
{
    return m_style ? truncateTo<int>(m_style->topClientInset(UQLINEARUNITS_PX, DPI)) : 0;
}

int BorderInsets::right() const
{
    return m_style ? truncateTo<int>(m_style->rightClientInset(UQLINEARUNITS_PX, DPI)) : 0;
}

int BorderInsets::bottom() const
{
    return m_style ? truncateTo<int>(m_style->bottomClientInset(UQLINEARUNITS_PX, DPI)) : 0;
}

int BorderInsets::outsideWidth(int clientWidth) const
{
    return m_style ? truncateTo<int>(m_style->getOutsideWidth(clientWidth, UQLINEARUNITS_PX, DPI)) : clientWidth;
}

int BorderInsets::outsideHeight(int clientHeight) const
{
    return m_style ? truncateTo<int>(m_style->getOutsideHeight(clientHeight, UQLINEARUNITS_PX, DPI)) : clientHeight;
}

int BorderInsets::clientWidth(int outsideWidth) const
{
    // The parameter hides the method of the same name, hence this-> in the lambda.
    return m_style ? largestClientSize(outsideWidth, [this](int width) { return this->outsideWidth(width); }) : outsideWidth;
}

int BorderInsets::clientHeight(int outsideHeight) const
{
    return m_style ? largestClientSize(outsideHeight, [this](int height) { return this->outsideHeight(height); }) : outsideHeight;
}

}
