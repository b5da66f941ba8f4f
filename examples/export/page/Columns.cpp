/*
 * Builds a 3D scene with a column for each month that had rain, and projects it onto the page as
 * flat shapes. The constructor does all the measuring and fills the scene; render() only projects,
 * sorts and draws it. The labels belong to the glyph, and the scene places their texts beside the
 * columns.
 */
#include "Columns.h"

#include "Notes.h"
#include "formatted.h"

#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/composition/SimpleGlyph.h"
#include "rq_core/scene3d/Factory3D.h"
#include "rq_core/scene3d/FigureSet3D.h"
#include "rq_core/scene3d/Lightsource3D.h"
#include "rq_core/scene3d/Projection3D.h"
#include "rq_core/scene3d/Scene3D.h"
#include "rq_core/util/Utf16Literal.h"

using namespace qel;

namespace {

class Columns : public SimpleGlyph {
public:
    Columns(Notes const& notes, Drawing& drawing)
        : SimpleGlyph(1, 1)
        , m_drawing(drawing)
    {
        // Room for at least three months keeps a single column from standing in the middle of a
        // wide, empty ground. Twelve months are 583 units apart with columns 350 wide; three would
        // get 1400 and are held to 700.
        float const distance = GROUND / static_cast<float>(std::max(notes.months.size(), 3));
        float const width = std::min<float>(0.6f * distance, 70_px);
        float most = 0;
        for (Month const& month : notes.months)
            most = std::max(most, month.millimetres);

        Factory3D& factory = m_scene->factory();
        Brush const ground(LINES), rain(RAIN);
        Style3D& groundStyle = *factory.styleRegistry().createStyle(nullptr, &ground, UQSHAPERENDERING_NOT_SET);
        Style3D& rainStyle = *factory.styleRegistry().createStyle(nullptr, &rain, UQSHAPERENDERING_NOT_SET);
        // The ground reaches 10 pixels beyond the columns, in front and behind.
        factory.createXZRectangle({0, 0, -10_px}, GROUND, width + 20_px, 1, groundStyle);
        float x = distance / 2;
        for (Month const& month : notes.months) {
            // The rainiest month gets the full HEIGHT. When all months are dry, `most` is 0, and
            // the test avoids dividing by it.
            float const height = month.millimetres > 0 ? HEIGHT * month.millimetres / most : 0;
            if (height > 0)
                factory.createCuboid({x - width / 2, 0, 0}, width, height, width, rainStyle);
            // The ground is 7000 units wide, so up to 17 months show their amounts; 18 are only
            // 388 units apart.
            if (distance > 40_px) { // else the next columns would cover it
                Label& amount = m_amounts.emplace_back(formatted(month.millimetres, utf16<"#,##0.0">), drawing, drawing.label);
                addLabel(amount, {x, height + 12_px, width / 2}, UQALIGNPOINT_BOTTOM_CENTER);
            }
            if (Label* const name = m_names.add(formatted(month.firstDay, utf16<"MMM yyyy">), drawing, static_cast<int>(x)))
                addLabel(*name, {x, -12_px, 0}, UQALIGNPOINT_TOP_CENTER);
            x += distance;
        }
        m_scene->setAmbientLight(160);
        factory.createLightsource()->setDirection(8, -4, 3); // from the left and above
        setSize(CHART_WIDTH, SPACE_ABOVE + 236_px);
    }

    void render(int x, int y, UQAlignPointtag anchor) override
    {
        Projection3D view;
        view.flipY = true; // the y of pages grows downwards
        view.setCabinet(UQProjectionOctanttag{});
        FigureSet3D figures(*m_scene);
        // The order matters: the view is applied to the figures, then they are sorted, then drawn.
        // SVG has no depth, so what is nearer must be painted later.
        view.calculate(figures);
        figures.bspSort();
        GDIRECTtag rect;
        GlyphUtils::getGlyphRect(*this, x, y, anchor, rect, 1, 1);
        // Keeps the strip above the scene free, which setSize() has added to the height.
        rect.top += SPACE_ABOVE;
        figures.render(rect, m_drawing.shapes, m_drawing.text);
    }

private:
    static constexpr int SPACE_ABOVE = 16_px;
    static constexpr float HEIGHT = 180_px;
    static constexpr float GROUND = 700_px;

    void addLabel(Label& label, Point3D const& point, UQAlignPointtag anchor)
    {
        label.text().layout(nullptr); // the scene makes room for it
        m_scene->factory().createXYLabel(point, anchor, label.text(), 0);
    }

    Drawing& m_drawing;
    // A list, because its labels stay where they are while more are added, and the scene has been
    // handed their texts.
    std::list<Label> m_amounts;
    LabelRow m_names;
    // Declared last, so it is destroyed before the labels whose texts it was given.
    std::unique_ptr<Scene3D> m_scene{Scene3D::create()};
};

}

std::unique_ptr<Glyph> makeColumns(Notes const& notes, Drawing& drawing)
{
    return std::make_unique<Columns>(notes, drawing);
}
