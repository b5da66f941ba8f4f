#pragma once

#include "rq_core/style/BasicStyle.h"

namespace qel {

enum EStyleChangeFlagtag : int {
    STYLECHANGE_NOT_COMPARED = 0,
    STYLECHANGE_UNCHANGED = 1,
    STYLECHANGE_CHANGED = 2,
};

/// Compares each style with the one before, so that a writer only writes what has changed:
///
///     tracker.setStyle(*paragraph.style());
///     if (tracker.fontChanged())
///         writeFont(tracker.style()->font());
///
/// It compares the values in force. Unlike in the equals() of styles, a brush or pen that draws nothing differs from none. Styles that
/// inherit from the tracker inherit from its current style.
class StyleChangeTracker : public StyledObject {
public:
    /// Begins with a default style and no changes. The first style that is set is compared with an empty one, so all that it has
    /// counts as changed.
    StyleChangeTracker();
    StyleChangeTracker(StyleChangeTracker const&) = delete;
    StyleChangeTracker& operator=(StyleChangeTracker const&) = delete;
    ~StyleChangeTracker() override;

    /// The current style.
    Style const* style() const override { return m_style; }
    /// The caller keeps the style. It must live until the next call, and must not inherit from this tracker.
    virtual void setStyle(Style const& style);
    /// Goes back to the default style. Everything counts as changed, but the next style is still compared with the last one that was set.
    void clearStyle();
    void setStyleChangeFlags(EStyleChangeFlagtag flag);

    // Compared with the style before the current one:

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
    /// The last values of the attributes that are compared. It has no parent.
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
