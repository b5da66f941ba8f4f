#pragma once

#include "rq_core/iface/UQChunkerSection.h"
#include "rq_core/iface/UQDocument.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

/// Passes each call on to all its listeners:
///
///     UQDocumentBroadcaster both;
///     both.listeners.add(&first); // a UQDocument
///     both.listeners.add(&second);
///     both.start_document();
template<typename T>
class UQBroadcaster {
public:
    virtual ~UQBroadcaster() = default;

    /// They are called in this order and stay the caller's. Don't add null. The list may change while they are called.
    ArrayList<T*> listeners;
};

class UQDocumentBroadcaster : public UQBroadcaster<UQDocument>, public UQDocument {
public:
    void start_document() override;
    void abort_document() override;
    void end_document() override;
    void start_embedding(int, int, int, int, GDIRECTtag const* rectangle, unsigned int, unsigned int, unsigned int, bool) override;
    void end_embedding() override;
    void start_section(unsigned int, unsigned int, unsigned int, unsigned short const* text) override;
    void start_section_data(unsigned int, unsigned int, unsigned int, unsigned short const* text) override;
    void end_section() override;
    void start_page() override;
    void end_page() override;
};

/// When a listener returns a failure, the call returns it at once. Otherwise it returns the last of the codes 451, 452 and 460 that a
/// listener returned, or 0.
class UQChunkerSectionBroadcaster : public UQBroadcaster<UQChunkerSection>, public UQChunkerSection {
public:
    unsigned int startChunkerSection(unsigned long long, unsigned long long, void*, unsigned int, unsigned int, unsigned int,
        unsigned short const* text, unsigned int, unsigned int) override;
    unsigned int chunkerDataRun(void*, unsigned int, unsigned int) override;
    unsigned int endChunkerSection(void*) override;
};

}
