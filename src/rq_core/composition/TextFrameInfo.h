#pragma once

#include "rq_core/iface/DocumentRecords.h"

#include <memory>

namespace qel {

class TextObject;
class UQText;

/// Reads a text frame of a document and lays out the text in it. With TextObject::NO_CHANGE_ITEM there is no text.
class TextFrameInfo {
public:
    /// The text service must outlive the frame and gets `frameParam2` with it. The directions are those of the page.
    TextFrameInfo(UQText& engine, unsigned int changeItemId, SOFRAMEINFOtag const& frame, int xDir, int yDir, int unused, int frameParam2);
    ~TextFrameInfo();

    /// Null when there is none. It belongs to the frame.
    TextObject* text() const { return m_text.get(); }
    /// The height that the text needs, with the insets above and below it.
    int textHeight() const { return m_textHeight; }
    /// The height of the frame within its insets.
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
