#pragma once

#include "rq_core/composition/Composition.h"

#include <vector>

namespace qel {

/// Boxes in one row or column. They become as high as the row, or as wide as the column, unless they have a maximum. What isn't set follows
/// from the boxes: a column grows when its texts wrap.
///
/// In a row that is too narrow, texts that wrap give way first. While it still doesn't fit, the other boxes shrink by steps of a tenth of
/// what they prefer, down to one. Where even that doesn't keep the words whole, only the widest give way. Text never gets lower than it
/// must be, so a column that is too low runs over its end.
///
/// The places of the boxes are those of their upper left corners: leave their anchors alone.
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
    int preferredWidth(int which) override;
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
    void sizeRow(std::vector<Glyph*> const& boxes, std::vector<Glyph*> const& texts);
    void sizeColumn(std::vector<Glyph*> const& boxes, std::vector<Glyph*> const& texts);
    template<typename Along>
    void place(long long length, int breadth, UQHorizAligntag along, UQHorizAligntag across);

    UQLinearDirectiontag m_direction;
    UQHorizAligntag m_horizontalAlignment;
    UQVertAligntag m_verticalAlignment;
};

}
