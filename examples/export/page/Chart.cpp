#include "Chart.h"

#include "Notes.h"

#include "rq_core/composition/BorderGlyph.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/LinearComposition.h"
#include "rq_core/composition/MultiGlyph.h"
#include "rq_core/composition/SimpleGlyph.h"
#include "rq_core/composition/TextGlyph.h"
#include "rq_core/io/PrintStream.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/FigureSet3D.h"
#include "rq_core/scene3d/Lightsource3D.h"
#include "rq_core/scene3d/Projection3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/vector/LineEndToPoly.h"
#include "svg/SvgText.h"
#include "svg/SvgVect.h"

#include <algorithm>
#include <list>
#include <memory>
#include <optional>

using namespace qel;

namespace {

constexpr int BAR_WIDTH = 7;
constexpr int BAR_DISTANCE = 8;
constexpr int HEIGHT = 200;
constexpr int SPACE_ABOVE = 40;
constexpr int SPACE_BELOW = 20;
constexpr int SPACE_LEFT = 24;
constexpr int MILLIMETRES_BETWEEN_LINES = 5;
// Blue, green, red.
constexpr unsigned int RAIN = 0xB07030;
constexpr unsigned int WETTEST = 0x603010;

void drawArrow(UQVect& out, GDIPOINTtag const& from, GDIPOINTtag const& to, Brush const& color, TransformStack const& transforms)
{
    Pen pen;
    pen.setPen(color, 2, 2, UQPENSTYLE_SOLID, UQPENENDCAP_FLAT, UQPENJOIN_MITER);
    pen.setLineEnd({.kind = SOLINEEND_FILLED_ARROW, .size = ratioWord(1, 5), .aspect = ratioWord(1, 1), .flags = SOLINEEND_SHORTENS_LINE});

    Poly<GDIPOINTtag, int> line, head;
    line.addPoint(from.x, from.y, false);
    line.addPoint(to.x, to.y, false);
    LineEndToPoly(*pen.lineEnd()).renderLineEnd(line, head, pen, 1, false, false);
    out.line(line.points()[0].x, line.points()[0].y, line.points()[1].x, line.points()[1].y, &pen, &transforms);
    out.polygon(head.points(), static_cast<unsigned int>(head.pointCount()), nullptr, &color, &transforms);
}

/// A line of text in the look of a parent, or in the default one.
class Label : public TextGlyph {
public:
    Label(String const& words, UQText& text, StyledObject const* look = nullptr)
        : TextGlyph(WString(words).value(), TextObject::NO_LENGTH, text, 1, 1, 1, 0, 0)
    {
        this->text().referenceCharStyle(look);
    }
};

/// The axes with their labels, and a bar for every day.
class Bars : public MultiGlyph {
public:
    Bars(Notes const& notes, UQVect& out, UQText& text)
        : MultiGlyph(1, 1)
        , m_notes(notes)
        , m_out(out)
        , m_width((notes.readings.size() + 1) * BAR_DISTANCE)
        , m_scale(HEIGHT / std::max(notes.wettest().millimetres(), 1.0f))
    {
        setPreferredSize(SPACE_LEFT + m_width, SPACE_ABOVE + HEIGHT + SPACE_BELOW);
        for (int mm = 0; heightOf(mm) <= HEIGHT; mm += MILLIMETRES_BETWEEN_LINES)
            addLabel(String::valueOf(mm), text, SPACE_LEFT - 4, SPACE_ABOVE + HEIGHT - heightOf(mm), UQALIGNPOINT_MIDDLE_RIGHT);
        int x = SPACE_LEFT;
        for (Month const& month : notes.months) {
            addLabel(month.name, text, x + month.days * BAR_DISTANCE / 2, SPACE_ABOVE + HEIGHT + 4, UQALIGNPOINT_TOP_CENTER);
            x += month.days * BAR_DISTANCE;
        }
    }

protected:
    void renderBackground(GDIRECTtag const& rect) override
    {
        Pen const axis(0x606060), grid(0xDDDDDD);
        Brush const rain(RAIN), wettest(WETTEST);
        TransformStack upwards; // from the corner where the axes meet
        upwards.pushTranslationTransform(rect.left + SPACE_LEFT, rect.top + SPACE_ABOVE + HEIGHT);
        upwards.pushScaleTransform({0, 0}, 1, -1);

        for (int mm = MILLIMETRES_BETWEEN_LINES; heightOf(mm) <= HEIGHT; mm += MILLIMETRES_BETWEEN_LINES)
            m_out.line(0, heightOf(mm), m_width, heightOf(mm), &grid, &upwards);
        int x = BAR_DISTANCE - BAR_WIDTH;
        for (Reading const& reading : m_notes.readings) {
            bool const isWettest = &reading == &m_notes.wettest();
            int const height = heightOf(reading.millimetres());
            if (height > 0)
                m_out.rect(x, 0, x + BAR_WIDTH, height, nullptr, isWettest ? &wettest : &rain, &upwards);
            if (isWettest)
                drawArrow(m_out, {x + BAR_WIDTH / 2, height + SPACE_ABOVE}, {x + BAR_WIDTH / 2, height + 2}, wettest, upwards);
            x += BAR_DISTANCE;
        }
        m_out.line(0, 0, m_width, 0, &axis, &upwards);
        m_out.line(0, 0, 0, HEIGHT, &axis, &upwards);
    }

private:
    int heightOf(auto millimetres) const { return static_cast<int>(static_cast<float>(millimetres) * m_scale); }
    void addLabel(String const& words, UQText& text, int x, int y, UQAlignPointtag anchor)
    {
        addChild(m_labels.emplace_back(words, text), x, y)->anchor = anchor;
    }

    Notes const& m_notes;
    UQVect& m_out;
    int m_width;
    float m_scale;
    std::list<Label> m_labels;
};

/// The months as a lit row of columns in space.
class Columns : public SimpleGlyph {
public:
    Columns(Notes const& notes, UQVect& out, UQText& text)
        : SimpleGlyph(1, 1)
        , m_out(out)
        , m_text(text)
    {
        Factory3D& factory = m_scene->factory();
        Brush const rain(RAIN);
        Style3D& style = *factory.styleRegistry().createStyle(nullptr, &rain, UQSHAPERENDERING_NOT_SET);
        auto const isDrier = [](Month const& a, Month const& b) { return a.millimetres < b.millimetres; };
        float const most = std::max_element(notes.months.begin(), notes.months.end(), isDrier)->millimetres;
        Point3D corner;
        for (Month const& month : notes.months) {
            if (month.millimetres > 0)
                factory.createCuboid(corner, WIDTH, HEIGHT * month.millimetres / most, WIDTH, style);
            TextObject& name = m_names.emplace_back(month.name, text).text();
            name.layout(nullptr); // the scene makes room for it
            factory.createXYLabel(corner + Point3D{WIDTH / 2, -WIDTH / 2, 0}, UQALIGNPOINT_TOP_CENTER, name, 0);
            corner.x += DISTANCE;
        }
        m_scene->setAmbientLight(90);
        factory.createLightsource()->setDirection(2, -3, 3); // from the upper left
        setSize(notes.months.size() * DISTANCE, SPACE_ABOVE + HEIGHT + DISTANCE);
    }

    void render(int x, int y, UQAlignPointtag anchor) override
    {
        Projection3D view;
        view.flipY = true; // pages grow downwards
        view.setPerspective(20, 200, -200);
        FigureSet3D figures(*m_scene);
        view.calculate(figures);
        figures.bspSort();
        GDIRECTtag rect;
        GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, 1, 1);
        rect.top += SPACE_ABOVE;
        figures.render(rect, m_out, m_text);
    }

private:
    static constexpr int WIDTH = 60;
    static constexpr int DISTANCE = 110;

    UQVect& m_out;
    UQText& m_text;
    std::list<Label> m_names;
    std::unique_ptr<Scene3D> m_scene{Scene3D::create()};
};

/// A small square in a colour of the chart.
class Patch : public SimpleGlyph {
public:
    Patch(unsigned int color, UQVect& out)
        : SimpleGlyph(1, 1)
        , m_brush(color)
        , m_out(out)
    {
        setSize(SIZE, SIZE);
    }

    int maximumHeight() override { return SIZE; }
    void render(int x, int y, UQAlignPointtag anchor) override
    {
        GDIRECTtag rect;
        GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, 1, 1);
        m_out.rect(rect.left, rect.top, rect.right, rect.bottom, nullptr, &m_brush, nullptr);
    }

private:
    static constexpr int SIZE = 10;

    Brush m_brush;
    UQVect& m_out;
};

/// What a colour stands for.
class LegendEntry : public LinearComposition {
public:
    LegendEntry(unsigned int color, String const& words, UQVect& out, UQText& text)
        : LinearComposition(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_LEFT, UQVERTALIGN_MIDDLE)
        , m_patch(color, out)
        , m_label(words, text)
    {
        m_room.editBorder().editPadding().set(6, UQLINEARUNITS_PX);
        add(m_patch);
        add(m_room);
    }

private:
    Patch m_patch;
    Label m_label;
    BorderGlyph m_room{1, 1, m_label};
};

struct TitleLook : StyledObject {
    TitleLook() { m_style.editFont().setSize(Length(13, UQLINEARUNITS_PT)); }
    Style const* style() const override { return &m_style; }

private:
    BasicStyle m_style{true};
};

}

void writeChart(Notes const& notes, bool withColumns, OutputStream& output)
{
    SvgVect out;
    SvgText text(out);
    TitleLook const look;
    Label title("Millimetres of rain", text, &look);
    Bars bars(notes, out, text);
    LegendEntry everyDay(RAIN, "Every day", out, text);
    LegendEntry wettestDay(WETTEST, "The wettest day", out, text);
    LinearComposition legend(1, 1, UQLINEARDIRECTION_LEFT_TO_RIGHT, UQHORIZALIGN_CENTER, UQVERTALIGN_MIDDLE);
    legend.add(everyDay);
    legend.add(wettestDay);
    LinearComposition chart(1, 1, UQLINEARDIRECTION_TOP_TO_BOTTOM, UQHORIZALIGN_LEFT, UQVERTALIGN_TOP);
    chart.add(title);
    chart.add(bars);
    chart.add(legend);
    std::optional<Columns> columns;
    if (withColumns)
        chart.add(columns.emplace(notes, out, text));

    chart.render(0, 0, UQALIGNPOINT_TOP_LEFT);
    PrintStream(output).print(out.svg(chart.width(), chart.height()).c_str());
}
