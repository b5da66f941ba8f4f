#pragma once

enum UQHorizAligntag : int;

namespace qel {

class CharStyle;
class TextObject;
class VRect;

/// Lays text out, measures and draws it. A text is made either at a point or in a frame; its handle is good for the operations of its kind
/// until it is destroyed. The functions that make a text write the extent of its lines to a box of the caller. Arguments without a name are
/// agreed between the two sides. For drawings without any text a UQTextProxy will do.
class UQText {
public:
    /// Gives a text service when it is needed.
    class Source {
    public:
        /// Null when there is none yet.
        virtual UQText* getTarget() = 0;

    protected:
        ~Source() = default;
    };

    /// Bits of the options of a text frame. Others are agreed between the two sides.
    enum FrameOption : unsigned int {
        FRAME_NO_WRAP = 0x2,
        FRAME_FIXED_HEIGHT = 0x4,
        FRAME_WRAP_ON_WORD = 0x800, ///< lines end between words only
    };

    virtual void storeTextInfo(TextObject* text) = 0;

    /// Returns null when no text was made. `length` counts UTF-16 units. Lines wrap at `width`, or nowhere when it is 0.
    virtual void* createTextAtPoint(
        int width, unsigned short const* text, unsigned int length, VRect& extent, CharStyle const& style, UQHorizAligntag align)
        = 0;
    virtual int textAtPointLineCount(void* text) = 0;
    virtual int textAtPointLineHeight(void* text, int line) = 0;
    virtual void displayTextAtPoint(void* text, VRect const& box, CharStyle const& style) = 0;
    virtual void destroyTextAtPoint(void* text) = 0;

    /// Returns null when no text was made. The text is a change item of the document, which the other side knows. `options` are
    /// FrameOption.
    virtual void* createTextFrame(unsigned int changeItemId, unsigned int options, float scaleX, float scaleY, int, int, float,
        VRect const& frame, VRect& extent, CharStyle const& style)
        = 0;

    /// The bits of the bitmap that is drawn on; null until they are set.
    virtual void* getBitmapBitsPtr() { return m_bitmapBits; }
    virtual void setBitmapBitsPtr(void* bits) { m_bitmapBits = bits; }

    virtual int textFrameLineCount(void* text) = 0;
    virtual int textFrameLineHeight(void* text, int line) = 0;
    virtual void displayTextFrame(void* text, VRect const& box, CharStyle const& style) = 0;
    virtual void destroyTextFrame(void* text) = 0;
    /// The text stays.
    virtual void cleanTextFrame(void* text) = 0;

protected:
    ~UQText() = default;

private:
    void* m_bitmapBits = nullptr;
};

}
