#pragma once

#include "rq_core/util/ArrayList.h"

namespace qel {

/// Rewrites texts from one shape into another. "Key: %n%, Size: %a%" finds the values in a text, "%a%/%n%" writes them.
/// "%%" is a percent sign. Several threads may share a processor.
class TemplateProcessor {
public:
    TemplateProcessor(String const& inputTemplate, String const& outputTemplate);
    virtual ~TemplateProcessor() = default;

    /// Appends the rewritten `input` to `output`, or returns false when the literal text of the input template isn't all there.
    /// Each piece of it is taken where it occurs first.
    bool process(String const& input, String& output) const;

    /// Appends the variables and the literal text between them to `parts`, whose owner deletes them.
    static void readTemplate(String const& text, ArrayList<String*>& parts);

private:
    String m_inputTemplate;
    String m_outputTemplate;
    OwningList<String> m_inputParts;
    OwningList<String> m_outputParts;
};

}
