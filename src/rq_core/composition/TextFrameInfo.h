#pragma once

#include "rq_core/iface/DocumentRecords.h"

#include <memory>

namespace qel {

class TextObject;
class UQText;

/// A text frame of a document with the text that is in it, laid out. Without a change item there is no text.
class TextFrameInfo {
public:
    /// The text service must outlive the frame and gets `frameParam2` with it. The directions are those of the page.
    TextFrameInfo(UQText& engine, unsigned int changeItemId, SOFRAMEINFOtag const& frame, int xDir, int yDir, int unused, int frameParam2);
    ~TextFrameInfo();

    /// Null when there is none. It belongs to the frame.
    TextObject* text() const { return m_text.get(); }
    /// What the text needs with the insets above and below it.
    int textHeight() const { return m_textHeight; }
    /// What the frame has within its insets.
    int frameHeight() const { return m_frameHeight; }
    /// Whether the frame is to be made as high as its text.
    bool heightFollowsText() const { return m_heightFollowsText; }

private:
    std::unique_ptr<TextObject> m_text;
    int m_textHeight = 0;
    int m_frameHeight = 0;
    bool m_heightFollowsText = false;
};

}
