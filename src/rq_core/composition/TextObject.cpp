/*
 * Makes a text or a change item through the text service and searches for the scale and direction
 * in which it fits its format. Setters only mark what is out of date; layout() and render() then
 * do the work, through fit() and createText(), which replaces the one text held in m_textHandle.
 * The measuring methods use the same handle, so they mark the layout as due again. What they learn
 * is kept by rememberLines() and lets later calls, and staysAsItIs(), do without the service.
 * isFrame() chooses the family of service calls, so it must not change while a handle is held.
 */
#include "rq_core/composition/TextObject.h"

#include "rq_core/composition/ShrinkStep.h"
#include "rq_core/iface/UQText.h"
#include "rq_core/util/CharTypes.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

#include <climits>
#include <set>

namespace qel {

namespace {

/// How wide a word usually is at most, in line heights.
constexpr int USUAL_WORD = 4;
/// Three quarters of a turn. Where coordinates grow downwards, the text then runs upwards.
constexpr float TURNED = 4.712389f;

/// Between these a line may end anywhere.
bool isIdeograph(unsigned short unit)
{
    // The range ends before the Hangul syllables, since Korean puts blanks between words.
    return unit >= 0x2E80 && unit < 0xAC00;
}

/// A little too large is left alone.
bool overflows(int size, int limit)
{
    // In a limit of 100, a size of 110 still passes and 111 doesn't. A limit below 1 is none, and
    // is never divided by.
    return limit >= 1 && static_cast<double>(size) / limit > 1.1f;
}

/// What a box that is too large must be multiplied with. The width decides wherever it can.
float factorToFit(VRect const& box, int width, int height)
{
    // A box of 200 x 50 in a format of 100 x 20 gives 100 / 200 = 0.5, although the height alone
    // would ask for 0.4. The next pass in fit() deals with what is still too high.
    bool const isTooWide = width >= 1 && box.width() > width;
    return isTooWide ? static_cast<float>(width) / static_cast<float>(box.width())
                     : static_cast<float>(height) / static_cast<float>(box.height());
}

/// How many times one ratio is the other, whichever is greater.
float deviation(float ratio, float wanted)
{
    // With 3 against a wanted 0.5 this is 6, and with 0.5 against 3 as well, so too wide and too
    // narrow count alike.
    return ratio > wanted ? ratio / wanted : wanted / ratio;
}

void setScale(DynamicValue<float>& scale, float value)
{
    if (scale.value() != value)
        scale.setValue(value);
}

}

TextObject::TextObject(UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2)
    : m_textEngine(engine)
    , m_frameParam1(frameParam1)
    , m_frameParam2(frameParam2)
    , m_frameParam3(frameParam3)
{
    referenceCharStyle(nullptr);
    // createText() takes the sign of the rotation from the directions of this box, even when it
    // fills another one.
    m_textBox.setXDir(xDir);
    m_textBox.setYDir(yDir);
}

TextObject::TextObject(unsigned short const* text, unsigned int length, UQText& engine, int xDir, int yDir, float frameParam3,
    int frameParam1, int frameParam2)
    : TextObject(engine, xDir, yDir, frameParam3, frameParam1, frameParam2)
{
    setText(text, length);
}

TextObject::TextObject(unsigned int changeItemId, UQText& engine, int xDir, int yDir, float frameParam3, int frameParam1, int frameParam2)
    : TextObject(engine, xDir, yDir, frameParam3, frameParam1, frameParam2)
{
    m_changeItemId = changeItemId;
}

TextObject::~TextObject()
{
    // The text service may throw, and an exception that leaves a destructor ends the program.
    try {
        releaseFrame();
    } catch (...) {
    }
}

void TextObject::setText(unsigned short const* text, unsigned int length)
{
    setDirty();
    // This must come before m_changeItemId changes: releaseFrame() asks isFrame() which kind of
    // text it has to destroy.
    releaseFrame();
    // Lengths above INT_MAX, such as NO_LENGTH, are passed on as -1, so that only the terminating
    // 0 ends the text.
    m_text.setValue(text, 0, length > INT_MAX ? -1 : static_cast<int>(length));
    m_changeItemId = NO_CHANGE_ITEM;
}

// With NO_CHANGE_ITEM a change item becomes an empty text, while an ordinary text stays as it is
// because its id is the same already.
void TextObject::setChangeItemId(unsigned int id)
{
    if (id == m_changeItemId)
        return;
    setDirty();
    releaseFrame();
    m_text.setLength(0);
    m_changeItemId = id;
}

void TextObject::setWrap(bool wraps)
{
    if (m_wrap == wraps)
        return;
    m_wrap = wraps;
    forgetLines(); // the size without line breaks is still right
}

bool TextObject::getText(WString& out) const
{
    if (isFrame())
        out.append("Change Item 0x").appendInteger(m_changeItemId, 0, 16);
    else
        out.append(m_text);
    return isFrame() || m_text.length() > 0;
}

void TextObject::enableWrapOnWord()
{
    if (!m_wrap)
        return;
    // disableWrap() leaves this set, so a later enableWrap() breaks between words again.
    m_wrapOnWord = true;
    setDirty();
}

void TextObject::setMinimumFontSize(int size)
{
    change(m_minimumFontSize, std::max(size, 0));
}

void TextObject::setFormatWidth(int width)
{
    if (m_formatWidth.isSet() && m_formatWidth.value() == width)
        return;
    m_formatWidth.set(width);
    // Only the layout is due. The natural size and the known lines don't depend on the format, so
    // they are kept, unlike after setDirty().
    m_dirty = true;
}

void TextObject::setFormatHeight(int height)
{
    if (m_formatHeight.isSet() && m_formatHeight.value() == height)
        return;
    m_formatHeight.set(height);
    m_dirty = true;
}

void TextObject::setFormatSize(int width, int height)
{
    setFormatWidth(width);
    setFormatHeight(height);
}

void TextObject::resetFormatWidth()
{
    m_dirty |= m_formatWidth.isSet();
    m_formatWidth.clear();
}

void TextObject::resetFormatHeight()
{
    m_dirty |= m_formatHeight.isSet();
    m_formatHeight.clear();
}

void TextObject::referenceCharStyle(StyledObject const* parent)
{
    m_charStyle.reset();
    m_charStyle.copy(static_cast<CharStyle const&>(VShape::s_defaultStyle), false);
    m_charStyle.setInheritFrom(parent, true);
    // This happens for the same parent, too, as its style may have changed in the meantime.
    setDirty();
}

void TextObject::referenceXScale(DynamicValue<float>& scale)
{
    referenceScale(m_xScale, scale, "X scale must be greater than zero");
}

void TextObject::referenceYScale(DynamicValue<float>& scale)
{
    referenceScale(m_yScale, scale, "Y scale must be greater than zero");
}

void TextObject::referenceScale(DynamicValue<float>& own, DynamicValue<float>& other, char const* message)
{
    // Written this way, the test also refuses NaN. It comes before any change, so a refused scale
    // leaves the text as it was.
    if (!(other.value() > 0))
        throw Exception(ERR_INVALID_ARGUMENT, message);
    own.setReference(other, 1, false, false);
    setDirty();
}

void TextObject::layout(TransformStack const* transforms)
{
    if (!m_dirty)
        return;
    int const width = m_formatWidth.isSet() ? m_formatWidth.value() : 0;
    int const height = m_formatHeight.isSet() ? m_formatHeight.value() : 0;
    // The text that is already there serves again; only its box returns to the origin.
    if (staysAsItIs(width, height)) {
        m_textBox.setOrigin(0, 0);
    } else {
        growBack();
        if (m_autoRotate && m_formatWidth.isSet() && m_formatHeight.isSet())
            fitInBetterDirection(width, height);
        else
            fit(width, height, m_textBox);
        // A frame tells something about other formats only if its own had no limits. Otherwise its
        // size may come from shrinking.
        if (!isFrame())
            rememberLines(wrapWidth(width));
        else if (width < 1 && height < 1)
            rememberLines(0);
    }
    // The transforms may have turned the box, and resetting its origin wouldn't undo that. Without
    // m_brokenAt, staysAsItIs() fails and the next layout makes a new box.
    if (transforms) {
        m_textBox.transform(*transforms);
        m_brokenAt.clear();
    }
    // Cleared only here, because releaseFrame() sets it while the text is made. If the service
    // throws, the layout stays due.
    m_dirty = false;
    if (!m_textHandle)
        m_frameNull = true;
}

void TextObject::layout(int width, int height, VRect& box)
{
    // The handle will hold the tried text while m_textBox still describes the old one. Clearing
    // m_brokenAt through setDirty() keeps layout() from taking that text for its own.
    setDirty();
    growBack();
    fit(width, height, box);
}

GDISIZEtag const& TextObject::naturalSize()
{
    if (!m_naturalSize.isSet()) {
        m_dirty = true; // this is only for measuring: layout() sets the text in its format
        growBack();
        createText(0, 0, m_textBox, 0);
        rememberLines(0);
    }
    return m_naturalSize.value();
}

GDISIZEtag TextObject::sizeAt(int lineLength)
{
    GDISIZEtag const size = naturalSize();
    if (!m_wrap || lineLength < 1 || m_unbrokenLength <= lineLength)
        return size;
    // If a break at 100 gave a longest line of 80, widths from 81 to 100 are answered from memory.
    // 80 itself is measured, since the line may take a fraction of a pixel more.
    auto const known = std::find_if(
        m_knownLines.begin(), m_knownLines.end(), [lineLength](BrokenLines const& lines) { return lines.areKeptAt(lineLength); });
    if (known != m_knownLines.end())
        return known->size;
    m_dirty = true;
    growBack();
    createText(lineLength, 0, m_textBox, lineLength);
    rememberLines(lineLength);
    // rememberLines() has just added this entry, as lineLength is at least 1 here.
    return m_knownLines.back().size;
}

int TextObject::shortestLine()
{
    // This call comes first because it also sets m_unbrokenLength, which is read below.
    int const lineHeight = naturalSize().height;
    bool const givesWay = m_wrap || (m_autoScale && isFrame());
    if (!givesWay)
        return m_unbrokenLength;
    if (!m_shortestLine.isSet()) {
        bool const knowsWords = !isFrame() && std::none_of(m_text.value(), m_text.value() + m_text.length(), isIdeograph);
        // For a change item of 300 x 20 the guess is min(300, 4 * 20) = 80. Texts with ideographs
        // are guessed in the same way, since blanks don't show where their lines may end.
        m_shortestLine.set(std::min(m_unbrokenLength, knowsWords ? widestWord() : USUAL_WORD * lineHeight));
    }
    return m_shortestLine.value();
}

int TextObject::widestWord()
{
    // Compares the characters, not the positions, so a word that occurs repeatedly is measured
    // once.
    auto const comesFirst = [](Words a, Words b) { return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end()); };
    std::set<Words, decltype(comesFirst)> words;
    unsigned short const* const end = m_text.value() + m_text.length();
    for (unsigned short const* start = m_text.value(); start != end;) {
        unsigned short const* const wordEnd = std::find_if(start, end, isWhiteSpace<unsigned short>);
        // A text that is a single word has been measured already by naturalSize().
        if (wordEnd - start == m_text.length())
            return m_unbrokenLength;
        words.emplace(start, wordEnd);
        start = std::find_if_not(wordEnd, end, isWhiteSpace<unsigned short>);
    }

    m_dirty = true;
    releaseFrame();
    int widest = 0;
    for (Words const word : words) {
        // Only words that can still change the result are measured a second time. An equal width
        // counts: after a widest of 50, another word of 50 that breaks at 50 makes it 51.
        int width = measure(word, 0).width;
        // The text service tells whole pixels. It breaks a word that takes a little more.
        if (width >= widest && measure(word, width).lineCount > 1)
            ++width;
        widest = std::max(widest, width);
    }
    return widest;
}

// Works with a text and a box of its own, so m_textHandle and m_textBox stay untouched.
TextObject::Measure TextObject::measure(Words words, int wrapWidth)
{
    VRect box(nullptr, nullptr);
    void* const text = m_textEngine.createTextAtPoint(
        wrapWidth, words.data(), static_cast<unsigned int>(words.size()), box, m_charStyle, m_horizontalAlign);
    if (!text)
        return {0, 0};
    int const lineCount = m_textEngine.textAtPointLineCount(text);
    m_textEngine.destroyTextAtPoint(text);
    return {box.width(), lineCount};
}

void TextObject::rememberLines(int brokenAt)
{
    GDISIZEtag const size{getBoundingBoxWidth(), getBoundingBoxHeight()};
    // Where lines wrap, the text service may leave out blanks at their ends. So one line can be shorter than the natural size.
    bool const endsInBlank = m_text.length() > 0 && isWhiteSpace(m_text.value()[m_text.length() - 1]);
    // A text that was broken at 300 but took one line has its natural size, too, which saves
    // measuring it later. A size that is already known isn't replaced.
    if (brokenAt == 0 || (lineCount() == 1 && !endsInBlank && !m_naturalSize.isSet())) {
        m_naturalSize.set(size);
        m_unbrokenLength = m_textBox.width();
    }
    if (brokenAt > 0)
        m_knownLines.push_back({m_textBox.width(), brokenAt, size});
    if (!isFrame())
        m_brokenAt.set(brokenAt);
}

bool TextObject::staysAsItIs(int width, int height) const
{
    if (!m_brokenAt.isSet() || !m_textHandle || m_autoRotate)
        return false;
    // No breaks count as a break at the greatest width. So an unbroken text 200 wide is kept in a
    // format of 300, as 200 < 300 < INT_MAX, but not in one of 150.
    auto const limit = [](int wrapWidth) { return wrapWidth == 0 ? INT_MAX : wrapWidth; };
    BrokenLines const lines{m_textBox.width(), limit(m_brokenAt.value()), {}};
    return lines.areKeptAt(limit(wrapWidth(width)))
        && !(m_autoScale && (overflows(m_textBox.width(), width) || overflows(m_textBox.height(), height)));
}

void TextObject::setScales(Scales const& scales)
{
    // growBack() compares with these to see whether the caller has set other scales since.
    m_fittedScales = scales;
    setScale(m_xScale, scales.x);
    setScale(m_yScale, scales.y);
}

void TextObject::growBack()
{
    // Scales that fitting took from 1 to 0.5 return to 1 if they are still 0.5. If the caller has
    // made them 0.8, then 0.8 is the new full size.
    bool const areShared = m_xScale.hasReference() || m_yScale.hasReference();
    if (areShared || scales() != m_fittedScales)
        m_fullScales = m_fittedScales = scales();
    else
        setScales(m_fullScales);
}

void TextObject::fitInBetterDirection(int width, int height)
{
    // Each direction begins with the scales that the text has now.
    auto const startOver = [this, before = scales()](float rotation) {
        setScales(before);
        m_extraRotation = rotation;
    };
    VRect turned(nullptr, nullptr);
    // The rotation ends as 0 or TURNED, which replaces a value from setExtraRotation().
    m_extraRotation = TURNED;
    try {
        fit(height, width, turned);
    } catch (...) {
        startOver(0);
        throw;
    }
    // The upright text is fitted second, so its text is already in place if it wins. Only the
    // turned one must be made again.
    startOver(0);
    fit(width, height, m_textBox);

    auto const ratio = [](int a, int b) { return static_cast<float>(a) / static_cast<float>(b); };
    float const wanted = ratio(width, height);
    // In a format of 100 x 200, wanted is 0.5. A text of 90 x 30 deviates by 3 / 0.5 = 6 upright
    // and by 0.5 / 0.33 = 1.5 turned, so it is turned. A tie stays upright, and so does an empty
    // text, whose ratios are NaN.
    if (deviation(ratio(m_textBox.width(), m_textBox.height()), wanted) > deviation(ratio(turned.height(), turned.width()), wanted)) {
        startOver(TURNED);
        fit(height, width, m_textBox);
    }
}

// Makes the text, shrinks the scales and makes it again until it fits, stops getting smaller or
// the passes run out. Texts outside frames are made without the scales, so their second pass
// brings the same size and ends the loop.
void TextObject::fit(int width, int height, VRect& box)
{
    int previousWidth = 0;
    int previousHeight = 0;
    for (int pass = 0; pass < MAX_SHRINK_PASSES; ++pass) {
        createText(width, height, box, wrapWidth(width));
        bool const isTooLarge = overflows(box.width(), width) || overflows(box.height(), height);
        bool const hasShrunk = box.width() != previousWidth || box.height() != previousHeight;
        if (!isTooLarge || !hasShrunk || !m_autoScale)
            return;
        float const factor = factorToFit(box, width, height);
        if (factor >= NEARLY_FITS)
            return;
        // Both products are formed before either scale is written: a shared 0.8 with a step of 0.5
        // becomes 0.4, not 0.2.
        float const step = shrinkStep(factor);
        // Both may follow the same scale, which must not shrink twice.
        setScales({m_xScale.value() * step, m_yScale.value() * step});
        previousWidth = box.width();
        previousHeight = box.height();
    }
}

void TextObject::createText(int width, int height, VRect& box, int breakAt)
{
    // The escapement counts tenths of a degree: 900 gives half of pi.
    float const direction = static_cast<float>(m_charStyle.font().escapement()) * Math::PI / 1800 + m_extraRotation;
    box.setOrigin(0, 0);
    box.setRotationAngle(direction * static_cast<float>(m_textBox.xDir()) * static_cast<float>(-m_textBox.yDir()));
    box.setSize(std::max(width, 0), std::max(height, 0));
    // The old text must go before its handle is overwritten, or nothing could destroy it any more.
    releaseFrame();
    if (isFrame()) {
        bool const wraps = m_wrap && width >= 1;
        unsigned int options = m_frameOptions;
        if (!wraps)
            options |= UQText::FRAME_NO_WRAP;
        else if (m_wrapOnWord)
            options |= UQText::FRAME_WRAP_ON_WORD;
        if (m_fixedHeight)
            options |= UQText::FRAME_FIXED_HEIGHT;
        m_textHandle = m_textEngine.createTextFrame(m_changeItemId, options, m_xScale.value(), m_yScale.value(), m_frameParam1,
            m_frameParam2, m_frameParam3, box, box, m_charStyle);
        m_bitmapBits = m_textEngine.getBitmapBitsPtr();
    } else if (m_text.length() > 0) {
        m_textHandle = m_textEngine.createTextAtPoint(
            breakAt, m_text.value(), static_cast<unsigned int>(m_text.length()), box, m_charStyle, m_horizontalAlign);
    } else {
        // An empty text has no handle and takes no room, so the format size set above must not
        // remain in the box.
        box.setSize(0, 0);
    }
}

int TextObject::wrapWidth(int width) const
{
    if (!m_wrap || width < 1 || !m_formatWidth.isSet())
        return 0;
    // The text service tells whole pixels. In a format that is just as wide it would break a line that takes a little more.
    int const format = std::max(m_formatWidth.value(), 0);
    // With an unbroken length of 200 in a format of 200, the break is at 201. INT_MAX stays as it
    // is, since adding 1 would overflow.
    return m_naturalSize.isSet() && m_unbrokenLength == format && format < INT_MAX ? format + 1 : format;
}

void TextObject::render(int x, int y, UQAlignPointtag anchor, TransformStack const* transforms)
{
    if (!m_visible)
        return;
    // The box is placed after this, because a layout moves its origin. While nothing has changed,
    // drawing at another point costs no new layout.
    layout(transforms);
    m_textBox.setAlignPoint(anchor);
    m_textBox.setOrigin(x, y);
    if (!m_textHandle)
        return;
    if (isFrame())
        m_textEngine.displayTextFrame(m_textHandle, frameBox(), m_charStyle);
    else
        m_textEngine.displayTextAtPoint(m_textHandle, m_textBox, m_charStyle);
}

VRect TextObject::frameBox() const
{
    // The exact comparison holds because fitInBetterDirection() assigns this very constant. The
    // lines of a turned text run along the height of the format, so that gives the length.
    bool const hasTurnedItself = m_autoRotate && m_formatWidth.isSet() && m_formatHeight.isSet() && m_extraRotation == TURNED;
    SettableValue<int> const& length = hasTurnedItself ? m_formatHeight : m_formatWidth;
    VRect box(m_textBox);
    box.setXDir(1);
    box.setYDir(1);
    if (length.isSet() && length.value() >= 1)
        box.setWidth(length.value());
    return box;
}

void TextObject::getBoundingBox(int x, int y, UQAlignPointtag anchor, GDIRECTtag& rect) const
{
    // A copy, so that textBox() still tells where the text was drawn.
    VRect box(m_textBox);
    box.setOrigin(x, y);
    box.setAlignPoint(anchor);
    box.getBoundingRect(rect);
}

int TextObject::getBoundingBoxWidth() const
{
    GDIRECTtag rect;
    m_textBox.getBoundingRect(rect);
    // The difference is taken in 64 bits, where it can't overflow.
    return truncateTo<int>(1LL * rect.right - rect.left);
}

int TextObject::getBoundingBoxHeight() const
{
    GDIRECTtag rect;
    m_textBox.getBoundingRect(rect);
    return truncateTo<int>(1LL * rect.bottom - rect.top);
}

int TextObject::lineCount() const
{
    if (!m_textHandle)
        return 0;
    return isFrame() ? m_textEngine.textFrameLineCount(m_textHandle) : m_textEngine.textAtPointLineCount(m_textHandle);
}

int TextObject::lineHeight(int line) const
{
    if (!m_textHandle)
        return 0;
    return isFrame() ? m_textEngine.textFrameLineHeight(m_textHandle, line) : m_textEngine.textAtPointLineHeight(m_textHandle, line);
}

void TextObject::releaseFrame()
{
    // The handle is cleared before the service is called, so a text whose destruction throws isn't
    // destroyed twice.
    void* const text = std::exchange(m_textHandle, nullptr);
    if (!text)
        return;
    m_dirty = true;
    if (isFrame())
        m_textEngine.destroyTextFrame(text);
    else
        m_textEngine.destroyTextAtPoint(text);
}

void TextObject::cleanFrame()
{
    if (m_textHandle && isFrame())
        m_textEngine.cleanTextFrame(m_textHandle);
}

}
