#pragma once

struct GDIRECTtag;

namespace qel {

/// Hears how a document is built: its embedded objects, sections and pages. Never delete through it.
class UQDocument {
public:
    virtual void start_document() = 0;
    virtual void end_document() = 0;
    // The numbers belong to whoever makes and hears the events.
    virtual void start_embedding(int, int, int, int, GDIRECTtag const* rectangle, unsigned int, unsigned int, unsigned int, bool) = 0;
    virtual void end_embedding() = 0;
    virtual void start_section(unsigned int, unsigned int, unsigned int, unsigned short const* text) = 0;
    virtual void start_section_data(unsigned int, unsigned int, unsigned int, unsigned short const* text) = 0;
    virtual void end_section() = 0;
    virtual void start_page() = 0;
    virtual void end_page() = 0;
    /// The document is given up.
    virtual void abort_document() = 0;

protected:
    ~UQDocument() = default;
};

}
