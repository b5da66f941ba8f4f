#pragma once

#include "Notes.h"

#include "rq_core/component/ComponentImpl.h"
#include "rq_core/iface/UQActiveComponent.h"

#include <optional>

namespace qel {
class ComponentInfoImpl;
class File;
}

class Report;

/// Reads the notes of a rain gauge, in UTF-8: a line a day, "2026-03-01 4.5mm"; "title Rain in Oslo" gives the report its title, and "#"
/// begins a remark. This is the component that does the work of the pipeline: its first step reads the notes, the second one lets the
/// report write them.
class NotesReader : public qel::ComponentImpl, public UQActiveComponent {
public:
    static void declare(qel::ComponentInfoImpl& info);

    using ComponentImpl::ComponentImpl;

    unsigned int create() override;
    unsigned int attach() override;
    unsigned int executeFirst() override;
    unsigned int executeNext() override;
    unsigned int abortFileHandle() override { return 0; }

private:
    /// Throws when the file can't be read or a line can't be understood.
    void read(qel::File const& file);
    void add(qel::String const& line);

    std::optional<Notes> m_notes;
    Report* m_report = nullptr;
};
