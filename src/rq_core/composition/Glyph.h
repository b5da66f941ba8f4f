#pragma once

#include "rq_core/iface/SharedEnums.h"
#include "rq_core/iface/SharedRecords.h"
#include "rq_core/util/Object.h"

namespace qel {

class PrintStream;

/// A box that is laid out and drawn. All sizes are pixels at 96 dpi; some are measured only when somebody asks, so the getters aren't
/// const. A glyph belongs to whoever made it, never to the glyph that it lies in, and must outlive its place there. One thread at a time.
///
/// Text gets taller when it gets narrower. So a layout first asks for widths, which don't depend on the size that a glyph has, then sets
/// one, and then asks for the height.
class Glyph : public Object2 {
public:
    static constexpr int NARROWEST = -1;

    virtual int width() = 0;
    virtual void setWidth(int width) = 0;
    virtual int minimumWidth() = 0;
    /// -1 for none.
    virtual int maximumWidth() = 0;
    /// Pass 0 for the width without line breaks, or NARROWEST for the least without broken words. Glyphs without text that wraps return the
    /// same for both.
    virtual int preferredWidth(int which) = 0;
    /// Whether the width follows from the height, so that only the height is to be set.
    virtual bool autoWidth() = 0;
    virtual int height() = 0;
    virtual void setHeight(int height) = 0;
    virtual int minimumHeight() = 0;
    /// -1 for none.
    virtual int maximumHeight() = 0;
    /// For the width that the glyph has. Pass 0.
    virtual int preferredHeight(int) = 0;
    /// Whether the height follows from the width, so that only the width is to be set.
    virtual bool autoHeight() = 0;
    virtual void setSize(int width, int height) = 0;
    /// 1, or -1 when the glyph reaches to the left of its start.
    virtual int xDir() = 0;
    /// 1, or -1 when the glyph reaches upwards from its top.
    virtual int yDir() = 0;
    /// Draws the glyph so that its point `anchor` lies at (x, y).
    virtual void render(int x, int y, UQAlignPointtag anchor) = 0;

    String const& toString() const override;
    /// A dump of the glyph and all that lies in it, with its top left corner at (x, y).
    virtual String& toString(int x, int y);
    /// Adds what a class has to tell to its dump, in whole lines.
    virtual void dumpGlyphData(PrintStream& stream, int x, int y);
    /// Here (x, y) is the origin of the client area.
    virtual void dumpGlyphChildren(PrintStream& stream, int x, int y);
};

/// The place of a glyph in the client area of another. It counts as the page does: where that grows upwards, lower places lie below 0.
class GlyphPos {
public:
    GlyphPos(Glyph& child, int x, int y)
        : glyph(&child)
        , point{x, y}
    {
    }
    virtual ~GlyphPos() = default;

    /// Puts the glyph's point `at` to (x, y); which point the place itself is kept for stays.
    void setPos(int x, int y, UQAlignPointtag at);

    Glyph* glyph;
    /// Where the glyph's point `anchor` lies. Layouts move it and leave the anchor alone.
    GDIPOINTtag point;
    UQAlignPointtag anchor = UQALIGNPOINT_TOP_LEFT;
};

}
