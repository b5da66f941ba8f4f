#pragma once

#include "io/CSSStrings.h"
#include "io/CSSWriter.h"
#include "io/RecordedOutput.h"

/// The declarations that a style value writes for `property`: "fill:#F00;fill-rule:evenodd;".
inline std::string writtenCSS(UQCSSPropertytag property, qel::Object const& value, bool important = false, char const* comment = nullptr)
{
    RecordedOutput output;
    qel::CSSWriter writer(output, false);
    writer.startRuleset("a").add(property, value, important, comment);
    writer.endRuleset();
    return output.text.substr(2, output.text.size() - 3); // without "a{" and "}"
}
