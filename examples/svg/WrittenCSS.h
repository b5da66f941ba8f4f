#pragma once

#include "rq_core/io/CSSWriter.h"

#include <string>

/// The declarations that a style value writes for `property`: "fill:#F00;fill-rule:evenodd;".
inline std::string writtenCSS(UQCSSPropertytag property, qel::Object const& value, bool important = false, char const* comment = nullptr)
{
    qel::CSSWriter::Properties declarations;
    declarations.add(property, value, important, comment);
    qel::String text;
    declarations.toString(text);
    return text.value();
}
