#pragma once

#include "rq_core/io/Stream.h"

namespace qel {

/// Writes an HTML 4.01 Transitional page. It keeps head and body in their order, throws code 15 for calls out of order, and ends a
/// begin tag at the right moment, so that attributes can follow it. Bytes pass as they are, apart from what HTML needs escaped.
class HTMLOutputStream : public OutputStream {
public:
    /// The target stays with the caller. Only close() closes it.
    explicit HTMLOutputStream(OutputStream& target)
        : m_target(&target)
    {
    }
    HTMLOutputStream(HTMLOutputStream const&) = delete;
    HTMLOutputStream& operator=(HTMLOutputStream const&) = delete;
    ~HTMLOutputStream() override;

    void close() override;
    void flush() override;
    void write(int byte) override;
    void write(unsigned char const* data, int count) override;

    /// Begins the page; the tag of the head may take attributes.
    void beginHead();
    /// Like endBody() it needs a finished begin tag: finishBeginTag() does it for an empty head.
    void endHead();
    void beginBody();
    /// The page itself ends with endTag("html").
    void endBody();

    void beginTag(char const* name);
    void writeAttribute(char const* name, char const* value);
    void finishBeginTag();
    /// An element that never has content, such as "br", becomes "<br/>".
    void endTag(char const* name);
    /// An element without content.
    void writeTag(char const* name);
    /// Escapes the text, which readers don't undo in "script" and "style" (HTML 4.01, 6.2): their content goes through write().
    void writeText(char const* text);
    void writeTaggedText(char const* tag, char const* text);
    /// Markup. Behind beginTag() it belongs into the tag, unless finishBeginTag() comes first.
    void writeRawText(char const* text);

private:
    enum State : unsigned int {
        START,
        IN_HEAD,
        HEAD_TAG, ///< a begin tag waits for its ">"
        AFTER_HEAD,
        IN_BODY,
        BODY_TAG,
        AFTER_BODY,
    };

    bool isInTag() const { return m_state == HEAD_TAG || m_state == BODY_TAG; }
    void put(char const* text, int length = -1);
    /// Throws with the operation's name when `allowed` is false.
    static void check(bool allowed, char const* operation);

    OutputStream* m_target;
    bool m_isOpen = true;
    State m_state = START;
};

}
