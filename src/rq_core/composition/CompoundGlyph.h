#pragma once

#include "rq_core/composition/Glyph.h"

namespace qel {

/// A glyph with others inside. They lie in its client area, whose edges are relative to the top left corner of the glyph. They are negative
/// where the glyph reaches to the left or upwards.
class CompoundGlyph : public Glyph {
public:
    virtual int childCount() = 0;
    virtual Glyph* childAt(int i) = 0;
    /// Where in the client area the child's anchor point lies. The reference is valid until the child is removed.
    virtual GDIPOINTtag const& childPosAt(int i) = 0;
    virtual UQAlignPointtag childAnchorPointAt(int i) = 0;
    virtual int clientLeft() = 0;
    virtual int clientTop() = 0;
    virtual int clientRight() = 0;
    virtual int clientBottom() = 0;
    /// How wide a child can be. Where the border takes fractions of pixels, this differs a little from the distance between the edges.
    virtual int clientWidth() = 0;
    virtual int clientHeight() = 0;
};

}
