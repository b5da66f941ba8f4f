#pragma once

#include "rq_core/iface/UQChunkerSection.h"
#include "rq_core/iface/UQDocument.h"
#include "rq_core/util/ArrayList.h"

namespace qel {

/// Passes what it hears on to all its listeners.
template<typename T>
class UQBroadcaster {
public:
    virtual ~UQBroadcaster() = default;

    /// Whoever has the broadcaster adds them, null never. They are not owned, are called in this order, and may come and go meanwhile.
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

/// The first failure ends a call. Without one it returns the last of the codes 451, 452 and 460 that it got, or 0.
class UQChunkerSectionBroadcaster : public UQBroadcaster<UQChunkerSection>, public UQChunkerSection {
public:
    unsigned int startChunkerSection(unsigned long long, unsigned long long, void*, unsigned int, unsigned int, unsigned int,
        unsigned short const* text, unsigned int, unsigned int) override;
    unsigned int chunkerDataRun(void*, unsigned int, unsigned int) override;
    unsigned int endChunkerSection(void*) override;
};

}
