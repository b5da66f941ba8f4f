#pragma once

#include "rq_core/util/ArrayList.h"

namespace qel {

/// Finds values in a text and writes them in another form. "%%" is a percent sign. Several threads may share a processor.
///
///     String out;
///     TemplateProcessor("Key: %n%, Size: %a%", "%a%/%n%").process("Key: 7, Size: 40", out); // 40/7
class TemplateProcessor {
public:
    TemplateProcessor(String const& inputTemplate, String const& outputTemplate);
    virtual ~TemplateProcessor() = default;

    /// Appends the rewritten `input` to `output`, or returns false when the literal text of the input template isn't all there.
    /// Each piece of it is taken where it occurs first. A variable that only the output template has is written as its name: "%x%".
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
