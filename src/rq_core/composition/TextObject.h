#pragma once

#include "rq_core/composition/DynamicValue.h"
#include "rq_core/vector/VRect.h"

#include <span>
#include <vector>

namespace qel {

class UQText;

/// A text that is fitted into a box, its format.
///
///     #include "rq_core/util/Utf16Literal.h"
///
///     TextObject text(utf16<"Rain in May">, TextObject::NO_LENGTH, service, 1, 1, 1, 0, 0);
///     text.enableWrap();
///     text.setFormatWidth(60);
///     text.render(10, 10, UQALIGNPOINT_TOP_LEFT, nullptr);
///
/// The text service, a UQText such as that in examples/svg/SvgText.h, lays it out and draws it; the text object chooses the direction and
/// the scale with which it fits. layout() and render() lay it out if something has changed. Instead of a text you can give the number of a
/// change item, which the text service knows from the document and sets in a frame. One thread at a time.
class TextObject {
public:
    // The text service stays with the caller and must outlive the text. xDir and yDir are 1 on pages that grow to the right and downwards,
    // else -1. The text service gets the last three arguments with each frame: pass 1, 0, 0 unless it says otherwise.

    TextObject(UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2);
    TextObject(unsigned short const* text, unsigned int length, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1,
        int frameParam2);
    TextObject(unsigned int changeItemId, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2);
    TextObject(TextObject const&) = delete;
    TextObject& operator=(TextObject const&) = delete;
    virtual ~TextObject();

    /// Copies the text up to its terminating 0, or `length` units if that is less.
    void setText(unsigned short const* text, unsigned int length);
    void setChangeItemId(unsigned int id);
    /// Appends the text, or what stands for a change item; false when there is none.
    bool getText(WString& out) const;
    bool isFrame() const { return m_changeItemId != NO_CHANGE_ITEM; }

    void enableWrap() { setWrap(true); }
    void disableWrap() { setWrap(false); }
    bool wrap() const { return m_wrap; }
    /// In a frame, lines break between words only. It has no effect before enableWrap().
    void enableWrapOnWord();
    void setFixedHeight() { change(m_fixedHeight, true); }
    void setVariableHeight() { change(m_fixedHeight, false); }
    /// Turns the text by a quarter where that fits better into a format with a width and a height. Place it by its middle, with
    /// UQALIGNPOINT_MIDDLE_CENTER: the corners of its box turn with it.
    void enableAutoRotate() { change(m_autoRotate, true); }
    void disableAutoRotate() { change(m_autoRotate, false); }
    bool autoRotate() const { return m_autoRotate; }
    /// Shrinks a change item that is too large for its format; it grows again with the format. Other texts keep their size.
    void enableAutoScale() { change(m_autoScale, true); }
    void disableAutoScale() { change(m_autoScale, false); }
    bool autoScale() const { return m_autoScale; }

    // These are only kept: nothing in this library reads them, not even enableAutoScale().

    void setMinimumFontSize(int size);
    int minimumFontSize() const { return m_minimumFontSize; }
    void setMaximumFontSize(int size) { change(m_maximumFontSize, size); }
    /// -1 for none.
    int maximumFontSize() const { return m_maximumFontSize; }

    /// For the text service.
    void setFrameOptions(unsigned int options) { change(m_frameOptions, options); }

    // A size that isn't set, or is below 1, doesn't limit the text.

    void setFormatWidth(int width);
    void setFormatHeight(int height);
    void setFormatSize(int width, int height);
    void resetFormatWidth();
    void resetFormatHeight();
    SettableValue<int> const& formatWidth() const { return m_formatWidth; }
    SettableValue<int> const& formatHeight() const { return m_formatHeight; }

    /// The text looks as the parent says, such as a BasicStyle, which must outlive it. What that leaves open, or all without a parent, is
    /// as in black 10pt Arial. Call it again when the parent's style has changed.
    void referenceCharStyle(StyledObject const* parent);
    BasicStyle const& charStyle() const { return m_charStyle; }

    // Texts that follow the same scale, which must be above 0, shrink together and don't grow back. A text that is already laid out takes
    // the new scale when it is laid out the next time.

    void referenceXScale(DynamicValue<float>& scale);
    void referenceYScale(DynamicValue<float>& scale);
    DynamicValue<float>& xScale() { return m_xScale; }
    DynamicValue<float>& yScale() { return m_yScale; }

    /// In radians, clockwise where y grows downwards. It is added to the direction of the font.
    void setExtraRotation(float radians) { change(m_extraRotation, radians); }
    float extraRotation() const { return m_extraRotation; }
    void setHorizontalAlign(UQHorizAligntag align) { change(m_horizontalAlign, align); }
    void setVisible(bool visible) { m_visible = visible; }
    bool visible() const { return m_visible; }
    /// Whether the text service has made no text. It stays true until you set it to false.
    bool getIsFrameNull() const { return m_frameNull; }
    void setIsFrameNull(bool isNull) { m_frameNull = isNull; }

    /// Whether something has changed since the last layout.
    bool isDirty() const { return m_dirty; }
    void setDirty()
    {
        m_naturalSize.clear();
        forgetLines();
    }
    /// Fits the text into its format. Then the transforms, which may be null, move and turn its box. All this happens only after a change,
    /// so call setDirty() before you pass other transforms.
    void layout(TransformStack const* transforms);
    /// Tries another format and box. The next layout() of the text itself starts anew. A size below 1 is no limit.
    void layout(int width, int height, VRect& box);
    /// Draws the text, after layout(), with the point `anchor` of its box at (x, y). The transforms don't move this point.
    void render(int x, int y, UQAlignPointtag anchor, TransformStack const* transforms);

    // What the text takes in other formats than its own. The text service is asked only once for each, until the text changes.

    /// Without line breaks.
    GDISIZEtag const& naturalSize();
    /// With lines that are no longer than this.
    GDISIZEtag sizeAt(int lineLength);
    /// How short the lines can get without broken words. That is a guess for change items, whose words only the text service knows.
    int shortestLine();

    // These tell what the last layout made.

    /// Where the text was drawn last, with the size that it takes.
    VRect const& textBox() const { return m_textBox; }
    /// The box in which a change item is drawn: it is as wide as the format, even if the text takes less.
    VRect frameBox() const;
    /// The upright rectangle around the text with the point `anchor` of its box at (x, y).
    void getBoundingBox(int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect) const;
    int getBoundingBoxWidth() const;
    int getBoundingBoxHeight() const;
    int lineCount() const;
    int lineHeight(int line) const;
    /// The bitmap that the text service drew on when it last laid out a frame.
    void* bitmapBits() const { return m_bitmapBits; }

    /// Lets the text service destroy the laid-out text. The next layout() or render() lays it out again.
    void releaseFrame();
    void cleanFrame();

    static constexpr unsigned int NO_CHANGE_ITEM = 0xFFFFFFFF;
    static constexpr unsigned int NO_LENGTH = 0xFFFFFFFF;

private:
    struct Scales {
        float x;
        float y;

        bool operator==(Scales const&) const = default;
    };

    using Words = std::span<unsigned short const>;
    struct Measure {
        int width;
        int lineCount;
    };
    struct BrokenLines {
        int longest;
        int brokenAt;
        GDISIZEtag size;

        /// The text breaks into the same lines at every width between its longest line and the width that it was broken at.
        bool areKeptAt(int width) const { return width == brokenAt || (longest < width && width < brokenAt); }
    };

    template<typename T>
    void change(T& own, T value)
    {
        if (own == value)
            return;
        own = value;
        setDirty();
    }
    void referenceScale(DynamicValue<float>& own, DynamicValue<float>& other, char const* message);
    void setWrap(bool wraps);
    void forgetLines()
    {
        m_dirty = true;
        m_brokenAt.clear();
        m_shortestLine.clear();
        m_knownLines.clear();
    }
    int widestWord();
    Measure measure(Words words, int wrapWidth);
    /// Notes what the text that was just laid out, with its lines broken at this width, tells about other formats.
    void rememberLines(int brokenAt);
    /// Whether the text service would make just the same text again in this format.
    bool staysAsItIs(int width, int height) const;
    Scales scales() const { return {m_xScale.value(), m_yScale.value()}; }
    void setScales(Scales const& scales);
    /// Undoes what fitting has made of the scales, unless they follow others or the caller has changed them since.
    void growBack();
    void fitInBetterDirection(int width, int height);
    void fit(int width, int height, VRect& box);
    /// `breakAt` is for texts that aren't in a frame.
    void createText(int width, int height, VRect& box, int breakAt);
    /// Where the lines of a text that isn't in a frame are broken, 0 for nowhere. That is the width of its format, also while another width
    /// is tried.
    int wrapWidth(int width) const;

    UQText& m_textEngine;
    void* m_textHandle = nullptr;
    void* m_bitmapBits = nullptr;
    WString m_text;
    unsigned int m_changeItemId = NO_CHANGE_ITEM;
    unsigned int m_frameOptions = 0;
    int m_frameParam1;
    int m_frameParam2;
    float m_frameParam3;
    bool m_dirty = true;
    bool m_visible = true;
    SettableValue<int> m_formatWidth;
    SettableValue<int> m_formatHeight;
    DynamicValue<float> m_xScale{1};
    DynamicValue<float> m_yScale{1};
    Scales m_fullScales{1, 1};
    /// What fitting made of them.
    Scales m_fittedScales{1, 1};
    float m_extraRotation = 0;
    bool m_autoRotate = false;
    bool m_autoScale = false;
    bool m_wrap = false;
    bool m_wrapOnWord = false;
    bool m_fixedHeight = false;
    bool m_frameNull = false;
    BasicStyle m_charStyle{false};
    int m_minimumFontSize = 1;
    int m_maximumFontSize = -1;
    UQHorizAligntag m_horizontalAlign = UQHORIZALIGN_LEFT;
    VRect m_textBox{nullptr, nullptr};
    /// The width at which the lines of the text that is laid out were broken, 0 for nowhere. It isn't set for frames, nor after a change of
    /// anything but the format.
    SettableValue<int> m_brokenAt;
    SettableValue<GDISIZEtag> m_naturalSize;
    /// How long the longest line is when the text has its natural size.
    int m_unbrokenLength = 0;
    SettableValue<int> m_shortestLine;
    std::vector<BrokenLines> m_knownLines;
};

}
