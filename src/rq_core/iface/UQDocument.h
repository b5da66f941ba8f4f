#pragma once

struct GDIRECTtag;

namespace qel {

/// Is told how a document is built: its sections, pages and embedded objects, in their order.
class UQDocument {
public:
    virtual void start_document() = 0;
    virtual void end_document() = 0;
    // The producer and the receiver agree on what the arguments without a name mean.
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
