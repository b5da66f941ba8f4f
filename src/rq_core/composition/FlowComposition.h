#pragma once

#include "rq_core/composition/Composition.h"

namespace qel {

/// Boxes that flow into lines as words do in a text: into rows, or into columns side by side. A line ends at the size that was set, else
/// at the maximum. What isn't set follows from the layout. Each layout gives the boxes the sizes that they prefer, so what setWidth() gave
/// one of them before is lost. Only what is wider than a row is cut to it. Columns with text that are too broad together get longer than
/// the flow: rather too low than too narrow.
class FlowComposition : public Composition {
public:
    /// Lines are aligned from where the first one lies: at the end of a flow upwards is at the top. With `shrinkToFit` the boxes shrink
    /// until the flow fits what is set, save for those with text, which would only get taller.
    FlowComposition(
        int xDir, int yDir, UQFlowDirectiontag direction, UQHorizAligntag horizontal, UQVertAligntag vertical, bool shrinkToFit);

    int width() override;
    int minimumWidth() override;
    int maximumWidth() override { return m_maximumWidth.isSet() ? m_maximumWidth.value() : -1; }
    /// All in one row, or the columns that the height makes.
    int preferredWidth(int which) override;
    bool autoWidth() override { return !m_shrinksToFit && !isByRows(); }
    int height() override;
    int minimumHeight() override;
    int maximumHeight() override { return m_maximumHeight.isSet() ? m_maximumHeight.value() : -1; }
    int preferredHeight(int) override;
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
    /// What a flow has in one direction, inside its border.
    struct Room {
        int size;
        bool isSet;
        bool isLimited;
    };

    bool isByRows() const { return m_lineDirection <= UQLINEARDIRECTION_RIGHT_TO_LEFT; }
    SettableValue<int> const& widthLimit() const { return givenSize().width.isSet() ? givenSize().width : m_maximumWidth; }
    SettableValue<int> const& heightLimit() const { return givenSize().height.isSet() ? givenSize().height : m_maximumHeight; }
    static void setMaximum(SettableValue<int>& maximum, int size);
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
    /// What the lines took beside each other before they were made to fit.
    SettableValue<int> m_breadth;
};

}
