#pragma once

#include "rq_core/composition/DynamicValue.h"
#include "rq_core/vector/VRect.h"

namespace qel {

class UQText;

/// A text that is fitted into a box, its format. The text service lays it out and draws it; the text object chooses the direction and the
/// scale with which it fits. It is laid out when it is next drawn or asked to, and only if something has changed.
/// The text is either given, or a change item of the document that the text service knows; that one is set in a frame.
/// One thread at a time.
class TextObject {
public:
    // The text service stays with the caller and must outlive the text. The directions are those of its box: 1 to the right and downwards,
    // else -1. The last three arguments are for the text service: it gets them with each frame.

    TextObject(UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2);
    TextObject(unsigned short const* text, unsigned int length, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1,
        int frameParam2);
    TextObject(unsigned int changeItemId, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2);
    TextObject(TextObject const&) = delete;
    TextObject& operator=(TextObject const&) = delete;
    virtual ~TextObject();

    /// Copies the text up to its terminator, at most `length` units unless that is NO_LENGTH.
    void setText(unsigned short const* text, unsigned int length);
    void setChangeItemId(unsigned int id);
    /// Appends the text, or what stands for a change item; false when there is none.
    bool getText(WString& out) const;
    bool isFrame() const { return m_changeItemId != NO_CHANGE_ITEM; }

    void enableWrap() { change(m_wrap, true); }
    void disableWrap() { change(m_wrap, false); }
    bool wrap() const { return m_wrap; }
    /// Lines break between words only. Wrapping must be on already.
    void enableWrapOnWord();
    void setFixedHeight() { change(m_fixedHeight, true); }
    void setVariableHeight() { change(m_fixedHeight, false); }
    /// Turns the text when it fits a format with both sizes better that way.
    void enableAutoRotate() { change(m_autoRotate, true); }
    void disableAutoRotate() { change(m_autoRotate, false); }
    bool autoRotate() const { return m_autoRotate; }
    /// Shrinks text that is too large, until there is more room again. Text that isn't in a frame stays as large as its font.
    void enableAutoScale() { change(m_autoScale, true); }
    void disableAutoScale() { change(m_autoScale, false); }
    bool autoScale() const { return m_autoScale; }

    // These are for the text service.

    void setMinimumFontSize(int size);
    int minimumFontSize() const { return m_minimumFontSize; }
    void setMaximumFontSize(int size) { change(m_maximumFontSize, size); }
    /// -1 for none.
    int maximumFontSize() const { return m_maximumFontSize; }
    void setFrameOptions(unsigned int options) { change(m_frameOptions, options); }

    // A size that isn't set or below 1 is no limit.

    void setFormatWidth(int width);
    void setFormatHeight(int height);
    void setFormatSize(int width, int height);
    void resetFormatWidth();
    void resetFormatHeight();
    SettableValue<int> const& formatWidth() const { return m_formatWidth; }
    SettableValue<int> const& formatHeight() const { return m_formatHeight; }

    /// The text looks as the parent says, which must outlive it. What that leaves open, or all without a parent, is as in black 10pt Arial.
    /// Call it again when the parent's style has changed.
    void referenceCharStyle(StyledObject const* parent);
    BasicStyle const& charStyle() const { return m_charStyle; }

    // Texts that follow the same scale shrink together, and stay so. A text that has been laid out stays as it is until it changes itself.

    void referenceXScale(DynamicValue<float>& scale);
    void referenceYScale(DynamicValue<float>& scale);
    DynamicValue<float>& xScale() { return m_xScale; }
    DynamicValue<float>& yScale() { return m_yScale; }

    /// In radians, added to the direction of the font.
    void setExtraRotation(float radians) { change(m_extraRotation, radians); }
    float extraRotation() const { return m_extraRotation; }
    void setHorizontalAlign(UQHorizAligntag align) { change(m_horizontalAlign, align); }
    void setVisible(bool visible) { m_visible = visible; }
    bool visible() const { return m_visible; }
    /// Whether a layout has made no text. It stays so until it is set to false.
    bool getIsFrameNull() const { return m_frameNull; }
    void setIsFrameNull(bool isNull) { m_frameNull = isNull; }

    /// Whether the next layout has anything to do.
    bool isDirty() const { return m_dirty; }
    void setDirty()
    {
        m_dirty = true;
        m_brokenAt.clear();
        m_naturalSize.clear();
        m_narrowestWidth.clear();
    }
    /// Fits the text into its format if it is dirty, and then takes its box through the transforms, which may be null.
    void layout(TransformStack const* transforms);
    /// Fits the text into another format and box, for a try: the next layout starts anew. A size below 1 is no limit.
    void layout(int width, int height, VRect& box);
    /// Draws the text with the point `anchor` of its box at (x, y).
    void render(int x, int y, UQAlignPointtag anchor, TransformStack const* transforms);

    // What the text takes without a format. It is measured once, until the text changes.

    /// With all lines unbroken.
    GDISIZEtag const& naturalSize();
    /// How narrow it can get without broken words. That is a guess for change items, whose words only the text service knows.
    int narrowestWidth();

    // These tell of the last layout.

    /// Where the text is, or was drawn last.
    VRect const& textBox() const { return m_textBox; }
    /// What a text that is a change item is drawn in: its lines are as long as the format, whatever the text takes.
    VRect frameBox() const;
    /// The upright rectangle around the text with the point `anchor` of its box at (x, y).
    void getBoundingBox(int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect) const;
    int getBoundingBoxWidth() const;
    int getBoundingBoxHeight() const;
    int lineCount() const;
    int lineHeight(int line) const;
    /// The bitmap that the text service drew on when it last laid out a frame.
    void* bitmapBits() const { return m_bitmapBits; }

    /// Gives the laid-out text back to the text service. Nothing is drawn until the next layout.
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

    template<typename T>
    void change(T& own, T value)
    {
        if (own == value)
            return;
        own = value;
        setDirty();
    }
    void referenceScale(DynamicValue<float>& own, DynamicValue<float>& other, char const* message);
    int widestWord();
    /// Notes what the text that was just laid out in this format tells about other formats.
    void rememberLines(int width, int height);
    /// Whether the text service would only make the same text again in this format.
    bool staysAsItIs(int width, int height) const;
    Scales scales() const { return {m_xScale.value(), m_yScale.value()}; }
    void setScales(Scales const& scales);
    /// Takes back what fitting has made of the scales, unless they follow others or were changed since.
    void growBack();
    void fitInBetterDirection(int width, int height);
    void fit(int width, int height, VRect& box);
    void createText(int width, int height, VRect& box);
    /// Where the lines of a text that isn't in a frame are broken, 0 for nowhere. It is always the format that says.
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
    /// The width at which the lines of the text that is laid out were broken, 0 for nowhere. It is set while only the format has changed
    /// since then, and never for frames.
    SettableValue<int> m_brokenAt;
    SettableValue<GDISIZEtag> m_naturalSize;
    SettableValue<int> m_narrowestWidth;
};

}
