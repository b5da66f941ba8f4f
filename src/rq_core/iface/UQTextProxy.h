/*
 * Forwards text calls to another UQText, which is given directly or fetched through a source. Each
 * forwarding method tests hasTarget() and then makes the same call on m_target; without a target
 * the void methods do nothing and the others return null or 0. Text handles pass through
 * unchanged, so they belong to the target that made them.
 */
#pragma once

#include "rq_core/iface/UQProxy.h"
#include "rq_core/iface/UQText.h"

namespace qel {

/// Stands in for a text service. The bitmap bits are the proxy's own.
class UQTextProxy : public UQProxy<UQText>, public UQText {
public:
    /// Has no target, unless a derived class fetches one.
    UQTextProxy()
        : UQProxy(nullptr)
    {
    }
    // The target or its source stays with the caller and must outlive the proxy.

    explicit UQTextProxy(UQText& target)
        : UQProxy(&target)
    {
    }
    // The source is not asked here, only when fetchTarget() runs.
    explicit UQTextProxy(UQText::Source& source)
        : UQProxy(nullptr)
        , m_source(&source)
    {
    }
    ~UQTextProxy() override;

    UQText* fetchTarget() override;

    void storeTextInfo(TextObject* text) override { hasTarget() ? m_target->storeTextInfo(text) : void(); }

    // Without a target the result is null, as when no text was made, and `extent` keeps what the
    // caller had in it.
    void* createTextAtPoint(
        int width, unsigned short const* text, unsigned int length, VRect& extent, CharStyle const& style, UQHorizAligntag align) override
    {
        return hasTarget() ? m_target->createTextAtPoint(width, text, length, extent, style, align) : nullptr;
    }
    // 0 without a target, so a loop over the lines does not run.
    int textAtPointLineCount(void* text) override { return hasTarget() ? m_target->textAtPointLineCount(text) : 0; }
    int textAtPointLineHeight(void* text, int line) override { return hasTarget() ? m_target->textAtPointLineHeight(text, line) : 0; }
    void displayTextAtPoint(void* text, VRect const& box, CharStyle const& style) override
    {
        hasTarget() ? m_target->displayTextAtPoint(text, box, style) : void();
    }
    // The handle must come from this same target; the proxy keeps no record of it.
    void destroyTextAtPoint(void* text) override { hasTarget() ? m_target->destroyTextAtPoint(text) : void(); }

    void* createTextFrame(unsigned int changeItemId, unsigned int options, float scaleX, float scaleY, int a, int b, float c,
        VRect const& frame, VRect& extent, CharStyle const& style) override
    {
        return hasTarget() ? m_target->createTextFrame(changeItemId, options, scaleX, scaleY, a, b, c, frame, extent, style) : nullptr;
    }

    int textFrameLineCount(void* text) override { return hasTarget() ? m_target->textFrameLineCount(text) : 0; }
    int textFrameLineHeight(void* text, int line) override { return hasTarget() ? m_target->textFrameLineHeight(text, line) : 0; }
    void displayTextFrame(void* text, VRect const& box, CharStyle const& style) override
    {
        hasTarget() ? m_target->displayTextFrame(text, box, style) : void();
    }
    void destroyTextFrame(void* text) override { hasTarget() ? m_target->destroyTextFrame(text) : void(); }
    void cleanTextFrame(void* text) override { hasTarget() ? m_target->cleanTextFrame(text) : void(); }

private:
    // Stays null in the other two constructors, and fetchTarget() then returns null.
    UQText::Source* m_source = nullptr;
};

}
