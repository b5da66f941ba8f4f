#include "rq_core/util/TemplateProcessor.h"

#include <string_view>

namespace qel {

namespace {

/// A part that stands for a value, with its percent signs. Literal text can begin with one too, so the class tells them apart.
class Variable final : public String {
public:
    using String::String;
};

bool isVariable(String const& part)
{
    return dynamic_cast<Variable const*>(&part) != nullptr;
}

int placeOfVariable(ArrayList<String*> const& parts, String const& name)
{
    auto const* const place
        = std::find_if(parts.begin(), parts.end(), [&](String const* part) { return part->equals(name) && isVariable(*part); });
    return place == parts.end() ? -1 : static_cast<int>(place - parts.begin());
}

}

TemplateProcessor::TemplateProcessor(String const& inputTemplate, String const& outputTemplate)
    : m_inputTemplate(inputTemplate)
    , m_outputTemplate(outputTemplate)
{
    readTemplate(m_inputTemplate, m_inputParts);
    readTemplate(m_outputTemplate, m_outputParts);
}

bool TemplateProcessor::process(String const& input, String& output) const
{
    std::string_view const text(input.value(), static_cast<std::size_t>(input.length()));
    // Where each part begins in the input, and the input's end: a value ends where the next part begins.
    Array<int> positions(m_inputParts.size() + 1);
    std::size_t cursor = 0;
    for (int i = 0; i < m_inputParts.size(); ++i) {
        String const& part = *m_inputParts.get(i);
        if (isVariable(part)) {
            positions[i] = static_cast<int>(cursor);
            continue;
        }
        std::size_t const place = text.find(part.value(), cursor);
        if (place == std::string_view::npos)
            return false;
        positions[i] = static_cast<int>(place);
        cursor = place + static_cast<std::size_t>(part.length());
    }
    positions[m_inputParts.size()] = input.length();

    for (String const* part : m_outputParts) {
        int const place = isVariable(*part) ? placeOfVariable(m_inputParts, *part) : -1;
        if (place < 0)
            output.append(*part);
        else
            output.append(input, positions[place], positions[place + 1] - positions[place]);
    }
    return true;
}

void TemplateProcessor::readTemplate(String const& text, ArrayList<String*>& parts)
{
    String part;
    bool inVariable = false;
    auto const addPart = [&] {
        if (inVariable)
            addOwned(parts, std::make_unique<Variable>(part.value()));
        else if (part.length() > 0)
            addOwned(parts, std::make_unique<String>(part));
        part.setLength(0);
    };
    for (char const* c = text.value(); c != text.value() + text.length(); ++c) {
        if (*c != '%') {
            part.append(*c);
        } else if (!inVariable) {
            addPart();
            part.append('%');
            inVariable = true;
        } else {
            // "%%" leaves one percent sign, and the literal text goes on behind it.
            if (part.length() > 1) {
                part.append('%');
                addPart();
            }
            inVariable = false;
        }
    }
    addPart();
}

}
