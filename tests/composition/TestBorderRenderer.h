/*
 * Collects border frames in place of drawing them: both overloads drop the style and append the
 * four edges to one shared list, in call order, for tests to compare.
 */
#pragma once

#include "rq_core/iface/SharedRecords.h"
#include "rq_core/style/BorderRenderer.h"

#include <vector>

/// Keeps a list of the frames that it should draw.
class TestBorderRenderer : public qel::BorderRenderer {
public:
    void renderBorderFrame(qel::BorderStyle const&, int left, int top, int right, int bottom) override
    {
        frames.push_back({left, top, right, bottom});
    }
    void renderBorderFrame(qel::BoxStyle const&, int left, int top, int right, int bottom) override
    {
        frames.push_back({left, top, right, bottom});
    }

    std::vector<GDIRECTtag> frames;
};
