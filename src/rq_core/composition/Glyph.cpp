/*
 * Dumps a glyph as text for debugging and moves a glyph's place within its parent. The dump goes
 * from the rectangle and the sizes to the lines that a subclass adds, and for a CompoundGlyph on
 * to the client area and the children. Both tasks leave it to GlyphUtils to convert between anchor
 * points.
 */
#include "rq_core/composition/CompoundGlyph.h"
#include "rq_core/composition/GlyphUtils.h"
#include "rq_core/io/DebugStreams.h"
#include "rq_core/io/MemoryStreams.h"

namespace qel {

namespace {

void printSize(PrintStream& stream, char const* label, int width, int height)
{
    stream.print(label);
    stream.print(width);
    stream.print(", ");
    stream.print(height);
    stream.println();
}

// The label has to bring the opening bracket, since only the closing one is written here: "(0,0)
// -> (100,20)".
void printRect(PrintStream& stream, char const* label, GDIRECTtag const& rect)
{
    stream.print(label);
    stream.print(rect.left);
    stream.print(",");
    stream.print(rect.top);
    stream.print(") -> (");
    stream.print(rect.right);
    stream.print(",");
    stream.print(rect.bottom);
    stream.println(")");
}

}

String const& Glyph::toString() const
{
    // A dump measures what isn't measured yet, and changes nothing else.
    return const_cast<Glyph*>(this)->toString(0, 0);
}

String& Glyph::toString(int x, int y)
{
    String& text = getToStringBuf();
    StringOutputStream target(text);
    DebugPrintStream dump(target);
    PrintStream& stream = dump;

    GDIRECTtag rect;
    // Where xDir() is -1 the rectangle runs to the left: at x = 0 a width of 100 gives left 0 and
    // right -100.
    GlyphUtils::getGlyphRect(*this, x, y, UQALIGNPOINT_TOP_LEFT, rect, xDir(), yDir());

    stream.println(className());
    printRect(stream, "Bounding Rect: (", rect);
    printSize(stream, "Size:      ", width(), height());
    printSize(stream, "Min Size:  ", minimumWidth(), minimumHeight());
    printSize(stream, "Max Size:  ", maximumWidth(), maximumHeight());
    printSize(stream, "Pref Size: ", preferredWidth(0), preferredHeight(0));
    dumpGlyphData(stream, x, y);
    if (auto* const compound = dynamic_cast<CompoundGlyph*>(this)) {
        GlyphUtils::getClientRect(*compound, x, y, UQALIGNPOINT_TOP_LEFT, rect, xDir(), yDir());
        printRect(stream, "Client Rect: (", rect);
        printSize(stream, "Client Size: ", compound->clientWidth(), compound->clientHeight());
        // rect holds the client area by now, and its corner is the origin from which the
        // children's places count.
        dumpGlyphChildren(stream, rect.left, rect.top);
    }
    return text;
}

void Glyph::dumpGlyphData(PrintStream&, int, int) { }

void Glyph::dumpGlyphChildren(PrintStream&, int, int) { }

// Counts with the present size of the glyph, so a later change of size isn't followed. Example: x
// = 300 for the right edge, width 100 and an anchor at the left give point.x = 200.
void GlyphPos::setPos(int x, int y, UQAlignPointtag at)
{
    point.x = GlyphUtils::offsetX(x, glyph->width(), at, anchor, glyph->xDir());
    point.y = GlyphUtils::offsetY(y, glyph->height(), 0, at, anchor, glyph->yDir());
}

}
