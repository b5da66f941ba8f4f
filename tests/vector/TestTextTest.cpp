/*
 * Runs point text and framed text through create, display and destroy, and compares the log of
 * these calls with the expected one. One box is shared throughout, so its origin carries over from
 * text to text.
 */
#include "standins/TestText.h"

#include "rq_core/util/Utf16Literal.h"
#include "svg/SvgVect.h"

using qel::utf16;

TEST(TestText, BreaksLinesAndShowsThem)
{
    SvgVect page;
    TestText text(&page);
    qel::BasicStyle const style(false);
    qel::VRect box(nullptr, nullptr);

    void* const atPoint = text.createTextAtPoint(47, utf16<"to be or not">, 12, box, style, UQHORIZALIGN_LEFT);
    box.setOrigin(20, 60);
    // A positive angle turns counterclockwise, which SVG writes as -90.
    box.setRotationAngle(qel::Math::PI / 2);
    text.displayTextAtPoint(atPoint, box, style);
    text.destroyTextAtPoint(atPoint);

    text.changeItems[7] = u"a<b & so on";
    box.setRotationAngle(0);
    for (unsigned int const options : {0, 0x800, 0x2}) {
        // The width is given afresh for each frame, since the shown width may differ from it: with
        // 0x2 it is 44.
        box.setWidth(20);
        void* const frame = text.createTextFrame(7, options, 0.5f, 2, 0, 0, 0, box, box, style);
        text.displayTextFrame(frame, box, style);
        text.destroyTextFrame(frame);
    }
    // No text was stored under 8, so the call is logged but gives null and adds no layout: the 4
    // are one point text and three frames.
    EXPECT_EQ(text.createTextFrame(8, 0, 1, 1, 0, 0, 0, box, box, style), nullptr);

    std::vector<std::string> const calls = {"createTextAtPoint 47 to be or not", "displayTextAtPoint 20 60 40x48 -90", "destroyTextAtPoint",
        "createTextFrame 7 0 0.5 2", "displayTextFrame 20 60 20x96", "destroyTextFrame", "createTextFrame 7 0x800 0.5 2",
        "displayTextFrame 20 60 20x64", "destroyTextFrame", "createTextFrame 7 0x2 0.5 2", "displayTextFrame 20 60 44x32",
        "destroyTextFrame", "createTextFrame 8 0 1 1"};
    EXPECT_EQ(text.calls, calls);
    EXPECT_EQ(text.layouts(), 4);
    std::string const svg = page.svg(100, 200);
    EXPECT_NE(svg.find("rotate(-90)"), std::string::npos);
    EXPECT_NE(svg.find(">a&lt;b &amp; so on<"), std::string::npos);
}
