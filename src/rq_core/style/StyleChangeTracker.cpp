/*
 * Finds out which of seven attributes differ between one style and the next. m_lastStyle holds the
 * values compared last, and a flag for each attribute keeps the answer. A comparison that finds a
 * difference also stores the new value, so it may run only once for each style. setStyle()
 * therefore runs all seven at once, and later questions just read the flags.
 */
#include "rq_core/style/StyleChangeTracker.h"

#include "rq_core/util/utf16_text.h"

namespace qel {

namespace {

template<typename T>
bool equalObjects(T const* a, T const* b)
{
    // The first test covers two nulls and an object compared with itself.
    return a == b || (a && b && a->equals(*b));
}

/// Returns what the flag says. If it wasn't compared yet, `update` compares, remembers the new value and tells whether it has changed.
template<typename Update>
bool hasChanged(EStyleChangeFlagtag& flag, Update update)
{
    // Without the flag a second question would get the wrong answer: the first call has already
    // stored the new value, so comparing again would find no change.
    if (flag == STYLECHANGE_NOT_COMPARED)
        flag = update() ? STYLECHANGE_CHANGED : STYLECHANGE_UNCHANGED;
    return flag == STYLECHANGE_CHANGED;
}

/// The same for a brush or pen.
template<typename Part, typename T>
bool hasChanged(EStyleChangeFlagtag& flag, Style const& style, BasicStyle& last, T const* (Part::*get)() const,
    void (BasicStyle::*set)(T const&), void (BasicStyle::*reset)())
{
    // `Part` is there because the getters belong to base classes such as CharStyle, while the
    // setters belong to BasicStyle. Going from a brush to null resets the last one and returns
    // true; another null after that returns false.
    return hasChanged(flag, [&] {
        T const* const value = (style.*get)();
        if (equalObjects((last.*get)(), value))
            return false;
        // The setters take a reference, so null has to go through the reset function.
        value ? (last.*set)(*value) : (last.*reset)();
        return true;
    });
}

}

StyleChangeTracker::StyleChangeTracker()
{
    // The flags have no initializers in the class, so they must be set here.
    setStyleChangeFlags(STYLECHANGE_UNCHANGED);
}

StyleChangeTracker::~StyleChangeTracker() = default;

void StyleChangeTracker::setStyle(Style const& style)
{
    // The style and the flags must be in place before the comparisons, which read both. Comparing
    // everything now, asked for or not, keeps m_lastStyle in step, so that the next style isn't
    // compared with an older one.
    m_style = &style;
    setStyleChangeFlags(STYLECHANGE_NOT_COMPARED);
    fontChanged();
    charsetChanged();
    textBrushChanged();
    backgroundBrushChanged();
    textPenChanged();
    penChanged();
    brushChanged();
}

void StyleChangeTracker::clearStyle()
{
    // With the flags on changed no comparison runs, so m_lastStyle keeps its values.
    m_style = &m_defaultStyle;
    setStyleChangeFlags(STYLECHANGE_CHANGED);
}

void StyleChangeTracker::setStyleChangeFlags(EStyleChangeFlagtag flag)
{
    m_font = m_charset = m_textBrush = m_backgroundBrush = m_textPen = m_pen = m_brush = flag;
}

bool StyleChangeTracker::fontChanged()
{
    return hasChanged(m_font, [this] {
        Font const& font = m_style->font();
        Font& last = m_lastStyle.editFont();
        if (last.equals(font))
            return false;
        last.reset(); // copy() leaves attributes alone that the new font doesn't set
        // Inherited attributes are copied too, since m_lastStyle has no parent to get them from.
        last.copy(font, true);
        return true;
    });
}

bool StyleChangeTracker::charsetChanged()
{
    return hasChanged(m_charset, [this] {
        unsigned int const charset = m_style->charset();
        if (m_lastStyle.charset() == charset)
            return false;
        m_lastStyle.setCharset(charset);
        return true;
    });
}

bool StyleChangeTracker::textBrushChanged()
{
    return hasChanged(m_textBrush, *m_style, m_lastStyle, &Style::textBrush, &BasicStyle::setTextBrush, &BasicStyle::resetTextBrush);
}

bool StyleChangeTracker::backgroundBrushChanged()
{
    return hasChanged(m_backgroundBrush, *m_style, m_lastStyle, &Style::backgroundBrush, &BasicStyle::setBackgroundBrush,
        &BasicStyle::resetBackgroundBrush);
}

bool StyleChangeTracker::textPenChanged()
{
    return hasChanged(m_textPen, *m_style, m_lastStyle, &Style::textPen, &BasicStyle::setTextPen, &BasicStyle::resetTextPen);
}

bool StyleChangeTracker::penChanged()
{
    return hasChanged(m_pen, *m_style, m_lastStyle, &Style::pen, &BasicStyle::setPen, &BasicStyle::resetPen);
}

bool StyleChangeTracker::brushChanged()
{
    return hasChanged(m_brush, *m_style, m_lastStyle, &Style::brush, &BasicStyle::setBrush, &BasicStyle::resetBrush);
}

bool StyleChangeTracker::equal(unsigned short const* a, unsigned short const* b)
{
    // SPStringCompare() is only called with two strings that aren't null.
    return a == b || (a && b && SPStringCompare(a, b) == 0);
}

bool StyleChangeTracker::equal(Font const* a, Font const* b)
{
    return equalObjects(a, b);
}

bool StyleChangeTracker::equal(Brush const* a, Brush const* b)
{
    return equalObjects(a, b);
}

bool StyleChangeTracker::equal(Pen const* a, Pen const* b)
{
    return equalObjects(a, b);
}

bool StyleChangeTracker::equal(LineEndStyle const* a, LineEndStyle const* b)
{
    return equalObjects(a, b);
}

}
