/*
 * Lays out the text of a document's frame in the constructor; the getters only report what came of
 * it. The frame's rectangle is reduced by its insets and turned. Its width then becomes the format
 * width of the text, and its height the format height unless the frame follows its text. All
 * settings go in before layout(), because the text height is read from its result.
 */
#include "rq_core/composition/TextFrameInfo.h"

#include "rq_core/composition/TextObject.h"
#include "rq_core/geometry/TransformStack.h"
#include "rq_core/iface/UQText.h"
#include "rq_core/util/Math.h"
#include "rq_core/util/Truncate.h"

namespace qel {

namespace {

/// The options of the frame for the text service. Only it knows what the bits without a name mean (see UQText::FrameOption).
unsigned int frameOptions(unsigned int flags)
{
    // Each frame gets 0x40; with the flags 0x8000 and 0x80000 the result is 0x1020040.
    unsigned int options = 0x40;
    if (flags & 0x8000)
        options |= 0x20000;
    if (flags & 0x10000)
        options |= 0x40000;
    // SOFRAMEINFO_NO_WRAP wins if both flags are set, as it does in the constructor.
    if ((flags & SOFRAMEINFO_WRAP_ON_WORD) && !(flags & SOFRAMEINFO_NO_WRAP))
        options |= UQText::FRAME_WRAP_ON_WORD;
    if (flags & 0x80000)
        options |= 0x1000000;
    return options;
}

struct Edges {
    int start;
    int end;
};

/// Insets that are wider than the frame leave no room. A frame whose end lies before its start stays that way round.
Edges inset(int start, int end, int startInset, int endInset)
{
    // In 64 bits, since the sum of a coordinate and an inset may not fit into an int.
    long long const innerStart = 1LL * start + startInset;
    long long const innerEnd = 1LL * end - endInset;
    // From 0 to 100 with insets of 60 each, the start is 60 and the end would be 40, so both
    // become 60.
    return {truncateTo<int>(innerStart), truncateTo<int>(start <= end ? std::max(innerStart, innerEnd) : innerEnd)};
}

/// The room for text in a frame. It is turned together with the frame.
VRect textRect(SOFRAMEINFOtag const& frame, GDIRECTtag const& insets, int xDir, int yDir)
{
    auto const [left, right] = inset(frame.rectangle.left, frame.rectangle.right, insets.left, insets.right);
    auto const [top, bottom] = inset(frame.rectangle.top, frame.rectangle.bottom, insets.top, insets.bottom);
    TransformStack transforms;
    // The turn is about the centre of the whole frame. With uneven insets the room for text has
    // another centre, and turned about that it would leave its place in the frame.
    if (frame.rotation != 0)
        transforms.pushRotationTransform(GDIPOINTtag{frame.centerX, frame.centerY}, -Math::normalizeAngle(frame.rotation, 0) * xDir * yDir);
    VRect rect(nullptr, nullptr);
    rect.setRect(left, top, right, bottom);
    rect.transform(transforms);
    return rect;
}

}

TextFrameInfo::TextFrameInfo(
    UQText& engine, unsigned int changeItemId, SOFRAMEINFOtag const& frame, int xDir, int yDir, int, int frameParam2)
{
    // Leaves both heights at 0 and heightFollowsText() false.
    if (changeItemId == TextObject::NO_CHANGE_ITEM)
        return;
    GDIRECTtag const insets = frame.flags & SOFRAMEINFO_HAS_INSETS ? frame.insets : GDIRECTtag{};
    VRect const rect = textRect(frame, insets, xDir, yDir);
    m_frameHeight = rect.height();

    m_text = std::make_unique<TextObject>(changeItemId, engine, xDir, yDir, 1.0f, xDir, frameParam2);
    m_text->setFrameOptions(frameOptions(frame.flags));
    if (!(frame.flags & SOFRAMEINFO_NO_WRAP))
        m_text->enableWrap();
    m_text->setFormatWidth(rect.width());
    // A fixed size outranks SOFRAMEINFO_HEIGHT_FOLLOWS_TEXT, which is read only in the other
    // branch.
    if (frame.flags & SOFRAMEINFO_FIXED_SIZE)
        m_text->setFixedHeight();
    else
        m_heightFollowsText = frame.flags & SOFRAMEINFO_HEIGHT_FOLLOWS_TEXT;
    // If the frame follows its text, the height is a result and must not be given as a limit.
    if (!m_heightFollowsText)
        m_text->setFormatHeight(rect.height());
    m_text->setExtraRotation(static_cast<float>(xDir) * rect.rotationAngle() * static_cast<float>(-yDir));
    m_text->layout(nullptr);
    if (m_text->getIsFrameNull())
        m_heightFollowsText = false;
    // A text box of 40 with insets of 5 and 7 gives 52.
    m_textHeight = truncateTo<int>(1LL * m_text->textBox().height() + insets.top + insets.bottom);
}

// Defined here, where TextObject is complete: the header only declares it, and unique_ptr needs
// the whole type to delete it.
TextFrameInfo::~TextFrameInfo() = default;

}
