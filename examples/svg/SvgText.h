#pragma once

#include "rq_core/iface/UQTextProxy.h"
#include "rq_core/io/MemoryStreams.h"
#include "rq_core/io/xml/XmlOutputStream.h"
#include "rq_core/style/Style.h"
#include "rq_core/vector/VRect.h"
#include "svg/SvgPage.h"

/// Sets the labels of a picture, a line each. All characters are equally wide, so that it can measure them without a font.
class SvgText : public qel::UQTextProxy {
public:
    explicit SvgText(SvgPage& page)
        : m_page(page)
    {
    }

    void* createTextAtPoint(
        int, unsigned short const* text, unsigned int length, qel::VRect& extent, qel::CharStyle const& style, UQHorizAligntag) override
    {
        float const size = sizeOf(style);
        extent.setSize(static_cast<int>(static_cast<float>(length) * 0.6f * size), static_cast<int>(1.2f * size));
        return new qel::WString(text, 0, static_cast<int>(length));
    }
    void displayTextAtPoint(void* text, qel::VRect const& box, qel::CharStyle const& style) override
    {
        auto const [x, y] = box.corners()[0];
        qel::String element("<text font-family='monospace' fill='#404040' font-size='");
        element.appendDouble(sizeOf(style)).append("' textLength='").appendInteger(box.width()).append("' x='").appendInteger(x);
        element.append("' y='").appendInteger(y + static_cast<int>(sizeOf(style))).append("'>");
        qel::StringOutputStream output(element);
        qel::XmlOutputStream(output).text(static_cast<qel::WString*>(text)->value());
        m_page.draw(element.append("</text>").value());
    }
    void destroyTextAtPoint(void* text) override { delete static_cast<qel::WString*>(text); }

private:
    static float sizeOf(qel::CharStyle const& style) { return style.font().size().getValueAsUnits(UQLINEARUNITS_PX, 96); }

    SvgPage& m_page;
};
