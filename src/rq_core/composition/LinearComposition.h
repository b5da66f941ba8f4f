#pragma once

#include "rq_core/composition/Composition.h"

namespace qel {

/// Boxes in one row or column. They become as high as the row, or as wide as the column, unless they have a maximum. While they don't fit
/// the size that was set, they shrink by steps of a tenth of the sizes that they prefer, down to one. What isn't set follows from the
/// boxes: a column grows when its texts wrap.
class LinearComposition : public Composition {
public:
    /// Along the line the alignment counts from where it begins: at the end of a line from right to left is at the left.
    LinearComposition(int xDir, int yDir, UQLinearDirectiontag direction, UQHorizAligntag horizontal, UQVertAligntag vertical)
        : Composition(xDir, yDir)
        , m_direction(direction)
        , m_horizontalAlignment(horizontal)
        , m_verticalAlignment(vertical)
    {
    }

    int minimumWidth() override;
    /// -1 as soon as one child has no maximum.
    int maximumWidth() override;
    int preferredWidth(int) override;
    int minimumHeight() override;
    int maximumHeight() override;
    int preferredHeight(int) override;
    void layout() override;

private:
    bool isHorizontal() const;
    template<typename Axis>
    int combined(int (*sizeOf)(Glyph&)) const;
    template<typename Axis>
    int combinedMaximum() const;
    template<typename Axis>
    bool isSizeSet() const;
    template<typename Axis>
    int clientSize();
    template<typename Along>
    long long shrinkToFit(long long length, int breadth) const;
    template<typename Along>
    void layoutAlong(UQHorizAligntag along, UQHorizAligntag across, bool isReverse);

    UQLinearDirectiontag m_direction;
    UQHorizAligntag m_horizontalAlignment;
    UQVertAligntag m_verticalAlignment;
};

}
