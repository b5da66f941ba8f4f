/*
 * Turns drawing calls into lines of text, so that a test can compare a whole picture with one
 * string. Lines and rectangles pass their two corners on as points and so take the same path as
 * polygons, through `record`, which writes the name, the points, the pen, the brush and the end of
 * the line. The text grows with each call until its owner clears it.
 */
#pragma once

#include "iface/SharedRecords.h"
#include "iface/UQTextProxy.h"
#include "iface/UQVectProxy.h"
#include "style/Pen.h"

#include <string>

/// What figures draw, a line of text for each call: "polygon 0,0 10,0 10,10 pen 0000ff brush 00ff00".
class RecordedVect : public qel::UQVectProxy {
public:
    std::string text;
    qel::UQTextProxy noText;

    void line(int x1, int y1, int x2, int y2, qel::Pen const* pen, qel::TransformStack const* transforms) override
    {
        GDIPOINTtag const points[] = {{x1, y1}, {x2, y2}};
        record("line", points, 2, pen, nullptr, transforms);
    }
    using UQVectProxy::rect;
    void rect(int left, int top, int right, int bottom, qel::Pen const* pen, qel::Brush const* brush,
        qel::TransformStack const* transforms) override
    {
        GDIPOINTtag const points[] = {{left, top}, {right, bottom}};
        record("rect", points, 2, pen, brush, transforms);
    }
    void polygon(GDIPOINTtag const* points, unsigned int count, qel::Pen const* pen, qel::Brush const* brush,
        qel::TransformStack const* transforms) override
    {
        record("polygon", points, count, pen, brush, transforms);
    }

private:
    void record(char const* name, GDIPOINTtag const* points, unsigned int count, qel::Pen const* pen, qel::Brush const* brush,
        qel::TransformStack const* transforms)
    {
        // Two numbers of up to 11 characters with space, comma and closing zero need 25, the
        // longest pen 21.
        char part[40];
        text += name;
        for (unsigned int i = 0; i < count; ++i) {
            std::snprintf(part, sizeof part, " %d,%d", points[i].x, points[i].y);
            text += part;
        }
        if (pen) {
            std::snprintf(part, sizeof part, " pen %06x%s", pen->brush().solidColor(), pen->style() == UQPENSTYLE_DASH ? " dashed" : "");
            text += part;
        }
        if (brush) {
            std::snprintf(part, sizeof part, " brush %06x", brush->solidColor());
            text += part;
        }
        // Tells only that a transform stack was given, not what it holds.
        text += transforms ? " transformed\n" : "\n";
    }
};
