#pragma once

#include "colors.h"
#include "formatted.h"

#include "rq_core/composition/TextGlyph.h"
#include "svg/SvgText.h"
#include "svg/SvgVect.h"

#include <list>
#include <memory>

/// Charts are drawn in tenths of a pixel. Corners fall on whole units, and with whole pixels the edges of solids would be uneven.
constexpr int operator""_px(unsigned long long pixels)
{
    return static_cast<int>(10 * pixels);
}

constexpr int CHART_WIDTH = 736_px;

/// How a text looks.
class Look : public qel::StyledObject {
public:
    Look(float points, UQFontWeighttag weight, unsigned int color)
    {
        m_style.editFont().setSize(points * 1_px, UQLINEARUNITS_PT);
        m_style.editFont().setWeight(weight);
        m_style.setTextBrush(qel::Brush(color));
    }
    qel::Style const* style() const override { return &m_style; }

private:
    qel::BasicStyle m_style{true};
};

/// What all charts share: the page that they are drawn on, and the looks of their texts.
struct Drawing {
    explicit Drawing(qel::FontLibrary& fonts)
        : text(shapes, fonts)
    {
        shapes.unitsPerPixel = 1_px;
    }

    SvgVect shapes;
    SvgText text;
    Look const title{12, UQFONTWEIGHT_BOLD, TEXT};
    Look const label{9, UQFONTWEIGHT_NORMAL, SMALL_TEXT};
};

/// A line of text.
class Label : public qel::TextGlyph {
public:
    Label(qel::String const& words, Drawing& drawing, Look const& look)
        : TextGlyph(decoded(words).value(), qel::TextObject::NO_LENGTH, drawing.text, 1, 1, 1, 0, 0)
    {
        text().referenceCharStyle(&look);
    }
};

/// Labels side by side, added from left to right.
class LabelRow {
public:
    /// Null when the last one leaves no room around `middle`.
    Label* add(qel::String const& words, Drawing& drawing, int middle)
    {
        Label& label = m_labels.emplace_back(words, drawing, drawing.label);
        int const left = middle - label.width() / 2;
        if (left < m_end)
            return nullptr;
        m_end = left + label.width() + 4_px;
        return &label;
    }

private:
    std::list<Label> m_labels;
    int m_end = 0;
};
