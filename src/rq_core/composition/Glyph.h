#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Object.h"

namespace qel {

class PrintStream;

/// A box that is laid out and drawn. TextGlyph shows a text; LinearComposition and FlowComposition arrange other glyphs. Boxes of your own
/// derive from SimpleGlyph, or from MultiGlyph if they place others inside themselves.
///
/// Sizes are pixels at 96 dpi. The getters aren't const because some of them measure first. Layouts don't own the glyphs that lie in them:
/// keep a glyph alive as long as it has a place there. One thread at a time.
class Glyph : public Object2 {
public:
    // What preferredWidth() can be asked for, besides a height. A glyph without texts in it may tell the same for all.
    //
    //              | texts                          | boxes beside them
    //    ----------+--------------------------------+-----------------------------
    //    0         | in one line                    | as large as they prefer
    //    NARROWEST | break their lines, but no words | as large as they prefer
    //    UNBROKEN  | in one line                    | as small as layouts make them
    //    LEAST     | break their lines, but no words | as small as layouts make them

    static constexpr int NARROWEST = -1;
    static constexpr int LEAST = -2;
    static constexpr int UNBROKEN = -3;

    virtual int width() = 0;
    virtual void setWidth(int width) = 0;
    virtual int minimumWidth() = 0;
    /// -1 for none.
    virtual int maximumWidth() = 0;
    /// Pass 0 or one of the constants above. Pass a height if the glyph is going to have another one: turned text, and columns that flow,
    /// get wider where they are lower.
    virtual int preferredWidth(int which) = 0;
    /// Whether the width follows from the height, so that only the height is to be set.
    virtual bool autoWidth() = 0;
    virtual int height() = 0;
    virtual void setHeight(int height) = 0;
    virtual int minimumHeight() = 0;
    /// -1 for none.
    virtual int maximumHeight() = 0;
    /// Pass 0 for the width that the glyph has now, or the width that it is going to have: text gets taller where it is narrower. With a
    /// minus before the width this is the least height in which all texts have room, when the boxes beside them shrink. Layouts also pass
    /// INT_MAX, here and to preferredWidth(): with it `which * 9 / 16` overflows. A glyph that only knows its present width may ignore the
    /// argument, but flows that shrink may then make it smaller than necessary.
    virtual int preferredHeight(int which) = 0;
    /// Whether the height follows from the width, so that only the width is to be set.
    virtual bool autoHeight() = 0;
    virtual void setSize(int width, int height) = 0;
    /// 1 when the glyph reaches to the right of its start, -1 when it reaches to the left.
    virtual int xDir() = 0;
    /// 1 when y grows from the top of the glyph to its bottom, else -1.
    virtual int yDir() = 0;
    /// Draws the glyph so that its point `anchor` lies at (x, y).
    virtual void render(int x, int y, UQAlignPointtag anchor) = 0;

    String const& toString() const override;
    /// A dump of the glyph and all that lies in it, with its top left corner at (x, y).
    virtual String& toString(int x, int y);
    /// Adds lines to the dump, for subclasses.
    virtual void dumpGlyphData(PrintStream& stream, int x, int y);
    /// Adds the glyphs that lie inside. (x, y) is the origin of the client area.
    virtual void dumpGlyphChildren(PrintStream& stream, int x, int y);
};

/// The place of a glyph in the client area of another. Where y grows upwards on the page, places below the top have a negative y.
class GlyphPos {
public:
    GlyphPos(Glyph& child, int x, int y)
        : glyph(&child)
        , point{x, y}
    {
    }
    virtual ~GlyphPos() = default;

    /// Moves the glyph so that its point `at` lies at (x, y). The anchor stays as it is.
    void setPos(int x, int y, UQAlignPointtag at);

    Glyph* glyph;
    /// Where the glyph's point `anchor` lies. Layouts move it and leave the anchor alone.
    GDIPOINTtag point;
    UQAlignPointtag anchor = UQALIGNPOINT_TOP_LEFT;
};

}
