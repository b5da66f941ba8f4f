#pragma once

#include "rq_core/style/BoxStyle.h"

namespace qel {

/// The room that the margin, border and padding of a box style take, in whole pixels. A null style takes none.
class BorderInsets {
public:
    explicit BorderInsets(BoxStyle const* style)
        : m_style(style)
    {
    }

    int left() const;
    int top() const;
    int right() const;
    int bottom() const;
    int outsideWidth(int clientWidth) const;
    int outsideHeight(int clientHeight) const;
    /// The most that fits inside, or 0: clientWidth(outsideWidth(w)) is w, also where the insets aren't whole pixels.
    int clientWidth(int outsideWidth) const;
    int clientHeight(int outsideHeight) const;

private:
    BoxStyle const* m_style;
};

}
