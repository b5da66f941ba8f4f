#pragma once

#include "rq_core/style/BasicStyle.h"

namespace qel {

enum EStyleChangeFlagtag : int {
    STYLECHANGE_NOT_COMPARED = 0,
    STYLECHANGE_UNCHANGED = 1,
    STYLECHANGE_CHANGED = 2,
};

/// Tells for one style after the other what is new about it. The values in force count, and unlike for the styles' own equals() a brush or
/// pen that draws nothing differs from none. Whatever inherits from the tracker follows the current style.
class StyleChangeTracker : public StyledObject {
public:
    /// Begins with a default style, of which nothing is new.
    StyleChangeTracker();
    StyleChangeTracker(StyleChangeTracker const&) = delete;
    StyleChangeTracker& operator=(StyleChangeTracker const&) = delete;
    ~StyleChangeTracker() override;

    /// The current style.
    Style const* style() const override { return m_style; }
    /// Compares all that is tracked. The style stays with the caller, and must live until the next one comes.
    virtual void setStyle(Style const& style);
    /// Back to the default style. All of it counts as new, but the next style is compared with the one before.
    void clearStyle();
    void setStyleChangeFlags(EStyleChangeFlagtag flag);

    // The answers hold until the next style comes.
    bool fontChanged();
    bool charsetChanged();
    bool textBrushChanged();
    bool backgroundBrushChanged();
    bool textPenChanged();
    bool penChanged();
    bool brushChanged();

    // Null equals null only.
    static bool equal(unsigned short const* a, unsigned short const* b);
    static bool equal(Font const* a, Font const* b);
    static bool equal(Brush const* a, Brush const* b);
    static bool equal(Pen const* a, Pen const* b);
    static bool equal(LineEndStyle const* a, LineEndStyle const* b);

private:
    Style const* m_style = &m_defaultStyle;
    BasicStyle m_defaultStyle{true};
    /// What was seen last of the tracked attributes. It has no parent.
    BasicStyle m_lastStyle{false};
    EStyleChangeFlagtag m_font;
    EStyleChangeFlagtag m_charset;
    EStyleChangeFlagtag m_textBrush;
    EStyleChangeFlagtag m_backgroundBrush;
    EStyleChangeFlagtag m_textPen;
    EStyleChangeFlagtag m_pen;
    EStyleChangeFlagtag m_brush;
};

}
