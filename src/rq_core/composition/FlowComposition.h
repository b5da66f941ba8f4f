#pragma once

#include "rq_core/composition/Composition.h"

namespace qel {

/// Boxes that flow into lines as words do in a text: into rows, or into columns side by side.
///
///     FlowComposition legend(1, 1, UQFLOWDIRECTION_RIGHT_DOWN, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP, false);
///     legend.setMaximumWidth(400);
///     legend.add(sales);
///     legend.add(costs);
///
/// A line ends at the size that was set, else at the maximum. A size that isn't set follows from the layout. Each box gets the size that it
/// prefers, whatever setWidth() gave it before. A box that is wider than the flow becomes as wide as the flow, but not in columns without
/// texts. Boxes stand at the top of their row: to center a mark beside its text, put both into a LinearComposition with UQVERTALIGN_MIDDLE.
///
/// A text prefers to be in one line. To get columns of text, override preferredWidth() of the texts and return the width of a column. When
/// the columns don't fit side by side, they run over the lower end, so that words stay whole.
class FlowComposition : public Composition {
public:
    /// xDir and yDir are 1 on pages that grow to the right and downwards. For rows BOTTOM means the end of the flow, and for columns RIGHT
    /// does: rows that follow each other upwards are moved to the top. With `shrinkToFit` the boxes shrink until the flow fits the size
    /// that was set. Texts don't, since narrower text would only get taller.
    FlowComposition(
        int xDir, int yDir, UQFlowDirectiontag direction, UQHorizAligntag horizontal, UQVertAligntag vertical, bool shrinkToFit);

    int width() override;
    int minimumWidth() override;
    int maximumWidth() override { return m_maximumWidth.isSet() ? m_maximumWidth.value() : -1; }
    /// That of one row with all boxes, or of the columns in the height that is set.
    int preferredWidth(int which) override;
    bool autoWidth() override { return !m_shrinksToFit && !isByRows(); }
    int height() override;
    int minimumHeight() override;
    int maximumHeight() override { return m_maximumHeight.isSet() ? m_maximumHeight.value() : -1; }
    int preferredHeight(int which) override;
    bool autoHeight() override { return !m_shrinksToFit && isByRows(); }
    void layout() override;

    UQFlowDirectiontag direction() const { return m_direction; }

    // These change the next layout.

    void setDirection(UQFlowDirectiontag direction);
    /// -1 for none.
    void setMaximumWidth(int width) { setMaximum(m_maximumWidth, width); }
    void setMaximumHeight(int height) { setMaximum(m_maximumHeight, height); }
    /// How many a row may hold; 0 for as many as fit.
    void setGlyphsPerRow(int count) { m_glyphsPerRow = count; }

private:
    /// What a flow has in one direction, inside its border. INT_MAX stands for no limit.
    struct Room {
        int size;
        bool isSet;
    };

    /// How high the rows were at this width before they shrank. A photo whose height follows from its width tells less afterwards.
    struct UnshrunkRows {
        unsigned long long session; ///< of SizeAnswers: it counts in this one only
        int width;
        int height;
    };

    bool isByRows() const { return m_lineDirection <= UQLINEARDIRECTION_RIGHT_TO_LEFT; }
    SettableValue<int> const& widthLimit() const { return givenSize().width.isSet() ? givenSize().width : m_maximumWidth; }
    SettableValue<int> const& heightLimit() const { return givenSize().height.isSet() ? givenSize().height : m_maximumHeight; }
    static void setMaximum(SettableValue<int>& maximum, int size);
    // Inside the border.

    int measureWidth(int which);
    int measureHeight(int width, bool isLeast);
    /// Returns the size that the lines come to.
    template<typename Lines>
    GDISIZEtag layoutIn(Room const& along, Room const& across);

    UQFlowDirectiontag m_direction = UQFLOWDIRECTION_RIGHT_DOWN;
    UQHorizAligntag m_horizontalAlignment;
    UQVertAligntag m_verticalAlignment;
    bool m_shrinksToFit;
    int m_glyphsPerRow = 0;
    UQLinearDirectiontag m_lineDirection = UQLINEARDIRECTION_LEFT_TO_RIGHT;
    UQLinearDirectiontag m_stackingDirection = UQLINEARDIRECTION_TOP_TO_BOTTOM;
    SettableValue<int> m_maximumWidth;
    SettableValue<int> m_maximumHeight;
    SettableValue<int> m_laidOutWidth;
    SettableValue<int> m_laidOutHeight;
    UnshrunkRows m_unshrunkRows{0, 0, 0};
};

}
