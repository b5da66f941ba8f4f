#pragma once

#include "rq_core/composition/Composition.h"

#include <vector>

namespace qel {

/// Boxes in one row or column.
///
///     LinearComposition row(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
///     row.add(chart);
///     row.add(legend);
///     row.setSize(300, 200);
///     row.render(0, 0, UQALIGNPOINT_TOP_LEFT);
///
/// All boxes become as high as the row, or as wide as the column, unless they have a maximum. A size that isn't set follows from the boxes:
/// a column gets longer when its texts wrap.
///
/// In a row that is too narrow, texts with TextObject::enableWrap() break their lines; others are drawn over each other. Where words would
/// be broken, or texts would be higher than the row, the boxes beside them shrink by steps of a tenth of what they prefer, down to one
/// tenth; small ones, such as the marks of a legend, shrink last. In a column that is too low, all that isn't text shrinks like that. Text
/// never gets lower than it must be, so a column that is still too low runs over its end.
///
/// Places are those of the boxes' upper left corners: don't change their anchors.
class LinearComposition : public Composition {
public:
    /// xDir and yDir are 1 on pages that grow to the right and downwards. Along the line LEFT and TOP mean its start, RIGHT and BOTTOM its
    /// end: in a row from right to left, RIGHT puts the boxes at the left.
    LinearComposition(int xDir, int yDir, UQLinearDirectiontag direction, UQHorizAligntag horizontal, UQVertAligntag vertical)
        : Composition(xDir, yDir)
        , m_direction(direction)
        , m_horizontalAlignment(horizontal)
        , m_verticalAlignment(vertical)
    {
    }

    int minimumWidth() override;
    /// -1 if any child has no maximum.
    int maximumWidth() override;
    int preferredWidth(int which) override;
    int minimumHeight() override;
    int maximumHeight() override;
    int preferredHeight(int which) override;
    void layout() override;

private:
    bool isHorizontal() const;
    template<typename Axis, typename SizeOf>
    int combined(SizeOf sizeOf) const;
    template<typename Axis>
    int combinedMaximum() const;
    // Inside the border.

    int measureWidth(int which) const;
    int measureHeight(int width, bool isLeast) const;
    int heightOfRow(std::vector<int> const& widths, bool isLeast) const;
    void sizeRow();
    void sizeColumn();
    template<typename Along>
    std::vector<int> lengthsOfBoxes(long long room, int breadth) const;
    template<typename Along>
    void place(long long length, int breadth, UQHorizAligntag along, UQHorizAligntag across);

    UQLinearDirectiontag m_direction;
    UQHorizAligntag m_horizontalAlignment;
    UQVertAligntag m_verticalAlignment;
};

}
