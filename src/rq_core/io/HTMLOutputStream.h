#pragma once

#include "rq_core/io/Stream.h"

namespace qel {

/// Writes an HTML page (4.01 Transitional).
///
///     #include "rq_core/io/FileStreams.h"
///
///     FileOutputStream output("hello.html");
///     HTMLOutputStream page(output);
///     page.beginHead();
///     page.beginTag("meta");
///     page.writeAttribute("charset", "utf-8");
///     page.endTag("meta");
///     page.writeTaggedText("title", "Hello");
///     page.endHead();
///     page.beginBody();
///     page.writeTaggedText("p", "Bread & butter"); // <p>Bread &amp; butter</p>
///     page.endBody();
///     page.endTag("html");
///
/// After beginTag() the tag takes attributes until text or another tag follows. Begin tags, attributes, head and body throw code 15 when
/// they are out of order; texts and end tags aren't checked. Texts are written in the encoding that they have, which the "meta" tag tells
/// the browser. For UTF-16 text there is appendDecoded() in outgoing_text.h.
///
/// Only texts and the values of attributes are escaped. Never take the names of tags and attributes from documents, and write no "<" from
/// documents into a script or style sheet: "</" ends it.
class HTMLOutputStream : public OutputStream {
public:
    /// The target stays the caller's. close() closes it, the destructor doesn't.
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

    /// Begins the page and its head.
    void beginHead();
    /// Throws code 15 when the head is empty, unless finishBeginTag() was called. endBody() does the same for the body.
    void endHead();
    void beginBody();
    /// Call endTag("html") after it.
    void endBody();

    void beginTag(char const* name);
    /// Names of files must be encoded for links: URL::encodeURIComponent() does that. From documents take only links that begin with
    /// "http:" or "https:": one with "javascript:" runs a script.
    void writeAttribute(char const* name, char const* value);
    /// Writes the ">" of a begin tag that could still take attributes.
    void finishBeginTag();
    /// Elements that never have content, such as "br", become "<br/>".
    void endTag(char const* name);
    /// Writes an element without content.
    void writeTag(char const* name);
    /// Escapes "<", ">" and "&". Browsers don't undo that in "script" and "style" (HTML 4.01, 6.2): write() their content. Browsers also
    /// drop a line end at the start of "pre" and "textarea".
    void writeText(char const* text);
    void writeTaggedText(char const* tag, char const* text);
    /// Writes markup as it is. Right after beginTag() it goes into the tag: for content call finishBeginTag() first.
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
